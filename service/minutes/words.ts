// What minutes and the memory are made from: the words of a moment, and the lines into which they are taken apart.
import type { Speaker } from '../../src/schema/gen/common/v1/common_pb';
import type { TranscriptSegment } from '../../src/schema/gen/summary/v1/transcript_pb';

/** A note is the user's own words, so "I'll call Anna" in it is a to-do; a document is somebody's text. */
export type TextKind = 'note' | 'document';

export type MomentWords =
  { in: 'transcript'; segments: readonly TranscriptSegment[] } | { in: 'text'; text: string; kind: TextKind };

export interface Line {
  text: string;
  speaker?: Speaker;
  /** Tells voices apart; empty when nobody knows whose it was. */
  voice: string;
  startMs: number;
  durationMs: number;
  /** From 0 to 1, how sure the recogniser is of the words; missing where somebody wrote them. */
  confidence?: number;
  place: { in: 'transcript'; segmentId: string } | { in: 'text'; offset: number };
  /** A heading or a box to tick in a written text. */
  mark?: 'heading' | 'to do' | 'done';
  /** Somebody else's text: its "you should" and "I'll" are no plans of the user. */
  isQuoted?: boolean;
}
