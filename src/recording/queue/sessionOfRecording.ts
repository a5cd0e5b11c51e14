// The shell keeps a recording, but not the conference session that it was made for.
import { readStoredJson, removeStored, writeStoredJson } from '../../core/util/storage';
import type { ConferenceSession } from '../base/arrivals';

const keyOf = (localRecordingId: string) => `parlevo.session-of-recording.${localRecordingId}`;

export function rememberSession(localRecordingId: string, session: ConferenceSession): void {
  writeStoredJson(keyOf(localRecordingId), session);
}

export function sessionOfRecording(localRecordingId: string): ConferenceSession | undefined {
  return (readStoredJson(keyOf(localRecordingId)) as ConferenceSession | null | undefined) ?? undefined;
}

export function forgetSession(localRecordingId: string): void {
  removeStored(keyOf(localRecordingId));
}
