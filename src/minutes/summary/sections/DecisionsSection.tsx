import { Check } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { SummarySectionOf } from '../../../api/records/summaryDocument';
import { InlineMarkdown } from '../../../core/ui/Markdown';
import { SourceLink } from '../../transcript/SourceLink';
import { ClampedText } from '../ClampedText';
import { ChipRow, Disc, DividedList, Marked, PersonChip, SummaryNote } from '../pieces';
import { SummarySectionShell } from '../SummarySectionShell';

export function DecisionsSection({ section }: { section: SummarySectionOf<'decisions'> }) {
  const { t } = useTranslation();
  const { decisions } = section;
  const mark = (
    <Disc accent>
      <Check size={12} strokeWidth={3} aria-hidden="true" />
    </Disc>
  );
  return (
    <SummarySectionShell section={section} kind="decisions" count={decisions.length}>
      <DividedList>
        {decisions.map(({ title, content, reason, owner, sources }, index) => (
          <SourceLink key={index} sources={sources}>
            <Marked mark={mark}>
              <div className="pv-summary-title pv-summary-title--large">
                <InlineMarkdown text={title} />
              </div>
              {content && content !== title && <ClampedText text={content} lines={3} />}
              {reason && (
                <SummaryNote label={t('summary.reasonLabel')}>
                  <InlineMarkdown text={reason} />
                </SummaryNote>
              )}
              <ChipRow>{owner && <PersonChip name={owner} />}</ChipRow>
            </Marked>
          </SourceLink>
        ))}
      </DividedList>
    </SummarySectionShell>
  );
}
