// Which moments the tabs of this browser are recording. A recording holds a lock, which goes with its tab, whatever becomes of that.
import { create } from 'zustand';
import { heldLocks, takeFreeLock, whenFree, type Release } from '../../core/util/locks';
import { tabChannel } from '../../core/util/tabChannel';

const lockPrefix = 'recorded/';
const begun = tabChannel<number>('parlevo.recorded');

export const useRecordedInTabs = create<ReadonlySet<number>>()(() => new Set());

/** All tabs know that the moment is being recorded, until the lock is released. */
export async function holdRecorded(momentId: number): Promise<Release | undefined> {
  const release = await takeFreeLock(lockPrefix + momentId);
  begun.tell(momentId);
  return release;
}

/** Called once, at start. */
export async function followRecorded(): Promise<void> {
  begun.follow((momentId) => void noteUntilFree(momentId));
  for (const momentId of await heldLocks(lockPrefix)) void noteUntilFree(Number(momentId));
}

async function noteUntilFree(momentId: number): Promise<void> {
  useRecordedInTabs.setState((known) => new Set(known).add(momentId), true);
  await whenFree(lockPrefix + momentId);
  useRecordedInTabs.setState((known) => new Set([...known].filter((id) => id !== momentId)), true);
}
