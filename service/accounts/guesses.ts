// Passwords that somebody tries one after the other: after a few wrong ones, each further try has to wait.
import { tooSoon } from '../core/errors';

/** More than anybody needs who knows the password. */
const freeTries = 10;
const pauseMs = 60_000;
const forgottenAfterMs = 60 * 60 * 1000;

export interface Guesses {
  /** Call it before looking at the password: many tries at once count as many. Raises when it is too soon. */
  count(address: string): void;
  /** The password was right. */
  forget(address: string): void;
}

export function createGuesses(): Guesses {
  const guesses = new Map<string, { count: number; lastAt: number }>();
  return {
    count(address) {
      // Goes on evenly, whatever is done to the clock.
      const now = performance.now();
      for (const [other, { lastAt }] of guesses) if (now - lastAt > forgottenAfterMs) guesses.delete(other);
      const { count, lastAt } = guesses.get(address) ?? { count: 0, lastAt: now };
      const waitMs = lastAt + pauseMs - now;
      if (count >= freeTries && waitMs > 0) throw tooSoon(waitMs);
      guesses.set(address, { count: count + 1, lastAt: now });
    },
    forget: (address) => void guesses.delete(address),
  };
}
