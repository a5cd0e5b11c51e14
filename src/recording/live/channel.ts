// The live transcription of one recording: its sound goes to the service while people speak, and what the service hears,
// notes and makes of it comes back.
import { i18n } from '../../core/language/i18n';
import { newTraceId } from '../../core/live/traceContext';
import { floatToPcm16le } from '../audio/pcm';
import type { OwnerScope } from '../base/ownerScope';
import { createConnection, type ConnectionState } from './connection';
import {
  expectedSequence,
  hearLiveSummary,
  hearSpeech,
  isNotResumable,
  nothingHeard,
  type Heard,
} from './events';
import { startFinishHandshake, type FinishHandshake } from './finishHandshake';
import { FrameBuffer, frameBufferBytes } from './frameBuffer';
import { audioRequest, startRequest } from './requests';
import { Session } from './session';

const watchMs = 1000;
const standstillMs = 2000;

export type TranscribeStatus = 'idle' | 'connecting' | 'live' | 'reconnecting' | 'degraded';

interface ShownState {
  transcribeStatus: TranscribeStatus;
  /** The connection was lost and is coming back. */
  transcribeReconnecting: boolean;
  /** Degraded, but still tried again every now and then. */
  transcribeDegradedRetrying: boolean;
}

/** What the user sees of it. */
export interface LiveView extends Heard, ShownState {
  /** Some sound never reached the live transcription. The recording has it. */
  transcribeAudioDropped: boolean;
}

export interface RealtimeChannelOptions {
  /** Of the sound to come. */
  sampleRate: number;
  title: string;
  /** Of the first session, and of every other one once the service has made a moment. */
  traceId: string;
  scope: OwnerScope;
  /** Only what changed; the first call, before the start returns, tells everything. */
  onChange(change: Partial<LiveView>): void;
  /** The service made a moment for this recording (also during the handshake after the stop). */
  onMoment(momentId: number): void;
  /** A failure text of live transcription or of the summary run; null clears one that was shown. */
  onError(text: string | null): void;
  /** The run failed after the stop. */
  onRunFailed(text: string): void;
}

export interface RealtimeChannel {
  /** The moment that the service made for this recording. */
  readonly momentId: number | undefined;
  /** What is recorded, as a block source tells it. */
  hear(samples: Float32Array, pauseMs: number): void;
  /** The user pressed stop: nothing more is sent, and a lost connection stays lost. */
  markStopping(): void;
  /** The recorder has stopped: collects the last results. */
  finish(): FinishHandshake;
  /** Ends it at once and says nothing more, as when the recording is given up. */
  close(): void;
}

const shown = (
  transcribeStatus: TranscribeStatus,
  { reconnecting = transcribeStatus === 'reconnecting', retrying = false } = {},
): ShownState => ({
  transcribeStatus,
  transcribeReconnecting: reconnecting,
  transcribeDegradedRetrying: retrying,
});

const shownStates: Record<ConnectionState, ShownState> = {
  connecting: shown('connecting'),
  returning: shown('connecting', { reconnecting: true }),
  live: shown('live'),
  reconnecting: shown('reconnecting'),
  retrying: shown('degraded', { retrying: true }),
  refused: shown('degraded'),
};

/** Never fails: a recording goes on without its live transcription, and the view says so. */
export function startRealtimeChannel(options: RealtimeChannelOptions): RealtimeChannel {
  const { sampleRate, title, traceId, scope, onChange, onMoment, onError, onRunFailed } = options;
  let view: LiveView = { ...nothingHeard, ...shownStates.connecting, transcribeAudioDropped: false };
  let session = new Session(traceId, true);
  let momentId: number | undefined;
  let shownError: string | null = null;
  let isStopping = false;
  /** The service transcribes nothing more of this recording. */
  let isOver = false;
  /** Sessions in a row that brought neither words nor notes. */
  let sessionsInVain = 0;
  /** Nothing is sent any more. */
  let isDeaf = false;
  let lastSoundAt = performance.now();
  /** No sound comes, not even silence. */
  let isStill = false;
  let connectionState: ConnectionState = 'connecting';

  const frames = new FrameBuffer(frameBufferBytes(sampleRate));
  const watch = setInterval(watchSound, watchMs);
  const connection = createConnection({
    scope,
    traceId: () => session.traceId,
    onOpen() {
      connection.send(startRequest(session, title, sampleRate));
      frames.sendAllAgain();
      sendFrames();
    },
    onMessage: receive,
    onState(state) {
      connectionState = state;
      showState();
      if (state === 'refused') stopListening();
    },
    onLoss: () => frames.connectionLost(),
    log,
  });

  function hear(samples: Float32Array, pauseMs: number): void {
    if (isDeaf) return;
    if (!scope.alive()) return close();
    lastSoundAt = performance.now();
    const frameMs = (samples.length / sampleRate) * 1000;
    const isSoundLost = frames.add(floatToPcm16le(samples), Math.round(pauseMs / frameMs));
    if (isSoundLost) show({ transcribeAudioDropped: true });
    sendFrames();
  }

  function sendFrames(): void {
    for (let frame = frames.nextUnsent; frame; frame = frames.nextUnsent) {
      if (!connection.send(audioRequest(session, frame))) return;
      frames.markSent();
    }
  }

  /** Some machines let no page hear what is recorded, for a while or for good. The recording has it. */
  function watchSound(): void {
    const wasStill = isStill;
    isStill = performance.now() - lastSoundAt > standstillMs;
    if (isStill === wasStill) return;
    if (isStill) log('audio_stalled');
    showState();
  }

  function showState(): void {
    show(shownStates[isStill ? 'refused' : connectionState]);
  }

  function stopListening(): void {
    isDeaf = true;
    clearInterval(watch);
  }

  function receive(message: Uint8Array): void {
    if (!scope.alive()) return close();
    const response = session.read(message);
    if (!response) return;
    const { sequence, event } = response;
    if (sequence > 0n) connection.confirm();
    if (sequence > 0n && event.case !== 'error') frames.serviceAnswered();
    switch (event.case) {
      case 'transcribe':
        show(hearSpeech(view, event.value, session.id));
        if (event.value.payload.case === 'completed') completed();
        else if (event.value.payload.case === 'error') fail(event.value.payload.value.message);
        else sessionsInVain = 0;
        break;
      case 'liveSummary':
        show(hearLiveSummary(view, event.value, session.id));
        sessionsInVain = 0;
        break;
      case 'summaryRun': {
        const run = session.hearOfRun(event.value);
        if (run && !isOver) showError(run.failure);
        break;
      }
      case 'momentCreated': {
        const id = session.hearOfMoment(event.value);
        if (id === undefined) break;
        momentId = id;
        onMoment(id);
        break;
      }
      case 'error':
        log('server_error', { code: event.value.code, message: event.value.message });
        if (!isNotResumable(event.value)) fail(event.value.message);
        else if (!isStopping) beginAnewFrom(expectedSequence(event.value) ?? frames.unheardFrom);
        else {
          // A moment that belongs to a lost session won't get this recording's words.
          momentId = undefined;
          session.isRunAccepted = false;
          isOver = true;
        }
        break;
      default:
    }
  }

  /** After the stop it is the end; before, the service has only had enough of this session. */
  function completed(): void {
    if (isStopping) isOver = true;
    else beginAnewFrom(frames.neverSentFrom);
  }

  function beginAnewFrom(sequence: number): void {
    frames.startAnewFrom(sequence);
    const isMomentMissing = momentId === undefined;
    session = new Session(isMomentMissing ? newTraceId() : session.traceId, isMomentMissing);
    showError(null);
    connection.begin(sessionsInVain++);
  }

  /** The moment and its run may still be told, so the socket stays. */
  function fail(message: string): void {
    isOver = true;
    stopListening();
    connection.settle();
    show({ ...shownStates.refused, partialSegment: null });
    showError(message || i18n.t('errors.realtimeFailed'));
  }

  function show(next: Partial<LiveView>): void {
    const changes = Object.entries(next).filter(([name, value]) => view[name as keyof LiveView] !== value);
    if (changes.length === 0) return;
    view = { ...view, ...next };
    onChange(Object.fromEntries(changes));
  }

  function showError(text: string | null): void {
    if (text === shownError) return;
    shownError = text;
    onError(text);
  }

  /** For support. Never with the socket's address, which holds the token. */
  function log(event: string, details?: object): void {
    console.warn('[realtime-channel]', {
      event,
      session_id: session.id,
      after_sequence: String(session.lastResponse),
      pending_audio_frames: frames.unsentCount,
      online: navigator.onLine,
      ...details,
    });
  }

  function markStopping(): void {
    isStopping = true;
    stopListening();
    connection.settle();
  }

  function close(): void {
    markStopping();
    connection.handOver()?.close();
  }

  onChange(view);
  connection.begin(0);

  return {
    get momentId() {
      return momentId;
    },
    hear,
    markStopping,
    finish() {
      markStopping();
      show(shown('idle'));
      return startFinishHandshake({
        socket: connection.handOver(),
        session,
        lastSequence: frames.lastSequence,
        isOver,
        heard: view,
        momentId,
        onMoment,
        onRunFailed,
      });
    },
    close,
  };
}
