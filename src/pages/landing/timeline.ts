// Animations as functions of time: what a moment looks like depends on nothing but the moment. So they can be read like a
// table, sped up, repeated, and tested without waiting.
import { clamp } from '../../core/util/numbers';
import { runWhileVisible } from '../../core/ui/canvasLoop';

type Curve = (share: number) => number;

const linear: Curve = (share) => share;

/** Starts slowly; the higher the power, the more so. */
export const easeIn =
  (power: number): Curve =>
  (share) =>
    share ** power;

/** Ends slowly. */
export const easeOut =
  (power: number): Curve =>
  (share) =>
    1 - (1 - share) ** power;

export const easeInOut =
  (power: number): Curve =>
  (share) =>
    share < 0.5 ? (2 * share) ** power / 2 : 1 - (2 - 2 * share) ** power / 2;

/** How far a change has come at `time` that begins at `start` and takes `length`: 0 before it, 1 after it. */
export function during(time: number, start: number, length: number, curve = linear): number {
  return curve(clamp((time - start) / length, 0, 1));
}

interface Cue {
  /** In seconds from the start. */
  at: number;
  run: () => void;
}

interface Script {
  /** After so many seconds it begins again. */
  length: number;
  /** In their order. */
  cues: readonly Cue[];
  /** For what changes all the time. */
  onFrame?: (seconds: number) => void;
}

/** Plays a script over and over while the element can be seen. Returns the function that ends it. */
export function playScript(element: Element, { length, cues, onFrame }: Script): () => void {
  let seconds = 0;
  let next = 0;
  return runWhileVisible(element, ({ elapsed }) => {
    seconds += elapsed / 1000;
    if (seconds >= length) seconds = next = 0;
    for (let cue = cues[next]; cue && cue.at <= seconds; cue = cues[++next]) cue.run();
    if (!onFrame) return 1000 * ((cues[next]?.at ?? length) - seconds);
    onFrame(seconds);
  });
}
