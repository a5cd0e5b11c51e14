// Whole recordings that wait on this device until the service has them.
import { openDB, type DBSchema, type IDBPDatabase, type IDBPTransaction } from 'idb';
import type { MomentAssetRecord } from '../../api/records/moment';
import type { ConferenceSession } from '../base/arrivals';
import type { FallbackMoment } from './bringToMoment';
import { freshCheckpoint } from './uploadAsset';
import type { UploadCheckpoint } from './uploadOptions';

const databaseName = 'parlevo-recording-recovery';
/** Nobody's holidays may cost him a recording that he couldn't send before. */
export const recoveryLifeMs = 30 * 24 * 60 * 60 * 1000;

export interface RecoveryJob {
  recoveryId: string;
  /** 0: stored by an older client, which kept no owner. */
  ownerId: number;
  /** The moment that gets the recording. */
  momentId?: number;
  file: File;
  /** 0 while unknown. */
  durationSec: number;
  /** The moment to create when there is none yet. */
  fallbackMoment?: FallbackMoment;
  conferenceSession?: ConferenceSession;
  uploadCheckpoint: UploadCheckpoint;
  /** Uploaded. */
  asset?: MomentAssetRecord;
  /** The moment holds it already. Older clients kept such jobs. */
  attached: boolean;
  /** Milliseconds since the Unix epoch, like the next. */
  createdAt: number;
  expiresAt: number;
}

type StoredJob = Omit<RecoveryJob, 'file'> & {
  blob: Blob;
  filename: string;
  mimeType: string;
  lastModified: number;
};

interface Schema extends DBSchema {
  'recording-jobs': { key: string; value: StoredJob };
  /** Of older clients: one recording a moment. */
  'managed-recordings': { key: IDBValidKey; value: Record<string, unknown> };
}

let opened: Promise<IDBPDatabase<Schema>> | undefined;

function database(): Promise<IDBPDatabase<Schema>> {
  const forget = () => (opened = undefined);
  opened ??= openDB<Schema>(databaseName, 3, {
    upgrade: (db, oldVersion, _, change) => upgrade(db, oldVersion, change),
    blocking: (_, __, event) => {
      (event.target as IDBDatabase).close();
      forget();
    },
    terminated: forget,
  });
  opened.catch(forget);
  return opened;
}

async function upgrade(
  db: IDBPDatabase<Schema>,
  oldVersion: number,
  change: IDBPTransaction<Schema, ('recording-jobs' | 'managed-recordings')[], 'versionchange'>,
): Promise<void> {
  if (!db.objectStoreNames.contains('recording-jobs'))
    db.createObjectStore('recording-jobs', { keyPath: 'recoveryId' });
  if (!db.objectStoreNames.contains('managed-recordings')) return;
  if (oldVersion < 2) {
    const rows = await change.objectStore('managed-recordings').getAll();
    for (const job of rows.map(jobOfOlderClient))
      if (job) await change.objectStore('recording-jobs').put(job);
  }
  db.deleteObjectStore('managed-recordings');
}

function jobOfOlderClient(row: Record<string, unknown>): StoredJob | undefined {
  const { momentId, blob, filename, mimeType, lastModified, durationSec, asset, attached } = row;
  if (!isId(momentId) || !(blob instanceof Blob)) return undefined;
  const createdAt = Date.now();
  return {
    recoveryId: legacyRecoveryId(momentId),
    ownerId: 0,
    momentId,
    blob,
    filename: typeof filename === 'string' ? filename : 'recording.webm',
    mimeType: typeof mimeType === 'string' ? mimeType : blob.type,
    lastModified: finiteOr(lastModified, createdAt),
    durationSec: finiteOr(durationSec, 0),
    uploadCheckpoint: freshCheckpoint(),
    asset: asset as MomentAssetRecord | undefined,
    attached: attached === true,
    createdAt,
    expiresAt: createdAt + recoveryLifeMs,
  };
}

export const legacyRecoveryId = (momentId: number) => `legacy-moment-${momentId}`;

/** Raises when this device can't keep it. */
export async function putJob({ file, ...job }: RecoveryJob): Promise<void> {
  const { name: filename, type: mimeType, lastModified } = file;
  await (await database()).put('recording-jobs', { ...job, blob: file, filename, mimeType, lastModified });
}

export async function getJob(recoveryId: string): Promise<RecoveryJob | undefined> {
  return readJob(await (await database()).get('recording-jobs', recoveryId));
}

/** Without what can't be read. */
export async function getAllJobs(): Promise<RecoveryJob[]> {
  const rows = await (await database()).getAll('recording-jobs');
  return rows.map(readJob).filter((job) => job !== undefined);
}

export async function removeJob(recoveryId: string): Promise<void> {
  await (await database()).delete('recording-jobs', recoveryId);
}

export async function removeJobsOf(ownerId: number): Promise<void> {
  const change = (await database()).transaction('recording-jobs', 'readwrite');
  for await (const row of change.store) if (row.value.ownerId === ownerId) await row.delete();
  await change.done;
}

function readJob(row: StoredJob | undefined): RecoveryJob | undefined {
  if (!row) return undefined;
  const { blob, filename, mimeType, lastModified, ...job } = row;
  const usable =
    typeof job.recoveryId === 'string' &&
    Number.isSafeInteger(job.ownerId) &&
    job.ownerId >= 0 &&
    blob instanceof Blob &&
    blob.size > 0 &&
    (job.momentId === undefined || isId(job.momentId)) &&
    job.uploadCheckpoint?.clientUploadKey;
  if (!usable) return undefined;
  const createdAt = finiteOr(job.createdAt, Date.now());
  const { title, occurredAt, idempotencyKey } = job.fallbackMoment ?? {};
  return {
    ...job,
    file:
      blob instanceof File && blob.name === filename
        ? blob
        : new File([blob], filename, { type: mimeType || blob.type, lastModified }),
    durationSec: Math.max(0, finiteOr(job.durationSec, 0)),
    fallbackMoment: title && occurredAt && idempotencyKey ? job.fallbackMoment : undefined,
    attached: job.attached === true,
    createdAt,
    expiresAt: finiteOr(job.expiresAt, createdAt + recoveryLifeMs),
  };
}

export function isId(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) > 0;
}

function finiteOr(value: unknown, fallback: number): number {
  return Number.isFinite(value) ? (value as number) : fallback;
}
