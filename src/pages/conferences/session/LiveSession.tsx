// The words and the notes of a talk while it is given: side by side, or one of them on a narrow screen.
import { useCallback, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useWideViewport } from '../../../core/ui/useMediaQuery';
import { MinutesTabs, type MinutesTab } from '../../../minutes/MinutesTabs';
import { LiveSummaryPane } from '../../../minutes/live/LiveSummaryPane';
import { LiveTranscriptPane } from '../../../minutes/live/LiveTranscriptPane';
import { useLiveTranscript } from '../../../minutes/live/useLiveTranscript';
import type { ConferenceLiveState } from './liveState';

export function LiveSession({ state: { segments, partial, summary } }: { state: ConferenceLiveState }) {
  const section = useRef<HTMLElement>(null);
  const isWide = useWideViewport();
  const [tab, setTab] = useState<MinutesTab>('summary');
  const { scroller, follow, jumpToSegment } = useLiveTranscript(segments.length === 0 && !partial);

  const showWords = useCallback(
    (segmentId: string) => {
      flushSync(() => setTab('transcript'));
      // The note that was pressed has left the screen.
      if (!isWide) scroller.current?.focus({ preventScroll: true });
      jumpToSegment(segmentId);
    },
    [isWide, scroller, jumpToSegment],
  );

  function choose(chosen: MinutesTab) {
    setTab(chosen);
    // The pane then fills the screen, with the newest words at its end.
    section.current?.scrollIntoView({ behavior: 'smooth', block: 'start' });
  }

  // When the phone is turned, too.
  useEffect(() => {
    if (isWide) return;
    const turn = matchMedia('(orientation: landscape)');
    const fillScreen = () => {
      const { top, bottom } = section.current!.getBoundingClientRect();
      const isRead = top < innerHeight / 2 && bottom > innerHeight / 2;
      if (isRead) section.current!.scrollIntoView({ behavior: 'instant', block: 'start' });
    };
    turn.addEventListener('change', fillScreen);
    return () => turn.removeEventListener('change', fillScreen);
  }, [isWide]);

  return (
    <section ref={section} className="pv-session-live" data-tab={tab}>
      <MinutesTabs className="pv-session-tabs" value={tab} onChange={choose} />
      <div className="pv-session-live__panes">
        <LiveTranscriptPane
          segments={segments}
          partialSegment={partial}
          live
          scrollRef={scroller}
          follow={follow}
          audioDropped={false}
        />
        <LiveSummaryPane summary={summary} live onJumpToSegment={showWords} />
      </div>
    </section>
  );
}
