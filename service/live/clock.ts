// Tells when sound was recorded. Its recorder counts it, and leaves out numbers where there was a pause. But a sound card has a clock of
// its own, so that after an hour the transcript would be seconds away from the stored recording.

export interface SoundClock {
  /** When the first sound was recorded, by the clock that tells `now`. */
  readonly beganAt: number;
  /** How much later than by counting the sound that comes now was recorded. */
  readonly lateMs: number;
  /** The sound up to this place has arrived. */
  arrived(endMs: number, now: number): void;
}

/** The first sound that comes without a delay tells when the recording began. */
const settledAfterMs = 10_000;
const lookEveryMs = 60_000;
/** No sound card is so far off after a minute: the line is slow, or this machine has slept. */
const mostDriftMs = 1000;

/** Sound can only arrive late: what came fastest tells best when it was recorded. */
export function createSoundClock(known: { beganAt: number | null; endMs: number }): SoundClock {
  let beganAt = known.beganAt ?? Infinity;
  let lateMs = 0;
  let lookAtMs = known.endMs + settledAfterMs;
  let usualDelayMs = beganAt;
  let leastDelayMs = Infinity;
  return {
    get beganAt() {
      return beganAt;
    },
    get lateMs() {
      return lateMs;
    },
    arrived(endMs, now) {
      const delayMs = now - endMs;
      if (endMs < settledAfterMs) beganAt = Math.min(beganAt, delayMs);
      leastDelayMs = Math.min(leastDelayMs, delayMs);
      if (endMs < lookAtMs) return;
      const driftMs = leastDelayMs - usualDelayMs;
      if (Math.abs(driftMs) <= mostDriftMs) lateMs += driftMs;
      if (driftMs <= mostDriftMs) usualDelayMs = leastDelayMs;
      lookAtMs = endMs + lookEveryMs;
      leastDelayMs = Infinity;
    },
  };
}
