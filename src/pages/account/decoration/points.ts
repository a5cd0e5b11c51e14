// The points of light: grains that drift with the river, stars that keep to their place, and one fragment for each quote.
import { clamp } from '../../../core/util/numbers';
import { memoryFragments } from './memoryFragments';
import { isNarrow, riverEnd, riverHeight, type Stage } from './stage';

export type Tone = 'accent' | 'blue' | 'warm' | 'ink';

export interface Grain {
  kind: 'river' | 'star';
  x: number;
  y: number;
  /** Stars are pulled back to it. */
  home: { x: number; y: number };
  /**
   * Page units from the river's middle line, negative above it. Only river grains are moved by it.
   */
  lane: number;
  /** Page units a millisecond. */
  velocity: { x: number; y: number };
  radius: number;
  tone: Tone;
  phase: number;
}

/**
 * `x` and `y` follow from `progress` and `lane`: `moveFragment` writes them anew at each call, so
 * a place set by hand doesn't last.
 */
export interface Fragment {
  index: number;
  /** From 0 to 1 along the river. */
  progress: number;
  lane: number;
  x: number;
  y: number;
  /**
   * Share of the river per millisecond: at 1.05e-5 a whole run takes about 95 seconds.
   */
  speed: number;
  bobSpeed: number;
  twinklePhase: number;
  twinkleSpeed: number;
}

/** Where stars gather, in fractions of the window: centre and spread. */
const constellations = [
  { x: 0.13, y: 0.2, spreadX: 0.22, spreadY: 0.18 },
  { x: 0.54, y: 0.15, spreadX: 0.22, spreadY: 0.14 },
  { x: 0.18, y: 0.82, spreadX: 0.24, spreadY: 0.14 },
  { x: 0.72, y: 0.78, spreadX: 0.16, spreadY: 0.16 },
];
const riverShare = 0.76;
const farthestFromHome = 38;

/** Random within `spread` around 0. */
const around = (spread: number) => (Math.random() - 0.5) * spread;

/**
 * River grains come first and stars after them. `gatherGrain` places a grain by its index, so the
 * order has to stay as it is.
 */
export function createGrains(stage: Stage): Grain[] {
  const count = stage.width < 600 ? 56 : stage.width < 1000 ? 92 : 138;
  return Array.from({ length: count }, (_, index) => {
    // Index 0 divides by both numbers and turns blue, because that is asked first.
    const tone = index % 19 === 0 ? 'blue' : index % 41 === 0 ? 'warm' : 'ink';
    const grain = { tone, lane: randomLane(stage), phase: Math.random() * 2 * Math.PI } as const;
    // Of 138 grains, 104 belong to the river and 34 are stars.
    if (index < Math.floor(riverShare * count)) {
      const x = Math.random() * riverEnd(stage);
      const y = riverHeight(stage, x, grain.lane);
      const radius = index % 10 === 0 ? 1.35 : 0.55 + Math.random() * 0.42;
      const velocity = { x: 0.008 + Math.random() * 0.014, y: 0 };
      return { ...grain, kind: 'river', x, y, home: { x, y }, radius, velocity };
    }
    const { x: centreX, y: centreY, spreadX, spreadY } = constellations[index % 4]!;
    // `around` reaches half the spread to either side: 0.13 with a spread of 0.22 covers 0.02 to
    // 0.24 of the width.
    const x = (centreX + around(spreadX)) * stage.width;
    const y = (centreY + around(spreadY)) * stage.height;
    const radius = index % 12 === 0 ? 1.35 : 0.72 + Math.random() * 0.35;
    return {
      ...grain,
      kind: 'star',
      x,
      y,
      home: { x, y },
      radius,
      velocity: { x: around(0.035), y: around(0.035) },
    };
  });
}

function randomLane(stage: Stage): number {
  return around(isNarrow(stage) ? 76 : 0.22 * stage.height);
}

export function moveGrain(grain: Grain, stage: Stage, time: number, elapsed: number): void {
  const { velocity, home, phase } = grain;
  grain.x += velocity.x * elapsed;
  if (grain.kind === 'river') {
    // A grain leaves 18 units past the end and enters again left of the window. Its height is set
    // at once, or it would glide there from the height of the river's other end.
    if (grain.x > riverEnd(stage) + 18) {
      grain.x = -36;
      grain.lane = randomLane(stage);
      grain.y = riverHeight(stage, grain.x, grain.lane);
    }
    // Closes about 3% of the gap in a frame of 16 ms, which also leads grains back after a
    // gathering. The limit of 1 keeps a pause of more than 500 ms from throwing them past the
    // river.
    grain.y += (riverHeight(stage, grain.x, grain.lane) - grain.y) * Math.min(1, elapsed * 0.002);
    return;
  }
  grain.y += velocity.y * elapsed + Math.sin(time * 0.0006 + phase) * 0.02;
  if (Math.hypot(grain.x - home.x, grain.y - home.y) > farthestFromHome) {
    // Turned towards home rather than just reversed: a star that is still too far out at the next
    // call would otherwise turn away again.
    velocity.x = Math.abs(velocity.x) * Math.sign(home.x - grain.x);
    velocity.y = Math.abs(velocity.y) * Math.sign(home.y - grain.y);
  }
}

/** Towards the brand's ring, which two half rings make: even points the one, odd points the other. */
export function gatherGrain(grain: Grain, index: number, count: number, stage: Stage): void {
  const radius = Math.min(stage.width, stage.height) * 0.19;
  // Even points run from -0.75π to 0.25π, odd ones from there to 1.25π, which closes the circle.
  const turn = (index / count) * Math.PI + (index % 2 === 0 ? -0.75 : 0.25) * Math.PI;
  const thickness = 1 + ((index % 7) - 3) * 0.022;
  const x = 0.39 * stage.width + Math.cos(turn) * radius * thickness;
  const y = 0.5 * stage.height + Math.sin(turn) * radius * thickness;
  // Each call covers 7.5% of the way that is left, so after ten calls about 46% remains. The
  // velocity stays untouched for `moveGrain` to go on with.
  grain.x += (x - grain.x) * 0.075;
  grain.y += (y - grain.y) * 0.075;
}

export function createFragments(stage: Stage): Fragment[] {
  const count = memoryFragments.length;
  return memoryFragments.map((_, index) => {
    // Fragments start evenly spread in the order of their index. The factor 37 sets the twinkling
    // of neighbours apart, so that light doesn't simply run along the row.
    const fragment = {
      index,
      progress: (index / count + Math.random() * 0.018) % 1,
      lane: around(isNarrow(stage) ? 42 : 74),
      x: 0,
      y: 0,
      speed: 1.05e-5 + (index % 11) * 2.4e-7,
      bobSpeed: 6.2e-4 + (index % 5) * 3.5e-5,
      twinklePhase: (((37 * index) % count) / count) * 2 * Math.PI + Math.random() * 0.06,
      twinkleSpeed: 6e-4 + (index % 7) * 1.9e-5,
    };
    // Without this the fragment would stand at (0, 0) until the first frame.
    moveFragment(fragment, stage, 0, 0);
    return fragment;
  });
}

export function moveFragment(fragment: Fragment, stage: Stage, time: number, elapsed: number): void {
  fragment.progress = (fragment.progress + fragment.speed * elapsed) % 1;
  // Both ends lie a little outside the river: with its end at 800, x runs from -22 to 810 before
  // it starts over.
  fragment.x = -22 + fragment.progress * (riverEnd(stage) + 32);
  const bob = Math.sin(time * fragment.bobSpeed + fragment.index) * 3;
  fragment.y = riverHeight(stage, fragment.x, fragment.lane) + bob;
}

/** From 0 to 1: mostly dark, with a short bright moment. */
export function twinkle({ twinklePhase, twinkleSpeed }: Fragment, time: number): number {
  // The power leaves only the peak: a sine of 0.9 gives 0.15, one of 0.5 next to nothing.
  return Math.max(0, Math.sin(time * twinkleSpeed + twinklePhase)) ** 18;
}

/** The nearest fragment within reach of (x, y) that may show. */
export function nearestFragment(
  fragments: readonly Fragment[],
  { x, y }: { x: number; y: number },
  reach: number,
  isVisible: (fragment: Fragment) => boolean,
): Fragment | undefined {
  let nearest: Fragment | undefined;
  // Starts as the reach and shrinks to the best distance so far. A fragment exactly at the reach
  // still counts, and of two equally near the later one wins.
  let distance = reach;
  for (const fragment of fragments) {
    const to = Math.hypot(fragment.x - x, fragment.y - y);
    if (to > distance || !isVisible(fragment)) continue;
    nearest = fragment;
    distance = to;
  }
  return nearest;
}

/** How strongly a signal that began `age` ago at `start` lights up a fragment: it sweeps on, and fades. */
export function signalStrength(index: number, start: number, age: number): number {
  const count = memoryFragments.length;
  const fraction = clamp(age / signalMs, 0, 1);
  if (fraction === 1) return 0;
  // The front passes 18 indexes in 900 ms, and the row is closed to a ring, so that it runs from
  // the last fragment on to the first. Started at 0, it is at 9 after 450 ms: fragment 9 gets 0.5,
  // and fragment 12 gets (1 - 3/7) * 0.5, about 0.29.
  const apart = Math.abs(index - ((start + fraction * 18) % count));
  const distance = Math.min(apart, count - apart);
  return Math.max(0, 1 - distance / 7) * (1 - fraction);
}

const signalMs = 900;
