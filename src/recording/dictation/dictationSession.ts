// One dictation: sound goes to the service while the user holds the button, and words come back. It never reconnects.
import { create, fromBinary, toBinary, type MessageInitShape } from '@bufbuild/protobuf';
import { dictationSceneToProto } from '../../api/convert/dictation';
import type { DictationCapabilitiesRecord, DictationScene } from '../../api/records/dictation';
import { i18n } from '../../core/language/i18n';
import { openApiWebSocket, wsSubprotocols } from '../../core/live/openApiWebSocket';
import { randomId } from '../../core/util/random';
import {
  StreamDictationRequestSchema,
  StreamDictationResponseSchema,
  type StreamDictationResponse,
} from '../../schema/gen/dictation/v1/dictation_pb';
import { openBlockSource, type BlockSource } from '../audio/blockSource';
import { floatToPcm16le, speechSampleRate } from '../audio/pcm';
import { stopTracks } from '../audio/stopTracks';
import { microphoneAdvice } from '../permissions/recordingPermissions';
import { dictationEncoding } from './dictationCapabilities';

/**
 * Holds even when the service would allow larger frames.
 */
const largestFrameBytes = 1024 * 1024;
/** Words change with every syllable; the field needn't. */
const partialEveryMs = 80;
/** Before the service would end it. */
const stopEarlierMs = 200;
/**
 * Keeps a very short limit of the service from stopping the recording almost at once.
 */
const leastDurationMs = 1000;
/** The service has stopped answering. */
const silenceLimitMs = 60_000;

export type DictationStatus = 'idle' | 'connecting' | 'recording' | 'processing';

export interface DictationResult {
  session_id: string;
  raw_text: string;
  refined_text: string;
  degraded: boolean;
  audio_duration_ms: number;
  /** Milliseconds; 0 for what never came. */
  metrics: { first_partial_ms: number; raw_final_ms: number; first_refine_token_ms: number; e2e_ms: number };
}

interface DictationOptions {
  scene: DictationScene;
  capabilities: DictationCapabilitiesRecord;
  onStatus(status: DictationStatus): void;
  onPartial(text: string): void;
  onRawFinal(text: string): void;
  /**
   * A piece to append, while `onPartial` and `onRawFinal` hand over text that replaces what came
   * before.
   */
  onRefineDelta(textDelta: string): void;
  onCompleted(result: DictationResult): void;
  onFailed(message: string): void;
}

export interface DictationSession {
  sessionId: string;
  /** What was said is still to come. */
  stop(): void;
  /** What was said is forgotten. */
  cancel(): void;
}

type Frame = NonNullable<MessageInitShape<typeof StreamDictationRequestSchema>['frame']>;
/** Opening the microphone and the socket, sending, waiting for the words, over. */
type Phase = 'opening' | 'sending' | 'waiting' | 'ended';

/**
 * Returns at once, while `open` goes on by itself. The phase only moves forward, and every
 * callback after a wait checks it, since the user may have let go meanwhile. `onStatus`, and
 * `onFailed` too, can be called before the caller has the returned session in hand.
 */
export function startDictationSession({
  scene,
  capabilities,
  onStatus,
  onPartial,
  onRawFinal,
  onRefineDelta,
  onCompleted,
  onFailed,
}: DictationOptions): DictationSession {
  const sessionId = `parlevo-web-${randomId()}`;
  let phase: Phase = 'opening';
  let microphone: MediaStream | undefined;
  let sound: BlockSource | undefined;
  let socket: WebSocket | undefined;
  let sequence = 0n;
  // The highest number received so far. As it begins at 0, the first answer must carry at least 1.
  let heardSequence = 0n;
  let partial = '';
  let partialTimer: ReturnType<typeof setTimeout> | undefined;
  let limitTimer: ReturnType<typeof setTimeout> | undefined;
  const times: Partial<Record<'start' | 'stop' | 'partial' | 'rawFinal' | 'refine', number>> = {};

  // Leaves the socket open, because after a stop the words still come through it. May run more
  // than once, and before there is a microphone or a sound source.
  function releaseSound(): void {
    clearTimeout(partialTimer);
    clearTimeout(limitTimer);
    partialTimer = undefined;
    sound?.close();
    stopTracks(microphone);
  }

  /** @param failure for the user; quietly without */
  function end(failure?: string): void {
    // Closing the socket fires its `close` listener, which calls `end` again with a message. As
    // the phase is set first, that second call does nothing, and a quiet end stays quiet.
    if (phase === 'ended') return;
    phase = 'ended';
    releaseSound();
    socket?.close();
    onStatus('idle');
    if (failure !== undefined) onFailed(failure);
  }

  // Advice about the microphone goes first, then the error's own message; an empty one gives way
  // to the fallback.
  const endWith = (failure: unknown, fallback: string) =>
    end(microphoneAdvice(failure) ?? ((failure instanceof Error && failure.message) || fallback));

  function send(frame: Frame): void {
    if (socket?.readyState !== WebSocket.OPEN) throw new Error(i18n.t('dictation.disconnected'));
    const request = create(StreamDictationRequestSchema, { sessionId, sequence, frame });
    socket.send(toBinary(StreamDictationRequestSchema, request));
    // Counted only after the frame has gone out, so the start frame has 0 and the frames that
    // follow have no gaps.
    sequence += 1n;
  }

  async function open(): Promise<void> {
    microphone = await navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1 } });
    // `end` may have run while the browser was still asking, when there was no microphone to stop
    // yet. Without this it would stay on.
    if (phase !== 'opening') return releaseSound();
    const opened = await openApiWebSocket('/ws/dictation', wsSubprotocols.dictation);
    if (phase !== 'opening') return opened.close();
    socket = opened;
    opened.addEventListener('open', beginSending);
    opened.addEventListener('message', ({ data }) => data instanceof ArrayBuffer && receive(data));
    opened.addEventListener('close', () => end(i18n.t('dictation.disconnected')));
  }

  function beginSending(): void {
    if (phase !== 'opening') return;
    try {
      // Opened before the start frame is sent, because that frame has to state the rate the source
      // really gives.
      sound = openBlockSource(microphone!, { sampleRate: speechSampleRate, onBlock: sendBlock });
    } catch {
      end(i18n.t('dictation.unsupportedBrowser'));
      return;
    }
    try {
      send({
        case: 'start',
        value: {
          options: { scene: dictationSceneToProto(scene) },
          sampleRate: Math.round(sound.sampleRate || speechSampleRate),
          channels: 1,
          encoding: dictationEncoding,
        },
      });
    } catch (failure) {
      endWith(failure, i18n.t('dictation.failed'));
      return;
    }
    phase = 'sending';
    times.start = performance.now();
    // A service limit of 60,000 ms stops the recording after 59,800; one of 500 would leave 300,
    // so 1000 is used.
    limitTimer = setTimeout(stop, Math.max(leastDurationMs, capabilities.max_duration_ms - stopEarlierMs));
    onStatus('recording');
  }

  function sendBlock(samples: Float32Array): void {
    const most = Math.min(capabilities.max_audio_frame_bytes, largestFrameBytes);
    // With a step of 0 the loop below would never get any further.
    if (most < 1) {
      end(i18n.t('dictation.unavailable'));
      return;
    }
    const bytes = floatToPcm16le(samples);
    try {
      // With a limit of 3000, a block of 2048 samples makes 4096 bytes, which go out as 3000 and
      // 1096.
      for (let start = 0; start < bytes.length; start += most)
        send({ case: 'audio', value: bytes.subarray(start, start + most) });
    } catch (failure) {
      endWith(failure, i18n.t('dictation.disconnected'));
    }
  }

  function receive(data: ArrayBuffer): void {
    if (phase === 'ended') return;
    let response: StreamDictationResponse;
    try {
      response = fromBinary(StreamDictationResponseSchema, new Uint8Array(data));
    } catch {
      end(i18n.t('dictation.badResponse'));
      return;
    }
    // Numbers may skip but must rise: after 5, a 7 is accepted, while another 5 or a 4 ends the
    // dictation.
    if (response.sequence <= heardSequence) {
      end(i18n.t('dictation.badResponse'));
      return;
    }
    heardSequence = response.sequence;
    // Every answer starts the silence limit anew, so a long refinement isn't cut off as long as
    // something keeps coming.
    if (phase === 'waiting') waitForAnswer();
    handle(response.event);
  }

  function handle(event: StreamDictationResponse['event']): void {
    switch (event.case) {
      case 'partial':
        times.partial ??= performance.now();
        partial = event.value.text;
        // The first partial starts the timer, and later ones only replace the text. Partials at 0,
        // 30 and 70 ms lead to one call at 80 ms, with the third.
        partialTimer ??= setTimeout(() => {
          partialTimer = undefined;
          if (partial) onPartial(partial);
        }, partialEveryMs);
        break;
      case 'rawFinal':
        // A partial still waiting for its timer would otherwise overwrite the final words.
        clearTimeout(partialTimer);
        partialTimer = undefined;
        times.rawFinal ??= performance.now();
        onRawFinal(event.value.text);
        break;
      case 'refineDelta':
        times.refine ??= performance.now();
        onRefineDelta(event.value.textDelta);
        break;
      case 'completed': {
        const { rawText, refinedText, degraded, audioDurationMs } = event.value;
        // Handed over before `end`, so the result arrives while the status isn't idle yet.
        onCompleted({
          session_id: sessionId,
          raw_text: rawText,
          refined_text: refinedText,
          degraded,
          audio_duration_ms: audioDurationMs,
          metrics: metrics(),
        });
        end();
        break;
      }
      case 'failed':
        end(event.value.message || i18n.t('dictation.failed'));
        break;
      default:
        end(i18n.t('dictation.badResponse'));
    }
  }

  function metrics(): DictationResult['metrics'] {
    const now = performance.now();
    // The start is the origin for the first partial only; the rest counts from the stop. Stopped
    // at 5000, raw words at 5400 and completed at 6100 give 400 and 1100. If the service completes
    // without a stop, these come out as 0.
    const stopped = times.stop ?? now;
    const since = (start: number | undefined, time: number | undefined) =>
      start === undefined || time === undefined ? 0 : Math.max(0, Math.round(time - start));
    return {
      first_partial_ms: since(times.start, times.partial),
      raw_final_ms: since(stopped, times.rawFinal),
      first_refine_token_ms: since(stopped, times.refine),
      e2e_ms: since(stopped, now),
    };
  }

  function waitForAnswer(): void {
    clearTimeout(limitTimer);
    limitTimer = setTimeout(() => end(i18n.t('dictation.disconnected')), silenceLimitMs);
  }

  function stop(): void {
    // Nothing has been recorded yet, so it ends without a message. The phase is then `ended`, and
    // the next line returns. A second stop, or one from the timer after the user's own, does
    // nothing either.
    if (phase === 'opening') end();
    if (phase !== 'sending') return;
    phase = 'waiting';
    times.stop = performance.now();
    // Has to come before `waitForAnswer`: it clears `limitTimer`, and would take the new silence
    // limit with it.
    releaseSound();
    try {
      send({ case: 'stop', value: {} });
    } catch (failure) {
      endWith(failure, i18n.t('dictation.disconnected'));
      return;
    }
    waitForAnswer();
    onStatus('processing');
  }

  function cancel(): void {
    // While opening there is no dictation to cancel at the service, and while waiting the closing
    // socket has to do.
    if (phase === 'sending') {
      try {
        send({ case: 'cancel', value: {} });
      } catch {
        // The service notices when the socket closes.
      }
    }
    end();
  }

  if (!navigator.mediaDevices?.getUserMedia) end(i18n.t('dictation.unsupportedBrowser'));
  else if (!capabilities.supported_encodings.includes(dictationEncoding))
    end(i18n.t('dictation.unavailable'));
  else {
    onStatus('connecting');
    open().catch((failure: unknown) => endWith(failure, i18n.t('dictation.unavailable')));
  }
  return { sessionId, stop, cancel };
}
