// The notes as a tree: a head, and sections that fold.
import { ChevronDown, FileText, Waypoints } from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import { memo, useCallback, useState } from 'react';
import { useReducedMotion } from '../../core/ui/reducedMotion';
import {
  summaryBlockPlainText,
  type LiveSummaryGrouping,
  type LiveSummarySection,
} from '../../recording/live/liveSummary';
import { attachTree } from '../tree/attachTree';
import { LiveSummaryNode, type JumpToSegment } from './LiveSummaryNode';

interface LiveSummaryOutlineProps {
  grouping: LiveSummaryGrouping;
  onJumpToSegment: JumpToSegment;
}

const ease = [0.22, 1, 0.36, 1] as const;

export function LiveSummaryOutline({ grouping, onJumpToSegment }: LiveSummaryOutlineProps) {
  const { title, lead, sections } = grouping;
  const [collapsed, setCollapsed] = useState<ReadonlySet<string>>(new Set());

  const toggle = useCallback((id: string) => {
    setCollapsed((before) => {
      const after = new Set(before);
      if (!after.delete(id)) after.add(id);
      return after;
    });
  }, []);

  return (
    <div
      ref={attachTree}
      className="pv-live-summary-flow"
      data-pv-tree="flow"
      data-pv-tree-key={sections[0]?.id}
    >
      {(title || lead.length > 0) && (
        <div className="pv-live-summary-head" data-pv-tree="root">
          {title && (
            <header className="pv-live-summary-root">
              <span className="pv-live-summary-root-icon" data-pv-tree="anchor">
                <FileText size={15} aria-hidden="true" />
              </span>
              {summaryBlockPlainText(title)}
            </header>
          )}
          {lead.map((block) => (
            <div key={block.block_id} className="pv-live-summary-lead">
              <LiveSummaryNode block={block} onJumpToSegment={onJumpToSegment} />
            </div>
          ))}
        </div>
      )}
      <div className="pv-live-summary-branches" data-pv-tree="branches">
        {/* Otherwise every section would render again at every change; `above` says which have to. */}
        <AnimatePresence initial={false} presenceAffectsLayout={false}>
          {sections.map((section, index) => (
            <Section
              key={section.id}
              section={section}
              above={shapeOf(sections.slice(0, index), collapsed)}
              isLast={index === sections.length - 1}
              open={!collapsed.has(section.id)}
              onToggle={toggle}
              onJumpToSegment={onJumpToSegment}
            />
          ))}
        </AnimatePresence>
      </div>
    </div>
  );
}

/** Changes when the sections take up another height, apart from a changed text. */
function shapeOf(sections: readonly LiveSummarySection[], collapsed: ReadonlySet<string>): number {
  return sections.reduce((sum, { id, blocks }) => sum + 1 + (collapsed.has(id) ? 0 : blocks.length), 0);
}

interface SectionProps {
  section: LiveSummarySection;
  /** What stands above it: only when that changes is there a movement to look for. */
  above: number;
  isLast: boolean;
  open: boolean;
  onToggle: (id: string) => void;
  onJumpToSegment: JumpToSegment;
}

const Section = memo(function Section({
  section,
  above,
  isLast,
  open,
  onToggle,
  onJumpToSegment,
}: SectionProps) {
  const still = useReducedMotion();
  const newest = isLast ? section.blocks.at(-1) : undefined;
  return (
    <motion.section
      className="pv-live-summary-section"
      data-pv-tree="section"
      layout={still ? false : 'position'}
      layoutDependency={above}
      initial={still ? false : { opacity: 0, y: 10 }}
      animate={{ opacity: 1, y: 0 }}
      exit={{ opacity: 0, y: still ? 0 : -6 }}
      transition={{ duration: still ? 0 : 0.22, ease }}
    >
      <button
        type="button"
        className="pv-live-summary-section-heading"
        data-pv-tree="heading"
        aria-expanded={open}
        onClick={() => onToggle(section.id)}
      >
        <span className="pv-live-summary-section-icon" data-pv-tree="anchor">
          <Waypoints size={14} aria-hidden="true" />
        </span>
        <span className="pv-live-summary-section-title">{summaryBlockPlainText(section.heading)}</span>
        <ChevronDown className="pv-live-summary-section-chevron" size={15} aria-hidden="true" />
      </button>
      <div
        className="pv-live-summary-section-content"
        data-pv-tree="content"
        aria-hidden={!open}
        inert={!open}
      >
        <div>
          {section.blocks.map((block) => (
            <div
              key={block.block_id}
              className={`pv-live-summary-node-row ${block === newest ? 'is-newest' : ''}`}
              data-pv-tree="row"
            >
              <LiveSummaryNode block={block} onJumpToSegment={onJumpToSegment} />
            </div>
          ))}
        </div>
      </div>
    </motion.section>
  );
}, isSameSection);

/** Grouping makes new sections of the same blocks at every change. */
function isSameSection(
  { section: before, ...propsBefore }: SectionProps,
  { section, ...props }: SectionProps,
) {
  const names = Object.keys(props) as (keyof typeof props)[];
  return (
    names.every((name) => props[name] === propsBefore[name]) &&
    before.heading === section.heading &&
    before.blocks.length === section.blocks.length &&
    before.blocks.every((block, index) => block === section.blocks[index])
  );
}
