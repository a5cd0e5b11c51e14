import { startTransition, useEffect, useMemo, useState } from 'react';
import type { SummaryDocumentRecord } from '../../../api/records/summaryDocument';
import { useMediaQuery } from '../../../core/ui/useMediaQuery';

/**
 * A phone takes long to lay out the minutes of a whole morning, and answers nobody meanwhile: it gets them section by
 * section. Side by side they come at once, since each changes the place of the others.
 */
export function useSectionsInSteps(document: SummaryDocumentRecord): SummaryDocumentRecord {
  const isOneColumn = useMediaQuery('(max-width: 767px)');
  const [count, setCount] = useState(1);
  const isWhole = !isOneColumn || count >= document.sections.length;
  useEffect(() => {
    if (!isWhole) startTransition(() => setCount(count + 1));
  }, [isWhole, count]);
  return useMemo(
    () => (isWhole ? document : { ...document, sections: document.sections.slice(0, count) }),
    [document, isWhole, count],
  );
}
