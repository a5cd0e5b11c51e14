// Corrections that are not saved yet, so that they can be made again: after a reload, and on a transcript that somebody else
// has changed meanwhile.
import type { TranscriptEdit } from '../../../api/moments';
import type { TranscriptRecord } from '../../../api/records/transcript';
import { randomId } from '../../../core/util/random';
import { diffTranscriptEdits, toEditorSegments, type EditorSegment } from './editorSegments';

export interface TranscriptDraft {
  /** Of the transcript that was corrected. */
  revision: number;
  edits: readonly TranscriptEdit[];
  /** The segments that the edits name, as they were. */
  before: Record<string, { text: string; start_ms: number }>;
}

/** Whoever says the line above says the new one too. */
export function newRow(text = '', above?: EditorSegment): EditorSegment {
  const { speaker_display_name, speaker_subject } = above ?? {};
  return { key: `new-${randomId()}`, text, speaker_display_name, speaker_subject };
}

export function draftOf(transcript: TranscriptRecord, edits: readonly TranscriptEdit[]): TranscriptDraft {
  const named = new Set(edits.flatMap((edit) => [edit.segment_id, afterOf(edit)]));
  const before = transcript.segments.flatMap(({ segment_id, text, start_ms }) =>
    named.has(segment_id) ? [[segment_id, { text, start_ms }] as const] : [],
  );
  return { revision: transcript.revision, edits, before: Object.fromEntries(before) };
}

function afterOf(edit: TranscriptEdit): string | undefined {
  return edit.kind === 'upsert' ? edit.after_segment_id : undefined;
}

/**
 * The rows with the draft's corrections. Of a transcript that has changed since, they lose neither what was typed here nor
 * what others have saved: their words stay beside ours, and what they deleted comes back where we corrected it.
 */
export function withDraft(transcript: TranscriptRecord, draft: TranscriptDraft): EditorSegment[] {
  const rows = toEditorSegments(transcript.segments);
  const saved = new Map(transcript.segments.map((segment) => [segment.segment_id, segment]));
  const times = new Map(transcript.segments.map(({ segment_id, start_ms }) => [segment_id, start_ms]));

  const placeOf = (id: string) => rows.findIndex(({ key }) => key === id);
  /** Behind the segment, or behind what was said before it when it is gone. */
  function placeAfter(id: string): number {
    const place = placeOf(id);
    if (place >= 0) return place + 1;
    const time = draft.before[id]?.start_ms ?? 0;
    return rows.findLastIndex(({ key }) => (times.get(key) ?? Infinity) <= time) + 1;
  }
  /** An earlier save may have arrived without its answer. */
  function isThere(text: string, place: number): boolean {
    const others = rows.slice(place).map(({ key }) => saved.get(key));
    const end = others.findIndex((segment) => segment?.origin !== 'user_added');
    return others.slice(0, end < 0 ? undefined : end).some((segment) => segment?.text === text.trim());
  }

  for (const edit of draft.edits) {
    const { segment_id: id } = edit;
    const place = id === undefined ? -1 : placeOf(id);
    const row = rows[place];
    const before = id === undefined ? undefined : draft.before[id];
    if (edit.kind === 'delete') {
      if (row && row.text === before?.text) rows.splice(place, 1);
    } else if (row) {
      const isOurs = row.text === before?.text || row.text === edit.text.trim();
      rows[place] = { ...row, text: edit.text, elsewhere: isOurs ? undefined : row.text };
    } else if (id !== undefined) {
      rows.splice(placeAfter(id), 0, { key: id, text: edit.text });
      times.set(id, before?.start_ms ?? 0);
    } else {
      const free = edit.after_segment_id === undefined ? 0 : placeAfter(edit.after_segment_id);
      const isNew = transcript.revision === draft.revision || !isThere(edit.text, free);
      if (isNew) rows.splice(free, 0, newRow(edit.text, rows[free - 1]));
    }
  }
  return rows;
}

/** Whether the transcript holds all of the draft already: its save has arrived, only the answer has not. */
export function isSaved(transcript: TranscriptRecord, draft: TranscriptDraft): boolean {
  const rows = withDraft(transcript, draft);
  const deleted = new Set(draft.edits.map((edit) => edit.kind === 'delete' && edit.segment_id));
  return (
    diffTranscriptEdits(transcript.segments, rows).length === 0 && !rows.some(({ key }) => deleted.has(key))
  );
}
