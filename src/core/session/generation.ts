// The span between a sign-in and the end of that session, as every store of user data sees it.
//
// An asynchronous action notes `sessionGeneration()` before it first waits, and goes on after each wait only while
// `isSessionCurrent` holds for it: an answer that outlives its session changes nothing.
import { abortableDelay } from '../util/abort';

/**
 * Why the session of the user seen so far ends.
 *
 * Only "signed-out" is the user's wish, in this tab or another one. For every other reason a store forgets what it shows, but
 * keeps what it holds for its owner (recordings not yet uploaded above all): he finds it at his next sign-in.
 */
export type SessionResetReason =
  | 'signed-out'
  /** The service no longer accepts the session's tokens. */
  | 'expired'
  /** A new sign-in begins; the user may be the same or another one. */
  | 'signing-in'
  /** Another tab has signed in as someone else; the page reloads afterwards. */
  | 'user-changed'
  /** An administrator's view of another user is over; the page reloads afterwards. */
  | 'impersonation-ended';

/** May return a promise: a reload that follows the reset waits for it (to seal a running recording, say). */
type SessionResetCallback = (reason: SessionResetReason) => void | Promise<void>;

/** A store that hangs holds up the next sign-in, or the reload, no longer than this. */
const longestResetMs = 5_000;

let generation = 1;
/** Those that their users have ended themselves. */
const signedOut = new Set<number>();
const callbacks: SessionResetCallback[] = [];

export function sessionGeneration(): number {
  return generation;
}

export function isSessionCurrent(captured: number): boolean {
  return captured === generation;
}

/** What its user had not yet saved then is deleted, as he was told. */
export function isSignedOut(captured: number): boolean {
  return signedOut.has(captured);
}

/** Registers a store's reset for the life of the page. */
export function onSessionReset(callback: SessionResetCallback): void {
  callbacks.push(callback);
}

/** Makes every answer still on its way stale and empties every store. Completes when the stores have put away what they keep. */
export async function resetSessionState(reason: SessionResetReason): Promise<void> {
  if (reason === 'signed-out') signedOut.add(generation);
  generation += 1;
  const putAway = Promise.all(callbacks.map((callback) => runReset(callback, reason)));
  await Promise.race([putAway, abortableDelay(longestResetMs)]);
}

/** A store that fails must not keep the next ones from forgetting this user. */
async function runReset(callback: SessionResetCallback, reason: SessionResetReason): Promise<void> {
  try {
    await callback(reason);
  } catch (failure) {
    reportError(failure);
  }
}
