import { memo, useEffect, useRef, useState, type CSSProperties } from 'react';
import { EditorRow, linesFor, type RowTexts } from './EditorRow';
import type { EditorSegment } from './editorSegments';
import type { RowActions } from './useCorrections';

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
  const reach = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (wasNear) return;
    const sight = new IntersectionObserver(([entry]) => {
      if (entry?.isIntersecting) setNear(true);
    });
    sight.observe(reach.current!);
    return () => sight.disconnect();
  }, [wasNear]);

  // Whoever forgot a row is led to its field.
  const hasFields = wasNear || rows.some(({ text }) => !text.trim());
  return (
    <div className="pv-editor__group">
      <div ref={reach} className="pv-editor__reach" />
      <div className="pv-editor__lines" style={expectedSize(rows)}>
        {rows.map((row) => (
          <EditorRow key={row.key} row={row} hasField={hasFields} {...shared} />
        ))}
      </div>
    </div>
  );
});

/** What the stylesheet makes a group's height of, for as long as it has never been laid out. */
function expectedSize(rows: readonly EditorSegment[]): CSSProperties {
  const lines = rows.reduce((sum, { text }) => sum + linesFor(text), 0);
  return { '--pv-lines': lines, '--pv-rows': rows.length } as CSSProperties;
}
