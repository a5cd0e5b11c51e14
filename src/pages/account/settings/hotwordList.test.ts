/*
 * Checks that phrases differing only in case, outer spaces or full-width letters count as one
 * hotword, both when merging and when filtering suggestions.
 */
import { expect, test } from 'vitest';
import type { HotwordRecord } from '../../../api/records/hotword';
import type { SuggestionRecord } from '../../../api/records/suggestion';
import { mergeHotwordsByPhrase, newHotwordSuggestions } from './hotwordList';

const hotword = (hotword_id: string, phrase: string): HotwordRecord => ({ hotword_id, phrase, etag: '1' });
const list = [hotword('1', 'Hutbound'), hotword('2', 'Tromsdal')];

test('an accepted hotword replaces its equal where that stands; others follow at the end', () => {
  // Hotword 3 equals hotword 1 once compared, and a `Map` keeps a key's first position when its
  // value is overwritten. So 3 stands first, and 4, whose phrase is new, comes last.
  const merged = mergeHotwordsByPhrase(list, [hotword('3', ' ＨＵＴbound'), hotword('4', 'Lyngen')]);
  expect(merged.map(({ hotword_id }) => hotword_id)).toEqual(['3', '2', '4']);
});

test('what is a hotword already is not suggested again', () => {
  const suggestions = [' tromsdal ', 'Ｔｒｏｍｓｄａｌ', 'Tromsø'].map(
    (phrase) => ({ hotword: { phrase } }) as SuggestionRecord,
  );
  expect(newHotwordSuggestions(suggestions, list).map((one) => one.hotword?.phrase)).toEqual(['Tromsø']);
});
