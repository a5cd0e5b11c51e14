import type { MomentDetailRecord } from '../../../api/records/moment';
import { useSourceJump, type SourceJump } from '../../../minutes/transcript/useSourceJump';
import { hasTranscriptContent } from './momentContents';

interface JumpToWordsOptions {
  /** As it is drawn. */
  detail: MomentDetailRecord;
  showTranscript: () => void;
  playFrom: (milliseconds: number) => void;
}

/** From an item of the minutes to the line that it came from, and to its sound. */
export function useJumpToWords({ detail, showTranscript, playFrom }: JumpToWordsOptions): SourceJump | null {
  const segmentOf = (id: string | undefined) =>
    detail.editable_transcript?.segments.find(({ segment_id }) => segment_id === id);

  return useSourceJump({
    enabled: hasTranscriptContent(detail),
    reveal: showTranscript,
    isReady: (targets) =>
      !detail.transcript_incomplete ||
      targets.some((target) => target.kind === 'segment' && segmentOf(target.segment_id)),
    onLand({ dataset }) {
      const segment = segmentOf(dataset.segmentId);
      if (segment) playFrom(segment.start_ms);
    },
  });
}
