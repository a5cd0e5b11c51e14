// The user's memory: what stays of the moments, and what the user keeps of it.
import type { SuggestionCandidate } from '../../src/schema/gen/suggestion/v1/payload_pb';
import type { TranscriptSegment } from '../../src/schema/gen/summary/v1/transcript_pb';

/** A moment as its run read it. */
export interface MomentWords {
  id: number;
  userId: number;
  /** When it was recorded or written. */
  occurredAt: Date;
  /** What was said; or, for a note or a document, what stands there. */
  words:
    | { in: 'transcript'; segments: readonly TranscriptSegment[] }
    | { in: 'text'; text: string; kind: 'note' | 'document' };
}

/** What other areas need of the memory. */
export interface Memory {
  /**
   * A run has ended: takes in what the moment holds, and proposes what the user may want to keep of it. Call it in the
   * transaction that makes the minutes readable. Called again for the same moment, it replaces what it knew.
   */
  proposeFrom(moment: MomentWords, candidates: readonly SuggestionCandidate[]): void;
  /** The words were corrected: answers then quote them as they stand now. */
  remember(moment: MomentWords): void;
  /** The user's own vocabulary, for recognising speech. */
  hotwordsOf(userId: number): string[];
}
