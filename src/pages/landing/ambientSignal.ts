// What the landing page's pictures and its contents know of each other: how far the visitor has scrolled, where the
// pointer is, and a pulse when something happens. Whoever knows writes it; the pictures read it whenever they draw.
import { clamp } from '../../core/util/numbers';

/** What the page's background shows, in the order in which scrolling passes through it. */
export const ambientPhases = ['wave', 'stream', 'grid', 'orbit', 'collapse'] as const;
export type AmbientPhase = (typeof ambientPhases)[number];

/** The share of the page at which each phase but the last ends. */
const phaseEnds = [0.1, 0.375, 0.625, 0.875];
const pulseHalfLifeMs = 320;
/** What is left of a pulse after three seconds; nobody sees it. */
const faintestPulse = 0.001;

export function phaseForProgress(progress: number): AmbientPhase {
  if (!Number.isFinite(progress)) return 'wave';
  const index = phaseEnds.findIndex((end) => progress < end);
  return ambientPhases.at(index)!;
}

export class AmbientSignal {
  /** From 0 to 1 in the window, from its upper left corner. */
  readonly pointer = new AmbientPointer();
  #progress = 0;
  #intensity = 0;
  #pulse = { level: 0, at: 0 };

  /** How much of the page has been scrolled through, from 0 to 1. */
  get progress(): number {
    return this.#progress;
  }
  set progress(value: number) {
    this.#progress = share(value, this.#progress);
  }

  get phase(): AmbientPhase {
    return phaseForProgress(this.#progress);
  }

  /** How much of the present chapter has been scrolled through, from 0 to 1. */
  get intensity(): number {
    return this.#intensity;
  }
  set intensity(value: number) {
    this.#intensity = share(value, this.#intensity);
  }

  /** Something happened: every picture shines up, and calms down within three seconds. */
  pulse(strength = 1, now = performance.now()): void {
    this.#pulse = { level: clamp(this.pulseAt(now) + share(strength, 0), 0, 1), at: now };
  }

  /** What is left of the pulses, from 0 to 1; `now` on the clock of the animation frames. */
  pulseAt(now: number): number {
    const age = Math.max(0, now - this.#pulse.at);
    const level = this.#pulse.level * 0.5 ** (age / pulseHalfLifeMs);
    return level < faintestPulse ? 0 : level;
  }
}

class AmbientPointer {
  active = false;
  #x = 0.5;
  #y = 0.5;

  get x(): number {
    return this.#x;
  }
  set x(value: number) {
    this.#x = share(value, this.#x);
  }
  get y(): number {
    return this.#y;
  }
  set y(value: number) {
    this.#y = share(value, this.#y);
  }
}

/** A page without a height, say, gives a progress that is no number: the last good value stays. */
function share(value: number, otherwise: number): number {
  return Number.isFinite(value) ? clamp(value, 0, 1) : otherwise;
}

export const ambientSignal = new AmbientSignal();
