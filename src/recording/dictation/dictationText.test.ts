/*
 * Checks where joining dictated text to existing text adds a space, and how many edits separate
 * two texts.
 */
import { expect, test } from 'vitest';
import { dictationEditDistance, joinDictationText } from './dictationText';

// The ending 。 calls for no space, unlike an ASCII full stop.
test.each([
  ['hello', 'world', 'hello world'],
  ['hello ', 'world', 'hello world'],
  ['hello (', 'world', 'hello (world'],
  ['你好', '世界', '你好 世界'],
  ['(one)', '“two”', '(one) “two”'],
  ['He was young.', 'He was ill.', 'He was young. He was ill.'],
  ['Page 1:', 'one', 'Page 1: one'],
  ['他很年轻。', '他病了。', '他很年轻。他病了。'],
  ['one', ', two', 'one, two'],
  ['', 'world', 'world'],
  ['hello', '', 'hello'],
])('%j and %j', (baseline, text, joined) => {
  expect(joinDictationText(baseline, text)).toBe(joined);
});

test('the distance counts what was changed', () => {
  expect(dictationEditDistance('kitten', 'sitting')).toBe(3);
  expect(dictationEditDistance('', 'abc')).toBe(3);
  // An empty raw text leaves no row, so the refined character count, 3, is returned.
  expect(dictationEditDistance('abc', '')).toBe(3);
  // Splitting only one side into UTF-16 units would stop the emoji matching itself.
  expect(dictationEditDistance('🎈a', '🎈a')).toBe(0);
});
