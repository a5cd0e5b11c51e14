import { memo, useEffect, useRef, useState, type CSSProperties } from 'react';
import { scrollerAround } from '../../../core/ui/scrollerAround';
import { EditorRow, linesFor, type RowTexts } from './EditorRow';
import type { EditorSegment } from './editorSegments';
import type { RowActions } from './useCorrections';

/** So far ahead of the window a group gets its fields. */
const reachPx = 1200;

interface EditorGroupProps {
  rows: readonly EditorSegment[];
  texts: RowTexts;
  actions: RowActions;
  /** The last row of all can't be deleted. */
  canDelete: boolean;
}

/**
 * Some rows of the transcript: thousands of fields at once would take seconds. Until the window comes near they are plain
 * text, which the browser's search and a jump from the minutes find as well.
 */
export const EditorGroup = memo(function EditorGroup({ rows, ...shared }: EditorGroupProps) {
  const [wasNear, setNear] = useState(false);
  const lines = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (wasNear) return;
    // A margin reaches beyond the window only where the scrolling element is named.
    const sight = new IntersectionObserver(([entry]) => entry?.isIntersecting && setNear(true), {
      root: scrollerAround(lines.current!),
      rootMargin: `${reachPx}px 0px`,
    });
    sight.observe(lines.current!);
    return () => sight.disconnect();
  }, [wasNear]);

  // Whoever forgot a row is led to its field.
  const hasFields = wasNear || rows.some(({ text }) => !text.trim());
  return (
    <div ref={lines} className="pv-editor__lines" style={expectedSize(rows)}>
      {rows.map((row) => (
        <EditorRow key={row.key} row={row} hasField={hasFields} {...shared} />
      ))}
    </div>
  );
});

/** What the stylesheet makes a group's height of, for as long as it has never been laid out. */
function expectedSize(rows: readonly EditorSegment[]): CSSProperties {
  const lines = rows.reduce((sum, { text }) => sum + linesFor(text), 0);
  return { '--pv-lines': lines, '--pv-rows': rows.length } as CSSProperties;
}
