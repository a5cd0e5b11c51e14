import { useTranslation } from 'react-i18next';
import type { SummarySectionOf } from '../../../api/records/summaryDocument';
import { InlineMarkdown } from '../../../core/ui/Markdown';
import { SourceLink } from '../../transcript/SourceLink';
import { ClampedText } from '../ClampedText';
import { Disc, DividedList, SummaryCallout } from '../pieces';
import { SummarySectionShell } from '../SummarySectionShell';

export function ExamplesSection({ section }: { section: SummarySectionOf<'examples'> }) {
  const { t } = useTranslation();
  const { examples } = section;
  return (
    <SummarySectionShell section={section} kind="examples" count={examples.length}>
      <DividedList>
        {examples.map(({ id, title, context, steps, takeaway, sources }) => (
          <SourceLink key={id} sources={sources}>
            <div className="pv-summary-title">
              <InlineMarkdown text={title} />
            </div>
            {context && <ClampedText text={context} lines={3} />}
            {steps.length > 0 && (
              <ol className="pv-summary-steps">
                {steps.map((step, index) => (
                  <li key={index}>
                    <Disc>{index + 1}</Disc>
                    <span className="pv-summary-lines">
                      <InlineMarkdown text={step} />
                    </span>
                  </li>
                ))}
              </ol>
            )}
            {takeaway && (
              <SummaryCallout label={t('summary.takeaway')}>
                <InlineMarkdown text={takeaway} />
              </SummaryCallout>
            )}
          </SourceLink>
        ))}
      </DividedList>
    </SummarySectionShell>
  );
}
