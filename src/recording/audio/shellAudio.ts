// On macOS the desktop shell captures what the computer plays and hands it over in pieces, which become a stream here.
import { i18n } from '../../core/language/i18n';
import type { SystemAudioBridge } from '../../core/platform/desktopBridge';
import { within } from '../base/within';
import { RecordingPermissionError } from '../permissions/recordingPermissions';
import type { Capture } from './sources';
import { stopTracks } from './stopTracks';

const sampleRate = 16_000;
const firstSoundLimitMs = 5000;
/** Pieces arrive unevenly; played a moment later, they follow each other without a gap. */
const leadSec = 0.02;

/**
 * Resolves only once a first piece has been queued for playing, so the caller gets no stream that
 * has been silent from the start. If the context can't be made, a plain error leaves before
 * anything needs releasing; whatever fails later goes through `cleanup` and becomes a
 * `RecordingPermissionError`.
 */
export async function openShellAudio(
  bridge: SystemAudioBridge,
  onError: (message: string) => void,
): Promise<Capture> {
  let context: AudioContext;
  try {
    context = new AudioContext({ sampleRate });
  } catch {
    throw new Error(i18n.t('errors.systemAudioUnavailable'));
  }
  const destination = context.createMediaStreamDestination();
  const playing = new Set<AudioBufferSourceNode>();
  let nextStart = context.currentTime;
  let heard!: () => void;
  let failed!: (failure: Error) => void;
  let hasSound = false;
  const firstSound = new Promise<void>((resolve, reject) => {
    heard = resolve;
    failed = reject;
  });
  // Its failure may come while the bridge is still starting, before anybody waits for it.
  firstSound.catch(() => undefined);

  function play(bytes: Uint8Array): void {
    // An odd last byte is dropped: 5 bytes give 2 samples. A piece without a whole sample doesn't
    // count as sound.
    const length = Math.floor(bytes.byteLength / 2);
    if (length === 0) return;
    const samples = new DataView(bytes.buffer, bytes.byteOffset);
    const buffer = context.createBuffer(1, length, sampleRate);
    const channel = buffer.getChannelData(0);
    for (let index = 0; index < length; index++) channel[index] = samples.getInt16(index * 2, true) / 32_768;
    const node = context.createBufferSource();
    node.buffer = buffer;
    node.connect(destination);
    // Each piece begins where the last one ends, or a little after now when the queue has run dry.
    // At 1.00 s with an empty queue, 1600 samples start at 1.02 and last 0.1 s; a piece that comes
    // at 1.05 starts at 1.12, not at 1.07.
    const start = Math.max(context.currentTime + leadSec, nextStart);
    nextStart = start + buffer.duration;
    node.addEventListener('ended', () => playing.delete(node));
    playing.add(node);
    node.start(start);
    hasSound = true;
    heard();
  }

  // Listening begins before the bridge is started, so that no early piece or error is lost. Until
  // the first sound an error fails the opening; after it, the error goes to `onError`.
  const endings = [
    bridge.onData(play),
    bridge.onError((message) => {
      if (hasSound) onError(message || i18n.t('errors.systemAudioFailed'));
      else failed(new Error(message || i18n.t('errors.systemAudioDenied')));
    }),
  ];
  function cleanup(): void {
    for (const end of endings) end();
    for (const node of playing) node.stop();
    playing.clear();
    stopTracks(destination.stream);
    context.close().catch(() => undefined);
    bridge.stop().catch(() => undefined);
  }

  try {
    const { started, reason } = await bridge.start();
    if (!started)
      throw new Error(
        i18n.t(reason === 'unsupported' ? 'errors.systemAudioUnavailable' : 'errors.systemAudioDenied'),
      );
    // The limit counts from the successful start, so the time that `bridge.start` itself takes
    // isn't part of it.
    await within(firstSoundLimitMs, firstSound, i18n.t('errors.systemAudioTimeout'));
  } catch (failure) {
    cleanup();
    const message = failure instanceof Error ? failure.message : '';
    throw new RecordingPermissionError('system-audio', message || i18n.t('errors.systemAudioFailed'));
  }
  context.resume().catch(() => undefined);
  return { stream: destination.stream, cleanup };
}
