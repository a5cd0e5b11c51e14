// One recording, from the press of the button until its sound stands still. It keeps the sound twice: in segments that are
// on the disk and on their way to the service while people speak, and as one MP3 for the case that the segments fail. The
// desktop shell keeps it in a file of its own instead.
import { reportRuntimeError } from '../../core/errors/report';
import { i18n } from '../../core/language/i18n';
import { recordingStorageBridge } from '../../core/platform/desktopBridge';
import { newTraceId } from '../../core/live/traceContext';
import type { FallbackMoment, RecordingTarget } from '../assets/bringToMoment';
import { openEar, type Silence } from '../audio/ear';
import { startLiveMp3Encoder, type LiveMp3Encoder } from '../audio/liveMp3';
import { openCaptureSource, type Capture, type RecordingSource } from '../audio/sources';
import type { ConferenceSession } from '../base/arrivals';
import type { OwnerScope } from '../base/ownerScope';
import { within } from '../base/within';
import { startRealtimeChannel, type LiveView, type RealtimeChannel } from '../live/channel';
import type { FinishHandshake } from '../live/finishHandshake';
import { ensureRecordingPermissions } from '../permissions/recordingPermissions';
import { forgetNotes, keepNotes } from '../queue/recordingNotes';
import {
  startSegmentedRecording,
  type SegmentedRecordingSession,
  type SegmentedRecordingStopHandle,
} from '../segments/session';
import { defaultMomentTitle, recordingFilename } from './names';
import { createShellWriter } from './shellWriter';

const recorderTypes = ['audio/webm;codecs=opus', 'audio/webm', 'audio/mp4', 'audio/ogg;codecs=opus'];
const chunkMs = 1000;
/**
 * Its code may still have to be fetched over a bad line, while somebody speaks already. Without it, the browser's own
 * recording is the second copy.
 */
const mp3StartLimitMs = 1000;

export type RecordingPhase = 'starting' | 'recording' | 'stopping' | 'stopped';

export interface RecordingOptions {
  source: RecordingSource;
  scope: OwnerScope;
  /** What live transcription calls it; the moment has a title of its own. */
  liveTitle?: string;
  conferenceSession?: ConferenceSession;
  onPhase(phase: RecordingPhase): void;
  onLiveView(change: Partial<LiveView>): void;
  /** How loud the last second was, from 0 to 1, the newest first. */
  onLevels(levels: readonly number[]): void;
  onSilence(silence: Silence | null): void;
  /** The service has made a moment for it, perhaps only after the stop. */
  onMoment(momentId: number): void;
  /** Something is wrong, but the recording goes on; null when it is right again. */
  onTrouble(text: string | null): void;
  /** Something went wrong after the stop. */
  onLateTrouble(text: string): void;
  /** The microphone is released; what was recorded is the receiver's now. */
  onStopped(stopped: StoppedRecording): void;
}

/** Where its sound lies. */
export type StoredSound =
  | {
      in: 'shell';
      id: string;
      /** Fails when its end could not be written. */
      written: Promise<void>;
    }
  | {
      in: 'browser';
      segments?: SegmentedRecordingStopHandle;
      /** What the browser's own recorder delivered; empty while segments and MP3 both hold it. */
      recorded: Blob;
      mp3?: LiveMp3Encoder;
    };

export interface StoppedRecording {
  scope: OwnerScope;
  /** Its moment, if the service has told of none. */
  ownMoment: FallbackMoment;
  conferenceSession?: ConferenceSession;
  /** By the clock. */
  durationSec: number;
  handshake: FinishHandshake;
  sound: StoredSound;
  /** Its last second, or more where the disk is full, lies in this page only, until `finishRecording` has put it away. */
  needsPage: boolean;
}

export interface Recording {
  /** Its last sound has been handed over. */
  readonly whenStopped: Promise<void>;
  /** Whole seconds since the sound began. */
  elapsed(): number;
  /** As the system calls it; empty when only what the computer plays is recorded. */
  readonly microphone: string;
  readonly momentId: number | undefined;
  stop(): void;
  /** Nothing of it is kept. */
  abort(): void;
}

/** What keeps the sound while people speak. */
type Keeper =
  { in: 'shell'; id: string } | { in: 'browser'; segments?: SegmentedRecordingSession; mp3?: LiveMp3Encoder };

/** Fails when nothing can be recorded; answers undefined when the start was given up meanwhile. */
export async function startRecording(options: RecordingOptions): Promise<Recording | undefined> {
  const { source, scope, onTrouble } = options;
  await ensureRecordingPermissions(source);
  const capture = await openCaptureSource(source, (message) => scope.alive() && onTrouble(message));
  let keeper: Keeper | undefined;
  try {
    if (!scope.alive()) throw new StartGivenUp();
    const mimeType = chooseRecorderMimeType();
    const recorder = new MediaRecorder(capture.stream, mimeType ? { mimeType } : undefined);
    const type = recorder.mimeType || mimeType || 'audio/webm';
    const ownMoment: FallbackMoment = {
      title: defaultMomentTitle(),
      occurredAt: new Date().toISOString(),
      // The live channel has it, too. If the connection breaks before the service has told which moment it has made, this finds it.
      idempotencyKey: newTraceId(),
    };
    keeper = await prepareKeeper(capture.stream, type, ownMoment, options);
    if (!scope.alive()) throw new StartGivenUp();
    return run(options, capture, recorder, type, ownMoment, keeper);
  } catch (failure) {
    capture.cleanup();
    if (keeper) abandon(keeper);
    if (failure instanceof StartGivenUp) return undefined;
    throw failure;
  }
}

class StartGivenUp extends Error {}

/** The first that this browser records; undefined leaves it the choice. */
function chooseRecorderMimeType(): string | undefined {
  return recorderTypes.find((type) => MediaRecorder.isTypeSupported?.(type));
}

async function prepareKeeper(
  stream: MediaStream,
  mimeType: string,
  ownMoment: FallbackMoment,
  { scope, conferenceSession, onTrouble }: RecordingOptions,
): Promise<Keeper> {
  const filename = recordingFilename(mimeType);
  const storage = recordingStorageBridge();
  if (storage) {
    const ownerId = scope.ownerId?.toString() ?? null;
    const { title, occurredAt, idempotencyKey: momentKey } = ownMoment;
    const active = await storage.beginActive({ title, occurredAt, filename, mimeType, ownerId });
    if (!active) throw new Error(i18n.t('errors.createLocalFile'));
    keepNotes(active.id, { momentKey, session: conferenceSession });
    return { in: 'shell', id: active.id };
  }
  const mp3 = await startMp3(stream, scope.signal);
  const { ownerId } = scope;
  const tellOfDisk = () => onTrouble(i18n.t('errors.recordingNeedsRoom'));
  const segments =
    ownerId === undefined
      ? undefined
      : await startSegmentedRecording({
          stream,
          mimeType,
          ownerId,
          filename,
          target: { fallback: ownMoment },
          conferenceSession,
          // With the MP3 in memory nothing is lost yet, but the user should know that his disk is full.
          onTrouble: (failure) => (failure ? tellOfDisk() : onTrouble(null)),
        }).catch((failure: unknown) => {
          reportRuntimeError(failure);
          tellOfDisk();
          return undefined;
        });
  return { in: 'browser', segments, mp3 };
}

async function startMp3(stream: MediaStream, signal: AbortSignal): Promise<LiveMp3Encoder | undefined> {
  const starting = startLiveMp3Encoder(stream, signal);
  try {
    return await within(mp3StartLimitMs, starting, 'MP3 encoder is late', (encoder) => encoder.abort());
  } catch {
    return undefined;
  }
}

function abandon(keeper: Keeper): void {
  if (keeper.in === 'shell') {
    recordingStorageBridge()?.discardActive(keeper.id);
    forgetNotes(keeper.id);
    return;
  }
  keeper.segments?.abort();
  keeper.mp3?.abort();
}

function run(
  options: RecordingOptions,
  capture: Capture,
  recorder: MediaRecorder,
  type: string,
  ownMoment: FallbackMoment,
  keeper: Keeper,
): Recording {
  const { scope, conferenceSession, onTrouble } = options;
  const chunks: Blob[] = [];
  const isKeptTwice = keeper.in === 'browser' && keeper.segments && keeper.mp3;
  const writer = keeper.in === 'shell' ? createShellWriter(keeper.id, tellOfShell) : undefined;
  let phase: RecordingPhase = 'starting';
  const startedAt = performance.now();
  let endedAt: number | undefined;
  let segmentsHandle: SegmentedRecordingStopHandle | undefined;
  let stopped!: () => void;
  const whenStopped = new Promise<void>((resolve) => (stopped = resolve));

  function enter(next: RecordingPhase): void {
    phase = next;
    options.onPhase(next);
  }
  const elapsed = () => Math.floor(((endedAt ?? performance.now()) - startedAt) / 1000);

  function tellOfShell(text: string | null): void {
    if (phase !== 'stopped') onTrouble(text);
    else if (text) options.onLateTrouble(text);
  }

  function takeChunk(data: Blob): void {
    if (data.size === 0 || isKeptTwice) return;
    if (writer) writer.add(data);
    else chunks.push(data);
  }

  function setMoment(momentId: number): void {
    const target: RecordingTarget = { momentId };
    // Known at once to whoever finds the recording after this page has died.
    if (keeper.in === 'shell') recordingStorageBridge()?.setManagedMoment(keeper.id, momentId);
    else if (segmentsHandle) void segmentsHandle.setTarget(target).catch(() => undefined);
    else keeper.segments?.setTarget(target);
    options.onMoment(momentId);
  }

  function stop(): void {
    if (phase !== 'recording') return;
    endedAt = performance.now();
    channel.markStopping();
    // The desktop shell asks again at every change of what is shown, until it is on its way.
    enter('stopping');
    ear.close();
    if (keeper.in === 'browser') segmentsHandle = keeper.segments?.stop();
    if (recorder.state === 'inactive') handOver();
    else recorder.stop();
  }

  /** The recorder has delivered everything. */
  function handOver(): void {
    if (phase === 'stopped') return;
    // Nobody asked it to stop: the device is gone, or the browser has given up.
    if (phase === 'recording') {
      onTrouble(i18n.t('errors.micDisconnected'));
      stop();
      return;
    }
    const handshake = channel.finish();
    capture.cleanup();
    const sound: StoredSound =
      keeper.in === 'shell'
        ? { in: 'shell', id: keeper.id, written: writer!.finish() }
        : {
            in: 'browser',
            segments: segmentsHandle,
            mp3: keeper.mp3,
            recorded: new Blob(chunks, { type }),
          };
    phase = 'stopped';
    options.onStopped({
      scope,
      ownMoment,
      conferenceSession,
      durationSec: elapsed(),
      handshake,
      sound,
      needsPage: true,
    });
    options.onPhase(phase);
    stopped();
  }

  function abort(): void {
    phase = 'stopped';
    stopped();
    ear.close();
    channel.close();
    if (recorder.state !== 'inactive') recorder.stop();
    capture.cleanup();
    abandon(keeper);
  }

  recorder.addEventListener('dataavailable', ({ data }) => takeChunk(data));
  recorder.addEventListener('stop', handOver);
  capture.stream.getAudioTracks()[0]?.addEventListener('ended', () => {
    if (phase !== 'recording' || !scope.alive()) return;
    onTrouble(i18n.t('errors.micDisconnected'));
    stop();
  });
  // Where nobody takes its sound piece by piece, all of it comes at the end.
  const comesWhole = keeper.in === 'browser' && !keeper.segments;
  recorder.start(comesWhole ? undefined : chunkMs);
  enter('recording');
  // A microphone may take seconds to wake up. The recording begins with its first sound, and so do the words.
  let hasBegun = false;
  recorder.addEventListener('start', () => (hasBegun = true));
  const ear = openEar(capture, {
    ...options,
    onBlock: (...block) => hasBegun && channel.hear(...block),
  });
  const channel: RealtimeChannel = startRealtimeChannel({
    sampleRate: ear.sampleRate,
    title: options.liveTitle ?? ownMoment.title,
    traceId: ownMoment.idempotencyKey,
    scope,
    onChange: options.onLiveView,
    onMoment: setMoment,
    onError: onTrouble,
    onRunFailed: options.onLateTrouble,
  });
  return {
    whenStopped,
    microphone: capture.microphone?.getAudioTracks()[0]?.label ?? '',
    get momentId() {
      return channel.momentId;
    },
    elapsed,
    stop,
    abort,
  };
}
