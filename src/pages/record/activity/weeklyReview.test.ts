import { expect, test } from 'vitest';
import { buildWeeklyReview } from './weeklyReview';

test('days that could not be read are not days without a recording', () => {
  const wednesday = new Date(2026, 2, 4, 12);
  const unknownDays = (days: [] | null) =>
    buildWeeklyReview(days, [], wednesday).points.map(({ unknown }) => unknown);
  expect(unknownDays([])).toEqual([false, false, false, true, true, true, true]);
  expect(unknownDays(null)).toEqual(Array(7).fill(true));
});
