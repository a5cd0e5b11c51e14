// macOS asks for permission to record sound, and says why it can't be had.
import type { ParseKeys } from 'i18next';
import { i18n } from '../../core/language/i18n';
import { recordingPermissionsBridge } from '../../core/platform/desktopBridge';
import type { RecordingSource } from '../audio/sources';
import { within } from '../base/within';

const answerLimitMs = 3000;

export type RecordingPermission = 'microphone' | 'system-audio';

/** The recording page leads the user to the settings. */
export class RecordingPermissionError extends Error {
  override name = 'RecordingPermissionError';
  readonly permission: RecordingPermission;

  constructor(permission: RecordingPermission, message: string) {
    super(message);
    this.permission = permission;
  }
}

/** What the user can do about a microphone that the browser doesn't open; nothing for other failures. */
export function microphoneAdvice(failure: unknown): string | undefined {
  const { name } = failure as { name?: string };
  if (name === 'NotAllowedError' || name === 'SecurityError') return i18n.t('errors.micDenied');
  if (name === 'NotReadableError' || name === 'AbortError') return i18n.t('errors.micBusy');
  return name === 'NotFoundError' ? i18n.t('errors.micNotFound') : undefined;
}

/** Completes when the recording may begin; elsewhere the browser asks by itself. */
export async function ensureRecordingPermissions(source: RecordingSource): Promise<void> {
  const bridge = recordingPermissionsBridge();
  if (!bridge) return;
  const read = () => within(answerLimitMs, bridge.get()).catch(() => undefined);
  const refuse = (permission: RecordingPermission, key: ParseKeys) =>
    new RecordingPermissionError(permission, i18n.t(key));

  const status = await read();
  if (!status) throw refuse('microphone', 'errors.permissionUnreadable');
  if (source !== 'microphone' && !status.systemAudioSupported)
    throw refuse('system-audio', 'errors.systemAudioUnsupportedOS');
  if (source === 'system') return;
  if (status.microphone === 'denied' || status.microphone === 'restricted')
    throw refuse('microphone', 'errors.micDenied');
  if (status.microphone !== 'not-determined') return;
  const isGranted = await bridge.requestMicrophone().catch(() => false);
  if (!isGranted && (await read())?.microphone !== 'granted')
    throw refuse('microphone', 'errors.micNotEnabled');
}
