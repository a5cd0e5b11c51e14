// Where a stopped recording goes: its segments are mostly in the service already and only have to find their moment. If
// they failed, the whole recording is uploaded as one file. Whatever goes wrong, it stays on this device until the service
// has it.
import { currentOwnerId } from '../../core/auth/authStore';
import { apiErrorMessage } from '../../core/errors/apiError';
import { reportRuntimeError } from '../../core/errors/report';
import { i18n } from '../../core/language/i18n';
import { recordingStorageBridge } from '../../core/platform/desktopBridge';
import { randomId } from '../../core/util/random';
import {
  createRecoveryJob,
  deliverRecording,
  isRecoveryJobDurable,
  leaveForNextSignIn,
  updateRecoveryJob,
} from '../assets/recovery';
import { isPassingFailure } from '../assets/uploadCalls';
import { convertRecordingToMp3 } from '../audio/convert';
import { probeMediaDuration } from '../audio/duration';
import { announceArrival } from '../base/arrivals';
import { retry } from '../base/retry';
import { useUploadQueueStore } from '../queue/uploadQueueStore';
import { SegmentedRecordingCaptureError, type SegmentedRecordingStopHandle } from '../segments/session';
import { segmentedRetryDelay } from '../segments/sync';
import { recordingFilename } from './names';
import type { StoppedRecording, StoredSound } from './recording';

/** Decoding an hour takes over a gigabyte of memory, which a phone doesn't have. */
const longestConversionSec = 20 * 60;
/** An encoder that began a little late is still the whole recording. */
const mp3ToleranceSec = 1;

type BrowserSound = Extract<StoredSound, { in: 'browser' }>;

/**
 * The moment that has the recording, if it is known already. Fails in words for the user; the recording then is, or stays,
 * on this device, unless the text says otherwise.
 */
export async function finishRecording(stopped: StoppedRecording): Promise<number | undefined> {
  const { sound, scope, handshake } = stopped;
  // Nobody is left whom the service's last words concern.
  if (!scope.alive()) handshake.destroy();
  if (sound.in === 'shell') return finishInShell(stopped, sound);
  if (!scope.alive()) {
    await keepForOwner(stopped, sound);
    return undefined;
  }
  const { segments, mp3 } = sound;
  if (!segments) return finishWholeFile(stopped, sound);
  try {
    await segments.captureComplete();
    mp3?.abort();
  } catch (failure) {
    if (!(failure instanceof SegmentedRecordingCaptureError)) throw failure;
    reportRuntimeError(failure);
    return finishWholeFile(stopped, sound, segments);
  }
  return finishSegments(stopped, segments);
}

/** His session has ended. Nothing is sent any more, in whoever's name. */
async function keepForOwner(stopped: StoppedRecording, sound: BrowserSound): Promise<void> {
  try {
    if (!sound.segments) throw new Error('No segments');
    await sound.segments.captureComplete();
    sound.mp3?.abort();
  } catch {
    // Without a better file, what the segments hold is found at his next sign-in.
    const file = await wholeFile(sound, sound.segments);
    if (!file) return;
    const { recoveryId, durable } = await createJob(stopped, file, stopped.scope.ownerId ?? 0);
    leaveForNextSignIn(recoveryId);
    // Both would arrive.
    if (durable) await sound.segments?.discard().catch(reportRuntimeError);
  }
}

async function finishSegments(
  stopped: StoppedRecording,
  segments: SegmentedRecordingStopHandle,
): Promise<number | undefined> {
  await confirmTarget(stopped, segments);
  return segments.complete(stopped.scope.signal);
}

/** Segments wait for it before they go into any moment. */
async function confirmTarget(
  { handshake, details }: StoppedRecording,
  segments: SegmentedRecordingStopHandle,
): Promise<void> {
  // Mostly it is known since the first second, and the service's last words may take a while.
  if (handshake.momentId === undefined) await handshake.wait();
  await segments.setTarget({
    momentId: handshake.momentId,
    fallback: { ...details, idempotencyKey: randomId() },
  });
}

/** @param failed the segments, which don't hold all of it */
async function finishWholeFile(
  stopped: StoppedRecording,
  sound: BrowserSound,
  failed?: SegmentedRecordingStopHandle,
): Promise<number | undefined> {
  const { scope, handshake, durationSec } = stopped;
  const { signal } = scope;
  const file = await wholeFile(sound, failed);
  if (!file) {
    if (failed) await confirmTarget(stopped, failed);
    const momentId = await failed?.completeRescued(signal);
    if (momentId) return momentId;
    throw new Error(i18n.t('errors.noAudioCaptured'));
  }
  // Safe before anything that takes long: the conversion, the words still to come, the upload.
  const { recoveryId, durable } = await createJob(stopped, file, scope.ownerId ?? 0);
  if (durable) await failed?.discard().catch(reportRuntimeError);

  const [converted] = await Promise.all([asMp3(file, durationSec, signal), handshake.wait()]);
  const probed = await probeMediaDuration(converted).catch(() => undefined);
  await updateRecoveryJob(recoveryId, {
    file: converted,
    durationSec: probed ?? durationSec,
    momentId: handshake.momentId,
  });
  async function deliver(): Promise<number | undefined> {
    const momentId = await deliverRecording(recoveryId, signal);
    if (momentId && !durable) await failed?.discard().catch(reportRuntimeError);
    return momentId;
  }
  const isSafe = () => isRecoveryJobDurable(recoveryId);
  try {
    return await deliver();
  } catch (failure) {
    // Without anybody waiting for it. What only this page has is never given up.
    const isRetryable = (next: unknown) => isPassingFailure(next) || !isSafe();
    retry(deliver, { tries: Infinity, delayMs: segmentedRetryDelay, isRetryable, signal }).then(
      (momentId) => momentId && announceArrival(momentId, stopped.conferenceSession),
      () => undefined,
    );
    if (isSafe()) throw failure;
    const text = `${apiErrorMessage(failure)} ${i18n.t('errors.recordingRecoveryStorageFailed')}`;
    throw new Error(text, { cause: failure });
  }
}

/** The better one of the MP3 and of what the browser's own recorder delivered; undefined when failed segments hold more. */
async function wholeFile(
  { recorded, mp3 }: BrowserSound,
  failed: SegmentedRecordingStopHandle | undefined,
): Promise<File | undefined> {
  const name = recordingFilename(recorded.type);
  const encoded = await mp3?.stop().catch(() => undefined);
  const mp3File = encoded && new File([encoded], recordingFilename(encoded.type), { type: encoded.type });
  const recorderFile = new File([recorded], name, { type: recorded.type });
  if (recorded.size === 0) {
    const storedSec = (await failed?.rescuableSeconds().catch(() => 0)) ?? 0;
    return mp3File && mp3!.seconds + mp3ToleranceSec >= storedSec ? mp3File : undefined;
  }
  if (!mp3File) return recorderFile;
  const [mp3Sec, recordedSec] = await Promise.all(
    [mp3File, recorderFile].map((file) => probeMediaDuration(file).catch(() => undefined)),
  );
  const isWhole = mp3Sec && recordedSec && mp3Sec + mp3ToleranceSec >= recordedSec;
  return isWhole ? mp3File : recorderFile;
}

async function asMp3(file: File, durationSec: number, signal: AbortSignal): Promise<File> {
  if (durationSec > longestConversionSec) return file;
  try {
    return await convertRecordingToMp3(file, file.name, signal);
  } catch {
    return file;
  }
}

function createJob(
  { details, conferenceSession, durationSec, handshake }: StoppedRecording,
  file: File,
  ownerId: number,
) {
  return createRecoveryJob({
    ownerId,
    momentId: handshake.momentId,
    file,
    durationSec,
    fallbackMoment: details,
    conferenceSession,
  });
}

async function finishInShell(
  { handshake, details, durationSec, scope }: StoppedRecording,
  { id, appended }: Extract<StoredSound, { in: 'shell' }>,
): Promise<number | undefined> {
  await Promise.all([appended, handshake.wait()]);
  const finalized = await recordingStorageBridge()
    ?.finalizeActive(id, {
      ...details,
      durationSec: durationSec || undefined,
      sourceText: handshake.transcriptPreview || undefined,
      managedMomentId: handshake.momentId,
    })
    .catch((failure: unknown) => {
      throw new Error((failure as Error)?.message || i18n.t('errors.saveRecordingFailed'), {
        cause: failure,
      });
    });
  if (!finalized) throw new Error(i18n.t('errors.noAudioCaptured'));
  // Without its owner it waits in the shell.
  const ownerId = currentOwnerId();
  if (scope.alive() && ownerId) await useUploadQueueStore.getState().hydrate(ownerId);
  return handshake.momentId;
}
