// What the upload queue says about its recordings.
import { i18n } from '../../../core/language/i18n';
import { formatSize } from '../../../core/language/numbers';
import { isUploadJobExhausted, type UploadJob } from '../../../recording/queue/uploadJob';

const kilobyte = 1024;
const megabyte = 1024 * kilobyte;

export function formatUploadSize(bytes: number): string {
  // The unit is chosen before rounding, so 1048575 bytes read 1024 KB rather than switching to MB.
  // Anything below half a kilobyte would round to 0 and is raised to 1, an empty file included.
  if (bytes < megabyte) return formatSize(Math.max(1, Math.round(bytes / kilobyte)), 'KB');
  return formatSize(bytes / megabyte, 'MB');
}

export function uploadJobFailureText(job: Pick<UploadJob, 'error' | 'autoAttempts' | 'permanentError'>) {
  // An empty error counts as none.
  const reason = job.error || i18n.t('timeline.queue.failed');
  return isUploadJobExhausted(job) ? `${reason} · ${i18n.t('timeline.queue.autoStopped')}` : reason;
}

interface QueueSummary {
  active: readonly UploadJob[];
  failed: readonly UploadJob[];
  /** Of what is still on its way. */
  percent: number;
  /** When several have failed for the same reason, it is said once. */
  commonFailure: string | undefined;
}

export function summarizeQueue(jobs: readonly UploadJob[]): QueueSummary {
  const failed = jobs.filter(({ status }) => status === 'retryable');
  const active = jobs.filter(({ status }) => status !== 'retryable');
  // Each job weighs the same whatever its size: 0.5 and 0.2 give 35 percent.
  const progress = active.reduce((sum, job) => sum + job.progress, 0);
  // Compares whole texts, so the same error with and without the note on stopped retries makes two
  // reasons.
  const [reason, ...otherReasons] = new Set(failed.map(uploadJobFailureText));
  return {
    active,
    failed,
    percent: active.length > 0 ? Math.round((progress / active.length) * 100) : 0,
    commonFailure: failed.length > 1 && otherReasons.length === 0 ? reason : undefined,
  };
}
