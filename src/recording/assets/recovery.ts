// The safety net of recordings that are uploaded as one file: each is kept on this device before the first byte is sent,
// with how far its upload has come, and goes on from there at its owner's next sign-in.
import { onSignOut, onUserLoaded } from '../../core/auth/userHooks';
import { api } from '../../core/http/api';
import { i18n } from '../../core/language/i18n';
import { isImpersonating } from '../../core/session/impersonation';
import { takeFreeLock, type Release } from '../../core/util/locks';
import { randomId } from '../../core/util/random';
import { announceArrival } from '../base/arrivals';
import { createOwnerScope, type OwnerScope } from '../base/ownerScope';
import { backgroundRetryDelay, retry } from '../base/retry';
import { noteWaiting } from '../base/waiting';
import { bringToMoment } from './bringToMoment';
import {
  forgetJobs,
  isDeletePending,
  keepOnly,
  noteFailedDeletion,
  noteJob,
  recoveryIdOfMoment,
} from './recoveryIndex';
import {
  getAllJobs,
  getJob,
  isId,
  putJob,
  recoveryLifeMs,
  removeJob,
  removeJobsOf,
  type RecoveryJob,
} from './recoveryJobs';
import { freshCheckpoint, uploadMomentAsset } from './uploadAsset';
import { isPassingFailure } from './uploadCalls';

type NewRecoveryJob = Pick<
  RecoveryJob,
  'ownerId' | 'momentId' | 'file' | 'durationSec' | 'fallbackMoment' | 'conferenceSession'
>;

/** Whose jobs this page works on; ends with his session. */
let owner: OwnerScope | undefined;
const jobs = new Map<string, RecoveryJob>();
/** Those whose last change this device could keep. */
const durableJobs = new Set<string>();
const deliveries = new Map<string, Promise<number | undefined>>();
/** A new job waits for the finish of its recording to deliver it: nobody, in no tab, may take it for an abandoned one. */
const newJobLocks = new Map<string, Release>();

const lockName = (recoveryId: string) => `recovery/${recoveryId}`;

/** Takes up the jobs of whoever signs in. */
export function installRecovery(): void {
  onUserLoaded((userId) => {
    // An administrator only looks through another user's eyes: his own recordings must not give way to that user's.
    if (!isImpersonating()) void resumeRecoveryJobsForUser(userId);
  });
}

export async function createRecoveryJob(
  recorded: NewRecoveryJob,
): Promise<{ recoveryId: string; durable: boolean }> {
  const { ownerId, momentId, file, fallbackMoment } = recorded;
  if (!isId(ownerId)) throw new Error(i18n.t('errors.recordingRecoveryUserUnavailable'));
  if (momentId !== undefined && !isId(momentId)) throw new Error('Invalid recovery moment ID');
  if (file.size === 0) throw new Error(i18n.t('errors.noAudioCaptured'));
  if (!momentId && !fallbackMoment) throw new Error('Fallback moment metadata is required');
  setOwner(ownerId);
  const createdAt = Date.now();
  const job: RecoveryJob = {
    ...recorded,
    recoveryId: randomId(),
    uploadCheckpoint: freshCheckpoint(),
    attached: false,
    createdAt,
    expiresAt: createdAt + recoveryLifeMs,
  };
  jobs.set(job.recoveryId, job);
  const release = await takeFreeLock(lockName(job.recoveryId));
  if (release) newJobLocks.set(job.recoveryId, release);
  return { recoveryId: job.recoveryId, durable: await keep(job) };
}

/** Before its upload begins: a better file for the same recording, or the moment that the service has made for it. */
export function updateRecoveryJob(
  recoveryId: string,
  changes: Partial<Pick<RecoveryJob, 'file' | 'durationSec' | 'momentId'>>,
): Promise<boolean> {
  return change(recoveryId, changes);
}

/** Its owner has left: his next sign-in, in whatever tab, delivers it. */
export function leaveForNextSignIn(recoveryId: string): void {
  newJobLocks.get(recoveryId)?.();
  newJobLocks.delete(recoveryId);
}

/**
 * Uploads the recording and brings it into its moment, whose id it answers; undefined when another tab is at it, or when
 * its owner has left. After a failure the next call goes on from there, be it at the next sign-in.
 */
export function deliverRecording(recoveryId: string, signal?: AbortSignal): Promise<number | undefined> {
  const running = deliveries.get(recoveryId);
  if (running) return running;
  const delivery = deliverUnderLock(recoveryId, signal);
  deliveries.set(recoveryId, delivery);
  const forget = () => {
    if (deliveries.get(recoveryId) === delivery) deliveries.delete(recoveryId);
  };
  delivery.then(forget, forget);
  return delivery;
}

async function deliverUnderLock(recoveryId: string, signal?: AbortSignal): Promise<number | undefined> {
  const release = newJobLocks.get(recoveryId) ?? (await takeFreeLock(lockName(recoveryId)));
  newJobLocks.delete(recoveryId);
  if (!release) return undefined;
  try {
    return await deliver(recoveryId, signal);
  } finally {
    release();
  }
}

async function deliver(recoveryId: string, signal?: AbortSignal): Promise<number | undefined> {
  const job = await loadJob(recoveryId);
  const scope = owner;
  if (!job || !scope?.alive()) return undefined;
  const { file, durationSec } = job;
  const asset =
    job.asset ??
    (await uploadMomentAsset(file, 'audio', {
      signal: signal ?? scope.signal,
      durationSec: durationSec || undefined,
      checkpoint: job.uploadCheckpoint,
      onCheckpoint: (uploadCheckpoint) => change(recoveryId, { uploadCheckpoint }),
    }));
  if (!scope.alive()) return undefined;
  await change(recoveryId, { asset });
  signal?.throwIfAborted();
  if (!scope.alive()) return undefined;

  const target = { momentId: job.momentId, fallback: job.fallbackMoment };
  const momentId = await bringToMoment(asset, target, durationSec || undefined);
  if (!scope.alive()) return undefined;
  await deleteRecoveryJob(recoveryId);
  return momentId;
}

export async function resumeRecoveryJobsForUser(ownerId: number): Promise<void> {
  if (!isId(ownerId)) return;
  const scope = setOwner(ownerId);
  await takeUpStoredJobs(scope).catch(() => undefined);
  // Those too for which this device had no room: their owner may have had to sign in anew on this page.
  const abandoned = [...jobs.values()].filter(({ recoveryId }) => !newJobLocks.has(recoveryId));
  await Promise.all(abandoned.map((job) => resume(job, scope)));
}

/** Tries for as long as the service may still take it. */
async function resume(job: RecoveryJob, { signal, alive }: OwnerScope): Promise<void> {
  const { recoveryId, momentId: announced, conferenceSession: session, expiresAt } = job;
  try {
    const momentId = await retry(() => deliverRecording(recoveryId), {
      tries: Infinity,
      delayMs: backgroundRetryDelay,
      // An expired session says nothing about the recording.
      isRetryable: (failure) => isPassingFailure(failure, [401]),
      signal,
    });
    if (momentId) announceArrival(momentId, { session, announced });
  } catch {
    // The service refuses it. After a while, its owner won't save it by other means either.
    if (!alive()) return;
    if (expiresAt <= Date.now()) await deleteRecoveryJob(recoveryId);
    else noteWaiting(recoveryId, 'refused');
  }
}

async function takeUpStoredJobs(scope: OwnerScope): Promise<void> {
  const stored = await getAllJobs();
  const kept = new Set(jobs.keys());
  for (const job of stored) {
    if (!scope.alive()) return;
    const { recoveryId } = job;
    // What another user left on this device is not for this one to keep.
    const isForeign = job.ownerId !== 0 && job.ownerId !== scope.ownerId;
    if (job.attached || isDeletePending(recoveryId) || isForeign) {
      await deleteRecoveryJob(recoveryId);
      continue;
    }
    kept.add(recoveryId);
    // A recovery under way in this page knows more than the database.
    if (!jobs.has(recoveryId)) jobs.set(recoveryId, job);
    durableJobs.add(recoveryId);
    noteJob(job);
  }
  if (scope.alive()) keepOnly(kept);
}

/** False: the recording lies in this page's memory only. */
export function isRecoveryJobDurable(recoveryId: string): boolean {
  return durableJobs.has(recoveryId);
}

/** Whoever closes the page now loses a recording for which this device had no room. */
export function holdsOnlyCopy(): boolean {
  return [...jobs.keys()].some((recoveryId) => !durableJobs.has(recoveryId));
}

export function hasRecoveryForMoment(momentId: number): boolean {
  return recoveryIdForMoment(momentId) !== undefined;
}

/** True when the recording has reached its moment. */
export async function recoverMomentRecording(momentId: number, signal?: AbortSignal): Promise<boolean> {
  const recoveryId = recoveryIdForMoment(momentId);
  return recoveryId !== undefined && (await deliverRecording(recoveryId, signal)) !== undefined;
}

async function deleteRecoveryJob(recoveryId: string): Promise<boolean> {
  jobs.delete(recoveryId);
  durableJobs.delete(recoveryId);
  noteWaiting(recoveryId, undefined);
  try {
    await removeJob(recoveryId);
    forgetJobs({ recoveryId });
    return true;
  } catch {
    noteFailedDeletion({ recoveryId });
    return false;
  }
}

export async function deleteRecoveryForMoment(momentId: number): Promise<void> {
  const recoveryId = recoveryIdForMoment(momentId);
  if (recoveryId) await deleteRecoveryJob(recoveryId);
}

/** Whether this device holds whole recordings of his that the service doesn't have yet, those of other tabs included. */
export async function hasUnsentRecoveryJobs(userId: number): Promise<boolean> {
  const known = [...jobs.values(), ...(await getAllJobs().catch(() => []))];
  return known.some(({ ownerId, attached }) => ownerId === userId && !attached);
}

/** True when nothing of his is left on this device. */
export async function clearRecoveryStore(userId: number): Promise<boolean> {
  owner?.end();
  owner = undefined;
  jobs.clear();
  durableJobs.clear();
  deliveries.clear();
  try {
    await removeJobsOf(userId);
    forgetJobs({ ownerId: userId });
    return true;
  } catch {
    noteFailedDeletion({ ownerId: userId });
    return false;
  }
}
onSignOut(clearRecoveryStore);

function setOwner(ownerId: number): OwnerScope {
  if (owner?.ownerId === ownerId && owner.alive()) return owner;
  owner?.end();
  owner = createOwnerScope(ownerId);
  for (const job of jobs.values()) if (!isOwned(job)) jobs.delete(job.recoveryId);
  return owner;
}

function isOwned({ ownerId }: RecoveryJob): boolean {
  return owner !== undefined && (ownerId === owner.ownerId || ownerId === 0);
}

function recoveryIdForMoment(momentId: number): string | undefined {
  if (!owner?.ownerId) return undefined;
  const job = [...jobs.values()].find((candidate) => candidate.momentId === momentId && isOwned(candidate));
  return job?.recoveryId ?? recoveryIdOfMoment(momentId, owner.ownerId);
}

async function change(recoveryId: string, changes: Partial<RecoveryJob>): Promise<boolean> {
  const job = jobs.get(recoveryId) ?? (await loadJob(recoveryId));
  if (!job || !isOwned(job)) return false;
  Object.assign(job, changes);
  return keep(job);
}

/** Whether this device holds the job as it is now. */
async function keep(job: RecoveryJob): Promise<boolean> {
  const { recoveryId } = job;
  const scope = owner;
  if (!scope || !isOwned(job)) return false;
  try {
    await putJob(job);
  } catch {
    durableJobs.delete(recoveryId);
    return false;
  }
  // Its owner signed out while it was written, or another one signed in: it must not outlast the clearing.
  if (!jobs.has(recoveryId)) {
    await deleteRecoveryJob(recoveryId);
    return false;
  }
  durableJobs.add(recoveryId);
  noteJob(job);
  return true;
}

async function loadJob(recoveryId: string): Promise<RecoveryJob | undefined> {
  const known = jobs.get(recoveryId);
  const job = known ?? (await getJob(recoveryId).catch(() => undefined));
  if (!job || !isOwned(job)) return undefined;
  if (job.ownerId === 0 && !(await adopt(job))) return undefined;
  jobs.set(recoveryId, job);
  noteJob(job);
  return job;
}

/** Whoever can open the moment owns its recording. */
async function adopt(job: RecoveryJob): Promise<boolean> {
  const scope = owner;
  if (!scope?.ownerId || !job.momentId) return false;
  try {
    await api.getMoment(job.momentId);
  } catch {
    return false;
  }
  if (!scope.alive()) return false;
  job.ownerId = scope.ownerId;
  await keep(job);
  return true;
}
