// The finished minutes of a moment: what it was about in a few words, then its sections.
import { memo, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { SummaryDocumentRecord, SummarySectionRecord } from '../../api/records/summaryDocument';
import { ClampedText, useWholeTexts } from './ClampedText';
import { SummaryColumns } from './SummaryColumns';
import { fullContentText } from './summaryExcerpt';
import { summaryLeadText, visibleSections } from './summaryTexts';
import './sections.css';
import './print.css';

interface FinalSummaryProps {
  document?: SummaryDocumentRecord | null;
  summary?: string | null;
  momentTitle: string;
}

const noSections: SummarySectionRecord[] = [];

export const FinalSummary = memo(function FinalSummary({
  document,
  summary,
  momentTitle,
}: FinalSummaryProps) {
  const { t } = useTranslation();
  const sections = document?.sections ?? noSections;
  const lead = useMemo(
    () =>
      summaryLeadText(
        summary,
        sections.flatMap((section) => (section.kind === 'full_content' ? [fullContentText(section)] : [])),
      ),
    [summary, sections],
  );
  const title = document?.title && document.title !== momentTitle ? document.title : '';
  if (!lead && visibleSections(sections).length === 0) return null;
  return (
    <div className="pv-final-summary">
      {/* Who goes from heading to heading finds the sections below one. */}
      {!title && <h2 className="pv-sr-only">{t('detail.summaryTab')}</h2>}
      {(title || lead) && <Intro key={lead} title={title} lead={lead} />}
      <SummaryColumns sections={sections} />
    </div>
  );
});

function Intro({ title, lead }: { title: string; lead: string }) {
  const intro = useWholeTexts<HTMLElement>();
  return (
    <header ref={intro} className="pv-final-summary-intro">
      {title && <h2 className="pv-final-summary-intro__title">{title}</h2>}
      {lead && <ClampedText text={lead} className="pv-final-summary-intro__lead" />}
    </header>
  );
}
