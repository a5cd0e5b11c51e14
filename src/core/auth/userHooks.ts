// How stores that this folder may not know take part in a sign-in and a sign-out: recordings above all, which belong to
// their owner and outlive the page.
import { onSessionReset } from '../session/generation';

type UserLoadedCallback = (userId: number) => void;
type SignOutCallback = (userId: number, accessToken?: string) => Promise<unknown>;

const userLoadedCallbacks: UserLoadedCallback[] = [];
const signOutCallbacks: SignOutCallback[] = [];

let clearing: Promise<unknown> = Promise.resolve();

/** The signed-in user, once he is known; the other one while an administrator looks through his eyes. */
let loadedUserId: number | undefined;

/**
 * Runs whenever the signed-in user is known anew, to take up his unfinished uploads; at once when he is known already, since
 * the code of recordings comes after the page.
 */
export function onUserLoaded(callback: UserLoadedCallback): void {
  userLoadedCallbacks.push(callback);
  if (loadedUserId !== undefined) callback(loadedUserId);
}

onSessionReset(() => {
  loadedUserId = undefined;
});

/**
 * Runs when the user signs out, in whatever tab, not when his session merely expires: clears what he leaves on this device,
 * and nothing of other users. Sign-out waits for the promise, and so does the next sign-in: he may be the same, and record
 * again. Registered with the code itself: he may sign out before anything of it has begun.
 */
export function onSignOut(callback: SignOutCallback): void {
  signOutCallbacks.push(callback);
}

export function announceUser(userId: number): void {
  loadedUserId = userId;
  for (const callback of userLoadedCallbacks) {
    try {
      callback(userId);
    } catch (failure) {
      reportError(failure);
    }
  }
}

/** @param accessToken of the session that is ending, for what is to be deleted at the service as well */
export function clearForSignOut(userId: number, accessToken?: string): Promise<unknown> {
  // Async, so that one that raises doesn't keep the others from running.
  const started = Promise.all(signOutCallbacks.map(async (callback) => callback(userId, accessToken)));
  clearing = Promise.allSettled([clearing, started]);
  return started;
}

/** Completes when nothing is being cleared any more, whether or not that went well. */
export async function clearingFinished(): Promise<void> {
  await clearing;
}
