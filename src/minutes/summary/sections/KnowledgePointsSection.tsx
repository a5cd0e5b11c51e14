import { useTranslation } from 'react-i18next';
import type { SummarySectionOf } from '../../../api/records/summaryDocument';
import { InlineMarkdown } from '../../../core/ui/Markdown';
import { SourceLink } from '../../transcript/SourceLink';
import { DividedList, SummaryChip, SummaryNote } from '../pieces';
import { SummarySectionShell } from '../SummarySectionShell';

export function KnowledgePointsSection({ section }: { section: SummarySectionOf<'knowledge_points'> }) {
  const { t } = useTranslation();
  const { points } = section;
  return (
    <SummarySectionShell section={section} kind="knowledge_points" count={points.length}>
      <DividedList>
        {points.map(({ id, title, definition, explanation, sources, needs_review }) => (
          <SourceLink key={id} sources={sources}>
            <div className="pv-summary-title">
              <InlineMarkdown text={title} />{' '}
              {needs_review && !section.needs_review && (
                <SummaryChip tone="warn">{t('summary.needsReview')}</SummaryChip>
              )}
            </div>
            {definition && (
              <div className="pv-summary-definition">
                <InlineMarkdown text={definition} />
              </div>
            )}
            {explanation && (
              <SummaryNote>
                <InlineMarkdown text={explanation} />
              </SummaryNote>
            )}
          </SourceLink>
        ))}
      </DividedList>
    </SummarySectionShell>
  );
}
