// The lines of this skin: a cat's tail to play along, and a radar without corners.
import type { RadarPoint } from '../../core/ui/SkinSlot';

type Curve = readonly [start: RadarPoint, leaving: RadarPoint, arriving: RadarPoint, end: RadarPoint];

/** In the units of the kit's rail, 260 by 18. */
const tailCurves: readonly Curve[] = [
  [
    [4, 11],
    [60, 3],
    [110, 15],
    [168, 8],
  ],
  [
    [168, 8],
    [226, 1],
    [240, 6],
    [256, 9],
  ],
];
const stepsPerCurve = 80;

const tailPoints = tailCurves.flatMap((curve, index) =>
  Array.from({ length: stepsPerCurve + 1 }, (_, step) => pointOn(curve, step / stepsPerCurve)).slice(
    index === 0 ? 0 : 1,
  ),
);

/** How far along the tail each of its points lies. */
const tailLengths = tailPoints.reduce<number[]>((lengths, [x, y], index) => {
  const [beforeX, beforeY] = tailPoints[index - 1] ?? [x, y];
  return [...lengths, (lengths.at(-1) ?? 0) + Math.hypot(x - beforeX, y - beforeY)];
}, []);

/** The tail from its root to a share of its length. */
export function tailUntil(progress: number): RadarPoint[] {
  const length = Math.min(1, Math.max(0, progress)) * tailLengths.at(-1)!;
  const next = tailLengths.findIndex((reached) => reached >= length);
  if (next <= 0) return [tailPoints[0]!];
  const share = (length - tailLengths[next - 1]!) / (tailLengths[next]! - tailLengths[next - 1]!);
  return [...tailPoints.slice(0, next), between(tailPoints[next - 1]!, tailPoints[next]!, share)];
}

/** A closed curve through the points; the larger the bend, the rounder. */
export function roundedPath(points: readonly RadarPoint[], bend: number): string {
  if (points.length < 3) return '';
  const at = (index: number) => points[(index + points.length) % points.length]!;
  const words = ([x, y]: RadarPoint) => `${x.toFixed(2)} ${y.toFixed(2)}`;
  /** Beside a point, in the direction from its one neighbour to the other. */
  const handle = (index: number, side: 1 | -1): RadarPoint => {
    const [[x, y], [beforeX, beforeY], [afterX, afterY]] = [at(index), at(index - 1), at(index + 1)];
    const reach = (side * bend) / 3;
    return [x + (afterX - beforeX) * reach, y + (afterY - beforeY) * reach];
  };
  const edges = points.map(
    (_, index) => `C${words(handle(index, 1))} ${words(handle(index + 1, -1))} ${words(at(index + 1))}`,
  );
  return `M${words(at(0))} ${edges.join(' ')} Z`;
}

function pointOn([start, leaving, arriving, end]: Curve, share: number): RadarPoint {
  const rest = 1 - share;
  const along = (axis: 0 | 1) =>
    rest ** 3 * start[axis] +
    3 * rest ** 2 * share * leaving[axis] +
    3 * rest * share ** 2 * arriving[axis] +
    share ** 3 * end[axis];
  return [along(0), along(1)];
}

function between([x, y]: RadarPoint, [nextX, nextY]: RadarPoint, share: number): RadarPoint {
  return [x + (nextX - x) * share, y + (nextY - y) * share];
}
