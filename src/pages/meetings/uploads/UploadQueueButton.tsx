// Recordings that the desktop shell still has to upload, behind a button in the timeline's header.
import { CloudUpload, RotateCw, TriangleAlert } from 'lucide-react';
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { recordingStorageBridge } from '../../../core/platform/desktopBridge';
import { Button } from '../../../core/ui/Button';
import { ConfirmDialog } from '../../../core/ui/ConfirmDialog';
import { useToast } from '../../../core/ui/toast';
import { useOverlay } from '../../../core/ui/useOverlay';
import { usePressOutside } from '../../../core/ui/usePressOutside';
import type { UploadJob } from '../../../recording/queue/uploadJob';
import { useUploadQueueStore } from '../../../recording/queue/uploadQueueStore';
import { useRecorderStore } from '../../../recording/recorder/recorderStore';
import { ProgressLine, UploadQueueRow } from './UploadQueueRow';
import './uploadQueue.css';
import { summarizeQueue } from './uploadTexts';

/**
 * Ties the trigger's aria-controls to the popover. The trigger names it only while the popover is
 * open, because no element with this id is rendered otherwise.
 */
const popoverId = 'pv-upload-queue';

/** Only the desktop shell keeps recordings to upload. */
export function UploadQueueButton() {
  // The check stands apart from UploadQueue so that none of its hooks and store subscriptions run
  // where there is no bridge.
  return recordingStorageBridge() ? <UploadQueue /> : null;
}

function UploadQueue() {
  const { t } = useTranslation();
  const jobs = useUploadQueueStore((queue) => queue.jobs);
  const [open, setOpen] = useState(false);
  // The job whose deletion is being asked about; null means that no question is open. Kept here,
  // so that the dialog stands beside the popover and doesn't depend on it.
  const [unwanted, setUnwanted] = useState<UploadJob | null>(null);
  // Spans the trigger as well as the popover: a press on the trigger belongs to the area and is
  // left to its own onClick, which toggles.
  const area = useRef<HTMLDivElement>(null);
  const close = () => setOpen(false);
  const popover = useOverlay<HTMLDivElement>({ open, onClose: close, modal: false });
  // Held off while a deletion is being asked about, so that presses in the dialog don't close the
  // queue behind it.
  usePressOutside(area, open && !unwanted, close);

  const hasFailures = jobs.some(({ status }) => status === 'retryable');
  // Failure outranks the rest: one retryable job among three gives is-failed, open or not. Without
  // failures, an open popover or any job gives is-active, and only a closed, empty queue has no
  // tone.
  const tone = hasFailures ? 'is-failed' : open || jobs.length > 0 ? 'is-active' : '';
  return (
    <div ref={area} className="pv-uploads">
      <button
        type="button"
        className={`pv-uploads__trigger ${tone}`}
        title={t('timeline.queue.trigger')}
        aria-label={
          jobs.length > 0
            ? t('timeline.queue.triggerWithCount', { n: jobs.length })
            : t('timeline.queue.triggerEmpty')
        }
        aria-haspopup="dialog"
        aria-expanded={open}
        aria-controls={open ? popoverId : undefined}
        onClick={() => setOpen(!open)}
      >
        <CloudUpload size={16} aria-hidden="true" />
        {t('timeline.queue.trigger')}
        {jobs.length > 0 && <span className="pv-uploads__count">{jobs.length}</span>}
      </button>
      {open && (
        <div
          ref={popover}
          id={popoverId}
          className="pv-menu-popover pv-uploads__popover"
          role="dialog"
          aria-label={t('timeline.queue.heading')}
        >
          <QueueContent jobs={jobs} onDelete={setUnwanted} />
        </div>
      )}
      <DeleteDialog job={unwanted} onClose={() => setUnwanted(null)} />
    </div>
  );
}

function QueueContent({
  jobs,
  onDelete,
}: {
  jobs: readonly UploadJob[];
  onDelete: (job: UploadJob) => void;
}) {
  const { t } = useTranslation();
  // Takes one id at a time. The button for all failures calls it once per failed job and appears
  // from two on, since a single failure has the button in its row.
  const retry = useUploadQueueStore((queue) => queue.retry);
  // Active and failed split the jobs between them. With two active and one failed, the heading
  // counts 2 and gives their percentage; it counts all jobs only when none is active. A common
  // failure is told above the list and makes the rows shorten theirs.
  const { active, failed, percent, commonFailure } = summarizeQueue(jobs);
  return (
    <>
      <header className="pv-uploads__head">
        <h3 className="pv-h3">{t('timeline.queue.heading')}</h3>
        <span className="pv-muted pv-clock">
          {active.length > 0
            ? t('timeline.queue.countProgress', { n: active.length, count: active.length, percent })
            : jobs.length > 0
              ? t('timeline.queue.count', { n: jobs.length, count: jobs.length })
              : t('timeline.queue.empty')}
        </span>
        {active.length > 0 && <ProgressLine percent={percent} label={t('timeline.queue.totalProgress')} />}
      </header>
      {failed.length > 0 && (
        <div className="pv-uploads__failures">
          <TriangleAlert size={16} aria-hidden="true" />
          <div>
            <p>{t('timeline.queue.failedCount', { n: failed.length, count: failed.length })}</p>
            {commonFailure && <p className="pv-uploads__reason">{commonFailure}</p>}
          </div>
          {failed.length > 1 && (
            <Button
              type="button"
              variant="secondary"
              size="sm"
              onClick={() => failed.forEach(({ id }) => retry(id))}
            >
              <RotateCw size={14} aria-hidden="true" />
              {t('timeline.queue.retryAll')}
            </Button>
          )}
        </div>
      )}
      {jobs.length === 0 ? (
        <div className="pv-uploads__empty pv-muted">
          <CloudUpload size={28} strokeWidth={1.5} aria-hidden="true" />
          <p>{t('timeline.queue.emptyHint')}</p>
        </div>
      ) : (
        <ul className="pv-uploads__list" aria-live="polite">
          {jobs.map((job) => (
            <UploadQueueRow
              key={job.id}
              job={job}
              hoisted={commonFailure !== undefined}
              onRetry={() => retry(job.id)}
              onDelete={() => onDelete(job)}
            />
          ))}
        </ul>
      )}
    </>
  );
}

/** Goes with the recording itself: nowhere else is there a copy. */
function DeleteDialog({ job, onClose }: { job: UploadJob | null; onClose: () => void }) {
  const { t } = useTranslation();
  const showToast = useToast();
  // Locks the dialog during the deletion: onCancel does nothing while it is true.
  const [deleting, setDeleting] = useState(false);

  async function deleteRecording() {
    setDeleting(true);
    try {
      // The dialog is open only with a job, so confirming implies one. When this rejects, the two
      // steps below are skipped and the dialog keeps its job, ready for another attempt.
      await useUploadQueueStore.getState().deleteJob(job!.id);
      // Or the record page would call it saved, now that it is no longer on its way.
      useRecorderStore.getState().resetIdle();
      onClose();
    } catch (failure) {
      // False for anything thrown that isn't an Error and empty for an Error without a message;
      // both fall through to the translated text.
      const reason = failure instanceof Error && failure.message;
      showToast(reason || t('timeline.queue.deleteFailed'), 'error');
    } finally {
      // Needed after success too: this component stays mounted with a null job, and the next
      // question would otherwise open still locked.
      setDeleting(false);
    }
  }

  return (
    <ConfirmDialog
      open={job !== null}
      title={t('timeline.queue.deleteTitle')}
      description={t('timeline.queue.deleteDesc', { name: job?.filename ?? '' })}
      confirmLabel={t('common.delete')}
      danger
      loading={deleting}
      onConfirm={() => void deleteRecording()}
      onCancel={() => !deleting && onClose()}
    />
  );
}
