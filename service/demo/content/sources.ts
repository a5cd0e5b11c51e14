// Lets minutes that are written by hand point at the words they come from.
import { create } from '@bufbuild/protobuf';
import { SourceReferenceSchema, type SourceReference } from '../../../src/schema/gen/summary/v1/source_pb';
import type { TranscriptSegment } from '../../../src/schema/gen/summary/v1/transcript_pb';

/** The lines in which these pieces stand. */
export type Said = (...pieces: string[]) => SourceReference[];

export function saidIn(segments: readonly TranscriptSegment[]): Said {
  return (...pieces) =>
    pieces.map((piece) => {
      const segment = segments.find(({ text }) => text.includes(piece));
      if (!segment) throw new Error(`Nobody said "${piece}"`);
      const { segmentId, text, speaker, startMs, durationMs = 0n } = segment;
      return create(SourceReferenceSchema, {
        text,
        speaker,
        locator: { case: 'transcriptRange', value: { segmentId, startMs, durationMs } },
      });
    });
}
