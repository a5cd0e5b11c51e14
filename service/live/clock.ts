// Tells when sound was recorded. Counting it isn't enough: a sound card has a clock of its own, and a busy page loses some blocks, so
// that after an hour the transcript would be seconds away from the stored recording.

export interface SoundClock {
  /** When the first sound was recorded, in milliseconds since the epoch. */
  readonly beganAt: number;
  /** How much later than by counting the sound that comes now was recorded. */
  readonly lateMs: number;
  /** The sound up to this place has arrived. */
  arrived(endMs: number, now: number): void;
}

/** The first sound that comes without a delay tells when the recording began. */
const settledAfterMs = 10_000;
const lookEveryMs = 60_000;
/** What comes later than that is on a slow line. */
const mostLate = 0.01;

/** Sound can only arrive late: what came fastest tells best when it was recorded. */
export function createSoundClock(known: { beganAt: number | null; endMs: number }): SoundClock {
  let beganAt = known.beganAt ?? Infinity;
  let lateMs = 0;
  let lookedAtMs = known.endMs;
  let leastLateMs = Infinity;
  return {
    get beganAt() {
      return beganAt;
    },
    get lateMs() {
      return lateMs;
    },
    arrived(endMs, now) {
      if (endMs < settledAfterMs) beganAt = Math.min(beganAt, now - endMs);
      const atMostLateMs = now - endMs - beganAt;
      leastLateMs = Math.min(leastLateMs, atMostLateMs);
      lateMs = Math.max(Math.min(lateMs, atMostLateMs), -mostLate * endMs);
      const passedMs = endMs - lookedAtMs;
      if (passedMs < lookEveryMs) return;
      lateMs = Math.min(leastLateMs, lateMs + mostLate * passedMs);
      lookedAtMs = endMs;
      leastLateMs = Infinity;
    },
  };
}
