// What the service proposes to remember of one moment. Voices come first: a name for one changes the whole moment.
import { useMemo } from 'react';
import { useShallow } from 'zustand/react/shallow';
import type { SuggestionRecord } from '../../../api/records/suggestion';
import { useSuggestionStore } from '../../../memory/suggestions/suggestionStore';
import { suggestionViewKey } from '../../../memory/suggestions/suggestionViews';

const mostOthers = 10;

export function loadFound(momentId: number, { reset = false } = {}): void {
  const { loadSuggestions } = useSuggestionStore.getState();
  void loadSuggestions('voiceprint', { momentId, reset });
  void loadSuggestions(undefined, { momentId, limit: mostOthers, reset });
}

function useSuggestionsIn(viewKey: string): readonly SuggestionRecord[] {
  return useSuggestionStore(
    useShallow(({ suggestions, suggestionViews }) =>
      (suggestionViews[viewKey]?.ids ?? []).flatMap((id) => suggestions[id] ?? []),
    ),
  );
}

/** Undefined also while a voice may still come: the first to be shown would soon make room for it. */
export function useFirstFound(momentId: number): SuggestionRecord | undefined {
  const voicesKey = suggestionViewKey('voiceprint', momentId);
  const [voice] = useSuggestionsIn(voicesKey);
  const [other] = useSuggestionsIn(suggestionViewKey(undefined, momentId));
  const areVoicesRead = useSuggestionStore(({ suggestionViews }) => {
    const { loaded = false, error } = suggestionViews[voicesKey] ?? {};
    return loaded || error !== undefined;
  });
  return areVoicesRead ? (voice ?? other) : undefined;
}

/** By the id that the speaker has in the transcript. */
export function useUnnamedVoices(momentId: number): ReadonlyMap<string, SuggestionRecord> {
  const voices = useSuggestionsIn(suggestionViewKey('voiceprint', momentId));
  return useMemo(
    () =>
      new Map(
        voices.flatMap((voice) =>
          (voice.voiceprint?.occurrences ?? [])
            .filter(({ moment_id }) => moment_id === momentId)
            .map(({ speaker_id }) => [speaker_id, voice] as const),
        ),
      ),
    [voices, momentId],
  );
}
