// Passwords and codes that somebody tries one after the other: after a few wrong ones, each further try waits longer for its turn.
// Every caller waits alone, or a stranger could lock out the owner, who knows the right one.
import { tooSoon } from '../core/errors';

/** More than anybody needs who knows the password. */
const freeTries = 10;
/** Doubles with each further try. */
const firstPauseMs = 1000;
const longestPauseMs = 5 * 60_000;
/** Clients give up on an answer after half a minute. */
const longestWaitMs = 20_000;
const forgottenAfterMs = 60 * 60 * 1000;
/** Addresses are easily had. Those beyond wait together, so that all strangers have no more than some thousand tries a day. */
const mostStrangers = 10;

/** The address of a caller. Undefined for the owner's own browser, which never waits for others. */
export type Stranger = string | undefined;

export interface Guesses {
  /** Wait for it before looking at the password or code. Raises when that would take too long. */
  takeTurn(account: string, stranger: Stranger): Promise<void>;
  /** It was right. */
  forget(account: string, stranger: Stranger): void;
}

export function createGuesses(): Guesses {
  const accounts = new Map<string, Map<Stranger, { count: number; nextTurnAt: number }>>();

  function forgetOld(now: number): void {
    for (const [account, callers] of accounts) {
      for (const [caller, { nextTurnAt }] of callers)
        if (now - nextTurnAt > forgottenAfterMs) callers.delete(caller);
      if (callers.size === 0) accounts.delete(account);
    }
  }

  return {
    async takeTurn(account, stranger) {
      // Goes on evenly, whatever is done to the clock.
      const now = performance.now();
      forgetOld(now);
      const callers = accounts.get(account) ?? new Map<Stranger, { count: number; nextTurnAt: number }>();
      accounts.set(account, callers);
      const isAlone = stranger === undefined || callers.has(stranger) || callers.size < mostStrangers;
      const caller = isAlone ? stranger : 'all others';
      const known = callers.get(caller);
      const count = (known?.count ?? 0) + 1;
      const turnAt = Math.max(now, known?.nextTurnAt ?? 0);
      if (turnAt - now > longestWaitMs) throw tooSoon(turnAt - now - longestWaitMs);
      const pauseMs =
        count < freeTries ? 0 : Math.min(firstPauseMs * 2 ** (count - freeTries), longestPauseMs);
      callers.set(caller, { count, nextTurnAt: turnAt + pauseMs });
      // A service that stops doesn't wait for them.
      if (turnAt > now) await new Promise((resolve) => setTimeout(resolve, turnAt - now).unref());
    },
    forget: (account, stranger) => void accounts.get(account)?.delete(stranger),
  };
}
