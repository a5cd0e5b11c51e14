// What the desktop shell doesn't keep of a recording that it holds.
import { readStoredJson, removeStored, writeStoredJson } from '../../core/util/storage';
import type { ConferenceSession } from '../base/arrivals';

interface RecordingNotes {
  /** The service may have a moment under it already. */
  momentKey: string;
  /** What it was recorded for. */
  session?: ConferenceSession;
}

const keyOf = (localRecordingId: string) => `parlevo.notes-of-recording.${localRecordingId}`;

export function keepNotes(localRecordingId: string, notes: RecordingNotes): void {
  writeStoredJson(keyOf(localRecordingId), notes);
}

export function notesOf(localRecordingId: string): Partial<RecordingNotes> {
  return (readStoredJson(keyOf(localRecordingId)) as RecordingNotes | null | undefined) ?? {};
}

export function forgetNotes(localRecordingId: string): void {
  removeStored(keyOf(localRecordingId));
}
