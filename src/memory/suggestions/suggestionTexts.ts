// How a suggestion is called wherever it shows.
import type { SuggestionRecord } from '../../api/records/suggestion';
import { i18n } from '../../core/language/i18n';

export function suggestionTitle(suggestion: SuggestionRecord): string {
  const { kind, voiceprint, relation, hotword, todo, goal, schedule_event, relation_edge } = suggestion;
  if (kind === 'voiceprint')
    return voiceprint?.suggested_display_name || i18n.t('suggestions.voiceprint.unnamed');
  return (
    relation?.person_name ??
    hotword?.phrase ??
    todo?.title ??
    goal?.title ??
    schedule_event?.title ??
    (relation_edge && `${relation_edge.from_person_name} · ${relation_edge.to_person_name}`) ??
    suggestion.dedupe_key
  );
}

/** A voice that nobody has named yet: the one suggestion that asks for an answer in words. */
export function isVoiceprintCreateSuggestion({ kind, action }: SuggestionRecord): boolean {
  return kind === 'voiceprint' && action === 'create';
}
