import { useCallback, useLayoutEffect, useMemo, useState, type ReactNode } from 'react';
import { createPortal } from 'react-dom';
import type { SummarySectionRecord } from '../../api/records/summaryDocument';
import { createSectionColumns } from './sectionColumns';
import { SummarySectionView } from './SummarySectionView';
import { visibleSections } from './summaryTexts';

interface SummaryColumnsProps {
  sections: readonly SummarySectionRecord[];
  renderSection?: (section: SummarySectionRecord, index: number) => ReactNode;
}

const plainSection = (section: SummarySectionRecord, index: number) => (
  <SummarySectionView section={section} index={index} />
);

/** The sections in one to three columns, cut before the first paint. */
export function SummaryColumns({ sections, renderSection = plainSection }: SummaryColumnsProps) {
  const shown = useMemo(() => visibleSections(sections), [sections]);
  const [columns] = useState(createSectionColumns);
  const attach = useCallback((container: HTMLDivElement) => columns.show(container, shown), [columns, shown]);
  useLayoutEffect(() => columns.settle());

  if (shown.length === 0) return null;
  return (
    <>
      {/* Before the sections: React attaches it first, and so they stand on the page when their own effects run. */}
      <div ref={attach} className="pv-final-summary-columns" />
      {shown.map((section, index) =>
        createPortal(renderSection(section, index), columns.hostOf(section.id), section.id),
      )}
    </>
  );
}
