// Brings the recordings of this device to the service: while people speak, after the stop, and after the next sign-in for
// whatever was left behind.
import { toMomentAssetRecord } from '../../api/convert/moment';
import { onSignOut, onUserLoaded } from '../../core/auth/userHooks';
import { apiErrorMessage } from '../../core/errors/apiError';
import { reportRuntimeError } from '../../core/errors/report';
import { i18n } from '../../core/language/i18n';
import { abortableDelay } from '../../core/live/abort';
import { onSessionReset } from '../../core/session/generation';
import { takeFreeLock, type Release } from '../../core/util/locks';
import { randomId } from '../../core/util/random';
import { RecordingUploadStatus, type RecordingUpload } from '../../schema/gen/parlevo/v1/recording_upload_pb';
import { bringToMoment } from '../assets/bringToMoment';
import { announceArrival } from '../base/arrivals';
import { createOwnerScope, type OwnerScope } from '../base/ownerScope';
import { singleFlight } from '../base/singleFlight';
import { abortRecordingUpload, getRecordingUpload, isTerminalRecordingUploadError } from './calls';
import {
  deleteRecording,
  getAllManifests,
  getManifest,
  getSegments,
  putSegments,
  updateManifest,
} from './database';
import { isSealedOrLater, withoutFailure, type RecordingManifest } from './manifest';
import { nextStep } from './nextStep';
import { sealRescued } from './rescue';
import { takeStep } from './takeStep';
import { noteWaiting } from './waiting';

const mostRetryRounds = 8;
const joiningPollMs = 2000;
const completionRounds = 90;
/** A recording that the service refuses, its owner may still want to save by other means. */
const refusedLifeMs = 30 * 24 * 60 * 60_000;

/** Whose recordings this page works on; ends with his session. */
let owner: OwnerScope | undefined;
/** Recordings of this page. Other tabs leave them alone until the page lets go of them, or dies. */
const locks = new Map<string, Release>();
const retryTimers = new Map<string, ReturnType<typeof setTimeout>>();
/** Being recorded in this page. */
const captures = new Set<string>();
/** The moments of recordings that have arrived while this page was open; nothing else is left of them. */
const arrived = new Map<string, number>();
/** Somebody waits for their arrival, and will tell the user himself. */
const awaited = new Set<string>();

/** Takes up what is left behind at each sign-in, and clears it when the user signs out. */
export function installSegmentedRecordings(): void {
  onUserLoaded((userId) => void resumeSegmentedRecordingsForUser(userId));
  onSignOut(clearSegmentedRecordings);
  onSessionReset(() => {
    for (const localId of locks.keys()) if (!captures.has(localId)) letGoOfRecording(localId);
  });
  addEventListener('online', () => void goOnNow());
  document.addEventListener('visibilitychange', () => {
    // Its timers slept, and the event of the network may have been missed.
    if (document.visibilityState === 'visible' && navigator.onLine) void goOnNow();
  });
  // The window beside this one may have been closed with a recording in it.
  addEventListener('focus', () => void takeUpRecordings(owner));
}

export function setSegmentedOwner(ownerId: number): OwnerScope {
  if (owner?.ownerId === ownerId && owner.alive()) return owner;
  owner?.end();
  owner = createOwnerScope(ownerId);
  return owner;
}

/** False when another tab has it. */
export async function holdRecording(localId: string): Promise<boolean> {
  if (locks.has(localId)) return true;
  const release = await takeFreeLock(`recording/${localId}`);
  if (release) locks.set(localId, release);
  return release !== undefined;
}

/** From the first sound until the recording is sealed, given up or deleted. */
export function noteCapture(localId: string, isCapturing: boolean): void {
  if (isCapturing) captures.add(localId);
  else captures.delete(localId);
  // Its session has ended meanwhile: it waits for the owner's next sign-in.
  if (!isCapturing && !owner?.alive()) letGoOfRecording(localId);
}

/** Whoever signs in next, in whatever tab, may go on with it. */
export function letGoOfRecording(localId: string): void {
  clearRetry(localId);
  noteWaiting(localId, false);
  locks.get(localId)?.();
  locks.delete(localId);
}

/** One run a recording; whoever asks meanwhile gets the next one. Answers the moment once the recording is in it. */
const syncRecording = singleFlight(async (localId: string): Promise<number | undefined> => {
  const scope = owner;
  if (arrived.has(localId)) return arrived.get(localId);
  if (!scope?.alive() || !(await holdRecording(localId))) return undefined;
  for (;;) {
    try {
      return await run(localId, scope);
    } catch (failure) {
      if (!scope.alive()) return undefined;
      const isOver = failure instanceof UploadGivenUp || isTerminalRecordingUploadError(failure);
      if (isOver && (await beginAnew(localId, failure))) continue;
      // On a full disk not even that can be written.
      await noteFailure(localId, failure, isOver).catch(() => schedule(localId, segmentedRetryDelay(1)));
      throw failure;
    }
  }
});

/** For work that nobody waits for: what fails is tried again by itself. */
export function syncInBackground(localId: string): void {
  syncRecording(localId).catch(() => undefined);
}

async function run(localId: string, scope: OwnerScope): Promise<number | undefined> {
  let upload: RecordingUpload | undefined;
  for (;;) {
    const manifest = await getManifest(localId);
    if (!manifest || !scope.alive() || manifest.ownerId !== scope.ownerId) return undefined;
    if (manifest.recordingUploadId && !manifest.asset)
      upload ??= await getRecordingUpload(manifest.recordingUploadId, scope.signal);
    const step = nextStep(manifest, await getSegments(localId), upload);
    if (!scope.alive()) return undefined;
    switch (step.do) {
      case 'rest':
        await noteSuccess(localId);
        return undefined;
      case 'attach': {
        const { asset, target, durationMs, conferenceSession } = manifest;
        const durationSec = Math.max(1, Math.ceil(durationMs / 1000));
        const momentId = await bringToMoment(asset!, target!, durationSec);
        if (!scope.alive()) return undefined;
        arrived.set(localId, momentId);
        await forget(localId);
        if (!awaited.has(localId)) announceArrival(momentId, conferenceSession);
        return momentId;
      }
      case 'wait':
        await noteJoining(localId, upload!);
        if (!upload!.asset) {
          if (upload!.status === RecordingUploadStatus.COMPLETED)
            throw new Error('Completed recording has no asset');
          schedule(localId, joiningPollMs);
          return undefined;
        }
        break;
      case 'giveUp':
        throw new UploadGivenUp(step.reason);
      default:
        upload = await takeStep(step, manifest, upload, scope.signal);
    }
  }
}

async function noteJoining(localId: string, upload: RecordingUpload): Promise<void> {
  const asset = upload.asset && toMomentAssetRecord(upload.asset);
  const phase = asset ? 'COMPLETED' : 'FINALIZING';
  await updateManifest(localId, () => ({ ...withoutFailure, phase, asset }));
}

async function noteSuccess(localId: string): Promise<void> {
  clearRetry(localId);
  await updateManifest(localId, ({ phase }) => ({
    ...withoutFailure,
    phase: phase === 'WAITING_FOR_NETWORK' ? 'SEALED' : phase,
  }));
}

/** The service has said that it won't go on with this upload. */
class UploadGivenUp extends Error {}

async function noteFailure(localId: string, failure: unknown, isOver: boolean): Promise<void> {
  const error = apiErrorMessage(failure);
  const manifest = await updateManifest(localId, (last) => {
    // While people speak, a refusal must not end their recording: it is tried anew later.
    if (isOver && isSealedOrLater(last)) return { phase: 'FAILED', error };
    const retryRound = Math.min(last.retryRound + 1, mostRetryRounds);
    return {
      phase: isSealedOrLater(last) ? 'WAITING_FOR_NETWORK' : last.phase,
      isFreshUpload: last.isFreshUpload && !isOver,
      retryRound,
      nextRetryAt: Date.now() + segmentedRetryDelay(retryRound),
      error,
    };
  });
  if (!manifest) return;
  noteWaiting(localId, manifest.phase === 'WAITING_FOR_NETWORK');
  if (manifest.phase === 'FAILED') letGoOfRecording(localId);
  else if (manifest.retryRound < mostRetryRounds) schedule(localId, segmentedRetryDelay(manifest.retryRound));
}

/**
 * Everything is still on this device, so another upload may take it. Once until the next sign-in, or a recording that
 * nobody takes would go round for ever.
 */
async function beginAnew(localId: string, failure: unknown): Promise<boolean> {
  const manifest = await getManifest(localId);
  if (!manifest || manifest.isFreshUpload) return false;
  console.warn('[recording] The service gave an upload up; a fresh one begins.', apiErrorMessage(failure));
  const segments = await getSegments(localId);
  await putSegments(
    localId,
    segments.map((segment) => ({ ...segment, phase: 'LOCAL_ONLY', durationMs: undefined })),
  );
  await updateManifest(localId, (last) => ({
    ...withoutFailure,
    phase: isSealedOrLater(last) ? 'SEALED' : last.phase,
    idempotencyKey: randomId(),
    recordingUploadId: undefined,
    asset: undefined,
    isFreshUpload: true,
  }));
  return true;
}

/** 30 seconds, doubled up to five minutes. */
export function segmentedRetryDelay(round: number): number {
  return Math.min(300_000, 30_000 * 2 ** Math.max(0, round - 1));
}

function schedule(localId: string, delayMs: number): void {
  clearRetry(localId);
  const retryNow = () => {
    retryTimers.delete(localId);
    syncInBackground(localId);
  };
  retryTimers.set(localId, setTimeout(retryNow, delayMs));
}

function clearRetry(localId: string): void {
  clearTimeout(retryTimers.get(localId));
  retryTimers.delete(localId);
}

/**
 * Waits until a sealed recording is in its moment; undefined when the user has deleted that meanwhile. Fails when it takes too
 * long or can't be done now; the upload then goes on without anybody waiting.
 */
export async function waitForSegmentedCompletion(
  localId: string,
  signal: AbortSignal,
): Promise<number | undefined> {
  awaited.add(localId);
  try {
    for (let round = 0; round < completionRounds; round++) {
      signal.throwIfAborted();
      const momentId = await syncOrTellWhen(localId);
      const manifest = await getManifest(localId);
      if (momentId || !manifest) return momentId;
      if (manifest.phase === 'FAILED') throw new Error(manifest.error);
      await abortableDelay(joiningPollMs, signal);
    }
    throw uploadsLater();
  } finally {
    awaited.delete(localId);
  }
}

async function syncOrTellWhen(localId: string): Promise<number | undefined> {
  try {
    return await syncRecording(localId);
  } catch (failure) {
    const manifest = await getManifest(localId);
    throw manifest && isSealedOrLater(manifest) ? uploadsLater(failure) : failure;
  }
}

/** Nothing is lost, and whoever sees a failure should know it. */
function uploadsLater(cause?: unknown): Error {
  return new Error(i18n.t('errors.recordingUploadsLater'), { cause });
}

async function resumeSegmentedRecordingsForUser(ownerId: number): Promise<void> {
  await takeUpRecordings(setSegmentedOwner(ownerId), { withRefused: true });
}

/** Those that no tab works on: theirs was closed, or died. What the service has refused is tried again only when asked for. */
async function takeUpRecordings(scope: OwnerScope | undefined, { withRefused = false } = {}): Promise<void> {
  if (!scope?.alive()) return;
  const manifests = await getAllManifests().catch(() => []);
  for (const manifest of manifests) {
    const { localId, ownerId, phase } = manifest;
    if (!scope.alive()) return;
    // What this page holds, it is working on.
    if (ownerId !== scope.ownerId || locks.has(localId) || (phase === 'FAILED' && !withRefused)) continue;
    if (!(await holdRecording(localId))) continue;
    try {
      await takeUp(manifest);
    } catch (failure) {
      // A disk without room, for example: the others come all the same, and this one when the user is back.
      reportRuntimeError(failure);
      letGoOfRecording(localId);
    }
  }
}

async function takeUp({ localId, phase, createdAt }: RecordingManifest): Promise<void> {
  const isGivenUp = phase === 'FAILED' && createdAt < Date.now() - refusedLifeMs;
  if (isGivenUp || !(await sealRescued(localId))) {
    await discardSegmentedRecording(localId);
    return;
  }
  // What it was to be put into when the page went away, holds.
  await updateManifest(localId, () => ({
    ...withoutFailure,
    attachmentTargetConfirmed: true,
    isFreshUpload: false,
  }));
  syncInBackground(localId);
}

/** Whether signing out would delete sound that the service doesn't have yet, whoever recorded it. */
export async function hasUnsentRecordings(): Promise<boolean> {
  const manifests = await getAllManifests().catch(() => []);
  return manifests.length > 0;
}

/** The user has deleted the moment: its sound would only bring it back. */
export async function discardRecordingsOfMoment(momentId: number): Promise<void> {
  for (const { localId, target, phase } of await getAllManifests())
    if (target?.momentId === momentId && phase !== 'CAPTURING') await discardSegmentedRecording(localId);
}

export async function discardSegmentedRecording(localId: string): Promise<void> {
  const manifest = await getManifest(localId);
  await forget(localId);
  if (manifest?.recordingUploadId && !manifest.asset) void abortRecordingUpload(manifest.recordingUploadId);
}

async function forget(localId: string): Promise<void> {
  await deleteRecording(localId);
  letGoOfRecording(localId);
}

/** What another tab is recording stays: that tab hears of the sign-out, and puts it away for its owner. */
async function clearSegmentedRecordings(): Promise<void> {
  owner?.end();
  owner = undefined;
  const clear = async ({ localId, phase }: RecordingManifest) => {
    const isRecorded = phase === 'CAPTURING' || phase === 'STOPPING';
    if (!isRecorded || (await holdRecording(localId))) await forget(localId);
  };
  await Promise.all((await getAllManifests()).map(clear));
}

/** The network or the user is back. */
async function goOnNow(): Promise<void> {
  for (const localId of locks.keys()) {
    clearRetry(localId);
    const manifest = await updateManifest(localId, () => withoutFailure).catch(() => undefined);
    if (manifest && manifest.phase !== 'FAILED') syncInBackground(localId);
  }
  await takeUpRecordings(owner);
}
