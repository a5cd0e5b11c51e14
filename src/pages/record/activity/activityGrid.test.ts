import { expect, test } from 'vitest';
import { buildActivityHeatmap, visibleHeatmapWeeks } from './activityGrid';

const day = (date: string, count: number, intensity = 1) => ({
  day: date,
  moment_count: count,
  recording_seconds: 60,
  intensity,
});

test('shows as many weeks as fit', () => {
  expect([0, 200, 869.5, 869.6, 2000].map(visibleHeatmapWeeks)).toEqual([1, 12, 51, 52, 52]);
});

test('a first column without room for its month leaves the name to the next', () => {
  // Mondays: 29 January, 5 and 12 February.
  const { weeks } = buildActivityHeatmap([], '2024-02-14', 3);
  expect(weeks.map(({ month }) => month)).toEqual([undefined, 2, undefined]);
  expect(weeks[2]!.days.filter(({ isFuture }) => isFuture)).toHaveLength(4);
});

test('a streak ends today', () => {
  const days = [day('2024-02-11', 1), day('2024-02-12', 2), day('2024-02-13', 1, 7)];
  expect(buildActivityHeatmap(days, '2024-02-13', 2)).toMatchObject({ currentStreak: 3, thisWeekCount: 3 });
  expect(buildActivityHeatmap(days, '2024-02-14', 2).currentStreak).toBe(0);
  expect(buildActivityHeatmap(days, '2024-02-13', 2).weeks[1]!.days[1]!.intensity).toBe(4);
});
