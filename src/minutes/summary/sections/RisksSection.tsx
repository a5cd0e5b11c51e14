import { useTranslation } from 'react-i18next';
import type { RiskIssue, SummarySectionOf } from '../../../api/records/summaryDocument';
import { InlineMarkdown } from '../../../core/ui/Markdown';
import { SourceLink } from '../../transcript/SourceLink';
import { ClampedText } from '../ClampedText';
import { dueDate } from '../dates';
import { ChipRow, DividedList, PersonChip, SummaryChip, SummaryNote, type ChipTone } from '../pieces';
import { SummarySectionShell } from '../SummarySectionShell';

const severityTones: Record<RiskIssue['severity'], ChipTone> = {
  critical: 'danger',
  high: 'danger',
  medium: 'warn',
  low: 'muted',
  unknown: 'muted',
};

export function RisksSection({ section }: { section: SummarySectionOf<'risks_issues'> }) {
  const { items } = section;
  return (
    <SummarySectionShell section={section} kind="risks_issues" count={items.length}>
      <DividedList>
        {items.map((item) => (
          <SourceLink
            key={item.id}
            sources={item.sources}
            className={`pv-summary-risk pv-summary-ink--${severityTones[item.severity]}`}
          >
            <Risk item={item} />
          </SourceLink>
        ))}
      </DividedList>
    </SummarySectionShell>
  );
}

function Risk({ item }: { item: RiskIssue }) {
  const { t } = useTranslation();
  const { title, description, type, severity, status, owner, due_at, impact, mitigation } = item;
  const severityText = t(`labels.riskSeverity.${severity}`);
  const statusText = t(`labels.riskStatus.${status}`);
  const settled = status === 'resolved' || status === 'accepted';
  return (
    <>
      <div className="pv-summary-title">
        <InlineMarkdown text={title} />
      </div>
      {description && <ClampedText text={description} lines={3} />}
      <ChipRow>
        <SummaryChip tone={type === 'blocker' ? 'danger' : 'muted'}>
          {t(`labels.riskType.${type}`)}
        </SummaryChip>
        {severityText && <SummaryChip tone={severityTones[severity]}>{severityText}</SummaryChip>}
        {statusText && <SummaryChip tone={settled ? 'brand' : 'muted'}>{statusText}</SummaryChip>}
        {owner && <PersonChip name={owner} />}
        {due_at && <SummaryChip>{t('summary.due', { date: dueDate(due_at) })}</SummaryChip>}
      </ChipRow>
      {impact && (
        <SummaryNote label={t('summary.impactLabel')}>
          <InlineMarkdown text={impact} />
        </SummaryNote>
      )}
      {mitigation && (
        <SummaryNote label={t('summary.mitigationLabel')}>
          <InlineMarkdown text={mitigation} />
        </SummaryNote>
      )}
    </>
  );
}
