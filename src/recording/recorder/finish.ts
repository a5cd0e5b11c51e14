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
import { backgroundRetryDelay, retry } from '../base/retry';
import { noteWaiting } from '../base/waiting';
import { useUploadQueueStore } from '../queue/uploadQueueStore';
import { SegmentedRecordingCaptureError, type SegmentedRecordingStopHandle } from '../segments/session';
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
  const { segments } = sound;
  if (!segments) return finishWholeFile(stopped, sound);
  try {
    await keepSegments(stopped, segments, sound);
  } catch (failure) {
    if (!(failure instanceof SegmentedRecordingCaptureError)) throw failure;
    reportRuntimeError(failure);
    return finishWholeFile(stopped, sound, segments);
  }
  return finishSegments(stopped, segments);
}

/** Fails when they don't hold all of it; the other copy is then still there. */
async function keepSegments(
  stopped: StoppedRecording,
  segments: SegmentedRecordingStopHandle,
  { mp3 }: BrowserSound,
): Promise<void> {
  await segments.captureComplete();
  stopped.needsPage = false;
  mp3?.abort();
}

/** His session has ended. Nothing is sent any more, in whoever's name. */
async function keepForOwner(stopped: StoppedRecording, sound: BrowserSound): Promise<void> {
  try {
    if (!sound.segments) throw new Error('No segments');
    await keepSegments(stopped, sound.segments, sound);
  } catch {
    // Without a better file, what the segments hold is found at his next sign-in.
    const file = await wholeFile(sound, sound.segments);
    if (!file) return;
    const { recoveryId, durable } = await createJob(stopped, file);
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
  { handshake }: StoppedRecording,
  segments: SegmentedRecordingStopHandle,
): Promise<void> {
  // Mostly it is known since the first second, and the service's last words may take a while.
  if (handshake.momentId === undefined) await handshake.wait();
  await segments.setTarget({ momentId: handshake.momentId });
}

/** @param failed the segments, which don't hold all of it */
async function finishWholeFile(
  stopped: StoppedRecording,
  sound: BrowserSound,
  failed?: SegmentedRecordingStopHandle,
): Promise<number | undefined> {
  const { signal } = stopped.scope;
  const file = await wholeFile(sound, failed);
  if (!file) return finishRescued(stopped, failed);
  // Safe before anything that takes long: the conversion, the words still to come, the upload.
  const { recoveryId, durable } = await createJob(stopped, file);
  if (durable) await failed?.discard().catch(reportRuntimeError);
  await completeJob(stopped, recoveryId, file);

  async function deliver(): Promise<number | undefined> {
    const momentId = await deliverRecording(recoveryId, signal);
    if (momentId && !durable) await failed?.discard().catch(reportRuntimeError);
    return momentId;
  }
  try {
    return await deliver();
  } catch (failure) {
    deliverInBackground(stopped, recoveryId, deliver);
    throw whereabouts(recoveryId, failure);
  }
}

/** What was stored before the capture failed is the best there is. */
async function finishRescued(
  stopped: StoppedRecording,
  failed: SegmentedRecordingStopHandle | undefined,
): Promise<number | undefined> {
  stopped.needsPage = false;
  if (failed) await confirmTarget(stopped, failed);
  const momentId = await failed?.completeRescued(stopped.scope.signal);
  if (!momentId) throw new Error(i18n.t('errors.noAudioCaptured'));
  return momentId;
}

/** With a smaller file, and with the moment that the service may still tell of. */
async function completeJob(
  { scope, handshake, durationSec }: StoppedRecording,
  recoveryId: string,
  recorded: File,
): Promise<void> {
  const [file] = await Promise.all([asMp3(recorded, durationSec, scope.signal), handshake.wait()]);
  const probed = await probeMediaDuration(file).catch(() => undefined);
  const { momentId } = handshake;
  await updateRecoveryJob(recoveryId, { file, durationSec: probed ?? durationSec, momentId });
}

/** Nobody waits for it any more. What only this page has is never given up. */
function deliverInBackground(
  { scope, handshake, conferenceSession: session }: StoppedRecording,
  recoveryId: string,
  deliver: () => Promise<number | undefined>,
): void {
  noteWaiting(recoveryId, 'unreachable');
  retry(deliver, {
    tries: Infinity,
    delayMs: backgroundRetryDelay,
    isRetryable: (failure) => isPassingFailure(failure) || !isRecoveryJobDurable(recoveryId),
    signal: scope.signal,
  })
    .then((momentId) => {
      noteWaiting(recoveryId, undefined);
      if (momentId) announceArrival(momentId, { session, announced: handshake.momentId });
    })
    .catch(() => scope.alive() && noteWaiting(recoveryId, 'refused'));
}

/** Whoever sees a failure should know where his words are. */
function whereabouts(recoveryId: string, cause: unknown): Error {
  if (!isRecoveryJobDurable(recoveryId))
    return new Error(`${apiErrorMessage(cause)} ${i18n.t('errors.recordingOnlyHere')}`, { cause });
  const text = isPassingFailure(cause) ? 'errors.recordingUploadsLater' : 'errors.recordingRefused';
  return new Error(i18n.t(text), { cause });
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

async function createJob(stopped: StoppedRecording, file: File) {
  const { scope, ownMoment, conferenceSession, durationSec, handshake, sound } = stopped;
  // What the segments held is deleted; this copy must not bring it back.
  if (scope.isSignedOut()) throw new Error('The owner of the recording has signed out');
  const isInSegments = sound.in === 'browser' && sound.segments;
  const job = await createRecoveryJob({
    ownerId: scope.ownerId ?? 0,
    momentId: handshake.momentId,
    file,
    durationSec,
    // What is left of failed segments may arrive as well, and must not pass for this file.
    fallbackMoment: isInSegments ? { ...ownMoment, idempotencyKey: randomId() } : ownMoment,
    conferenceSession,
  });
  // Where it couldn't be stored either, the job keeps the page open.
  stopped.needsPage = false;
  return job;
}

async function finishInShell(
  stopped: StoppedRecording,
  { id, written }: Extract<StoredSound, { in: 'shell' }>,
): Promise<number | undefined> {
  const { handshake, ownMoment, durationSec, scope } = stopped;
  const [end] = await Promise.allSettled([written, handshake.wait()]);
  stopped.needsPage = false;
  const finalized = await recordingStorageBridge()
    ?.finalizeActive(id, {
      title: ownMoment.title,
      occurredAt: ownMoment.occurredAt,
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
  if (end.status === 'rejected') throw end.reason;
  return handshake.momentId;
}
