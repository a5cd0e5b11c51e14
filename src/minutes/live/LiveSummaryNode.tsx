// One note: a block of the summary as a card that leads to the words it was made from.
import { Info, LayoutGrid, Milestone, Table2, type LucideIcon } from 'lucide-react';
import { memo, useMemo, type KeyboardEvent, type MouseEvent, type PropsWithChildren } from 'react';
import { useTranslation } from 'react-i18next';
import { Markdown, MarkdownCards } from '../../core/ui/Markdown';
import type { LiveSummaryBlock, LiveSummaryBlockType } from '../../recording/live/liveSummary';
import { StructuredBlock } from './StructuredBlocks';
import { blockPlainTextContent, structuredBlockContent } from './blockContent';

export type JumpToSegment = (segmentId: string) => void;

interface LiveSummaryNodeProps {
  block: LiveSummaryBlock;
  onJumpToSegment: JumpToSegment;
}

export const LiveSummaryNode = memo(function LiveSummaryNode({
  block,
  onJumpToSegment,
}: LiveSummaryNodeProps) {
  const { t } = useTranslation();
  const segmentId = block.segment_ids[0];
  const content = (
    <>
      <NodeMeta type={block.block_type} />
      <div className="pv-live-summary-node-body">
        <LiveSummaryBlockBody block={block} />
      </div>
    </>
  );
  if (!segmentId) return <div className="pv-live-summary-node">{content}</div>;

  const jump = (event: MouseEvent | KeyboardEvent) => {
    // Links inside the note keep their own meaning.
    if (event.target !== event.currentTarget && (event.target as Element).closest('a, button, input')) return;
    // Whoever drags over the words wants to copy them.
    if (event.type === 'click' && getSelection()?.type === 'Range') return;
    event.preventDefault();
    onJumpToSegment(segmentId);
  };
  return (
    <div
      className="pv-live-summary-node is-linked"
      role="button"
      tabIndex={0}
      title={t('record.liveSummaryJump')}
      onClick={jump}
      onKeyDown={(event) => {
        if (event.key === 'Enter' || event.key === ' ') jump(event);
      }}
    >
      {content}
    </div>
  );
});

const icons: Partial<Record<LiveSummaryBlockType, LucideIcon>> = {
  table: Table2,
  card_grid: LayoutGrid,
  timeline: Milestone,
};

function NodeMeta({ type }: { type?: LiveSummaryBlockType }) {
  const { t } = useTranslation();
  const Icon = (type && icons[type]) ?? Info;
  return (
    // Read out, the label would begin the name of every note's button.
    <div className="pv-live-summary-node-meta" aria-hidden="true">
      <span className="pv-live-summary-node-icon">
        <Icon size={13} />
      </span>
      <span className="pv-live-summary-node-label">{t('record.liveSummaryInfo')}</span>
    </div>
  );
}

function LiveSummaryBlockBody({ block }: { block: LiveSummaryBlock }) {
  const structured = useMemo(() => structuredBlockContent(block), [block]);
  if (structured) return <StructuredBlock content={structured} />;
  const text = blockPlainTextContent(block);
  if (text) return <p className="pv-live-summary-node-text">{text}</p>;
  return <Markdown text={block.markdown} />;
}

/** A summary without blocks: the items of its lists look like notes. */
export function LiveSummaryMarkdown({ markdown }: { markdown: string }) {
  return (
    <div className="pv-live-summary-markdown">
      <MarkdownCards text={markdown} List={CardList} Item={Card} />
    </div>
  );
}

function CardList({ children }: PropsWithChildren) {
  return <div className="pv-live-summary-markdown-list">{children}</div>;
}

function Card({ children }: PropsWithChildren) {
  return (
    <div className="pv-live-summary-node">
      <NodeMeta />
      <div className="pv-live-summary-node-body">{children}</div>
    </div>
  );
}
