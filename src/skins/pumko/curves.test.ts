import { expect, test } from 'vitest';
import { roundedPath, tailUntil } from './curves';

test('the paw walks along the tail by its length, from one end to the other', () => {
  const pawAt = (progress: number) => tailUntil(progress).at(-1)!;
  const length = (progress: number) =>
    tailUntil(progress).reduce((sum, [x, y], index, points) => {
      const [beforeX, beforeY] = points[index - 1] ?? [x, y];
      return sum + Math.hypot(x - beforeX, y - beforeY);
    }, 0);

  expect(tailUntil(0)).toEqual([[4, 11]]);
  expect(pawAt(1)).toEqual([256, 9]);
  expect(pawAt(1.2)).toEqual(pawAt(1));
  expect(length(0.5)).toBeCloseTo(length(1) / 2);
  expect(length(0.123)).toBeCloseTo(length(1) * 0.123);
});

test('a rounded path goes through its points, and bends between them', () => {
  const triangle = [
    [0, 0],
    [30, 0],
    [0, 30],
  ] as const;
  expect(roundedPath(triangle, 0.5)).toBe(
    'M0.00 0.00 C5.00 -5.00 30.00 -5.00 30.00 0.00 C30.00 5.00 5.00 30.00 0.00 30.00 C-5.00 30.00 -5.00 5.00 0.00 0.00 Z',
  );
  expect(roundedPath(triangle.slice(1), 0.5)).toBe('');
});
