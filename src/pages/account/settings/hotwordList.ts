// Which hotwords are the same, and which of the suggested ones are new.
import type { HotwordRecord } from '../../../api/records/hotword';
import type { SuggestionRecord } from '../../../api/records/suggestion';
import { comparableName } from '../../../core/util/text';

export const mostHotwords = 100;

/** The list with new ones in it. One that is there already is replaced where it stands. */
export function mergeHotwordsByPhrase(
  list: readonly HotwordRecord[],
  created: readonly HotwordRecord[],
): HotwordRecord[] {
  const byPhrase = new Map([...list, ...created].map((hotword) => [comparableName(hotword.phrase), hotword]));
  return [...byPhrase.values()];
}

export function newHotwordSuggestions(
  suggestions: readonly SuggestionRecord[],
  list: readonly HotwordRecord[],
): SuggestionRecord[] {
  const known = new Set(list.map(({ phrase }) => comparableName(phrase)));
  return suggestions.filter(({ hotword }) => hotword && !known.has(comparableName(hotword.phrase)));
}
