// The rows of the editor, and what has to be saved of them.
import type { TranscriptEdit } from '../../../api/moments';
import type { TranscriptSegmentRecord } from '../../../api/records/transcript';

export interface EditorSegment {
  key: string;
  /** Missing for a row that was inserted here. */
  segment_id?: string;
  text: string;
  speaker_display_name?: string;
  speaker_subject?: 'self' | 'other';
  /** Just inserted: takes the focus. */
  isFresh?: true;
  /** What somebody else has made of the same words meanwhile. */
  elsewhere?: string;
}

export function toEditorSegments(segments: readonly TranscriptSegmentRecord[]): EditorSegment[] {
  return segments.map(({ segment_id, text, speaker_display_name, speaker_subject }) => ({
    key: segment_id,
    segment_id,
    text,
    speaker_display_name,
    speaker_subject,
  }));
}

/** Deletions, then changes, then insertions, each run of these from its last row to its first: all follow the same segment. */
export function diffTranscriptEdits(
  segments: readonly TranscriptSegmentRecord[],
  rows: readonly EditorSegment[],
): TranscriptEdit[] {
  const texts = new Map(segments.map(({ segment_id, text }) => [segment_id, text]));
  const kept = new Set<string>();
  const changes: TranscriptEdit[] = [];
  const insertions: TranscriptEdit[] = [];
  let anchor: string | undefined;
  let added: string[] = [];

  function flush() {
    for (const text of added.toReversed())
      insertions.push({ kind: 'upsert', text, ...(anchor !== undefined && { after_segment_id: anchor }) });
    added = [];
  }
  for (const { segment_id, text } of rows) {
    if (segment_id === undefined) {
      added.push(text);
      continue;
    }
    flush();
    anchor = segment_id;
    kept.add(segment_id);
    const before = texts.get(segment_id);
    if (before !== undefined && before !== text) changes.push({ kind: 'upsert', segment_id, text });
  }
  flush();

  const deletions = segments
    .filter(({ segment_id }) => !kept.has(segment_id))
    .map(({ segment_id }): TranscriptEdit => ({ kind: 'delete', segment_id }));
  return [...deletions, ...changes, ...insertions];
}
