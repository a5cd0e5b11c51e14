/*
 * Draws one recording of the upload queue, and the progress bar that the queue's header shares.
 * The status decides what a row offers: a failed one can be retried or deleted, one being
 * processed shows its percentage and bar, and a queued one says that it waits. The row keeps no
 * state; presses go back through the callbacks it is given.
 */
import { Trash2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '../../../core/ui/IconButton';
import type { UploadJob } from '../../../recording/queue/uploadJob';
import { formatUploadSize, uploadJobFailureText } from './uploadTexts';

interface UploadQueueRowProps {
  job: UploadJob;
  /** The reason of the failure stands above the list already. */
  hoisted: boolean;
  /**
   * Reachable only from a failed row, as is onDelete.
   */
  onRetry: () => void;
  onDelete: () => void;
}

export function UploadQueueRow({ job, hoisted, onRetry, onDelete }: UploadQueueRowProps) {
  const { t } = useTranslation();
  const { filename, size, status } = job;
  const hasFailed = status === 'retryable';
  // Progress is a fraction: 0.5 becomes 50. Rounding lets 0.996 read 100% while the job is still
  // processing.
  const percent = Math.round(job.progress * 100);
  return (
    <li className="pv-uploads__job">
      <div className="pv-uploads__line">
        <span className="pv-uploads__name pv-truncate" title={filename}>
          {filename}
        </span>
        {hasFailed && (
          <>
            <button type="button" className="pv-text-action" onClick={onRetry}>
              {t('common.retry')}
            </button>
            <IconButton label={t('common.delete')} onClick={onDelete}>
              <Trash2 size={16} aria-hidden="true" />
            </IconButton>
          </>
        )}
        {status === 'processing' && <span className="pv-clock">{percent}%</span>}
        {status === 'queued' && <span className="pv-muted">{t('timeline.queue.waiting')}</span>}
      </div>
      <div className="pv-uploads__line pv-muted">
        <span>{formatUploadSize(size)}</span>
        {hasFailed && hoisted && <span className="pv-uploads__reason">{t('timeline.queue.failed')}</span>}
        {status === 'processing' && <ProgressLine percent={percent} label={filename} />}
      </div>
      {hasFailed && !hoisted && <p className="pv-uploads__reason">{uploadJobFailureText(job)}</p>}
    </li>
  );
}

/**
 * Expects 0 to 100, as the value goes unclamped into both aria-valuenow and the width.
 */
export function ProgressLine({ percent, label }: { percent: number; label: string }) {
  return (
    <div
      className="pv-uploads__progress"
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
    >
      <span style={{ width: `${percent}%` }} />
    </div>
  );
}
