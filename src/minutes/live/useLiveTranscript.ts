import { useCallback, useRef } from 'react';
import { flashSegment } from '../flashSegment';
import { useFollowScroll } from '../useFollowScroll';

/** The scroller of a live transcript, which follows what is said, and the way from a note to the line that it cites. */
export function useLiveTranscript(isBlank: boolean) {
  const scroller = useRef<HTMLDivElement>(null);
  const follow = useFollowScroll(scroller, isBlank);

  const jumpToSegment = useCallback(
    (id: string) => {
      const line = scroller.current?.querySelector<HTMLElement>(`[data-segment-id="${CSS.escape(id)}"]`);
      if (!line) return;
      follow.stop();
      line.scrollIntoView({ behavior: 'smooth', block: 'center' });
      flashSegment(line);
    },
    [follow],
  );
  return { scroller, follow, jumpToSegment };
}
