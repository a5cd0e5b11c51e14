// What is sent to accept suggestions, and what comes back for each.
import type {
  AcceptSuggestionsResultRecord,
  SuggestionRecord,
  SuggestionSkipReason,
} from '../../api/records/suggestion';
import type { SuggestionAcceptance, VoiceprintOverride } from '../../api/suggestions';

/** The user's own words for a voice. */
export type VoiceprintName = Pick<VoiceprintOverride, 'suggested_display_name'> & {
  speaker_subject?: 'self' | 'other';
};
/** By suggestion. */
export type VoiceprintNames = Record<string, VoiceprintName>;

/** By suggestion. */
export type SkipReasons = ReadonlyMap<string, SuggestionSkipReason>;

export function toAcceptance(item: SuggestionRecord, name: VoiceprintName | undefined): SuggestionAcceptance {
  return {
    suggestion_id: item.suggestion_id,
    expected_etag: item.etag,
    // The names of a person are to be recognised in the next recording.
    also_create_hotwords: item.kind === 'profile_relation',
    voiceprint_override:
      name && item.voiceprint ? { ...name, occurrences: item.voiceprint.occurrences } : undefined,
  };
}

/** Of all that were sent and not accepted; the service may say nothing about some. */
export function skipReasons(
  sent: readonly string[],
  { accepted, skipped }: AcceptSuggestionsResultRecord,
): SkipReasons {
  const acceptedIds = new Set(accepted.map(({ suggestion_id }) => suggestion_id));
  const reasons = new Map(skipped.map(({ suggestion_id, reason }) => [suggestion_id, reason]));
  return new Map(sent.filter((id) => !acceptedIds.has(id)).map((id) => [id, reasons.get(id) ?? 'unknown']));
}
