/*
 * Checks the pure calculations behind the composition card: laying shares end to end on the ring,
 * finding the largest, stepping through months and wording durations.
 */
import { beforeAll, expect, test } from 'vitest';
import type { FunctionShareRecord } from '../../../api/records/activity';
import { startLanguage } from '../../../core/language/i18n';
import { formatExpressionDuration, largestShare, ringSegments } from './functionShares';
import { shiftMonth } from './months';

// The duration texts come from the translations, so the language has to be there first.
beforeAll(() => startLanguage('en'));

test('the ring holds what was said, in order, and names the first of equal shares', () => {
  const shares: FunctionShareRecord[] = [
    { function: 'exploration', percent: 40, duration_ms: 1 },
    { function: 'decision', percent: 0, duration_ms: 0 },
    { function: 'action', percent: 40, duration_ms: 1 },
  ];
  // The zero share is dropped without leaving a gap: the next segment starts at 40.
  expect(ringSegments(shares)).toEqual([
    { function: 'exploration', start: 0, end: 40 },
    { function: 'action', start: 40, end: 80 },
  ]);
  expect(largestShare(shares)?.function).toBe('exploration');
  expect(largestShare([])).toBeUndefined();
});

// Steps cross year ends in both directions, also by more than twelve months.
test.each([
  ['2026-01', -1, '2025-12'],
  ['2026-12', 1, '2027-01'],
  ['2026-03', -15, '2024-12'],
])('%s and %i months make %s', (month, months, expected) => {
  expect(shiftMonth(month, months)).toBe(expected);
});

// Half a minute isn't rounded up to 1m, while 89.9 minutes become 90.
test.each([
  [0, '0m'],
  [30_000, 'Less than 1 min'],
  [59.4 * 60_000, '59m'],
  [89.9 * 60_000, '1h 30m'],
])('%i ms read "%s"', (milliseconds, text) => {
  expect(formatExpressionDuration(milliseconds)).toBe(text);
});
