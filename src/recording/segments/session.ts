// Records a stream in segments that follow each other without a gap. Every second of sound is on this device at once, and
// every full segment on its way to the service, so that hardly anything is left to do, or to lose, when people stop.
import { abortableDelay } from '../../core/util/abort';
import type { RecordingTarget } from '../assets/bringToMoment';
import { addManifest, deleteRecording, putSegments, updateManifest } from './database';
import { holdRecording, letGoOfRecording, noteCapture, setSegmentedOwner } from './held';
import { discardSegmentedRecording } from './leftBehind';
import { betterTarget, newManifest, type NewRecording } from './manifest';
import { leastSegmentMs, rescuableSeconds, sealRescued } from './rescue';
import { segmentLengthMs } from './segmentLength';
import { createSegmentWriter, type SegmentWriter } from './segmentWriter';
import { syncInBackground, waitForSegmentedCompletion } from './sync';

const partMs = 1000;
/** How long a full disk may keep the end of a recording waiting. */
const storeTries = 5;
const storePauseMs = 1000;

interface SegmentedRecordingOptions extends NewRecording {
  stream: MediaStream;
  /** The sound can't be kept on this device at the moment: it stays in memory, and is tried again. Undefined once it is kept. */
  onTrouble?(error: unknown): void;
}

export interface SegmentedRecordingSession {
  readonly localId: string;
  /** A moment that is known stays, whatever is set later. */
  setTarget(target: RecordingTarget): void;
  stop(): SegmentedRecordingStopHandle;
  /** Deletes what was recorded. */
  abort(): void;
}

export interface SegmentedRecordingStopHandle {
  readonly localId: string;
  setTarget(target: RecordingTarget): Promise<void>;
  /** Fails with `SegmentedRecordingCaptureError` when the segments don't hold the whole recording. */
  captureComplete(): Promise<void>;
  /** The moment that has the recording; undefined when the user has deleted it. */
  complete(signal: AbortSignal): Promise<number | undefined>;
  /** How much was stored before the capture failed. */
  rescuableSeconds(): Promise<number>;
  /** The same for as much as was stored before the capture failed; undefined when that is nothing. */
  completeRescued(signal: AbortSignal): Promise<number | undefined>;
  discard(): Promise<void>;
}

export class SegmentedRecordingCaptureError extends Error {
  override name = 'SegmentedRecordingCaptureError';

  constructor(cause: unknown) {
    super(cause instanceof Error ? cause.message : String(cause), { cause });
  }
}

/** One recorder's share of the recording. */
interface Segment {
  sequence: number;
  recorder: MediaRecorder;
  sound: SegmentWriter;
  startOffsetMs: number;
  /** Once the next one has taken over, or the recording ends. */
  endOffsetMs?: number;
}

/** Fails when nothing can be stored here at all. */
export async function startSegmentedRecording({
  stream,
  onTrouble,
  ...details
}: SegmentedRecordingOptions): Promise<SegmentedRecordingSession> {
  if (!Number.isSafeInteger(details.ownerId) || details.ownerId <= 0)
    throw new Error('Recording owner is unavailable');
  const manifest = newManifest(details);
  const { localId, mimeType } = manifest;
  setSegmentedOwner(details.ownerId);
  await holdRecording(localId);
  noteCapture(localId, true);
  // Asked once: the browser then won't clear the recordings when the disk gets full.
  void navigator.storage?.persist?.().catch(() => undefined);

  let current: Segment | undefined;
  /** Two while one takes over from the other. */
  const recording = new Set<Segment>();
  let segmentCount = 0;
  /** When the first recorder began to hear; the wall clock may be set back meanwhile. */
  let origin: number | undefined;
  let phase: 'capturing' | 'stopping' | 'aborted' = 'capturing';
  let captureFailure: unknown;
  let isInTrouble = false;
  /** Segments are stored one after the other. */
  let stored: Promise<void> = Promise.resolve();
  const over = new AbortController();
  const whenOver = new Promise<void>((resolve) => over.signal.addEventListener('abort', () => resolve()));

  const offsetNow = () => (origin === undefined ? 0 : Math.round(performance.now() - origin));

  function beginSegment(startOffsetMs: number): Segment {
    const recorder = new MediaRecorder(stream, mimeType ? { mimeType } : undefined);
    const sequence = ++segmentCount;
    const sound = createSegmentWriter({ localId, sequence, startOffsetMs }, noteWriting);
    const segment: Segment = { sequence, recorder, sound, startOffsetMs };
    // A microphone that wakes up slowly would otherwise put silence after the first minute.
    recorder.addEventListener('start', () => (origin ??= performance.now()));
    recorder.addEventListener('dataavailable', ({ data }) => takePart(segment, data));
    recorder.addEventListener('error', () => failCapture(new Error('MediaRecorder segment failed')));
    recorder.addEventListener('stop', () => endSegment(segment));
    recorder.start(partMs);
    recording.add(segment);
    return segment;
  }

  function takePart(segment: Segment, data: Blob): void {
    const endOffsetMs = segment.endOffsetMs ?? offsetNow();
    if (data.size > 0) segment.sound.add(data, endOffsetMs);
    // A microphone that a phone call has taken away gives nothing: its segment waits for sound, so only the last may be empty.
    const isFull = segment.sound.partCount > 0 && endOffsetMs - segment.startOffsetMs >= segmentLengthMs;
    if (phase === 'capturing' && segment === current && isFull) changeSegment(segment);
  }

  /** The next recorder hears before the last one stops. */
  function changeSegment(last: Segment): void {
    goOn();
    if (captureFailure) return;
    last.endOffsetMs = current!.startOffsetMs;
    last.recorder.stop();
  }

  function noteWriting(failure?: unknown): void {
    const isRightAgain = isInTrouble && !failure && !captureFailure;
    isInTrouble = failure !== undefined;
    if (isInTrouble || isRightAgain) onTrouble?.(failure);
  }

  function endSegment(segment: Segment): void {
    recording.delete(segment);
    segment.endOffsetMs ??= offsetNow();
    stored = stored.then(() => storeSegment(segment));
    stored.catch(failCapture);
    if (segment === current) {
      current = undefined;
      // The microphone is still there: another recorder goes on. Without it, whoever records hears of it, and stops.
      if (phase === 'capturing' && stream.active && segment.sound.partCount > 0) goOn();
    }
    if (phase === 'stopping' && recording.size === 0) seal();
  }

  function goOn(): void {
    try {
      current = beginSegment(offsetNow());
    } catch (failure) {
      failCapture(failure);
    }
  }

  async function storeSegment(segment: Segment): Promise<void> {
    const { sequence, sound, endOffsetMs = offsetNow() } = segment;
    const row = await sound.close(endOffsetMs);
    const isLast = sequence > 1 && sequence === segmentCount;
    if (isLast && (!row || row.candidateDurationMs < leastSegmentMs)) {
      segmentCount -= 1;
      return;
    }
    if (!row) throw new Error('Recording segment is empty');
    for (let tries = 1; ; tries++) {
      if (phase === 'aborted') return;
      try {
        await sound.flush();
        await putSegments(localId, [row]);
        await updateManifest(localId, ({ expectedSegmentCount: count }) => ({
          expectedSegmentCount: Math.max(count, sequence),
        }));
        syncInBackground(localId);
        return;
      } catch (failure) {
        // While people speak, there may be room again at any time.
        if (tries >= storeTries && phase !== 'capturing') throw failure;
        noteWriting(failure);
        await abortableDelay(storePauseMs);
      }
    }
  }

  let sealStarted = false;
  function seal(): void {
    if (sealStarted) return;
    sealStarted = true;
    void sealWhenStored().catch(failCapture).finally(endCapture);
  }

  /** It is sealed, has failed, or was given up. */
  function endCapture(): void {
    over.abort();
    noteCapture(localId, false);
  }

  async function sealWhenStored(): Promise<void> {
    const durationMs = Math.max(1, offsetNow());
    await stored;
    if (phase === 'aborted' || captureFailure) return;
    if (segmentCount === 0) throw new Error('Recording did not produce an audio segment');
    const changed = await updateManifest(localId, () => ({
      phase: 'SEALED',
      expectedSegmentCount: segmentCount,
      durationMs,
      error: undefined,
    }));
    // Cleared with the data of this site, for example.
    if (!changed) throw new Error('The recording has disappeared from this device');
    syncInBackground(localId);
  }

  function failCapture(failure: unknown): void {
    if (phase === 'aborted' || captureFailure) return;
    captureFailure = failure;
    const { recorder } = current ?? {};
    current = undefined;
    // Its last second still counts if the page should die before the recording is saved in another way.
    if (recorder && recorder.state !== 'inactive') recorder.stop();
    onTrouble?.(failure);
    if (phase === 'stopping' && recording.size === 0) seal();
  }

  function stop(): SegmentedRecordingStopHandle {
    if (phase === 'capturing') {
      phase = 'stopping';
      void updateManifest(localId, ({ phase: last }) => ({
        phase: last === 'CAPTURING' ? 'STOPPING' : last,
      })).catch(() => undefined);
      if (current && current.recorder.state !== 'inactive') {
        current.endOffsetMs = offsetNow();
        current.recorder.stop();
      }
      if (recording.size === 0) seal();
    }
    return handle;
  }

  async function setTarget(target: RecordingTarget): Promise<void> {
    await updateManifest(localId, (last) => ({
      target: betterTarget(last.target, target),
      attachmentTargetConfirmed: true,
    }));
  }

  const handle: SegmentedRecordingStopHandle = {
    localId,
    setTarget,
    async captureComplete() {
      await whenOver;
      if (captureFailure) throw new SegmentedRecordingCaptureError(captureFailure);
    },
    async complete(signal) {
      await handle.captureComplete();
      return waitForSegmentedCompletion(localId, signal);
    },
    rescuableSeconds: () => rescuableSeconds(localId),
    async completeRescued(signal) {
      return (await sealRescued(localId)) ? waitForSegmentedCompletion(localId, signal) : undefined;
    },
    discard: () => discardSegmentedRecording(localId),
  };

  function abort(): void {
    phase = 'aborted';
    const { recorder } = current ?? {};
    current = undefined;
    if (recorder && recorder.state !== 'inactive') recorder.stop();
    endCapture();
    void discardSegmentedRecording(localId).catch(() => undefined);
  }

  // A page that is left works on until the next one comes. What was said since the last part is stored by then.
  const keepLastWords = () => {
    if (current?.recorder.state === 'recording') current.recorder.requestData();
  };
  addEventListener('beforeunload', keepLastWords, { signal: over.signal });
  try {
    await addManifest(manifest);
    current = beginSegment(0);
  } catch (failure) {
    endCapture();
    await deleteRecording(localId).catch(() => undefined);
    letGoOfRecording(localId);
    throw failure;
  }
  // The service has the upload ready when the first segment is full.
  syncInBackground(localId);
  return {
    localId,
    setTarget: (target) => void setTarget(target).catch(() => undefined),
    stop,
    abort,
  };
}
