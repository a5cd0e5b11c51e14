// What the user has typed and not yet saved: it outlives a reload, a crash and the end of the session, not a sign-out. Two
// tabs may write on the same thing, each with a draft of its own; one that a closed tab has left goes to the next that
// opens the form.
import { onSignOut } from '../auth/userHooks';
import { bearerToken, tokenUserId } from '../http/tokens';
import { takeFreeLock, withFreeLock } from '../util/locks';
import { randomId } from '../util/random';
import { readStoredJson, removeStored, storedKeys, writeStoredJson } from '../util/storage';

const prefix = 'parlevo.draft.';

const ownTab = randomId();
let isMarked: Promise<unknown> | undefined;

let ownerId: number | null = null;

/** Whoever is signed in, or was until now: the next one on this device must not read what he had typed. */
function owner(): number | null {
  ownerId = tokenUserId(bearerToken()) ?? ownerId;
  return ownerId;
}

const keyOf = (subject: string, tab: string) => `${prefix}${owner()}.${subject}.${tab}`;
const keysOf = (userId: number) => storedKeys(`${prefix}${userId}.`);
/** Held for as long as the tab is open. */
const lockOf = (tab: string) => `drafts/${tab}`;

/**
 * @param subject what is written on, such as "transcript.12"
 * @returns whether it stands in storage now
 */
export function keepDraft(subject: string, draft: object): boolean {
  return writeStoredJson(keyOf(subject, ownTab), draft);
}

export function dropDraft(subject: string): void {
  removeStored(keyOf(subject, ownTab));
}

/** This tab's own, or one whose tab is gone; for the caller to check. */
export async function findDraft(subject: string): Promise<unknown> {
  isMarked ??= takeFreeLock(lockOf(ownTab));
  await isMarked;
  const own = readStoredJson(keyOf(subject, ownTab));
  if (own) return own;
  for (const key of storedKeys(keyOf(subject, ''))) {
    const tab = key.slice(keyOf(subject, '').length);
    // One after the other: the first that is free will do.
    // oxlint-disable-next-line no-await-in-loop
    const left = await withFreeLock(lockOf(tab), async () => readStoredJson(key));
    if (!left) continue;
    if (keepDraft(subject, left)) removeStored(key);
    return left;
  }
  return undefined;
}

/** Of all tabs, open or closed. */
export function hasDrafts(userId: number): boolean {
  return keysOf(userId).length > 0;
}

onSignOut(async (userId) => keysOf(userId).forEach((key) => removeStored(key)));
