// A file on its way and a running recording live in their page. Each page that has some holds a lock for it, so that whoever
// signs out in another tab is asked before it ends.
import { tokenUserId } from '../http/tokens';
import { isAnyLockHeld, takeFreeLock, type Release } from '../util/locks';
import { randomId } from '../util/random';

type Work = 'recording' | 'saving';

const held = new Map<Work, Promise<Release | undefined>>();

const lockOf = (userId: number | null, work: Work) => `work/${userId}/${work}/`;

/** Called on every change. */
export function noteWork(work: Work, isGoingOn: boolean): void {
  const lock = held.get(work);
  if (isGoingOn === (lock !== undefined)) return;
  if (isGoingOn) held.set(work, takeFreeLock(lockOf(tokenUserId(), work) + randomId()));
  else held.delete(work);
  void lock?.then((release) => release?.());
}

export function isAnyTabAt(work: Work, userId: number): Promise<boolean> {
  return isAnyLockHeld(lockOf(userId, work));
}
