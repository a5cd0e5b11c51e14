// The minutes of the workshop, with a section of every kind.
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromDate } from '@bufbuild/protobuf/wkt';
import type { Speaker } from '../../../src/schema/gen/common/v1/common_pb';
import {
  SummarizeDocumentSchema,
  SummaryMode,
  TemplateOrigin,
  type SummarizeDocument,
  type SummarizeTemplateSchema,
} from '../../../src/schema/gen/summary/v1/document_pb';
import {
  ConflictStatus,
  ConflictType,
  KnowledgeGraphNodeType,
  MeetingAttendanceStatus,
  MeetingParticipantRole,
  PracticeDifficulty,
  PracticeItemType,
  RiskIssueSeverity,
  RiskIssueStatus,
  RiskIssueType,
} from '../../../src/schema/gen/summary/v1/sections_more_pb';
import {
  ContentItemType,
  FlowchartNodeType,
  TaskStatus,
} from '../../../src/schema/gen/summary/v1/sections_pb';
import {
  comingWeekday,
  endOfWork,
  friday,
  instantOf,
  localDay,
  weekdayInWeek,
  type Day,
} from '../../minutes/dates';
import { saidIn } from './sources';
import { workshop } from './workshop';

/**
 * The plain form that `create` accepts for one section: fields may be left out, and nested
 * messages are written as simple objects. `template` is a choice of one: `case` names the kind and
 * `value` must have the shape of that kind, which the compiler checks. The same pattern returns
 * further down, for the answer of a practice item, the time of an event and the resolution of a
 * question.
 */
type Section = MessageInitShape<typeof SummarizeTemplateSchema>;

/**
 * This text is not part of the document that `everySection` returns. Whoever shows the document
 * has to bring the text along, or the reader isn't told that the sections were written by hand.
 */
export const aboutEverySection =
  'Written by hand, to show what each kind of section looks like. What the service writes about the same talk stands in the workshop.';

/**
 * Weekdays count from Sunday as 0, the way `atWork` in the calendar takes 6 for Saturday and 0 for
 * Sunday; that makes Wednesday 3. Friday comes from the dates module, and these two must keep to
 * the same count, or due dates land on the wrong day.
 */
const wednesday = 3;
/**
 * Used for the battery task alone, whose due date is the coming Thursday as seen from the day of
 * the meeting.
 */
const thursday = 4;

/**
 * Builds the whole document from fixed text, the segments of the workshop and the two arguments.
 * It doesn't read the clock: each date is counted from `startedAt`, so the same start on the same
 * machine gives the same dates, and a later start moves due dates, events and the time of creation
 * along with it. The helpers come first because the sections call them while the array is being
 * written. Names, numbers and quotations in the text are tied to the workshop by hand; when its
 * segments change, the text here has to be changed too.
 */
export function everySection(documentId: string, startedAt: Date): SummarizeDocument {
  // Bound once to the segments, `said` turns a few words from the talk into the sources of an
  // entry. An entry takes several phrases where its statement rests on more than one moment: the
  // decision about the button cites both the proposal to hold it and the words that settle it. The
  // phrases are search keys and not text for the reader, so they keep the straight apostrophe
  // where the visible quotation has a curly one. Rewording a segment of the workshop means looking
  // for its phrases here.
  const said = saidIn(workshop.segments);
  // The day of the meeting, not the day on which this runs. Undefined as the zone means the time
  // of this machine, and `at` below has to use the same: with two different zones a meeting near
  // midnight would get due dates that are a day off. Days are plain numbers, so `today + 1` is the
  // next day even at the end of a month.
  const today = localDay(startedAt, undefined);
  // Minutes count from midnight, and without them the end of the working day is taken, which suits
  // a due date. `at(today + 1)` is therefore the end of work on the day after the meeting, while
  // `at(today + 1, 10 * 60)` is 600 minutes into that day, ten in the morning, for the call with
  // the mapping agency. The result is already a protobuf timestamp, the form that the fields
  // `dueAt`, `lastEditedAt` and `occurredAt` need; a plain Date would not fit them.
  const at = (day: Day, minutes = endOfWork) => timestampFromDate(instantOf(day, minutes, undefined));
  // Takes the speaker from the first segment with exactly this display name, so conflicts and
  // speaker summaries carry the same speaker as the transcript, with whatever else it holds
  // besides the name. It hands out the segment's own object, not a copy, so it must not be changed
  // here. A name that nobody speaks under gives undefined and raises nothing: the entry then
  // merely lacks its speaker. A misspelt name is therefore easy to miss. Tasks, participants and
  // quotes don't use this; they hold the name as text.
  const speakerNamed = (name: string): Speaker | undefined =>
    workshop.segments.find(({ speaker }) => speaker?.displayName === name)?.speaker;

  // Ids tie entries together within their section and across sections, and the compiler doesn't
  // compare them. Edges name the ids of nodes, cells are keyed by `columnId`, correct answers name
  // an `optionId`, and examples and practice items point to the knowledge points "bearing",
  // "declination" and "handrail". Rename an id in all these places at once. Gaps are deliberate
  // cases for a reader of the data: the watch has no cell for "position", and the leaflet has no
  // assignee. The flowchart has a loop, from "map" by "path" and "back" to "map" again, so code
  // that follows its edges must remember where it has been.
  const sections: Section[] = [
    {
      templateId: 'decisions',
      template: {
        case: 'decisionsTemplate',
        value: {
          decisions: [
            {
              title: 'The fog card and the corrected compass come in the next release',
              content:
                'They work offline: the text, the last position and the map around it are on the phone.',
              reason: 'Most people get lost in the first snow.',
              ownerDisplayName: 'Maya Lindqvist',
              sources: said("We've decided", 'has to work offline'),
            },
            {
              title: 'The emergency button has to be held for five seconds',
              reason: 'Every false alarm takes six people out of bed.',
              sources: said('hold the button', "Then that's settled"),
            },
          ],
        },
      },
    },
    {
      templateId: 'todo',
      template: {
        case: 'todoTemplate',
        value: {
          tasks: [
            {
              taskId: 'norwegian',
              content: 'Translate the five steps into Norwegian',
              assigneeDisplayName: 'Lena Brandt',
              status: TaskStatus.COMPLETED,
              sources: said('The Norwegian text is done'),
            },
            {
              taskId: 'battery',
              title: 'Battery in the cold',
              content: 'Measure what the fog card costs in battery at freezing temperatures',
              assigneeDisplayName: 'Tom Okafor',
              status: TaskStatus.IN_PROGRESS,
              dueAt: at(comingWeekday(today, thursday)),
              sources: said('what the fog card costs', 'in the freezer'),
            },
            {
              taskId: 'fog-card',
              content: 'Draw the fog card and test it with gloves',
              assigneeDisplayName: 'Priya Raman',
              status: TaskStatus.PENDING,
              dueAt: at(comingWeekday(today, friday)),
              externalTask: { provider: 'Hutbound board', uri: 'https://board.example.com/tasks/fog-card' },
              sources: said('test it with gloves'),
            },
            {
              taskId: 'agency',
              content: 'Call the mapping agency about the licence for the elevation data',
              assigneeDisplayName: 'Maya Lindqvist',
              status: TaskStatus.PENDING,
              dueAt: at(today + 1),
              sources: said('Our licence', 'call the mapping agency'),
            },
            {
              taskId: 'lawyer',
              content: 'Ask a lawyer about sharing positions in an emergency call',
              assigneeDisplayName: 'Maya Lindqvist',
              status: TaskStatus.PENDING,
              sources: said('hear a lawyer first', 'talk to a lawyer'),
            },
            {
              taskId: 'chinese',
              content: 'Translate the five steps into Chinese',
              assigneeDisplayName: 'Lena Brandt',
              status: TaskStatus.PENDING,
              dueAt: at(weekdayInWeek(today, wednesday, 1)),
              sources: said('The Chinese one takes'),
            },
            {
              taskId: 'teams',
              content: 'Ask three rescue teams whether they would read the texts',
              assigneeDisplayName: 'Jonas Weller',
              status: TaskStatus.PENDING,
              dueAt: at(weekdayInWeek(today, friday, 1)),
              sources: said('three rescue teams'),
            },
            {
              taskId: 'leaflet',
              content: 'Print a leaflet for the huts',
              status: TaskStatus.CANCELLED,
              sources: said('the leaflet for the huts', 'forget the leaflet'),
            },
          ],
        },
      },
    },
    {
      templateId: 'overview',
      template: {
        case: 'meetingOverviewTemplate',
        value: {
          objective:
            'Learn from a mountain rescuer how people find their way in fog, and decide what Hutbound should do for them.',
          startedAt: timestampFromDate(startedAt),
          durationMs: BigInt(workshop.durationMs),
          participants: [
            {
              displayName: 'Maya Lindqvist',
              role: MeetingParticipantRole.ORGANIZER,
              sources: said('Morning'),
            },
            { displayName: 'Elin Aasen', role: MeetingParticipantRole.HOST, sources: said('Let me start') },
            {
              displayName: 'Tom Okafor',
              role: MeetingParticipantRole.ATTENDEE,
              sources: said("Didn't they"),
            },
            {
              displayName: 'Priya Raman',
              role: MeetingParticipantRole.ATTENDEE,
              sources: said('in a circle'),
            },
            {
              displayName: 'Jonas Weller',
              role: MeetingParticipantRole.ATTENDEE,
              sources: said('with numbers'),
            },
            {
              displayName: 'Lena Brandt',
              role: MeetingParticipantRole.ATTENDEE,
              attendanceStatus: MeetingAttendanceStatus.PARTIAL,
              sources: said('on the train, she'),
            },
            {
              displayName: 'Victor',
              role: MeetingParticipantRole.ATTENDEE,
              attendanceStatus: MeetingAttendanceStatus.ABSENT,
              sources: said('Victor'),
              needsReview: true,
            },
          ],
          sources: said('The goal today'),
        },
      },
    },
    {
      templateId: 'content',
      origin: TemplateOrigin.USER_EDITED,
      lastEditedAt: at(today, 14 * 60),
      template: {
        case: 'fullContentTemplate',
        value: {
          fullContent:
            '**Why people get lost.** In fog they drift to one side and walk in circles.\n\n**What helps.** Stop, look at the map, follow a handrail, go back or stay.\n\n**What Hutbound does.** A fog card that leads through these steps, even offline.',
          sections: [
            {
              title: 'Why people get lost',
              items: [
                {
                  text: 'Without something to look at, people **drift to one side** and return to where they were.',
                  sources: said('people drift to one side', 'four hundred metres from the hut'),
                },
                {
                  text: 'The map on their phone needed a connection.',
                  type: ContentItemType.RISK,
                  sources: said('a map that needed a connection'),
                },
              ],
            },
            {
              title: 'What Hutbound does about it',
              items: [
                {
                  text: 'A fog card leads through five steps, one at a time, in big letters.',
                  type: ContentItemType.DECISION,
                  sources: said('one step at a time', "We've decided"),
                },
                {
                  text: 'Test the fog card with gloves.',
                  type: ContentItemType.ACTION,
                  assigneeHint: 'Priya Raman',
                  sources: said('test it with gloves'),
                },
                {
                  text: 'Is the position sent along with an emergency call?',
                  type: ContentItemType.QUESTION,
                  sources: said('Do we send the position'),
                },
              ],
            },
          ],
        },
      },
    },
    {
      templateId: 'flowchart',
      title: 'What to do when the fog comes',
      template: {
        case: 'flowchartTemplate',
        value: {
          nodes: [
            {
              id: 'stop',
              title: 'Stop',
              content: 'Nobody walks while they are thinking.',
              type: FlowchartNodeType.START,
              sources: said('First, stop'),
            },
            {
              id: 'map',
              title: 'Do you know where you are?',
              type: FlowchartNodeType.DECISION,
              sources: said('look at the map'),
            },
            {
              id: 'handrail',
              title: 'Follow the nearest handrail',
              content: 'Take a bearing to it first.',
              type: FlowchartNodeType.END,
              sources: said('the nearest handrail'),
            },
            {
              id: 'path',
              title: 'Can you see the path?',
              type: FlowchartNodeType.DECISION,
              sources: said('as long as you can see the path'),
            },
            {
              id: 'back',
              title: 'Go back to the last point you were sure of',
              type: FlowchartNodeType.STEP,
              sources: said('the last point that you were sure of'),
            },
            {
              id: 'stay',
              title: 'Stay, keep warm, call for help',
              type: FlowchartNodeType.END,
              sources: said('put on everything warm'),
            },
          ],
          edges: [
            { fromNodeId: 'stop', toNodeId: 'map' },
            { fromNodeId: 'map', toNodeId: 'handrail', label: 'yes' },
            { fromNodeId: 'map', toNodeId: 'path', label: 'no' },
            { fromNodeId: 'path', toNodeId: 'back', label: 'yes' },
            { fromNodeId: 'path', toNodeId: 'stay', label: 'no' },
            { fromNodeId: 'back', toNodeId: 'map' },
          ],
        },
      },
    },
    {
      templateId: 'knowledge',
      template: {
        case: 'knowledgePointsTemplate',
        value: {
          knowledgePoints: [
            {
              knowledgePointId: 'bearing',
              title: 'Bearing',
              definition: 'The angle between north and the direction you want to walk, clockwise in degrees.',
              explanation: 'East is 90°, south is 180°.',
              sources: said('A bearing is', 'East is ninety'),
            },
            {
              knowledgePointId: 'declination',
              title: 'Declination',
              definition: 'The angle between true north on the map and the magnetic north of the needle.',
              explanation: 'About 11° east around Tromsdal, and it changes a little every year.',
              prerequisiteKnowledgePointIds: ['bearing'],
              sources: said('declination. That', 'eleven degrees to the east'),
              needsReview: true,
            },
            {
              knowledgePointId: 'handrail',
              title: 'Handrail',
              definition: 'Something long in the landscape that can be followed without thinking.',
              explanation: 'A stream, a fence, the shore of a lake.',
              relatedKnowledgePointIds: ['backstop'],
              sources: said('The third idea'),
            },
            {
              knowledgePointId: 'backstop',
              title: 'Backstop',
              definition: 'Something that tells you that you have gone too far.',
              relatedKnowledgePointIds: ['handrail'],
              sources: said('And the last one'),
            },
          ],
        },
      },
    },
    {
      templateId: 'examples',
      template: {
        case: 'examplesTemplate',
        value: {
          examples: [
            {
              exampleId: 'bridge',
              title: 'From the Skar hut to the bridge',
              context: 'On the map the bridge lies at 60°. The declination is 11° east.',
              explanationSteps: [
                'Read the bearing from the map: 60°.',
                'Take away the eastern declination: 60° − 11° = 49°.',
                'Set the compass to 49° and walk.',
              ],
              takeaway:
                'Whoever forgets the declination misses the bridge by almost 200 metres per kilometre.',
              relatedKnowledgePointIds: ['bearing', 'declination'],
              sources: said(
                'the bridge lies at sixty',
                'take it away',
                'Sixty minus eleven',
                'If you forget that',
              ),
            },
          ],
        },
      },
    },
    {
      templateId: 'practice',
      template: {
        case: 'practiceTemplate',
        value: {
          items: [
            {
              practiceItemId: 'set-compass',
              type: PracticeItemType.SINGLE_CHOICE,
              question: 'On the map the bearing is 210°, the declination is 11° east. What do you set?',
              options: [
                { optionId: 'more', content: '221°' },
                { optionId: 'less', content: '199°' },
                { optionId: 'same', content: '210°' },
              ],
              answer: { case: 'choiceAnswer', value: { correctOptionIds: ['less'] } },
              explanation:
                'An eastern declination is taken away from the bearing on the map: 210° − 11° = 199°.',
              difficulty: PracticeDifficulty.INTERMEDIATE,
              relatedKnowledgePointIds: ['declination'],
              sources: said('two hundred and ten degrees', 'ninety-nine'),
            },
            {
              practiceItemId: 'handrails',
              type: PracticeItemType.MULTIPLE_CHOICE,
              question: 'Which of these can serve as a handrail?',
              options: [
                { optionId: 'stream', content: 'A stream' },
                { optionId: 'summit', content: 'A summit' },
                { optionId: 'fence', content: 'A fence' },
                { optionId: 'shore', content: 'The shore of a lake' },
              ],
              answer: { case: 'choiceAnswer', value: { correctOptionIds: ['stream', 'fence', 'shore'] } },
              difficulty: PracticeDifficulty.BASIC,
              relatedKnowledgePointIds: ['handrail'],
              sources: said('The third idea'),
            },
            {
              practiceItemId: 'keep-walking',
              type: PracticeItemType.TRUE_FALSE,
              question: 'In fog it is safest to go straight down.',
              options: [
                { optionId: 'true', content: 'True' },
                { optionId: 'false', content: 'False' },
              ],
              answer: { case: 'choiceAnswer', value: { correctOptionIds: ['false'] } },
              explanation: 'It only feels safe: that is how the two walkers lost the path.',
              difficulty: PracticeDifficulty.BASIC,
              sources: said('because down felt safe'),
            },
            {
              practiceItemId: 'why-circles',
              type: PracticeItemType.SHORT_ANSWER,
              question: 'Why do people walk in circles in fog?',
              answer: {
                case: 'textAnswer',
                value: {
                  answer: 'Because without something to look at they drift to one side without noticing it.',
                },
              },
              difficulty: PracticeDifficulty.ADVANCED,
              sources: said('people drift to one side'),
            },
          ],
        },
      },
    },
    {
      templateId: 'table',
      title: 'Paper, phone or watch',
      template: {
        case: 'tableTemplate',
        value: {
          columns: [
            { columnId: 'tool', title: 'What' },
            { columnId: 'lasts', title: 'Lasts' },
            { columnId: 'position', title: 'Shows where you are' },
            { columnId: 'weakness', title: 'Weak point' },
          ],
          rows: [
            {
              rowId: 'paper',
              cells: { tool: 'Paper map', lasts: 'one afternoon in rain', position: 'no', weakness: 'rain' },
            },
            {
              rowId: 'phone',
              cells: { tool: 'Phone', lasts: 'about 4 hours in the cold', position: 'yes', weakness: 'cold' },
            },
            {
              rowId: 'watch',
              cells: { tool: 'Watch', lasts: 'a whole weekend', weakness: 'too small to plan on' },
            },
          ],
        },
      },
    },
    {
      templateId: 'timeline',
      title: 'A night in October',
      template: {
        case: 'timelineTemplate',
        value: {
          events: [
            {
              time: { case: 'timeText', value: '14:00' },
              title: 'Two walkers leave the Skar hut',
              content: 'The weather is good.',
              sources: said('Last October'),
            },
            {
              time: { case: 'timeText', value: '15:30' },
              title: 'The fog comes in',
              content: 'By four they can’t see the next cairn.',
              sources: said('the fog came in'),
            },
            {
              time: { case: 'timeText', value: '16:40' },
              title: 'They leave the path',
              content: 'Straight down feels safe.',
              sources: said('twenty to five'),
            },
            {
              time: { case: 'timeText', value: '18:10' },
              title: 'They call the rescue team',
              sources: said('They called us'),
            },
            {
              time: { case: 'timeText', value: '21:45' },
              title: 'They are found, 400 metres from the hut',
              sources: said('a quarter to ten'),
            },
            {
              time: { case: 'occurredAt', value: at(today + 1, 10 * 60) },
              title: 'Call with the mapping agency',
              content: 'About the licence for the elevation data.',
              sources: said('call the mapping agency'),
            },
          ],
        },
      },
    },
    {
      templateId: 'risks',
      template: {
        case: 'risksIssuesTemplate',
        value: {
          items: [
            {
              riskIssueId: 'licence',
              type: RiskIssueType.BLOCKER,
              title: 'The licence for the elevation data runs out next month',
              impact: 'Without it the maps have no contour lines.',
              severity: RiskIssueSeverity.CRITICAL,
              status: RiskIssueStatus.OPEN,
              ownerDisplayName: 'Maya Lindqvist',
              dueAt: at(today + 1),
              sources: said('Our licence', 'call the mapping agency'),
            },
            {
              riskIssueId: 'cold',
              type: RiskIssueType.RISK,
              title: 'The fog card dies with the battery',
              description: 'In the cold a phone lasts about four hours.',
              mitigation: 'Warn at thirty per cent, not at five.',
              severity: RiskIssueSeverity.HIGH,
              status: RiskIssueStatus.MITIGATING,
              ownerDisplayName: 'Tom Okafor',
              sources: said('One risk is the cold', 'So warn them early'),
            },
            {
              riskIssueId: 'compass',
              type: RiskIssueType.RISK,
              title: 'Phone compasses are off by twenty degrees next to a magnet',
              mitigation: 'A warning appears when the needle jumps.',
              severity: RiskIssueSeverity.MEDIUM,
              status: RiskIssueStatus.RESOLVED,
              sources: said('off by twenty degrees', 'show a warning'),
            },
            {
              riskIssueId: 'old-maps',
              type: RiskIssueType.ISSUE,
              title: 'Nobody tells people that a downloaded map is out of date',
              severity: RiskIssueSeverity.LOW,
              status: RiskIssueStatus.ACCEPTED,
              sources: said('downloaded the old map', 'Nobody tells them'),
              needsReview: true,
            },
          ],
        },
      },
    },
    {
      templateId: 'conflicts',
      template: {
        case: 'conflictsTemplate',
        value: {
          conflicts: [
            {
              conflictId: 'button',
              type: ConflictType.REQUIREMENT,
              title: 'An emergency button',
              description: 'Fast enough for an emergency, and hard to press by accident.',
              positions: [
                {
                  speaker: speakerNamed('Jonas Weller'),
                  position: 'One tap has to be enough',
                  rationale: 'every minute counts',
                  sources: said('with one tap', 'every minute counts'),
                },
                {
                  speaker: speakerNamed('Elin Aasen'),
                  position: 'No one-tap calls',
                  rationale: 'false alarms take six people out of bed',
                  sources: said('false alarms'),
                },
              ],
              resolution: 'The button has to be held for five seconds.',
              status: ConflictStatus.RESOLVED,
              sources: said('with one tap', "Then that's settled"),
            },
            {
              conflictId: 'position',
              type: ConflictType.VIEWPOINT,
              title: 'Sending the position with the call',
              positions: [
                {
                  speaker: speakerNamed('Tom Okafor'),
                  position: 'Ask first',
                  rationale: 'people should know what they share',
                  sources: said('Do we send the position'),
                },
                {
                  speaker: speakerNamed('Priya Raman'),
                  position: 'Send it',
                  rationale: 'nobody reads a consent text in a snowstorm',
                  sources: said('in a snowstorm'),
                },
              ],
              status: ConflictStatus.DEFERRED,
              sources: said('Do we send the position', 'hear a lawyer first'),
            },
          ],
        },
      },
    },
    {
      templateId: 'questions',
      template: {
        case: 'questionsTemplate',
        value: {
          questions: [
            {
              question: 'Why do people walk in a circle?',
              resolution: {
                case: 'answered',
                value: { answer: 'Without something to look at they drift to one side.' },
              },
              sources: said('in a circle', 'people drift to one side'),
            },
            {
              question: 'Who tells people when a bridge is gone?',
              resolution: {
                case: 'answered',
                value: { answer: 'The wardens report it, and the map is changed within two days.' },
              },
              sources: said('when a bridge is gone', 'The wardens report it'),
            },
            {
              question: 'And those who have already downloaded the old map?',
              resolution: { case: 'open', value: {} },
              sources: said('downloaded the old map'),
            },
          ],
        },
      },
    },
    {
      templateId: 'topics',
      template: {
        case: 'topicsTemplate',
        value: {
          topics: [
            {
              title: 'Finding the way in fog',
              summary: 'Bearing, declination, handrail and backstop, and the order in which to use them.',
              sources: said('A bearing is', 'there is an order'),
            },
            {
              title: 'The fog card',
              summary: 'Five steps in big letters, one tap away on the lock screen, even offline.',
              sources: said('as a fog card', 'one step at a time'),
            },
            {
              title: 'Calling for help',
              summary: 'How to keep the way short for real emergencies and closed for false alarms.',
              sources: said('calls the rescue team'),
            },
          ],
        },
      },
    },
    {
      templateId: 'chapters',
      template: {
        case: 'chaptersTemplate',
        value: {
          chapters: [
            {
              title: 'A night in October',
              summary: 'How two walkers got lost 400 metres from the hut.',
              keyPoints: ['Fog after an hour and a half', 'A map that needed a connection'],
              sources: said('Let me start with a real night'),
            },
            {
              title: 'Four words every walker needs',
              summary: 'Elin explains bearing, declination, handrail and backstop, with an example.',
              keyPoints: ['Eastern declination is **taken away**', '200 metres off per kilometre'],
              sources: said('So, the first idea'),
            },
            {
              title: 'What to do, step by step',
              summary: 'Stop, look, follow, go back, stay.',
              sources: said('there is an order'),
            },
            {
              title: 'What Hutbound builds',
              summary: 'The fog card, the corrected compass and an emergency button.',
              keyPoints: ['In the next release', 'Everything works offline'],
              sources: said("let's talk about Hutbound"),
            },
            {
              title: 'Who does what',
              summary: 'Tasks, translations and a blocker.',
              sources: said('One risk is'),
            },
          ],
        },
      },
    },
    {
      templateId: 'quotes',
      template: {
        case: 'quotesTemplate',
        value: {
          quotes: [
            {
              content: 'The mountain doesn’t care how good your app is. Turn around early.',
              speaker: 'Elin Aasen',
              context: 'Her last word to the team',
              source: said("the mountain doesn't care")[0],
            },
            {
              content: 'Nobody reads a consent text in a snowstorm.',
              speaker: 'Priya Raman',
              source: said('in a snowstorm')[0],
            },
            {
              content: 'I’m happy when an app asks us before the accident, and not after it.',
              speaker: 'Elin Aasen',
              source: said('before the accident')[0],
            },
          ],
        },
      },
    },
    {
      templateId: 'speakers',
      template: {
        case: 'speakersTemplate',
        value: {
          speakers: [
            {
              speaker: speakerNamed('Elin Aasen'),
              summary: 'Explained how people lose and find their way, and warned of false alarms.',
              keyPoints: ['One step at a time, in big letters', 'Warn of an empty battery early'],
              sources: said('Let me start', 'false alarms'),
            },
            {
              speaker: speakerNamed('Maya Lindqvist'),
              summary: 'Led the workshop and put the fog card into the next release.',
              sources: said("We've decided"),
            },
            {
              speaker: speakerNamed('Tom Okafor'),
              summary: 'Wants everything to work offline, and asks before positions are shared.',
              sources: said('has to work offline', 'Do we send the position'),
            },
            {
              speaker: speakerNamed('Priya Raman'),
              summary: 'Proposed the fog card and draws it.',
              sources: said('as a fog card', 'test it with gloves'),
            },
          ],
        },
      },
    },
    {
      templateId: 'mindmap',
      template: {
        case: 'mindmapTemplate',
        value: {
          root: {
            title: 'Lost in fog',
            content: 'What happens, what helps, what Hutbound builds',
            children: [
              {
                title: 'What happens',
                children: [
                  { title: 'People drift to one side', sources: said('people drift to one side') },
                  { title: 'Straight down feels safe', sources: said('because down felt safe') },
                ],
                sources: said('Let me start'),
              },
              {
                title: 'What helps',
                children: [
                  {
                    title: 'Tools',
                    children: [
                      { title: 'Map and bearing', sources: said('A bearing is') },
                      { title: 'Compass and declination', sources: said('declination. That') },
                    ],
                  },
                  {
                    title: 'The landscape',
                    content: 'Handrails lead, backstops stop.',
                    sources: said('The third idea', 'And the last one'),
                  },
                ],
              },
              {
                title: 'What Hutbound builds',
                content: 'In the next release',
                children: [
                  { title: 'Fog card', sources: said('as a fog card') },
                  { title: 'Corrected compass', sources: said('already taken away') },
                  { title: 'Emergency button', sources: said("Then that's settled") },
                ],
              },
            ],
          },
        },
      },
    },
    {
      templateId: 'graph',
      needsReview: true,
      template: {
        case: 'knowledgeGraphTemplate',
        value: {
          nodes: [
            {
              nodeId: 'elin',
              label: 'Elin Aasen',
              type: KnowledgeGraphNodeType.PERSON,
              description: 'Leads the mountain rescue team in Tromsdal',
              sources: said('has led the mountain rescue'),
            },
            {
              nodeId: 'fog',
              label: 'Finding the way in fog',
              type: KnowledgeGraphNodeType.TOPIC,
              sources: said('The goal today'),
            },
            {
              nodeId: 'card',
              label: 'Fog card',
              type: KnowledgeGraphNodeType.ARTIFACT,
              sources: said('as a fog card'),
            },
            {
              nodeId: 'release',
              label: 'In the next release',
              type: KnowledgeGraphNodeType.DECISION,
              sources: said("We've decided"),
            },
            {
              nodeId: 'licence',
              label: 'Licence for the elevation data',
              type: KnowledgeGraphNodeType.ISSUE,
              sources: said('Our licence'),
            },
          ],
          edges: [
            { fromNodeId: 'elin', toNodeId: 'fog', label: 'explains', sources: said('Let me start') },
            {
              fromNodeId: 'card',
              toNodeId: 'fog',
              label: 'helps with',
              sources: said('walk people through'),
            },
            { fromNodeId: 'release', toNodeId: 'card', label: 'brings', sources: said("We've decided") },
            { fromNodeId: 'licence', toNodeId: 'release', label: 'blocks', sources: said('Our licence') },
          ],
        },
      },
    },
  ];

  // `create` turns the nested plain objects into messages and fills the fields left out with their
  // defaults; it doesn't check ids or whether an entry has sources. Both times are the end of the
  // talk: `getTime` and `durationMs` count milliseconds, so a start at 10:00 and a duration of
  // 3,600,000 would give 11:00. They are equal, as in a document not changed since it was made,
  // although the content section carries its own `lastEditedAt`. The revision is written `1n`
  // because 64-bit fields are bigints here, which is also why the overview wraps the duration in
  // `BigInt`.
  return create(SummarizeDocumentSchema, {
    documentId,
    title: 'Finding the way in fog',
    language: 'en',
    resolvedMode: SummaryMode.MEETING,
    revision: 1n,
    generatedAt: timestampFromDate(new Date(startedAt.getTime() + workshop.durationMs)),
    updatedAt: timestampFromDate(new Date(startedAt.getTime() + workshop.durationMs)),
    templates: sections,
  });
}
