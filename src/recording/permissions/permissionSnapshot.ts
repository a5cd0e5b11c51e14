// What this platform lets the client record, and how to ask it for more.
import { isShellBuild } from '../../core/config/accessors';
import { keepAlivePlugin } from '../../core/platform/androidPlugins';
import { isDesktopShell, recordingPermissionsBridge } from '../../core/platform/desktopBridge';
import { stopTracks } from '../audio/stopTracks';
import type { RecordingPermission } from './recordingPermissions';

export type RecordingPlatform = 'android' | 'desktop' | 'web';
/**
 * 'unsupported' means that the platform has no such thing to ask for; 'unknown' means that no
 * usable answer came, and the permission may well be there.
 */
export type PermissionState = 'granted' | 'prompt' | 'denied' | 'unsupported' | 'unknown';

export interface PermissionSnapshot {
  platform: RecordingPlatform;
  microphone: PermissionState;
  notifications: PermissionState;
  systemAudio: PermissionState;
}

/**
 * The desktop is asked about first, so what remains of the shell builds counts as Android.
 */
export function recordingGuidePlatform(): RecordingPlatform {
  if (isDesktopShell()) return 'desktop';
  return isShellBuild() ? 'android' : 'web';
}

/**
 * The platforms' different words for the same state. What the system restricts counts as refused,
 * since asking again wouldn't help.
 */
const statesByWord: Record<string, PermissionState> = {
  granted: 'granted',
  prompt: 'prompt',
  'not-determined': 'prompt',
  denied: 'denied',
  restricted: 'denied',
  unsupported: 'unsupported',
};

function normalizePermissionState(word: unknown): PermissionState {
  // `Object.hasOwn` keeps inherited names such as "toString" from being found. Anything that isn't
  // a known word, a missing value included, becomes 'unknown'.
  return typeof word === 'string' && Object.hasOwn(statesByWord, word) ? statesByWord[word]! : 'unknown';
}

/**
 * Asks without bringing up a question to the user, and doesn't fail when a platform gives no
 * answer: the states it couldn't learn are 'unknown'.
 */
export async function readPermissionSnapshot(): Promise<PermissionSnapshot> {
  const platform = recordingGuidePlatform();
  const none: PermissionSnapshot = {
    platform,
    microphone: 'unknown',
    notifications: 'unsupported',
    systemAudio: 'unsupported',
  };
  if (platform === 'android') {
    // No plugin, no such method and a failed call all end as `undefined`, from which both states
    // become 'unknown'.
    const status = await keepAlivePlugin()
      ?.getStatus?.()
      .catch(() => undefined);
    const [microphone, notifications] = [status?.microphone, status?.notifications].map(
      normalizePermissionState,
    );
    return { ...none, microphone: microphone!, notifications: notifications! };
  }
  // A desktop without this bridge goes on to the browser's questions below.
  const macPermissions = platform === 'desktop' ? recordingPermissionsBridge() : undefined;
  if (macPermissions) {
    const status = await macPermissions.get().catch(() => undefined);
    // Only an explicit `false` means unsupported. If the field is missing, the state itself
    // decides.
    return {
      ...none,
      microphone: normalizePermissionState(status?.microphone),
      systemAudio:
        status?.systemAudioSupported === false
          ? 'unsupported'
          : normalizePermissionState(status?.systemAudio),
    };
  }
  // Browsers ask for each screen share anew, so there is no lasting grant to report: it is
  // 'prompt' where sharing exists.
  const canShareScreen = typeof navigator.mediaDevices?.getDisplayMedia === 'function';
  return {
    ...none,
    microphone: await browserMicrophoneState(),
    systemAudio: canShareScreen ? 'prompt' : 'unsupported',
  };
}

export async function browserMicrophoneState(): Promise<PermissionState> {
  try {
    const { state } = await navigator.permissions.query({ name: 'microphone' as PermissionName });
    return normalizePermissionState(state);
  } catch {
    // Browsers without this question answer when the microphone is opened.
    return 'unknown';
  }
}

/** Calls back when the user has allowed or refused it, here or in the browser's settings. Returns the function that stops it. */
export function watchMicrophonePermission(onChange: () => void): () => void {
  // The query may still be running when the watching is stopped. A listener added with an aborted
  // signal isn't registered, so `onChange` isn't called afterwards in that case either.
  const watching = new AbortController();
  navigator.permissions
    ?.query({ name: 'microphone' as PermissionName })
    .then((status) => status.addEventListener('change', onChange, { signal: watching.signal }))
    .catch(() => undefined);
  return () => watching.abort();
}

/** Fails when the request does. */
export async function requestMicrophonePermission(): Promise<PermissionSnapshot> {
  const plugin = recordingGuidePlatform() === 'android' ? keepAlivePlugin() : undefined;
  const macPermissions = recordingPermissionsBridge();
  let openedHere = false;
  if (plugin?.requestMicrophone) await plugin.requestMicrophone();
  else if (macPermissions) await macPermissions.requestMicrophone();
  else {
    // Opened just to make the browser ask, and closed again at once so that the microphone doesn't
    // stay in use. A refusal rejects here, before any snapshot is read.
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
    stopTracks(stream);
    openedHere = true;
  }
  const snapshot = await readPermissionSnapshot();
  // Allowed "this time only", a browser asks again once the microphone is closed. It did open, and will again.
  const passing: PermissionState[] = openedHere ? ['unknown', 'prompt'] : ['unknown'];
  // After opening it here, 'prompt' becomes 'granted'; after a plugin or the bridge has asked,
  // 'prompt' stays, as nothing has proved that the microphone opens. 'unknown' becomes 'granted'
  // in both cases, and 'denied' is kept.
  return passing.includes(snapshot.microphone) ? { ...snapshot, microphone: 'granted' } : snapshot;
}

export async function requestNotificationPermission(): Promise<PermissionSnapshot> {
  // Elsewhere there is nothing to ask, and the caller simply gets the present snapshot.
  if (recordingGuidePlatform() === 'android') await keepAlivePlugin()?.requestNotifications?.();
  return readPermissionSnapshot();
}

/** Whether a page of settings was opened. */
export async function openSystemPermissionSettings(
  kind: RecordingPermission = 'microphone',
): Promise<boolean> {
  // Without the bridge there is no page to open, hence `false`. On Android `kind` isn't passed on:
  // the plugin opens the same settings for either.
  if (recordingGuidePlatform() === 'desktop')
    return (await recordingPermissionsBridge()?.openSettings(kind)) ?? false;
  const plugin = recordingGuidePlatform() === 'android' ? keepAlivePlugin() : undefined;
  if (!plugin?.openSettings) return false;
  await plugin.openSettings();
  return true;
}
