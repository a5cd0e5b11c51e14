// The lines of a live transcript. A changed list is a new one, so that views can compare.
import type { SpeakerSubjectName } from '../../api/records/shared';

export interface TranscriptLine {
  /** The key for views. */
  id: string;
  /** Trimmed, never empty. */
  text: string;
  speaker?: string;
  speaker_subject?: SpeakerSubjectName;
  /** What notes cite and revisions replace; absent when the service gave none. */
  segment_id?: string;
  /** Set on the one line that is still being spoken. */
  partial?: true;
}

const leadingPunctuation = /^[。！？；，、.!?;,]+/;

/** Punctuation at the beginning of a line belongs to the end of the one before. */
export function appendSegmentMergingPunctuation(
  lines: readonly TranscriptLine[],
  line: TranscriptLine,
): TranscriptLine[] {
  const last = lines.at(-1);
  const punctuation = leadingPunctuation.exec(line.text)?.[0];
  if (!last || !punctuation) return [...lines, line];
  const text = line.text.slice(punctuation.length).trimStart();
  const ended = { ...last, text: last.text + punctuation };
  return [...lines.slice(0, -1), ended, ...(text ? [{ ...line, text }] : [])];
}

/** The new lines take the place of the first replaced one; when none of those is there, nothing changes. */
export function replaceSegments(
  lines: readonly TranscriptLine[],
  replacedIds: readonly string[],
  newLines: readonly TranscriptLine[],
): readonly TranscriptLine[] {
  const replaced = new Set(replacedIds);
  const isReplaced = ({ segment_id }: TranscriptLine) => segment_id !== undefined && replaced.has(segment_id);
  const place = lines.findIndex(isReplaced);
  if (place < 0) return lines;
  return [...lines.slice(0, place), ...newLines, ...lines.slice(place).filter((line) => !isReplaced(line))];
}

/**
 * A recording can take several live sessions, each of which counts its segments anew: the session keeps them apart.
 * Empty for a segment without an id.
 */
export function scopedSegmentId(scope: string, segmentId: string): string {
  const id = segmentId.trim();
  return id && scope.trim() ? `${scope.trim()}:${id}` : id;
}
