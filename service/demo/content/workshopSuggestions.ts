// What the workshop suggests for the user's memory, beside what the service finds in it by itself.
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromDate } from '@bufbuild/protobuf/wkt';
import { MemorySource } from '../../../src/schema/gen/common/v1/common_pb';
import {
  SuggestionCandidateSchema,
  SuggestionKind,
  SuggestionProducer,
  type SuggestionCandidate,
} from '../../../src/schema/gen/suggestion/v1/payload_pb';
import {
  ParlevoInferredGoalKind,
  ParlevoProfileRelationType,
} from '../../../src/schema/gen/userprofile/v1/profile_pb';
import { instantOf, localDay, weekdayInWeek } from '../../minutes/dates';
import type { AboutMaterial } from '../../minutes/minutes';

/**
 * Taken from the schema, so that the compiler checks that the name in `case` and the shape of
 * `value` belong together.
 */
type Payload = MessageInitShape<typeof SuggestionCandidateSchema>['payload'];

/**
 * Thursday is 4 whether the week is counted from Sunday as 0 or from Monday as 1.
 */
const thursday = 4;

/**
 * Builds three suggestions from one moment: a meeting, a relation and a goal. Only the key of the
 * meeting contains the moment's id; the other two keys are the same for whichever moment is passed
 * in. The quotes are sentences of the workshop, so the function fits no other talk.
 */
export function workshopSuggestions({ momentId, startedAt, timeZone }: AboutMaterial): SuggestionCandidate[] {
  const occurredAt = timestampFromDate(startedAt);
  // The start becomes a day in the given time zone before the weekday is looked for, because the
  // UTC date can be another one: 23:30 UTC is already the next day in Oslo.
  const nextThursday = weekdayInWeek(localDay(startedAt, timeZone), thursday, 1);
  // Adds what the three have in common. The start of the moment serves both as the time of the
  // suggestion and as that of its evidence, and the single quote goes with a mention count of 1.
  const suggest = (kind: SuggestionKind, dedupeKey: string, quote: string, payload: Payload) =>
    create(SuggestionCandidateSchema, {
      kind,
      producer: SuggestionProducer.SUMMARY,
      dedupeKey,
      score: 80,
      mentionCount: 1,
      evidence: [{ source: MemorySource.PARLEVO_MOMENT, externalId: momentId, occurredAt, quote }],
      occurredAt,
      payload,
    });

  // Times are given as minutes of the local day: 10 * 60 is ten o'clock, as in the quote, and 11 *
  // 60 ends the meeting an hour later, which nobody says in the talk. The key of the relation
  // repeats its two names in lower case, from whom first and to whom second, so names and key have
  // to change together.
  return [
    suggest(
      SuggestionKind.SCHEDULE_EVENT,
      `schedule:${momentId}:drawings`,
      "Then let's meet again next Thursday at ten and look at the drawings.",
      {
        case: 'scheduleEvent',
        value: {
          content: {
            title: 'Look at the drawings of the fog card',
            notes: 'Priya brings gloves.',
            startAt: timestampFromDate(instantOf(nextThursday, 10 * 60, timeZone)),
            endAt: timestampFromDate(instantOf(nextThursday, 11 * 60, timeZone)),
            location: 'Office',
          },
          participantDisplayNames: ['Priya Raman', 'Tom Okafor', 'Jonas Weller'],
        },
      },
    ),
    suggest(
      SuggestionKind.PROFILE_RELATION_EDGE,
      'edge:priya raman:elin aasen',
      "I'll draw the fog card by Friday and test it with gloves.",
      {
        case: 'relationEdge',
        value: {
          fromPersonName: 'Priya Raman',
          toPersonName: 'Elin Aasen',
          roles: [{ type: ParlevoProfileRelationType.COLLABORATOR }],
          description: 'Test the fog card together',
        },
      },
    ),
    suggest(
      SuggestionKind.PROFILE_GOAL,
      'goal:fog card before the snow',
      'What do we build before the snow comes?',
      {
        case: 'goal',
        value: {
          content: {
            title: 'Release the fog card before the first snow',
            description: 'Five steps in big letters, even offline.',
            kind: ParlevoInferredGoalKind.MILESTONE,
          },
        },
      },
    ),
  ];
}
