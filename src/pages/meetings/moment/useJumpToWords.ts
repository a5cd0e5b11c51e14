import { useEffect } from 'react';
import { useLocation } from 'react-router';
import type { MomentDetailRecord } from '../../../api/records/moment';
import type { SourceJumpTarget } from '../../../minutes/transcript/jumpTargets';
import { useSourceJump, type SourceJump } from '../../../minutes/transcript/useSourceJump';
import { hasTranscriptContent } from './momentContents';

interface JumpToWordsOptions {
  /** As it is drawn. */
  detail: MomentDetailRecord;
  showTranscript: () => void;
  /** With the place of the line in the recording. */
  onLand: (milliseconds: number) => void;
}

/** From an item of the minutes to the line that it came from. */
export function useJumpToWords({ detail, showTranscript, onLand }: JumpToWordsOptions): SourceJump | null {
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
      if (segment) onLand(segment.start_ms);
    },
  });
}

/** A link may name words that were said: the moment opens at their line. */
export function useLinkedWords(jump: SourceJump | null): void {
  const words = new URLSearchParams(useLocation().hash.slice(1)).get('words');
  useEffect(() => {
    if (words) jump?.(targetsIn(words));
  }, [jump, words]);
}

/** So many words may stand on a line that is too short to be known by them. */
const mostSkippedWords = 12;

/** The words may run over several lines. What can't be found from its beginning is, from one of the next words on. */
function targetsIn(words: string): SourceJumpTarget[] {
  const starts = [...words.matchAll(/(?<=^|\s|[.!?。！？])\S/g)].slice(0, mostSkippedWords);
  return starts.map(({ index }) => ({ kind: 'quote', text: words.slice(index) }));
}
