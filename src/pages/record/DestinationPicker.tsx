import { useTranslation } from 'react-i18next';
import { InlineRetry } from '../../core/ui/ErrorBanner';
import { SegmentedTabs } from '../../core/ui/SegmentedTabs';
import type { ConferenceRecordingTarget } from '../../recording/recorder/recorderStore';
import type { RecordingDestination } from './useRecordingDestination';

interface DestinationPickerProps {
  destination: RecordingDestination;
  disabled: boolean;
}

/** Only organisers see it, while there is a session that could be recorded. */
export function DestinationPicker({ destination, disabled }: DestinationPickerProps) {
  const { t } = useTranslation();
  const { target, candidates, loading, error, isConferenceRequested } = destination;
  if (!target && candidates.length === 0 && !loading && !isConferenceRequested) return null;
  return (
    <section className="pv-card pv-destination" aria-busy={loading}>
      <h2 className="pv-kicker">{t('conference.record.destination')}</h2>
      {error && <InlineRetry message={error} onRetry={destination.retry} />}
      <SegmentedTabs
        ariaLabel={t('conference.record.destination')}
        value={target || isConferenceRequested ? 'conference' : 'ordinary'}
        disabled={disabled}
        onChange={(value) =>
          value === 'ordinary' ? destination.choosePrivate() : destination.chooseConference()
        }
        tabs={[
          { value: 'ordinary', label: t('conference.record.ordinaryRecording') },
          { value: 'conference', label: t('conference.record.conferenceRecording') },
        ]}
      />
      {target && (
        <>
          {candidates.length > 1 && (
            <select
              className="pv-input"
              aria-label={t('conference.record.selectSession')}
              value={keyOf(target)}
              disabled={disabled}
              onChange={({ currentTarget }) =>
                destination.chooseConference(
                  candidates.find((candidate) => keyOf(candidate) === currentTarget.value),
                )
              }
            >
              {candidates.map((candidate) => (
                <option key={keyOf(candidate)} value={keyOf(candidate)}>
                  {candidate.conference_name} · {candidate.session_title}
                </option>
              ))}
            </select>
          )}
          <p className="pv-destination__session">
            <span className="pv-kicker">{t('conference.record.kicker')}</span>
            <strong>{target.session_title}</strong>
            <span className="pv-muted">{target.conference_name}</span>
          </p>
        </>
      )}
    </section>
  );
}

function keyOf({ conference_id, session_id }: ConferenceRecordingTarget): string {
  return `${conference_id}:${session_id}`;
}
