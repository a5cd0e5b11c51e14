import { expect, test } from 'vitest';
import { jumpTargetsOf, matchQuoteLine } from './jumpTargets';

const at = (segment_id: string) => ({ kind: 'transcript' as const, segment_id, start_ms: 0, duration_ms: 0 });

test('an item leads to its lines first, then to its words, and to each only once', () => {
  const targets = jumpTargetsOf([
    { text: ' Hello  World ' },
    { text: 'hello world', locator: at('a') },
    { text: 'Hm', locator: at('b') },
    { text: 'short' },
  ]);
  expect(targets).toEqual([
    { kind: 'segment', segment_id: 'a' },
    { kind: 'segment', segment_id: 'b' },
    { kind: 'quote', text: ' Hello  World ' },
  ]);
});

test('words are found although their end was corrected, but not when their beginning is gone', () => {
  const lines = ['Maya: Good morning', 'Tom: We call the agency tomorrow, right?', 'Tom: We call the agency'];
  expect(matchQuoteLine(lines, 'We call the  AGENCY on Tuesday')).toBe(1);
  expect(matchQuoteLine(lines, 'Yes, we call the agency')).toBe(-1);
  expect(matchQuoteLine(lines, 'right')).toBe(-1);
  // The sentence was deleted; another one that begins alike is not it.
  expect(matchQuoteLine(lines, 'We call it a day and go home')).toBe(-1);
});
