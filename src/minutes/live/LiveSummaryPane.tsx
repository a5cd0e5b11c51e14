// The notes of a meeting while they are being made.
import { memo, useMemo, useRef, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { groupSummaryBlocks, type LiveSummaryState } from '../../recording/live/liveSummary';
import { useFollowScroll } from '../useFollowScroll';
import { LiveSummaryMarkdown, LiveSummaryNode, type JumpToSegment } from './LiveSummaryNode';
import { LiveSummaryOutline } from './LiveSummaryOutline';
import './live.css';
import './liveSummary.css';

interface LiveSummaryPaneProps {
  summary: LiveSummaryState;
  live: boolean;
  onJumpToSegment: JumpToSegment;
  title?: string;
  pendingLabel?: string;
  /** Stands under the header. */
  status?: ReactNode;
}

export const LiveSummaryPane = memo(function LiveSummaryPane({
  summary,
  live,
  onJumpToSegment,
  title,
  pendingLabel,
  status,
}: LiveSummaryPaneProps) {
  const { t } = useTranslation();
  const scroller = useRef<HTMLDivElement>(null);
  const isBlank = summary.markdown.trim() === '';
  const { onScroll, onWheelCapture } = useFollowScroll(scroller, isBlank);
  const heading = title ?? t('record.liveSummary');
  const state = summary.final
    ? t('record.liveSummaryFinal')
    : summary.desynced && t('record.liveSummaryResyncing');

  return (
    <section className="pv-card pv-live-pane">
      <header className="pv-live-pane__head">
        <i className={`pv-live-dot ${live && !summary.final ? 'is-pulsing' : ''}`} />
        <h2 className="pv-live-pane__title">{heading}</h2>
        {state && <span className="pv-live-pane__note">{state}</span>}
      </header>
      {status && <div className="pv-live-pane__status">{status}</div>}
      <div
        ref={scroller}
        className="pv-live-pane__scroller pv-chat-md"
        role="region"
        aria-label={heading}
        tabIndex={0}
        onScroll={onScroll}
        onWheelCapture={onWheelCapture}
      >
        {isBlank ? (
          <p className="pv-live-pane__pending">{pendingLabel ?? t('record.liveSummaryPending')}</p>
        ) : (
          <SummaryContent summary={summary} onJumpToSegment={onJumpToSegment} />
        )}
      </div>
    </section>
  );
});

function SummaryContent({
  summary: { blocks, markdown },
  onJumpToSegment,
}: Pick<LiveSummaryPaneProps, 'summary' | 'onJumpToSegment'>) {
  const grouping = useMemo(() => groupSummaryBlocks(blocks), [blocks]);
  if (grouping) return <LiveSummaryOutline grouping={grouping} onJumpToSegment={onJumpToSegment} />;
  if (blocks.length === 0) return <LiveSummaryMarkdown markdown={markdown} />;
  return (
    <div className="pv-live-summary-markdown-list">
      {blocks.map((block) => (
        <LiveSummaryNode key={block.block_id} block={block} onJumpToSegment={onJumpToSegment} />
      ))}
    </div>
  );
}
