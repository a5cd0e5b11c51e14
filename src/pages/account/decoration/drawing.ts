// Draws the river of light and what happens on it. Colours are set once for many strokes, the opacity for each: making a
// colour out of text for every point would cost more than drawing it.
import { readDesignTokenRgb } from '../../../core/ui/designTokens';
import { twinkle, signalStrength, type Fragment, type Grain, type Tone } from './points';
import {
  isNarrow,
  isNearBox,
  isNearForm,
  isOpenPlace,
  riverEnd,
  riverHeight,
  type Box,
  type Stage,
} from './stage';

/** "R G B" of the active skin. */
type Tones = Record<Tone, string>;

/**
 * The parts are joined by spaces so that a tone fits both `rgb(R G B)` and `rgb(R G B / alpha)`.
 * The result travels in the `Pen`; after a change of skin the tones have to be read again.
 */
export function readTones(): Tones {
  const read = (token: string) => readDesignTokenRgb(token).join(' ');
  return {
    accent: read('--pv-accent'),
    blue: read('--pv-blue'),
    warm: read('--pv-warn'),
    ink: read('--pv-ink'),
  };
}

export interface Ripple {
  x: number;
  y: number;
  size: number;
  strength: number;
  /**
   * On the same clock as `Pen.time`, in milliseconds, because the age is the difference of the
   * two.
   */
  startedAt: number;
}

export interface Spark {
  x: number;
  y: number;
  /**
   * Direction times speed, as a share of `sparkReach`. The speeds from `throwSparks` start at 0.3
   * and stay below 1, so a spark ends between 22.5 and 75 pixels from its origin.
   */
  velocity: { x: number; y: number };
  tone: Tone;
  startedAt: number;
}

/**
 * Also used in effects.ts to drop old rings and to keep the scene lively for as long as a ring
 * shows. The length of the sparks below is shared in the same way.
 */
export const rippleMs = 1250;
export const sparkMs = 1200;
const beaconMs = 2800;
const sparkReach = 75;
/**
 * 27 points make 26 equal steps, which is why the position is divided by one less; the last point
 * then falls exactly on the river's end.
 */
const lineVertices = 27;

export interface Pen {
  context: CanvasRenderingContext2D;
  stage: Stage;
  /** Where a quote stands now. */
  quote: Box | undefined;
  tones: Tones;
  /**
   * Milliseconds. Waves, travellers, orbits and ages are all computed from it, so one picture
   * needs one value throughout.
   */
  time: number;
}

/** `energy` from 0 to 1: the river shines while the gate at its end opens. */
export function drawRiver(pen: Pen, energy: number): void {
  const { context, stage, tones, time } = pen;
  const end = riverEnd(stage);
  const gradient = context.createLinearGradient(0, 0, end, 0);
  gradient.addColorStop(0, `rgb(${tones.blue} / 0)`);
  gradient.addColorStop(0.3, `rgb(${tones.blue} / 0.14)`);
  // The opacity at the end rises from 0.34 at rest to 0.84 at full energy.
  gradient.addColorStop(1, `rgb(${tones.accent} / ${0.34 + energy * 0.5})`);
  context.strokeStyle = gradient;
  context.globalAlpha = 1;
  const lanes = isNarrow(stage) ? [-18, 0, 18] : [-40, -13, 15, 42];
  for (const [index, lane] of lanes.entries()) {
    context.lineWidth = index === 1 ? 1.5 : 0.8;
    context.beginPath();
    for (let vertex = 0; vertex < lineVertices; vertex++) {
      // Starts 30 pixels outside the left edge, so that the beginning of a line is not seen.
      const x = -30 + (vertex / (lineVertices - 1)) * (end + 30);
      // Sways by up to 4 pixels. The vertex shifts the phase along a line, and the index keeps
      // neighbouring lines from moving in step.
      const wave = Math.sin(time * 0.0004 + vertex * 0.55 + index) * 4;
      // The lines meet at the threshold.
      const closing = 1 - 0.75 * (Math.max(0, x) / end) ** 3;
      // On a fresh path the first `lineTo` acts as a `moveTo`. At the end `closing` is 0.25, so
      // lane 42 has shrunk to 10.5; halfway it is still about 38, because the cube keeps the
      // narrowing close to the end.
      context.lineTo(x, riverHeight(stage, x, (lane + wave) * closing));
    }
    context.stroke();
  }
  drawTravellers(pen, end);
  if (energy > 0) drawGate(pen, end, energy);
}

/** Four glows that travel along the river, each with a short tail. */
function drawTravellers({ context, stage, tones, time }: Pen, end: number): void {
  const lanes = isNarrow(stage) ? [-18, -6, 6, 18] : [-30, -10, 10, 30];
  for (const [index, lane] of lanes.entries()) {
    const tone = (['accent', 'blue', 'accent', 'warm'] as const)[index]!;
    // One passage takes about 56 seconds (1 / 1.8e-5 ms). The offsets 0, 0.257, 0.514 and 0.771
    // spread the four glows along the way.
    const progress = (time * 1.8e-5 + index * 0.257) % 1;
    const x = progress * end;
    context.strokeStyle = context.fillStyle = `rgb(${tones[tone]})`;
    context.lineWidth = 1.4;
    context.globalAlpha = 0.4;
    context.beginPath();
    // Five points from the tail to the head. The steps of 8.5 reach 0 exactly, so the tail joins
    // the glow.
    for (let behind = 34; behind >= 0; behind -= 8.5)
      context.lineTo(x - behind, riverHeight(stage, x - behind, lane));
    context.stroke();
    // A wide, faint halo first, then the bright core on top of it.
    dot(context, x, riverHeight(stage, x, lane), 6, 0.12);
    dot(context, x, riverHeight(stage, x, lane), 2, 0.8);
  }
}

function drawGate({ context, stage, tones }: Pen, x: number, energy: number): void {
  context.strokeStyle = `rgb(${tones.accent})`;
  context.lineWidth = 1.6;
  context.globalAlpha = energy * 0.7;
  context.beginPath();
  // The left half of a circle, open towards the right. The radius shrinks from 98 to 10 as energy
  // rises, so with an energy that falls from 1 to 0 the arc widens while it fades. The shorter
  // charge for a code starts `gateEnergy` near 0.47, that is, at a radius of about 57.
  context.arc(x, riverHeight(stage, x), 10 + 88 * (1 - energy), 0.5 * Math.PI, 1.5 * Math.PI);
  context.stroke();
}

export function drawPointerGlow({ context, stage, tones }: Pen, { x, y }: { x: number; y: number }): void {
  const radius = isNarrow(stage) ? 112 : 168;
  const glow = context.createRadialGradient(x, y, 0, x, y, radius);
  glow.addColorStop(0, `rgb(${tones.accent} / 0.09)`);
  glow.addColorStop(1, `rgb(${tones.accent} / 0)`);
  context.globalAlpha = 1;
  context.fillStyle = glow;
  // The gradient is fully transparent at `radius`, so the square shows no edge.
  context.fillRect(x - radius, y - radius, 2 * radius, 2 * radius);
}

export function drawGrains(
  { context, stage, quote, tones }: Pen,
  grains: readonly Grain[],
  pointer: { x: number; y: number } | undefined,
  gathering: boolean,
): void {
  for (const [index, grain] of grains.entries()) {
    // Grains within this margin of the form are skipped whole, together with their tails and
    // links.
    if (isNearForm(stage, grain.x, grain.y, 28)) continue;
    if (quote && isNearBox(quote, grain.x, grain.y, 4)) continue;
    // Falls in a straight line from 1 at the pointer to 0 at 140 pixels. At 70 pixels it is 0.5,
    // which lifts the resting opacity from 0.3 to 0.525.
    const near = pointer ? Math.max(0, 1 - Math.hypot(grain.x - pointer.x, grain.y - pointer.y) / 140) : 0;
    const alpha = Math.min(1, (gathering ? 0.62 : 0.3) + near * 0.45);
    context.fillStyle =
      context.strokeStyle = `rgb(${tones[gathering && grain.tone === 'ink' ? 'accent' : grain.tone]})`;
    dot(context, grain.x, grain.y, grain.radius * (gathering ? 1.35 : 1), alpha);
    context.lineWidth = 0.6;
    if (grain.kind === 'river' && !gathering)
      line(context, grain, { x: grain.x - 9, y: grain.y + 3 }, alpha * 0.4);
    // Links begin at a nearness of 0.35, which is 91 pixels from the pointer.
    if (near < 0.35) continue;
    // Looks at no more than the next 12 grains in the list. That bounds the work per grain and
    // draws a pair once; two close grains further apart in the list stay unlinked.
    for (const other of grains.slice(index + 1, index + 13))
      if (Math.hypot(other.x - grain.x, other.y - grain.y) < 88 && !isNearForm(stage, other.x, other.y, 28))
        line(context, grain, other, near * 0.26);
  }
}

export interface FragmentLights {
  /**
   * Each of the three lights may be missing, and then adds nothing to a fragment's brightness.
   */
  active: Fragment | undefined;
  pointer: { x: number; y: number } | undefined;
  signal: { start: number; startedAt: number; tone: Tone } | undefined;
}

export function drawFragments(
  { context, stage, tones, time }: Pen,
  fragments: readonly Fragment[],
  { active, pointer, signal }: FragmentLights,
): void {
  const reach = isNarrow(stage) ? 34 : 42;
  for (const fragment of fragments) {
    const { x, y, index } = fragment;
    // The place is tested for every picture, so a change of the stage hides or shows fragments
    // without changing the list.
    if (!isOpenPlace(stage, x, y)) continue;
    const signalled = signal ? signalStrength(index, signal.start, time - signal.startedAt) : 0;
    const near = pointer ? Math.max(0, 1 - Math.hypot(x - pointer.x, y - pointer.y) / reach) : 0;
    // The strongest light wins and they are not added up: a twinkle of 0.2 with a nearness of 0.6
    // gives 0.6. The active fragment is at full light.
    const light = Math.min(
      1,
      Math.max(twinkle(fragment, time), signalled, near, fragment === active ? 1 : 0),
    );
    // A signal lends its tone once its strength passes 0.1. Otherwise fragments 0, 9, 18 and so on
    // are blue. `signal!` holds because the strength is 0 without a signal.
    const tone = signalled > 0.1 ? signal!.tone : index % 9 === 0 ? 'blue' : 'accent';
    context.fillStyle = context.strokeStyle = `rgb(${tones[tone]})`;
    // From radius 1.5 at opacity 0.42 when dark to 2.8 at full opacity when lit, so a dark
    // fragment remains visible.
    dot(context, x, y, 1.5 + light * 1.3, 0.42 + light * 0.58);
    const isDark = light < 0.05;
    // On a phone the rings would cover each other.
    if (isDark && isNarrow(stage)) continue;
    context.lineWidth = 0.7;
    context.globalAlpha = 0.1 + light * 0.55;
    context.beginPath();
    context.arc(x, y, 5.1, 0, 2 * Math.PI);
    context.stroke();
    if (isDark) continue;
    // One turn takes about 5.2 seconds. Adding the index sets each satellite at another angle.
    const orbit = time * 0.0012 + index;
    dot(context, x + Math.cos(orbit) * 5.1, y + Math.sin(orbit) * 5.1, 1, light);
    line(context, { x: x - 6, y: y + 1.5 }, { x: x - 20, y: y + 5 }, light * 0.4);
  }
}

/** A glow that spreads from the fragment of this minute again and again. */
export function drawBeacon({ context, tones, time }: Pen, { x, y }: Fragment, isStill: boolean): void {
  // Fast at first, then slower: halfway through the cycle the spread is already 0.75, giving a
  // radius of 10.8 and an opacity of 0.075. A still picture holds one fixed stage and ignores the
  // time.
  const spread = isStill ? 0.25 : 1 - (1 - (time % beaconMs) / beaconMs) ** 2;
  context.fillStyle = `rgb(${tones.accent})`;
  dot(context, x, y, 3.6 + 9.6 * spread, 0.3 * (1 - spread));
}

/** Ties a quote to the fragment that it comes from. */
export function drawThread({ context, tones }: Pen, { x, y }: Fragment, top: number): void {
  // The thread stops 8 pixels above the fragment. Without that much room below `top` it would run
  // upwards, so nothing is drawn.
  if (y - 8 < top) return;
  const fading = context.createLinearGradient(0, top, 0, y);
  fading.addColorStop(0, `rgb(${tones.accent} / 0)`);
  fading.addColorStop(1, `rgb(${tones.accent} / 0.7)`);
  context.strokeStyle = fading;
  context.globalAlpha = 1;
  context.lineWidth = 1;
  context.beginPath();
  context.moveTo(x, top);
  context.lineTo(x, y - 8);
  context.stroke();
}

export function drawRipples({ context, tones, time }: Pen, ripples: readonly Ripple[]): void {
  context.strokeStyle = `rgb(${tones.accent})`;
  context.lineWidth = 1.2;
  for (const { x, y, size, strength, startedAt } of ripples) {
    const age = (time - startedAt) / rippleMs;
    // Rings are stamped with `performance.now()`, which may be later than the time of the frame
    // being drawn. Such a ring waits for a later frame; a negative age would make its opacity too
    // high.
    if (age < 0 || age > 1) continue;
    context.globalAlpha = strength * (1 - age);
    context.beginPath();
    // Grows from 0.15 to 1.15 times `size`, quickly at first. A ring of size 32 has a radius of
    // 32.8 at half its age.
    context.arc(x, y, size * (0.15 + (1 - (1 - age) ** 3)), 0, 2 * Math.PI);
    context.stroke();
  }
}

export function drawSparks({ context, tones, time }: Pen, sparks: readonly Spark[]): void {
  for (const { x, y, velocity, tone, startedAt } of sparks) {
    const age = (time - startedAt) / sparkMs;
    if (age < 0 || age > 1) continue;
    // Slows down on the way: at half its age a spark has covered 56.25 of the 75 pixels, before
    // its own speed is applied.
    const way = sparkReach * (1 - (1 - age) ** 2);
    context.fillStyle = `rgb(${tones[tone]})`;
    dot(context, x + velocity.x * way, y + velocity.y * way, 1.5, 0.8 * (1 - age));
  }
}

/**
 * Uses the fill colour that the caller has set and leaves its opacity on the context. Code that
 * paints afterwards without this helper has to set `globalAlpha` itself.
 */
function dot(context: CanvasRenderingContext2D, x: number, y: number, radius: number, alpha: number): void {
  context.globalAlpha = alpha;
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  context.fill();
}

/**
 * Colour and width come from the caller; the opacity stays behind here as well.
 */
function line(
  context: CanvasRenderingContext2D,
  from: { x: number; y: number },
  to: { x: number; y: number },
  alpha: number,
): void {
  context.globalAlpha = alpha;
  context.beginPath();
  context.moveTo(from.x, from.y);
  context.lineTo(to.x, to.y);
  context.stroke();
}
