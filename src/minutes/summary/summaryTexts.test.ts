import { expect, test } from 'vitest';
import { clipText } from './summaryExcerpt';
import { summaryLeadText } from './summaryTexts';

test('the lead is the first paragraph, unless the full content begins with the same words', () => {
  const summary = 'We ship in May.\nJonas writes the notes.\n \nThe rest is detail.';
  expect(summaryLeadText(summary, [])).toBe('We ship in May.\nJonas writes the notes.');
  expect(summaryLeadText('We ship\nin May.', ['We ship in  May. And more.'])).toBe('');
  expect(summaryLeadText(' ', [])).toBe('');
});

test('an excerpt never ends in half a character', () => {
  expect(clipText('Hi 👋', 4)).toBe('Hi…');
  expect(clipText('Hi 👋', 5)).toBe('Hi 👋');
});
