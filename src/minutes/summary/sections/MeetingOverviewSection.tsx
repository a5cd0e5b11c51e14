import { useTranslation } from 'react-i18next';
import type { MeetingParticipant, SummarySectionOf } from '../../../api/records/summaryDocument';
import { InlineMarkdown } from '../../../core/ui/Markdown';
import { pointInTime } from '../dates';
import { ChipRow, SummaryChip, type ChipTone } from '../pieces';
import { SummarySectionShell } from '../SummarySectionShell';

const attendanceTones: Record<MeetingParticipant['attendance'], ChipTone> = {
  present: 'muted',
  unknown: 'muted',
  partial: 'warn',
  absent: 'danger',
};

export function MeetingOverviewSection({ section }: { section: SummarySectionOf<'meeting_overview'> }) {
  const { t } = useTranslation();
  const { objective, started_at, duration_ms, participants } = section;

  /** What follows the name. */
  function describe({ role, attendance }: MeetingParticipant): string {
    const missing = attendance === 'absent' || attendance === 'partial';
    return [t(`labels.role.${role}`), missing && t(`labels.attendance.${attendance}`)]
      .filter(Boolean)
      .map((text) => ` · ${text}`)
      .join('');
  }
  return (
    <SummarySectionShell section={section} kind="meeting_overview">
      {objective && (
        <div className="pv-summary-objective pv-summary-lines">
          <InlineMarkdown text={objective} />
        </div>
      )}
      <ChipRow>
        {started_at && <SummaryChip>{t('summary.startsAt', { time: pointInTime(started_at) })}</SummaryChip>}
        {duration_ms !== undefined && (
          <SummaryChip>{t('datetime.durationMinutes', { n: Math.round(duration_ms / 60_000) })}</SummaryChip>
        )}
      </ChipRow>
      {participants.length > 0 && (
        <>
          <hr className="pv-divider" />
          <h4 className="pv-summary-subheading">{t('summary.participants')}</h4>
          <ChipRow>
            {participants.map((participant) => (
              <SummaryChip key={participant.id} tone={attendanceTones[participant.attendance]}>
                <strong>{participant.name}</strong>
                {describe(participant)}
              </SummaryChip>
            ))}
          </ChipRow>
        </>
      )}
    </SummarySectionShell>
  );
}
