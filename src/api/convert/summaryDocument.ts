// The minutes: a document of sections. Nothing in here fails; whatever the service leaves out has a stand-in.
import { i18n } from '../../core/language/i18n';
import { readJson, timestampToIso } from '../../schema/codec';
import {
  GetDocumentResponseSchema,
  TemplateOrigin,
  type SummarizeDocument,
  type SummarizeTemplate,
} from '../../schema/gen/summary/v1/document_pb';
import {
  ContentItemType,
  FlowchartNodeType,
  TaskStatus,
  type MindmapNode as MindmapNodeMessage,
  type Task,
  type TimelineEvent as TimelineEventMessage,
} from '../../schema/gen/summary/v1/sections_pb';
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
  type Conflict as ConflictMessage,
  type KnowledgeGraphTemplate,
  type PracticeItem as PracticeItemMessage,
  type RiskIssue as RiskIssueMessage,
} from '../../schema/gen/summary/v1/sections_more_pb';
import type { SourceReference } from '../../schema/gen/summary/v1/source_pb';
import type {
  Conflict,
  ConflictPosition,
  ContentItem,
  Decision,
  FlowchartEdge,
  FlowchartNode,
  KnowledgeGraphEdge,
  KnowledgeGraphNode,
  KnowledgePoint,
  LearningExample,
  MindmapNode,
  PracticeAnswer,
  PracticeItem,
  Question,
  Quote,
  RiskIssue,
  SourceLocator,
  SourceReferenceRecord,
  SummaryDocumentRecord,
  SummarySectionContent,
  SummarySectionRecord,
  SummaryTaskRecord,
  TimelineEvent,
} from '../records/summaryDocument';
import { defaultedNames, listedNames, twoValuedNames } from './enumMaps';
import { speakerDisplayName, withoutAbsent } from './shared';

/**
 * The first argument is the name for a value that the list doesn't hold, so a task without a
 * status shows up as pending.
 */
const taskStatusNames = defaultedNames('pending', {
  [TaskStatus.PENDING]: 'pending',
  [TaskStatus.IN_PROGRESS]: 'in_progress',
  [TaskStatus.COMPLETED]: 'completed',
  [TaskStatus.CANCELLED]: 'cancelled',
});

/**
 * An item without a type is ordinary text: it gets no special mark.
 */
const contentItemKindNames = defaultedNames('normal', {
  [ContentItemType.NORMAL]: 'normal',
  [ContentItemType.DECISION]: 'decision',
  [ContentItemType.ACTION]: 'action',
  [ContentItemType.RISK]: 'risk',
  [ContentItemType.QUESTION]: 'question',
});

const flowchartNodeTypeNames = defaultedNames('step', {
  [FlowchartNodeType.START]: 'start',
  [FlowchartNodeType.STEP]: 'step',
  [FlowchartNodeType.DECISION]: 'decision',
  [FlowchartNodeType.END]: 'end',
});

const practiceItemTypeNames = defaultedNames('short_answer', {
  [PracticeItemType.SINGLE_CHOICE]: 'single_choice',
  [PracticeItemType.MULTIPLE_CHOICE]: 'multiple_choice',
  [PracticeItemType.TRUE_FALSE]: 'true_false',
  [PracticeItemType.SHORT_ANSWER]: 'short_answer',
});

const practiceDifficultyNames = listedNames({
  [PracticeDifficulty.BASIC]: 'basic',
  [PracticeDifficulty.INTERMEDIATE]: 'intermediate',
  [PracticeDifficulty.ADVANCED]: 'advanced',
});

/**
 * "unknown" isn't among the listed roles, so a reader can tell a role that wasn't stated from a
 * real one. Attendance, severity and the status of a risk work the same way.
 */
const participantRoleNames = defaultedNames('unknown', {
  [MeetingParticipantRole.ORGANIZER]: 'organizer',
  [MeetingParticipantRole.HOST]: 'host',
  [MeetingParticipantRole.ATTENDEE]: 'attendee',
  [MeetingParticipantRole.OBSERVER]: 'observer',
});

const attendanceNames = defaultedNames('unknown', {
  [MeetingAttendanceStatus.PRESENT]: 'present',
  [MeetingAttendanceStatus.ABSENT]: 'absent',
  [MeetingAttendanceStatus.PARTIAL]: 'partial',
});

const riskIssueTypeNames = defaultedNames('risk', {
  [RiskIssueType.RISK]: 'risk',
  [RiskIssueType.ISSUE]: 'issue',
  [RiskIssueType.BLOCKER]: 'blocker',
});

const severityNames = defaultedNames('unknown', {
  [RiskIssueSeverity.LOW]: 'low',
  [RiskIssueSeverity.MEDIUM]: 'medium',
  [RiskIssueSeverity.HIGH]: 'high',
  [RiskIssueSeverity.CRITICAL]: 'critical',
});

const riskIssueStatusNames = defaultedNames('unknown', {
  [RiskIssueStatus.OPEN]: 'open',
  [RiskIssueStatus.MITIGATING]: 'mitigating',
  [RiskIssueStatus.RESOLVED]: 'resolved',
  [RiskIssueStatus.ACCEPTED]: 'accepted',
});

const conflictTypeNames = defaultedNames('viewpoint', {
  [ConflictType.FACT]: 'fact',
  [ConflictType.VIEWPOINT]: 'viewpoint',
  [ConflictType.REQUIREMENT]: 'requirement',
});

const conflictStatusNames = defaultedNames('open', {
  [ConflictStatus.OPEN]: 'open',
  [ConflictStatus.RESOLVED]: 'resolved',
  [ConflictStatus.DEFERRED]: 'deferred',
});

const knowledgeGraphNodeTypeNames = defaultedNames('topic', {
  [KnowledgeGraphNodeType.PERSON]: 'person',
  [KnowledgeGraphNodeType.TOPIC]: 'topic',
  [KnowledgeGraphNodeType.ISSUE]: 'issue',
  [KnowledgeGraphNodeType.ARTIFACT]: 'artifact',
  [KnowledgeGraphNodeType.DECISION]: 'decision',
});

/**
 * Only the one value means that a user edited the section; a section that states no origin counts
 * as generated.
 */
const templateOriginNames = twoValuedNames(TemplateOrigin.USER_EDITED, 'user_edited', 'generated');

/**
 * A source points either at a stretch of a recording or at a stretch of text. With neither the
 * result is undefined, and the caller drops the field, so a reference can have a quote without a
 * place to jump to.
 */
function toSourceLocator({ locator }: SourceReference): SourceLocator | undefined {
  switch (locator.case) {
    case 'transcriptRange':
      return {
        kind: 'transcript',
        segment_id: locator.value.segmentId,
        start_ms: Number(locator.value.startMs),
        duration_ms: Number(locator.value.durationMs),
      };
    case 'textRange':
      // An offset of 0 is the start of the text and must stay, so there is no `|| undefined` here.
      return {
        kind: 'text',
        start_offset: Number(locator.value.startOffset),
        length: Number(locator.value.length),
      };
    default:
      return undefined;
  }
}

function toSourceReferenceRecord(source: SourceReference): SourceReferenceRecord {
  return withoutAbsent<SourceReferenceRecord>({
    speaker: speakerDisplayName(source.speaker),
    text: source.text,
    locator: toSourceLocator(source),
  });
}

/**
 * No sources give an empty list and not a missing field, so `sources` can be looped over without a
 * check.
 */
function toSourceReferenceRecords(sources: readonly SourceReference[]): SourceReferenceRecord[] {
  return sources.map(toSourceReferenceRecord);
}

/**
 * The caller makes `fallbackId` from the task's place, and it is used only when the service sent
 * no id of its own.
 */
function toSummaryTaskRecord(task: Task, fallbackId: string): SummaryTaskRecord {
  const externalTask = task.externalTask;
  // A task with only a title shows it as its content too: a title "Call" without content gives
  // "Call" in both. The external task is kept only with a uri, for without one there is nothing to
  // open.
  return withoutAbsent<SummaryTaskRecord>({
    id: task.taskId || fallbackId,
    title: task.title,
    content: task.content || task.title,
    assignee: task.assigneeDisplayName || undefined,
    status: taskStatusNames(task.status),
    due_at: timestampToIso(task.dueAt),
    external_task: externalTask?.uri ? { provider: externalTask.provider, uri: externalTask.uri } : undefined,
    sources: toSourceReferenceRecords(task.sources),
    needs_review: task.needsReview,
  });
}

/**
 * Also used for the document inside a shared moment, so a change here shows in both places.
 */
export function toSummaryDocumentRecord(document: SummarizeDocument): SummaryDocumentRecord {
  return withoutAbsent<SummaryDocumentRecord>({
    document_id: document.documentId,
    title: document.title || undefined,
    revision: Number(document.revision),
    generated_at: timestampToIso(document.generatedAt),
    sections: document.templates.map(toSummarySectionRecord).filter((section) => section !== null),
  });
}

export function parseGetDocumentResponse(body: unknown): SummaryDocumentRecord {
  const { document } = readJson(GetDocumentResponseSchema, body);
  if (!document) throw new Error('Invalid API response: summary document is required');
  return toSummaryDocumentRecord(document);
}

/** None for a template without content. The index counts those too, so that ids made from it stay the same. */
function toSummarySectionRecord(section: SummarizeTemplate, index: number): SummarySectionRecord | null {
  // With this check done first, `sectionContent` sees only templates that have a case.
  if (!section.template.case) return null;
  const content = sectionContent(section, section.templateId || `tpl-${index}`);
  // The content is spread into the same object, so `kind` and the fields of that kind stand beside
  // the title. Its undefined fields are stripped here as well, but only at the top level; nested
  // records must do that for themselves.
  return withoutAbsent<SummarySectionRecord>({
    id: section.templateId || `${content.kind}-${index}`,
    title: section.title,
    needs_review: section.needsReview,
    origin: templateOriginNames(section.origin),
    last_edited_at: timestampToIso(section.lastEditedAt),
    ...content,
  });
}

/** `prefix` begins the ids of items that have none of their own. */
function sectionContent(section: SummarizeTemplate, prefix: string): SummarySectionContent {
  const { template } = section;
  // A mark on the section counts for each item this is asked about, so an item can be marked
  // although its own flag is false.
  const needsReview = (item: { needsReview: boolean }) => item.needsReview || section.needsReview;

  switch (template.case) {
    // Ids made from the index `i` hold only as long as the order of the items does: if an item is
    // put in front, the ones behind it get other ids.
    case 'todoTemplate':
      return {
        kind: 'todo',
        tasks: template.value.tasks.map((task, i) => toSummaryTaskRecord(task, `${prefix}-task-${i}`)),
      };
    // The running text and the grouped items are both passed on, even when one of them is empty;
    // choosing between them is left to the reader of the record.
    case 'fullContentTemplate':
      return {
        kind: 'full_content',
        content: template.value.fullContent,
        groups: template.value.sections.map(({ title, items }) => ({
          title,
          items: items.map((item) =>
            withoutAbsent<ContentItem>({
              text: item.text,
              kind: contentItemKindNames(item.type),
              assignee_hint: item.assigneeHint || undefined,
              sources: toSourceReferenceRecords(item.sources),
            }),
          ),
        })),
      };
    case 'topicsTemplate':
      // Title and summary are plain strings that may be empty but aren't undefined, so these
      // records need no `withoutAbsent`.
      return {
        kind: 'topics',
        topics: template.value.topics.map(({ title, summary, sources }) => ({
          title,
          summary,
          sources: toSourceReferenceRecords(sources),
        })),
      };
    case 'chaptersTemplate':
      return {
        kind: 'chapters',
        chapters: template.value.chapters.map(({ title, summary, keyPoints, sources }) => ({
          title,
          summary,
          key_points: keyPoints,
          sources: toSourceReferenceRecords(sources),
        })),
      };
    case 'timelineTemplate':
      return { kind: 'timeline', events: template.value.events.map(toTimelineEvent) };
    case 'flowchartTemplate':
      // The edges are taken as they come, even if they name a node that isn't in the list. The
      // knowledge graph below is stricter and checks both ends.
      return {
        kind: 'flowchart',
        nodes: template.value.nodes.map((node, i) =>
          withoutAbsent<FlowchartNode>({
            id: node.id || `${prefix}-node-${i}`,
            title: node.title,
            content: node.content || undefined,
            type: flowchartNodeTypeNames(node.type),
            sources: toSourceReferenceRecords(node.sources),
          }),
        ),
        edges: template.value.edges.map((edge) =>
          withoutAbsent<FlowchartEdge>({
            from: edge.fromNodeId,
            to: edge.toNodeId,
            label: edge.label || undefined,
          }),
        ),
      };
    case 'decisionsTemplate':
      return {
        kind: 'decisions',
        decisions: template.value.decisions.map((decision) =>
          withoutAbsent<Decision>({
            title: decision.title,
            content: decision.content,
            reason: decision.reason || undefined,
            owner: decision.ownerDisplayName || undefined,
            sources: toSourceReferenceRecords(decision.sources),
          }),
        ),
      };
    case 'tableTemplate':
      // Each row holds its cells by column id, not by position. A row may lack a cell for a
      // column, and looking that cell up gives undefined.
      return {
        kind: 'table',
        columns: template.value.columns.map(({ columnId, title }) => ({ id: columnId, title })),
        rows: template.value.rows.map(({ rowId, cells }, i) => ({
          id: rowId || `${prefix}-row-${i}`,
          // Column ids come from the service: without a prototype, a column called "constructor" finds only its own cell.
          cells: Object.assign(Object.create(null) as { [columnId: string]: string }, cells),
        })),
      };
    case 'quotesTemplate':
      // The speaker of a quote is plain text here and not a speaker message, so
      // `speakerDisplayName` isn't needed. There is at most one source, and without it the field
      // is left out.
      return {
        kind: 'quotes',
        quotes: template.value.quotes.map((quote) =>
          withoutAbsent<Quote>({
            content: quote.content,
            speaker: quote.speaker || undefined,
            context: quote.context || undefined,
            source: quote.source && toSourceReferenceRecord(quote.source),
          }),
        ),
      };
    case 'mindmapTemplate': {
      const { root } = template.value;
      // A mind map without a root is still a section, with its title and its kind but no `root`.
      return root ? { kind: 'mindmap', root: toMindmapNode(root) } : { kind: 'mindmap' };
    }
    case 'speakersTemplate':
      // The name is the display name, else the speaker's id, else an empty string. Conflicts use a
      // translated word in that last case.
      return {
        kind: 'speakers',
        speakers: template.value.speakers.map(({ speaker, summary, keyPoints, sources }) => ({
          name: speakerDisplayName(speaker) ?? '',
          summary,
          key_points: keyPoints,
          sources: toSourceReferenceRecords(sources),
        })),
      };
    case 'questionsTemplate':
      // Only an answered question has an `answer`. One marked open and one that says nothing about
      // it look the same in the record.
      return {
        kind: 'questions',
        questions: template.value.questions.map(({ question, resolution, sources }) =>
          withoutAbsent<Question>({
            question,
            answer: resolution.case === 'answered' ? resolution.value.answer : undefined,
            sources: toSourceReferenceRecords(sources),
          }),
        ),
      };
    case 'knowledgePointsTemplate':
      // The flag is worked out with `needsReview`, so a marked section marks all of its points,
      // while an unmarked one leaves each point its own flag.
      return {
        kind: 'knowledge_points',
        points: template.value.knowledgePoints.map((point, i) =>
          withoutAbsent<KnowledgePoint>({
            id: point.knowledgePointId || `${prefix}-point-${i}`,
            title: point.title,
            definition: point.definition,
            explanation: point.explanation || undefined,
            sources: toSourceReferenceRecords(point.sources),
            needs_review: needsReview(point),
          }),
        ),
      };
    case 'examplesTemplate':
      return {
        kind: 'examples',
        examples: template.value.examples.map((example, i) =>
          withoutAbsent<LearningExample>({
            id: example.exampleId || `${prefix}-example-${i}`,
            title: example.title,
            context: example.context,
            steps: example.explanationSteps,
            takeaway: example.takeaway || undefined,
            sources: toSourceReferenceRecords(example.sources),
            needs_review: needsReview(example),
          }),
        ),
      };
    case 'practiceTemplate':
      // The fallback id and the flag are worked out here, because `toPracticeItem` sees only the
      // item and knows neither its place nor its section.
      return {
        kind: 'practice',
        items: template.value.items.map((item, i) =>
          toPracticeItem(item, `${prefix}-item-${i}`, needsReview(item)),
        ),
      };
    case 'meetingOverviewTemplate':
      // A duration of 0 counts as not known. The undefined that stands for it is removed in
      // `toSummarySectionRecord`, not here.
      return {
        kind: 'meeting_overview',
        objective: template.value.objective,
        started_at: timestampToIso(template.value.startedAt),
        duration_ms: Number(template.value.durationMs) || undefined,
        participants: template.value.participants.map((participant, i) => ({
          id: participant.participantId || `${prefix}-participant-${i}`,
          name: participant.displayName,
          role: participantRoleNames(participant.role),
          attendance: attendanceNames(participant.attendanceStatus),
          needs_review: needsReview(participant),
        })),
      };
    case 'risksIssuesTemplate':
      return {
        kind: 'risks_issues',
        items: template.value.items.map((item, i) =>
          toRiskIssue(item, `${prefix}-risk-${i}`, needsReview(item)),
        ),
      };
    case 'conflictsTemplate':
      return {
        kind: 'conflicts',
        conflicts: template.value.conflicts.map((conflict, i) =>
          toConflict(conflict, `${prefix}-conflict-${i}`, needsReview(conflict)),
        ),
      };
    case 'knowledgeGraphTemplate':
      return toKnowledgeGraph(template.value, prefix);
    default:
      // Reached once a newer schema has a kind that this file doesn't know yet.
      return { kind: 'unknown', raw_case: String((template as { case?: string }).case) };
  }
}

/**
 * The time is either a real timestamp or free text such as "in spring". `time_is_text` tells the
 * two apart, so that a reader knows whether the string can be formatted as a date. An event
 * without any time has no `time`, and its flag is false.
 */
function toTimelineEvent({ time, title, content, sources }: TimelineEventMessage): TimelineEvent {
  return withoutAbsent<TimelineEvent>({
    title,
    content,
    time: time.case === 'occurredAt' ? timestampToIso(time.value) : time.value,
    time_is_text: time.case === 'timeText',
    sources: toSourceReferenceRecords(sources),
  });
}

/**
 * Calls itself for the children and so copies the whole tree, keeping the order of the branches. A
 * leaf gets an empty list of children, which is also where the recursion ends.
 */
function toMindmapNode(node: MindmapNodeMessage): MindmapNode {
  return withoutAbsent<MindmapNode>({
    title: node.title,
    content: node.content || undefined,
    children: node.children.map(toMindmapNode),
  });
}

/**
 * `needs_review` already includes the section's flag; reading `item.needsReview` here instead
 * would lose the mark that comes from the section.
 */
function toPracticeItem(item: PracticeItemMessage, fallbackId: string, needs_review: boolean): PracticeItem {
  return withoutAbsent<PracticeItem>({
    id: item.practiceItemId || fallbackId,
    question: item.question,
    type: practiceItemTypeNames(item.type),
    difficulty: practiceDifficultyNames(item.difficulty),
    options: item.options.map(({ optionId, content }) => ({ id: optionId, content })),
    answer: toPracticeAnswer(item.answer),
    explanation: item.explanation || undefined,
    sources: toSourceReferenceRecords(item.sources),
    needs_review,
  });
}

/**
 * Choices are answered with option ids, which refer to the `options` of the same item. An item
 * without an answer gets the kind "none" and not undefined, so that readers can switch on `kind`
 * in every case.
 */
function toPracticeAnswer(answer: PracticeItemMessage['answer']): PracticeAnswer {
  switch (answer.case) {
    case 'choiceAnswer':
      return { kind: 'choice', correct_ids: answer.value.correctOptionIds };
    case 'textAnswer':
      return { kind: 'text', text: answer.value.answer };
    default:
      return { kind: 'none' };
  }
}

function toRiskIssue(item: RiskIssueMessage, fallbackId: string, needs_review: boolean): RiskIssue {
  // Title and description stay even when empty, whereas impact, mitigation and owner are there
  // only when the service filled them in.
  return withoutAbsent<RiskIssue>({
    id: item.riskIssueId || fallbackId,
    title: item.title,
    description: item.description,
    impact: item.impact || undefined,
    mitigation: item.mitigation || undefined,
    type: riskIssueTypeNames(item.type),
    severity: severityNames(item.severity),
    status: riskIssueStatusNames(item.status),
    owner: item.ownerDisplayName || undefined,
    due_at: timestampToIso(item.dueAt),
    sources: toSourceReferenceRecords(item.sources),
    needs_review,
  });
}

/**
 * Each side of the conflict has its own speaker, position and optional rationale. The resolution
 * is text apart from `status`: a conflict marked resolved may come without one.
 */
function toConflict(conflict: ConflictMessage, fallbackId: string, needs_review: boolean): Conflict {
  return withoutAbsent<Conflict>({
    id: conflict.conflictId || fallbackId,
    title: conflict.title,
    description: conflict.description,
    resolution: conflict.resolution || undefined,
    type: conflictTypeNames(conflict.type),
    status: conflictStatusNames(conflict.status),
    positions: conflict.positions.map(({ speaker, position, rationale }) =>
      withoutAbsent<ConflictPosition>({
        speaker: speakerDisplayName(speaker) ?? i18n.t('summary.speakerFallback'),
        position,
        rationale: rationale || undefined,
      }),
    ),
    sources: toSourceReferenceRecords(conflict.sources),
    needs_review,
  });
}

/** An edge to a node that isn't there can't be drawn: it is left out. */
function toKnowledgeGraph(graph: KnowledgeGraphTemplate, prefix: string): SummarySectionContent {
  // The nodes come first because the edges are checked against their final ids. A second node
  // without an id in section "g" becomes "g-kg-1", and an edge may refer to it by that name.
  const nodes = graph.nodes.map((node, i) =>
    withoutAbsent<KnowledgeGraphNode>({
      id: node.nodeId || `${prefix}-kg-${i}`,
      label: node.label,
      type: knowledgeGraphNodeTypeNames(node.type),
      description: node.description || undefined,
      sources: toSourceReferenceRecords(node.sources),
    }),
  );
  const ids = new Set(nodes.map((node) => node.id));
  // Both ends must exist: with nodes "a" and "g-kg-1", an edge from "a" to "gone" is dropped,
  // while one from "a" to "g-kg-1" stays. An edge with an empty end goes too, as no node has an
  // empty id.
  const edges = graph.edges
    .filter((edge) => ids.has(edge.fromNodeId) && ids.has(edge.toNodeId))
    .map((edge): KnowledgeGraphEdge => ({
      from: edge.fromNodeId,
      to: edge.toNodeId,
      label: edge.label,
      sources: toSourceReferenceRecords(edge.sources),
    }));
  // Nodes that lose all their edges this way are still in the list and stand alone.
  return { kind: 'knowledge_graph', nodes, edges };
}
