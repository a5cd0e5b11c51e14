// What a list says about a moment that isn't finished: it is being recorded, its minutes are being made, or can be tried again.
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { MomentRecord } from '../api/records/moment';
import { routes } from '../core/routes';
import { canRetryMoment } from '../recording/moments/canRetry';
import { useMomentsStore } from '../recording/moments/momentsStore';
import { useIsRecorded } from '../recording/recorder/recorderStore';
import './momentStatus.css';
import { useMinutesMaking } from './useMinutesMaking';

interface MomentStatusSlotProps {
  moment: Pick<MomentRecord, 'id' | 'status' | 'processing_error'>;
  className?: string;
}

export function MomentStatusSlot({ moment, className = '' }: MomentStatusSlotProps) {
  const { t } = useTranslation();
  const announce = useMinutesMaking();
  const isBeingMade = useMomentsStore(({ summaryJobs }) => moment.id in summaryJobs);
  const isRecorded = useIsRecorded(moment.id);
  const status = isBeingMade ? 'processing' : moment.status;

  if (isRecorded)
    return (
      <Link to={routes.record} className={`pv-moment-status is-recording ${className}`}>
        {t('moment.status.recording')}
      </Link>
    );
  if (status === 'done') return null;
  if (status !== 'failed' || !canRetryMoment(moment))
    return (
      <span className={`pv-moment-status is-${status} ${className}`}>{t(`moment.status.${status}`)}</span>
    );
  return (
    <button
      type="button"
      className={`pv-moment-status is-failed ${className}`}
      aria-label={t('detail.regenerateSummary')}
      onClick={() => announce(useMomentsStore.getState().processMoment(moment.id))}
    >
      {t('common.retry')}
    </button>
  );
}
