// The words and the notes of a talk while it is given: side by side, or one of them on a narrow screen.
import { useCallback, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTranslation } from 'react-i18next';
import { useWideViewport } from '../../../core/ui/useMediaQuery';
import { MinutesTabs, type MinutesTab } from '../../../minutes/MinutesTabs';
import { LiveSummaryPane } from '../../../minutes/live/LiveSummaryPane';
import { LiveTranscriptPane } from '../../../minutes/live/LiveTranscriptPane';
import { useLiveTranscript } from '../../../minutes/live/useLiveTranscript';
import type { ConferenceLiveState } from './liveState';

interface LiveSessionProps {
  state: ConferenceLiveState;
  /** Nothing can come just now. */
  isBroken: boolean;
}

/** A pause in the talk, or a recorder that has lost its connection: a reader can't tell, and shouldn't wait in vain. */
const quietMs = 60_000;

export function LiveSession({ state: { segments, partial, summary }, isBroken }: LiveSessionProps) {
  const { t } = useTranslation();
  const section = useRef<HTMLElement>(null);
  const isWide = useWideViewport();
  const [tab, setTab] = useState<MinutesTab>('summary');
  const isQuiet = useIsQuiet(`${segments.length} ${partial?.text}`);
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
          live={!isBroken}
          scrollRef={scroller}
          follow={follow}
          audioDropped={false}
        />
        <LiveSummaryPane summary={summary} live={!isBroken} onJumpToSegment={showWords} />
        {/* In the head of the pane, where the reader looks. */}
        <p className={`pv-session-live__standing ${isBroken ? 'is-broken' : ''}`} role="status">
          {isBroken ? t('record.transcribeReconnecting') : isQuiet && t('conference.liveQuiet')}
        </p>
      </div>
    </section>
  );
}

/** Whether it has been the same for long. */
function useIsQuiet(newest: string): boolean {
  const [old, setOld] = useState<string>();
  useEffect(() => {
    const timer = setTimeout(() => setOld(newest), quietMs);
    return () => clearTimeout(timer);
  }, [newest]);
  return old === newest;
}
