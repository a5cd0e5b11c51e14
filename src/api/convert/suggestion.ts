// What the service proposes to remember, and what became of accepted proposals.
import { readJson, timestampToIso } from '../../schema/codec';
import { MemorySource } from '../../schema/gen/common/v1/common_pb';
import {
  AcceptSuggestionsResponseSchema,
  ListSuggestionsResponseSchema,
  RefreshSuggestionsResponseSchema,
  SuggestionAction,
  SuggestionSkipReason,
  type AcceptedSuggestion,
  type SkippedSuggestion,
  type Suggestion,
} from '../../schema/gen/parlevo/v1/suggestion_pb';
import {
  SuggestionKind,
  SuggestionProducer,
  SuggestionResolutionReason,
  type VoiceprintSpeakerRef,
  type VoiceprintSuggestionPayload,
} from '../../schema/gen/suggestion/v1/payload_pb';
import type { ProfileEvidence } from '../../schema/gen/userprofile/v1/profile_pb';
import type { CursorPage } from '../records/shared';
import type {
  AcceptedSuggestionRecord,
  AcceptSuggestionsResultRecord,
  RefreshedSuggestions,
  RelationEdgeSuggestion,
  RelationSuggestion,
  ScheduleSuggestion,
  SkippedSuggestionRecord,
  SuggestionEvidenceRecord,
  SuggestionPayload,
  SuggestionRecord,
  TodoSuggestion,
  VoiceprintOccurrence,
  VoiceprintSuggestion,
} from '../records/suggestion';
import { filteredNames, listedNames, requiredNames } from './enumMaps';
import { toHotwordRecord } from './hotword';
import { toProfileRelationRecord, toRelationRoleRecord } from './profile';
import { speakerSubjectName, toWarningRecords, withoutAbsent } from './shared';
import { toTodoRecord, toTodoSourceTask } from './todo';
import { toVoiceprintRecord } from './voiceprint';

/**
 * Shared by an unusable kind and a missing id, so that both read as the same failure.
 */
const suggestionRequired = 'Invalid API response: suggestion is required';

/**
 * The names say what would be stored, and differ from the payload's field names: a `user_hotword`
 * carries its data under `hotword`, a `profile_relation_edge` under `relation_edge`.
 */
const suggestionKindNames = requiredNames(() => suggestionRequired, {
  [SuggestionKind.PROFILE_RELATION]: 'profile_relation',
  [SuggestionKind.USER_HOTWORD]: 'user_hotword',
  [SuggestionKind.USER_TODO]: 'user_todo',
  [SuggestionKind.PROFILE_RELATION_EDGE]: 'profile_relation_edge',
  [SuggestionKind.SCHEDULE_EVENT]: 'schedule_event',
  [SuggestionKind.VOICEPRINT]: 'voiceprint',
  [SuggestionKind.PROFILE_GOAL]: 'profile_goal',
});

/**
 * A suggestion without a stated action counts as one that creates something new.
 */
const suggestionActionNames = listedNames({
  [SuggestionAction.UNSPECIFIED]: 'create',
  [SuggestionAction.CREATE]: 'create',
  [SuggestionAction.MERGE_INTO_RESOURCE]: 'merge_into_resource',
});

const suggestionProducerNames = filteredNames({
  [SuggestionProducer.KG]: 'kg',
  [SuggestionProducer.SUMMARY]: 'summary',
});

/**
 * Unlike the actions above, no entry here stands for an unspecified reason.
 */
const resolutionReasonNames = listedNames({
  [SuggestionResolutionReason.ALIAS]: 'alias',
  [SuggestionResolutionReason.MISSPELLING]: 'misspelling',
  [SuggestionResolutionReason.RESTATEMENT]: 'restatement',
  [SuggestionResolutionReason.SAME_SOURCE_OBJECT]: 'same_source_object',
});

/**
 * Evidence whose source isn't stated is named "unknown" and not left without a source.
 */
const evidenceSourceNames = listedNames({
  [MemorySource.UNSPECIFIED]: 'unknown',
  [MemorySource.CHAT]: 'chat',
  [MemorySource.PARLEVO_MOMENT]: 'parlevo_moment',
  [MemorySource.LISBORA_READING]: 'lisbora_reading',
  [MemorySource.MANUAL]: 'manual',
  [MemorySource.PARLEVO_PROFILE_GOAL]: 'parlevo_profile_goal',
  [MemorySource.PARLEVO_PROFILE_RELATION]: 'parlevo_profile_relation',
});

/**
 * These names tell why a suggestion that the user accepted was still not carried out. A reason
 * that isn't stated reads "unknown".
 */
const skipReasonNames = listedNames({
  [SuggestionSkipReason.UNSPECIFIED]: 'unknown',
  [SuggestionSkipReason.ALREADY_ACCEPTED]: 'already_accepted',
  [SuggestionSkipReason.DISMISSED]: 'dismissed',
  [SuggestionSkipReason.RESOURCE_EXISTS]: 'resource_exists',
  [SuggestionSkipReason.STALE_ETAG]: 'stale_etag',
  [SuggestionSkipReason.LIMIT_EXCEEDED]: 'limit_exceeded',
  [SuggestionSkipReason.RESOURCE_MISSING]: 'resource_missing',
  [SuggestionSkipReason.INPUT_REQUIRED]: 'input_required',
  [SuggestionSkipReason.SAMPLE_UNUSABLE]: 'sample_unusable',
});

/**
 * Builds the fields that all kinds share and spreads the payload of the one kind over them. It
 * throws when the id is empty, and since the callers map whole lists through it, one such
 * suggestion fails the entire response.
 */
function toSuggestionRecord(suggestion: Suggestion): SuggestionRecord {
  const kind = suggestionKindNames(suggestion.kind);
  if (!suggestion.suggestionId) throw new Error(suggestionRequired);
  // Only empty strings that mean "none", such as the target id, become absent. A score or mention
  // count of 0 is a real value and stays.
  return withoutAbsent<SuggestionRecord>({
    suggestion_id: suggestion.suggestionId,
    kind,
    dedupe_key: suggestion.dedupeKey,
    score: suggestion.score,
    mention_count: suggestion.mentionCount,
    producers: suggestionProducerNames(suggestion.producers),
    evidence: suggestion.evidence.map(toEvidenceRecord),
    first_suggested_at: timestampToIso(suggestion.firstSuggestedAt),
    updated_at: timestampToIso(suggestion.updatedAt),
    etag: suggestion.etag,
    action: suggestionActionNames(suggestion.action),
    target_resource_id: suggestion.targetResourceId || undefined,
    resolution_reason: resolutionReasonNames(suggestion.resolutionReason),
    ...toSuggestionPayload(suggestion.payload),
  });
}

function toEvidenceRecord(evidence: ProfileEvidence): SuggestionEvidenceRecord {
  return withoutAbsent<SuggestionEvidenceRecord>({
    source: evidenceSourceNames(evidence.source),
    external_id: evidence.externalId,
    occurred_at: timestampToIso(evidence.occurredAt),
  });
}

/**
 * Gives an object with at most one field, named after the kind, ready to be spread into the
 * suggestion. Each payload goes through `withoutAbsent` by itself, because the call around the
 * whole suggestion looks only at the top level and wouldn't reach the undefined fields nested in
 * here.
 */
function toSuggestionPayload({ case: kind, value }: Suggestion['payload']): SuggestionPayload {
  switch (kind) {
    case 'relation':
      return {
        relation: withoutAbsent<RelationSuggestion>({
          person_name: value.personName,
          aliases: value.aliases,
          roles: value.roles.map(toRelationRoleRecord),
          reciprocal_roles: value.reciprocalRoles.map(toRelationRoleRecord),
          description: value.description || undefined,
        }),
      };
    case 'hotword':
      // A hotword has nothing optional, so there is nothing to strip.
      return { hotword: { phrase: value.phrase } };
    case 'todo':
      // The content is a message of its own and may be missing. The title then becomes an empty
      // string, so that it is there in any case, while the optional fields are dropped.
      return {
        todo: withoutAbsent<TodoSuggestion>({
          title: value.content?.title ?? '',
          content: value.content?.content || undefined,
          due_at: timestampToIso(value.content?.dueAt),
          assignee_display_name: value.assigneeDisplayName || undefined,
          source_task: toTodoSourceTask(value.content?.sourceTask),
        }),
      };
    case 'relationEdge':
      return {
        relation_edge: withoutAbsent<RelationEdgeSuggestion>({
          from_person_name: value.fromPersonName,
          to_person_name: value.toPersonName,
          description: value.description || undefined,
        }),
      };
    case 'scheduleEvent':
      return {
        schedule_event: withoutAbsent<ScheduleSuggestion>({
          title: value.content?.title ?? '',
          notes: value.content?.notes || undefined,
          start_at: timestampToIso(value.content?.startAt),
          location: value.content?.location || undefined,
        }),
      };
    case 'voiceprint':
      return { voiceprint: toVoiceprintSuggestion(value) };
    case 'goal':
      return {
        goal: withoutAbsent<{ title: string; description?: string }>({
          title: value.content?.title ?? '',
          description: value.content?.description || undefined,
        }),
      };
    default:
      // No payload set, or a case that isn't handled above: the spread adds nothing and the
      // suggestion keeps its shared fields alone.
      return {};
  }
}

/**
 * A voiceprint suggestion rests on the places where the speaker was heard, so an empty list
 * throws. The error passes through `toSuggestionPayload` and fails the whole response.
 */
function toVoiceprintSuggestion(payload: VoiceprintSuggestionPayload): VoiceprintSuggestion {
  if (payload.occurrences.length === 0)
    throw new Error('Invalid API response: voiceprint occurrences are required');
  // `speakerSubjectName` expects something that has a `subject`, so the bare enum value is wrapped
  // to fit. An unspecified subject comes out as "unspecified" and is not dropped.
  return withoutAbsent<VoiceprintSuggestion>({
    suggested_display_name: payload.suggestedDisplayName,
    speaker_subject: speakerSubjectName({ subject: payload.speakerSubject }),
    merge_target_display_name: payload.mergeTargetDisplayName || undefined,
    occurrences: payload.occurrences.map(toVoiceprintOccurrence),
  });
}

/**
 * Moment and speaker together point to one voice in one recording, so neither may be missing. An
 * id of 0 is falsy and is refused like an empty one.
 */
function toVoiceprintOccurrence(occurrence: VoiceprintSpeakerRef): VoiceprintOccurrence {
  if (!occurrence.momentId || !occurrence.speakerId)
    throw new Error('Invalid API response: voiceprint occurrence moment_id/speaker_id are required');
  // `Number` makes plain numbers of the wire's moment id and speaking time. A speaking time of 0
  // stays 0; only an empty sample text is left out.
  return withoutAbsent<VoiceprintOccurrence>({
    moment_id: Number(occurrence.momentId),
    speaker_id: occurrence.speakerId,
    speaking_ms: Number(occurrence.speakingMs),
    segment_count: occurrence.segmentCount,
    sample_text: occurrence.sampleText || undefined,
    occurred_at: timestampToIso(occurrence.occurredAt),
  });
}

/**
 * Joins the one resource that was made for the suggestion with the hotwords made along with it.
 * The list of hotwords is there even when empty, and is separate from the single `hotword` that a
 * hotword suggestion yields.
 */
function toAcceptedRecord(accepted: AcceptedSuggestion): AcceptedSuggestionRecord {
  return {
    suggestion_id: accepted.suggestionId,
    created_hotwords: accepted.createdHotwords.map(toHotwordRecord),
    ...toCreatedResource(accepted.created),
  };
}

/** Relation edges, events and goals are read from their own lists. */
function toCreatedResource({
  case: kind,
  value,
}: AcceptedSuggestion['created']): Partial<AcceptedSuggestionRecord> {
  // Returning an empty object for the other cases, and not a field holding undefined, is what lets
  // `toAcceptedRecord` do without `withoutAbsent`.
  switch (kind) {
    case 'relation':
      return { relation: toProfileRelationRecord(value) };
    case 'hotword':
      return { hotword: toHotwordRecord(value) };
    case 'todo':
      return { todo: toTodoRecord(value) };
    case 'voiceprint':
      return { voiceprint: toVoiceprintRecord(value) };
    default:
      return {};
  }
}

function toSkippedRecord({ suggestionId, reason }: SkippedSuggestion): SkippedSuggestionRecord {
  return withoutAbsent<SkippedSuggestionRecord>({
    suggestion_id: suggestionId,
    reason: skipReasonNames(reason),
  });
}

/**
 * Without page info the token is an empty string, so callers can rely on a string and needn't
 * check for undefined.
 */
export function parseListSuggestionsResponse(body: unknown): CursorPage<SuggestionRecord> {
  const { suggestions, pageInfo } = readJson(ListSuggestionsResponseSchema, body);
  return { items: suggestions.map(toSuggestionRecord), nextPageToken: pageInfo?.nextPageToken ?? '' };
}

/**
 * Unlike the list, a refresh has no pages. Its warnings come beside the suggestions, so a refresh
 * can bring both.
 */
export function parseRefreshSuggestionsResponse(body: unknown): RefreshedSuggestions {
  const { suggestions, refreshedAt, warnings } = readJson(RefreshSuggestionsResponseSchema, body);
  return withoutAbsent<RefreshedSuggestions>({
    suggestions: suggestions.map(toSuggestionRecord),
    refreshed_at: timestampToIso(refreshedAt),
    warnings: toWarningRecords(warnings),
  });
}

/**
 * One request can be accepted in part: what was carried out and what was passed over come in two
 * lists, each in the order of the response. Either list may be empty.
 */
export function parseAcceptSuggestionsResponse(body: unknown): AcceptSuggestionsResultRecord {
  const { accepted, skipped } = readJson(AcceptSuggestionsResponseSchema, body);
  return { accepted: accepted.map(toAcceptedRecord), skipped: skipped.map(toSkippedRecord) };
}
