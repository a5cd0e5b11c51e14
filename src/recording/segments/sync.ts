// Brings a recording to the service and into its moment: while people speak, and for as long as it takes afterwards.
import { toMomentAssetRecord } from '../../api/convert/moment';
import { apiErrorMessage, isNotFoundError } from '../../core/errors/apiError';
import { i18n } from '../../core/language/i18n';
import { abortableDelay } from '../../core/util/abort';
import { randomId } from '../../core/util/random';
import { singleFlight } from '../../core/util/singleFlight';
import { RecordingUploadStatus, type RecordingUpload } from '../../schema/gen/parlevo/v1/recording_upload_pb';
import { bringToMoment } from '../assets/bringToMoment';
import { announceArrival } from '../base/arrivals';
import type { OwnerScope } from '../base/ownerScope';
import { backgroundRetryDelay } from '../base/retry';
import { noteWaiting } from '../base/waiting';
import { getRecordingUpload, isTerminalRecordingUploadError } from './calls';
import { deleteRecording, getManifest, getSegments, putSegments, updateManifest } from './database';
import { attemptIn, cancelAttempt, holdRecording, letGoOfRecording, segmentedOwner } from './held';
import { isSealedOrLater, withoutFailure, type RecordingManifest } from './manifest';
import { nextStep } from './nextStep';
import { takeStep } from './takeStep';

const mostRetryRounds = 8;
const joiningPollMs = 2000;
const completionRounds = 90;

/** The moments of recordings that have arrived while this page was open; nothing else is left of them. */
const arrived = new Map<string, number>();
/** Somebody waits for their arrival, and will tell the user himself. */
const awaited = new Set<string>();

/** One run a recording; whoever asks meanwhile gets the next one. Answers the moment once the recording is in it. */
const syncRecording = singleFlight(async (localId: string): Promise<number | undefined> => {
  const owner = segmentedOwner();
  if (arrived.has(localId)) return arrived.get(localId);
  if (!owner?.alive() || !(await holdRecording(localId))) return undefined;
  for (;;) {
    try {
      return await run(localId, owner);
    } catch (failure) {
      if (!owner.alive()) return undefined;
      const isOver = failure instanceof UploadGivenUp || isTerminalRecordingUploadError(failure);
      if (isOver && (await beginAnew(localId, failure))) continue;
      // On a full disk not even that can be written.
      await noteFailure(localId, failure, isOver).catch(() => tryAgainIn(backgroundRetryDelay(1), localId));
      throw failure;
    }
  }
});

/** For work that nobody waits for: what fails is tried again by itself. */
export function syncInBackground(localId: string): void {
  syncRecording(localId).catch(() => undefined);
}

const tryAgainIn = (milliseconds: number, localId: string) =>
  attemptIn(milliseconds, localId, () => syncInBackground(localId));

/** Step by step, until there is nothing to do for now. */
async function run(localId: string, owner: OwnerScope): Promise<number | undefined> {
  let upload: RecordingUpload | undefined;
  for (;;) {
    const manifest = await getManifest(localId);
    if (!manifest || !owner.alive() || manifest.ownerId !== owner.ownerId) return undefined;
    if (manifest.recordingUploadId && !manifest.asset)
      upload ??= await getRecordingUpload(manifest.recordingUploadId, owner.signal);
    const step = nextStep(manifest, await getSegments(localId), upload);
    if (!owner.alive()) return undefined;
    switch (step.do) {
      case 'rest':
        await noteSuccess(localId);
        return undefined;
      case 'attach':
        return attach(manifest, owner);
      case 'wait':
        if (await keepAsset(localId, upload!)) break;
        tryAgainIn(joiningPollMs, localId);
        return undefined;
      case 'giveUp':
        throw new UploadGivenUp(step.reason);
      default:
        upload = await takeStep(step, manifest, upload, owner.signal);
    }
  }
}

async function noteSuccess(localId: string): Promise<void> {
  cancelAttempt(localId);
  await updateManifest(localId, ({ phase }) => ({
    ...withoutFailure,
    phase: phase === 'WAITING_FOR_NETWORK' ? 'SEALED' : phase,
  }));
}

/** False while the service still joins the segments. */
async function keepAsset(localId: string, { asset, status }: RecordingUpload): Promise<boolean> {
  if (!asset && status === RecordingUploadStatus.COMPLETED)
    throw new Error('Completed recording has no asset');
  await updateManifest(localId, () => ({
    ...withoutFailure,
    phase: asset ? 'COMPLETED' : 'FINALIZING',
    asset: asset && toMomentAssetRecord(asset),
  }));
  return asset !== undefined;
}

async function attach(manifest: RecordingManifest, owner: OwnerScope): Promise<number | undefined> {
  const { localId, asset, target, durationMs, conferenceSession: session } = manifest;
  const durationSec = Math.max(1, Math.ceil(durationMs / 1000));
  const momentId = await bringToMoment(asset!, target!, durationSec).catch((failure: unknown) => {
    // Not the moment, which it would have made: the service has lost the recording.
    throw isNotFoundError(failure) ? new UploadGivenUp(apiErrorMessage(failure)) : failure;
  });
  if (!owner.alive()) return undefined;
  arrived.set(localId, momentId);
  await forgetRecording(localId);
  if (!awaited.has(localId)) announceArrival(momentId, { session, announced: target!.momentId });
  return momentId;
}

/** Nothing of it stays on this device. */
export async function forgetRecording(localId: string): Promise<void> {
  await deleteRecording(localId);
  letGoOfRecording(localId);
}

/** The service has said that it won't go on with this upload. */
class UploadGivenUp extends Error {}

async function noteFailure(localId: string, failure: unknown, isOver: boolean): Promise<void> {
  const error = apiErrorMessage(failure);
  const manifest = await updateManifest(localId, (last) => {
    if (isOver && isSealedOrLater(last)) return { phase: 'FAILED', error };
    const retryRound = Math.min(last.retryRound + 1, mostRetryRounds);
    return {
      phase: isSealedOrLater(last) ? 'WAITING_FOR_NETWORK' : last.phase,
      // While people speak, a refusal must not end their recording: another upload is tried later.
      isFreshUpload: last.isFreshUpload && !isOver,
      retryRound,
      nextRetryAt: Date.now() + backgroundRetryDelay(retryRound),
      error,
    };
  });
  if (!manifest) return;
  if (manifest.phase === 'FAILED') {
    letGoOfRecording(localId);
    noteWaiting(localId, 'refused');
    return;
  }
  noteWaiting(localId, manifest.phase === 'WAITING_FOR_NETWORK' ? 'unreachable' : undefined);
  // It never ends: a page may stay open for as long as the service is away.
  tryAgainIn(backgroundRetryDelay(manifest.retryRound), localId);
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
      if (manifest.phase === 'FAILED') throw refused(manifest.error);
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
    if (manifest?.phase === 'FAILED') throw refused(failure);
    throw manifest && isSealedOrLater(manifest) ? uploadsLater(failure) : failure;
  }
}

function refused(cause: unknown): Error {
  return new Error(i18n.t('errors.recordingRefused'), { cause });
}

/** Nothing is lost, and whoever sees a failure should know it. */
function uploadsLater(cause?: unknown): Error {
  return new Error(i18n.t('errors.recordingUploadsLater'), { cause });
}
