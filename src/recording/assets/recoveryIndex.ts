// Which moments have a recording waiting on this device, known without opening the database.
import { readStoredJson, removeStored, writeStoredJson } from '../../core/util/storage';
import { isId, legacyRecoveryId, type RecoveryJob } from './recoveryJobs';

interface IndexEntry extends Pick<RecoveryJob, 'recoveryId' | 'ownerId' | 'momentId' | 'expiresAt'> {
  /** Its row could not be deleted, and must be at the next sign-in. */
  deletePending?: boolean;
}

type Which = Partial<Pick<IndexEntry, 'recoveryId' | 'ownerId'>>;

const indexKey = 'parlevo.recording-recovery.jobs.v2';
/** Of older clients, which noted the moments only. */
const legacyKey = 'parlevo.managed-recording-recovery.ids.v1';

/** Read once a page load, when somebody first asks. */
let loaded: { entries: Map<string, IndexEntry>; legacyMoments: Set<number> } | undefined;

function index() {
  loaded ??= {
    entries: new Map(
      storedList(indexKey)
        .filter(isEntry)
        .map((entry) => [entry.recoveryId, entry]),
    ),
    legacyMoments: new Set(storedList(legacyKey).filter(isId)),
  };
  return loaded;
}

export function noteJob({ recoveryId, ownerId, momentId, expiresAt }: RecoveryJob): void {
  const { entries, legacyMoments } = index();
  entries.set(recoveryId, { recoveryId, ownerId, momentId, expiresAt });
  if (momentId) legacyMoments.delete(momentId);
  write();
}

export function forgetJobs(which: Which): void {
  for (const { recoveryId } of found(which)) index().entries.delete(recoveryId);
  write();
}

/** What the database no longer has; rows to be deleted stay until they are. */
export function keepOnly(recoveryIds: ReadonlySet<string>): void {
  const { entries } = index();
  for (const { recoveryId, deletePending } of entries.values())
    if (!deletePending && !recoveryIds.has(recoveryId)) entries.delete(recoveryId);
  write();
}

export function noteFailedDeletion(which: Which): void {
  for (const entry of found(which)) entry.deletePending = true;
  write();
}

function found({ recoveryId, ownerId }: Which): IndexEntry[] {
  const entries = [...index().entries.values()];
  return entries.filter((entry) => entry.recoveryId === recoveryId || entry.ownerId === ownerId);
}

export function isDeletePending(recoveryId: string): boolean {
  return index().entries.get(recoveryId)?.deletePending === true;
}

export function recoveryIdOfMoment(momentId: number, ownerId: number): string | undefined {
  const { entries, legacyMoments } = index();
  const entry = [...entries.values()].find(
    (candidate) =>
      candidate.momentId === momentId &&
      !candidate.deletePending &&
      (candidate.ownerId === ownerId || candidate.ownerId === 0),
  );
  return entry?.recoveryId ?? (legacyMoments.has(momentId) ? legacyRecoveryId(momentId) : undefined);
}

function write(): void {
  const { entries, legacyMoments } = index();
  writeList(indexKey, [...entries.values()]);
  writeList(legacyKey, [...legacyMoments]);
}

function writeList(key: string, list: readonly unknown[]): void {
  if (list.length > 0) writeStoredJson(key, list);
  else removeStored(key);
}

function storedList(key: string): unknown[] {
  const stored = readStoredJson(key);
  return Array.isArray(stored) ? stored : [];
}

function isEntry(value: unknown): value is IndexEntry {
  const { recoveryId, ownerId, momentId, expiresAt } = (value ?? {}) as Partial<IndexEntry>;
  return (
    typeof recoveryId === 'string' &&
    recoveryId !== '' &&
    Number.isSafeInteger(ownerId) &&
    ownerId! >= 0 &&
    Number.isFinite(expiresAt) &&
    (momentId === undefined || isId(momentId))
  );
}
