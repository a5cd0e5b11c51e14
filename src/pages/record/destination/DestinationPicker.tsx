import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { endLiveQuestion } from '../../../core/conference/endLiveQuestion';
import { apiErrorMessage } from '../../../core/errors/apiError';
import { routes } from '../../../core/routes';
import { Button } from '../../../core/ui/Button';
import { InlineRetry } from '../../../core/ui/ErrorBanner';
import { SegmentedTabs } from '../../../core/ui/SegmentedTabs';
import { Skeleton } from '../../../core/ui/Skeleton';
import { useToast } from '../../../core/ui/toast';
import { useConfirm } from '../../../core/ui/useConfirm';
import type { ConferenceRecordingTarget } from '../../../recording/recorder/recorderStore';
import type { RecordingDestination } from './useRecordingDestination';
import './destinationPicker.css';

interface DestinationPickerProps {
  destination: RecordingDestination;
  disabled: boolean;
}

/** Only organisers see it, while there is a session that could be recorded. */
export function DestinationPicker({ destination, disabled }: DestinationPickerProps) {
  const { t } = useTranslation();
  const { target, candidates, loading, error, recorded, isConferenceRequested } = destination;
  const choice = useRef<HTMLDivElement>(null);
  if (!target && candidates.length === 0 && !loading && !isConferenceRequested) return null;
  async function detach() {
    await destination.detach();
    // Its button goes away.
    choice.current?.focus({ preventScroll: true });
  }
  return (
    <div className="pv-destination" aria-busy={loading}>
      <div
        ref={choice}
        role="group"
        aria-label={t('conference.record.destination')}
        tabIndex={-1}
        className="pv-destination__choice"
      >
        <h2 className="pv-kicker">{t('conference.record.destination')}</h2>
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
      </div>
      {error && (
        <InlineRetry className="pv-destination__session" message={error} onRetry={destination.retry} />
      )}
      {loading && !target && (
        <div className="pv-destination__session">
          <Skeleton className="pv-destination__placeholder" />
        </div>
      )}
      {target && (
        <SessionChoice
          target={target}
          candidates={candidates}
          disabled={disabled}
          onChange={destination.chooseConference}
        />
      )}
      {recorded && <EarlierRecording recorded={recorded} onDetach={detach} />}
    </div>
  );
}

interface EarlierRecordingProps {
  recorded: NonNullable<RecordingDestination['recorded']>;
  onDetach: () => Promise<void>;
}

/** Whoever had to begin anew in the middle of a talk just goes on. */
function EarlierRecording({ recorded: { session, isLive }, onDetach }: EarlierRecordingProps) {
  const { t } = useTranslation();
  const showToast = useToast();
  const [isDetaching, setIsDetaching] = useState(false);
  const [confirm, confirmDialog] = useConfirm();

  async function detach() {
    const question = endLiveQuestion(session.session_title, t('conference.manage.detach'));
    if (isLive && !(await confirm(question))) return;
    setIsDetaching(true);
    await onDetach().catch((failure: unknown) => showToast(apiErrorMessage(failure), 'error'));
    setIsDetaching(false);
  }
  return (
    <div className="pv-destination__session" role="status">
      {confirmDialog}
      <p className="pv-destination__name">
        {isLive && <strong>{session.session_title}</strong>}
        <span className="pv-muted">{t(`conference.record.${isLive ? 'alreadyLive' : 'addsToMinutes'}`)}</span>
      </p>
      <Link
        to={routes.conferenceSession(session.conference_slug, session.session_id)}
        target="_blank"
        rel="noreferrer"
        className="pv-text-action"
      >
        {t('conference.record.viewPublic')}
      </Link>
      <Button type="button" variant="secondary" size="sm" loading={isDetaching} onClick={() => void detach()}>
        {t('conference.manage.detach')}
      </Button>
    </div>
  );
}

interface SessionChoiceProps {
  target: ConferenceRecordingTarget;
  candidates: RecordingDestination['candidates'];
  disabled: boolean;
  onChange: (target?: ConferenceRecordingTarget) => void;
}

function SessionChoice({ target, candidates, disabled, onChange }: SessionChoiceProps) {
  const { t } = useTranslation();
  const chosen = candidates.find((candidate) => keyOf(candidate) === keyOf(target));
  return (
    <div className="pv-destination__session">
      <p className="pv-destination__name">
        <span className="pv-kicker">{t('conference.record.kicker')}</span>
        <strong>{target.session_title}</strong>
        <span className="pv-muted">{[chosen?.slot, target.conference_name].filter(Boolean).join(' · ')}</span>
      </p>
      {candidates.length > 1 && (
        <select
          className="pv-input"
          aria-label={t('conference.record.selectSession')}
          value={keyOf(target)}
          disabled={disabled}
          onChange={({ currentTarget }) =>
            onChange(candidates.find((candidate) => keyOf(candidate) === currentTarget.value))
          }
        >
          {candidates.map((candidate) => (
            <option key={keyOf(candidate)} value={keyOf(candidate)}>
              {candidate.slot} · {candidate.session_title}
            </option>
          ))}
        </select>
      )}
    </div>
  );
}

function keyOf({ conference_id, session_id }: ConferenceRecordingTarget): string {
  return `${conference_id}:${session_id}`;
}
