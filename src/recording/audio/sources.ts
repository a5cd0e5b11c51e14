// What is recorded: the microphone, what the computer plays, or both as one.
import type { ParseKeys } from 'i18next';
import { i18n } from '../../core/language/i18n';
import { isDesktopShell, systemAudioBridge } from '../../core/platform/desktopBridge';
import { within } from '../base/within';
import { keepAwake } from './blockSource';
import { browserMicrophoneState } from '../permissions/permissionSnapshot';
import { RecordingPermissionError } from '../permissions/recordingPermissions';
import { openShellAudio } from './shellAudio';
import { stopTracks } from './stopTracks';

const microphoneLimitMs = 10_000;
/** While the browser asks the user, who may read first what he allows. */
const permissionLimitMs = 120_000;

export type RecordingSource = 'microphone' | 'system' | 'mixed';

export interface Capture {
  stream: MediaStream;
  /** Where the user's own voice comes from, when it is recorded: the stream itself, or a part of it. */
  microphone?: MediaStream;
  /** Releases all that was opened for the stream. */
  cleanup(): void;
}

export function canCaptureSystemAudio(): boolean {
  return systemAudioBridge() !== undefined || typeof navigator.mediaDevices?.getDisplayMedia === 'function';
}

/** @param onTrouble a part of the sound is missing from now on, while the recording goes on */
export async function openCaptureSource(
  source: RecordingSource,
  onTrouble: (message: string) => void,
): Promise<Capture> {
  if (source === 'microphone') {
    const microphone = await openMicrophone();
    return { ...captureOf(microphone), microphone };
  }
  const system = await openSystemAudio(onTrouble);
  return source === 'system' ? system : mixWithMicrophone(system, onTrouble);
}

async function openMicrophone(): Promise<MediaStream> {
  const isAllowed = (await browserMicrophoneState()) === 'granted';
  const opening = navigator.mediaDevices.getUserMedia({ audio: true });
  const limitMs = isAllowed ? microphoneLimitMs : permissionLimitMs;
  return within(limitMs, opening, i18n.t('errors.micTimeout'), stopTracks);
}

async function openSystemAudio(onError: (message: string) => void): Promise<Capture> {
  if (!canCaptureSystemAudio()) throw new Error(i18n.t('errors.browserNoSystemAudio'));
  const bridge = systemAudioBridge();
  const opened = bridge ? await openShellAudio(bridge, onError) : captureOf(await shareScreen());
  for (const track of opened.stream.getVideoTracks()) track.stop();
  const tracks = opened.stream.getAudioTracks();
  if (tracks.length === 0) {
    opened.cleanup();
    throw isDesktopShell()
      ? new RecordingPermissionError('system-audio', i18n.t('errors.systemAudioSilent'))
      : new Error(i18n.t('errors.browserSystemAudioNoTrack'));
  }
  const stream = new MediaStream(tracks);
  return { stream, cleanup: opened.cleanup };
}

async function shareScreen(): Promise<MediaStream> {
  try {
    return await navigator.mediaDevices.getDisplayMedia({ audio: true, video: true });
  } catch (failure) {
    // Otherwise the user would be told of a microphone.
    if ((failure as Error).name !== 'NotAllowedError') throw failure;
    throw new Error(i18n.t('errors.browserSystemAudioNoTrack'), { cause: failure });
  }
}

async function mixWithMicrophone(system: Capture, onTrouble: (message: string) => void): Promise<Capture> {
  // Refused or missing: what the computer plays is worth recording alone.
  const microphone = await openMicrophone().catch(() => undefined);
  if (!microphone) onTrouble(i18n.t('errors.micMissingInMix'));
  const cleanupSources = () => {
    system.cleanup();
    stopTracks(microphone);
  };
  let context: AudioContext;
  try {
    context = new AudioContext();
  } catch {
    cleanupSources();
    throw new Error(i18n.t('errors.browserNoMix'));
  }
  const mix = context.createMediaStreamDestination();
  for (const stream of [system.stream, microphone])
    if (stream) context.createMediaStreamSource(stream).connect(mix);
  context.resume().catch(() => undefined);
  const closed = keepAwake(context, microphone ?? system.stream);
  // The mix itself never ends: people would go on speaking into nothing.
  const noteEnd = (ended: MediaStream, other: MediaStream | undefined, message: ParseKeys) =>
    ended.getAudioTracks()[0]?.addEventListener('ended', () => {
      if (other?.active) onTrouble(i18n.t(message));
      else stopTracks(mix.stream);
    });
  noteEnd(system.stream, microphone, 'errors.systemAudioFailed');
  if (microphone) noteEnd(microphone, system.stream, 'errors.micNotFound');
  return {
    stream: mix.stream,
    microphone,
    cleanup() {
      closed.abort();
      context.close().catch(() => undefined);
      cleanupSources();
      stopTracks(mix.stream);
    },
  };
}

function captureOf(stream: MediaStream): Capture {
  return { stream, cleanup: () => stopTracks(stream) };
}
