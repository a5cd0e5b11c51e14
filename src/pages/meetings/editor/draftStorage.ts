// Where corrections wait while they are not saved: they outlive a reload, a crash and the end of the session, not a
// sign-out. Two tabs may correct the same transcript, each with a draft of its own; one that a closed tab has left goes to
// the next that opens the editor.
import { onSignOut } from '../../../core/auth/userHooks';
import { randomId } from '../../../core/util/random';
import { readStoredJson, removeStored, storedKeys, writeStoredJson } from '../../../core/util/storage';
import { takeFreeLock, withFreeLock } from '../../../recording/base/locks';
import type { TranscriptDraft } from './transcriptDraft';

const prefix = 'parlevo.transcript_draft.';

const ownTab = randomId();
let isMarked: Promise<unknown> | undefined;

const keyOf = (momentId: number, tab: string) => `${prefix}${momentId}.${tab}`;
/** Held for as long as the tab is open. */
const lockOf = (tab: string) => `transcript-drafts/${tab}`;

/** Whether it stands in storage now. */
export function keepDraft(momentId: number, draft: TranscriptDraft): boolean {
  return writeStoredJson(keyOf(momentId, ownTab), draft);
}

export function dropDraft(momentId: number): void {
  removeStored(keyOf(momentId, ownTab));
}

/** This tab's own, or one whose tab is gone. */
export async function findDraft(momentId: number): Promise<TranscriptDraft | undefined> {
  isMarked ??= takeFreeLock(lockOf(ownTab));
  await isMarked;
  const own = readDraft(keyOf(momentId, ownTab));
  if (own) return own;
  for (const key of storedKeys(keyOf(momentId, ''))) {
    const tab = key.slice(keyOf(momentId, '').length);
    // One after the other: the first that is free will do.
    // oxlint-disable-next-line no-await-in-loop
    const left = await withFreeLock(lockOf(tab), async () => readDraft(key));
    if (!left) continue;
    if (keepDraft(momentId, left)) removeStored(key);
    return left;
  }
  return undefined;
}

function readDraft(key: string): TranscriptDraft | undefined {
  const draft = readStoredJson(key) as Partial<TranscriptDraft> | null | undefined;
  return Array.isArray(draft?.edits) && draft.before ? (draft as TranscriptDraft) : undefined;
}

/** Called once, at start. */
export function installTranscriptDrafts(): void {
  onSignOut(async () => storedKeys(prefix).forEach((key) => removeStored(key)));
}
