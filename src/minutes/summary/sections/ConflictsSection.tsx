import { useTranslation } from 'react-i18next';
import type { Conflict, SummarySectionOf } from '../../../api/records/summaryDocument';
import { InlineMarkdown } from '../../../core/ui/Markdown';
import { SourceLink } from '../../transcript/SourceLink';
import { DividedList, PersonChip, SummaryCallout, SummaryChip, type ChipTone } from '../pieces';
import { SummarySectionShell } from '../SummarySectionShell';

const statusTones: Record<Conflict['status'], ChipTone> = {
  resolved: 'brand',
  open: 'warn',
  deferred: 'muted',
};

export function ConflictsSection({ section }: { section: SummarySectionOf<'conflicts'> }) {
  const { t } = useTranslation();
  const { conflicts } = section;
  return (
    <SummarySectionShell section={section} kind="conflicts" count={conflicts.length}>
      <DividedList>
        {conflicts.map(({ id, title, description, type, status, positions, resolution, sources }) => (
          <SourceLink key={id} sources={sources}>
            <div className="pv-summary-chips">
              <div className="pv-summary-title">
                <InlineMarkdown text={title} />
              </div>
              <SummaryChip>{t(`labels.conflictKind.${type}`)}</SummaryChip>
              <SummaryChip tone={statusTones[status]}>{t(`labels.conflictState.${status}`)}</SummaryChip>
            </div>
            {description && (
              <div className="pv-summary-lines">
                <InlineMarkdown text={description} />
              </div>
            )}
            {positions.length > 0 && (
              <ul className="pv-summary-positions">
                {positions.map(({ speaker, position, rationale }, index) => (
                  <li key={index}>
                    <PersonChip name={speaker} label="" />
                    <span>
                      <InlineMarkdown text={position} />
                      {rationale && <span className="pv-faint">（{rationale}）</span>}
                    </span>
                  </li>
                ))}
              </ul>
            )}
            {resolution && (
              <SummaryCallout label={t('summary.resolution')}>
                <InlineMarkdown text={resolution} />
              </SummaryCallout>
            )}
          </SourceLink>
        ))}
      </DividedList>
    </SummarySectionShell>
  );
}
