// Passwords that somebody tries one after the other: after a few wrong ones, each further try waits for its turn. Waiting is
// all that it costs, or a stranger could lock out the owner, who knows the right one.
import { tooSoon } from '../core/errors';

/** More than anybody needs who knows the password. */
const freeTries = 10;
/** Doubles with each further try. */
const firstPauseMs = 1000;
/** Clients give up on an answer after half a minute. */
const longestWaitMs = 20_000;
const forgottenAfterMs = 60 * 60 * 1000;

export interface Guesses {
  /** Wait for it before looking at the password. Raises when too many others wait already. */
  takeTurn(account: string): Promise<void>;
  /** The password was right. */
  forget(account: string): void;
}

export function createGuesses(): Guesses {
  const guesses = new Map<string, { count: number; nextTurnAt: number }>();
  return {
    async takeTurn(account) {
      // Goes on evenly, whatever is done to the clock.
      const now = performance.now();
      for (const [other, { nextTurnAt }] of guesses)
        if (now - nextTurnAt > forgottenAfterMs) guesses.delete(other);
      const known = guesses.get(account);
      const count = (known?.count ?? 0) + 1;
      const turnAt = Math.max(now, known?.nextTurnAt ?? 0);
      if (turnAt - now > longestWaitMs) throw tooSoon(turnAt - now - longestWaitMs);
      const pauseMs =
        count < freeTries ? 0 : Math.min(firstPauseMs * 2 ** (count - freeTries), longestWaitMs);
      guesses.set(account, { count, nextTurnAt: turnAt + pauseMs });
      // A service that stops doesn't wait for them.
      if (turnAt > now) await new Promise((resolve) => setTimeout(resolve, turnAt - now).unref());
    },
    forget: (account) => void guesses.delete(account),
  };
}
