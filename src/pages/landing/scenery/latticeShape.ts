// The lens of fine structure around the pointer: what it looks like in each phase of the page.
import { clamp, mix } from '../../../core/util/numbers';
import { ambientPhases, type AmbientPhase } from '../ambientSignal';

export interface LatticeShape {
  /** Spacing of the squares, and radius of the lens, in pixels. */
  cell: number;
  radius: number;
  /** How fast the squares thin out toward the rim. */
  falloff: number;
  /** How far they part before the pointer's way, and how far they are pushed outward (or pulled in). */
  part: number;
  radial: number;
  /** How many frames turn in it. */
  rings: number;
  link: number;
  depth: number;
}

const shapes: Record<AmbientPhase, LatticeShape> = {
  wave: { cell: 24, radius: 206, falloff: 2.3, part: 0.55, radial: 0.28, rings: 1.6, link: 74, depth: 0.42 },
  stream: { cell: 25, radius: 234, falloff: 2.2, part: 1, radial: 0.2, rings: 1.9, link: 80, depth: 0.62 },
  grid: { cell: 21, radius: 246, falloff: 1.7, part: 0.42, radial: 0.34, rings: 3, link: 66, depth: 0.92 },
  orbit: { cell: 28, radius: 290, falloff: 2.4, part: 0.62, radial: 0.58, rings: 2.6, link: 116, depth: 0.5 },
  collapse: {
    cell: 19,
    radius: 176,
    falloff: 2.9,
    part: 0.3,
    radial: -0.55,
    rings: 2.2,
    link: 58,
    depth: 0.72,
  },
};

/** `form` lies between the places of two phases while one becomes the other. */
export function latticeShapeAt(form: number): LatticeShape {
  const place = clamp(form, 0, ambientPhases.length - 1);
  const from = shapes[ambientPhases[Math.floor(place)]!];
  const to = shapes[ambientPhases[Math.ceil(place)]!];
  const entries = Object.entries(from).map(([name, value]) => [
    name,
    mix(value, to[name as keyof LatticeShape], place % 1),
  ]);
  return Object.fromEntries(entries) as LatticeShape;
}

/** From 0 to 1; the same for a cell on every frame, so that nothing flickers. */
export function latticeHash(column: number, row: number, salt: number): number {
  let hash = Math.imul(column, 374761393) ^ Math.imul(row, 668265263) ^ Math.imul(salt, 1442695041);
  hash = Math.imul(hash ^ (hash >>> 13), 1274126177);
  return ((hash ^ (hash >>> 16)) >>> 0) / 2 ** 32;
}
