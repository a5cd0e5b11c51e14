// Waits for the end of a summary run: over the moment's stream, and by asking again and again where that can't be had.
import { runDetailStageLabel } from '../../api/convert/shared';
import type { MomentProgressView } from '../../api/records/shared';
import type { SummaryRunRecord } from '../../api/records/summaryRun';
import { isRetryableApiError } from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import { i18n } from '../../core/language/i18n';
import { abortableDelay } from '../../core/util/abort';
import { followMomentStream, longestSilenceMs, type SummaryFollower } from './stream';

const pollIntervalMs = 1500;

export function isRunFinished({ status }: SummaryRunRecord): boolean {
  return status === 'completed' || status === 'failed' || status === 'cancelled';
}

/** The run once it has finished, well or not. Fails with the signal's reason when nobody waits any more. */
export async function followRun(
  momentId: number,
  run: SummaryRunRecord,
  follower: SummaryFollower,
): Promise<SummaryRunRecord> {
  if (isRunFinished(run)) return run;
  let latest = run;
  try {
    const end = await followMomentStream(momentId, follower);
    if (end.status === 'failed') return { ...run, status: 'failed', error: end.error };
    latest = await api.getSummaryRun(run.run_id);
  } catch {
    // Whatever ails the stream, the run itself can be asked.
    follower.signal.throwIfAborted();
  }
  return pollSummaryRun(latest, follower);
}

async function pollSummaryRun(
  run: SummaryRunRecord,
  { signal, onProgress }: Pick<SummaryFollower, 'signal' | 'onProgress'>,
): Promise<SummaryRunRecord> {
  let latest = run;
  let news = '';
  let heardAt = 0;
  for (;;) {
    signal.throwIfAborted();
    if (isRunFinished(latest)) return latest;
    onProgress(runProgressJob(latest));
    const state = JSON.stringify([latest.status, latest.progress]);
    if (state !== news) [news, heardAt] = [state, performance.now()];
    if (performance.now() - heardAt >= longestSilenceMs) throw new Error(i18n.t('errors.summaryTimeout'));
    await abortableDelay(pollIntervalMs, signal);
    latest = await askAgain(latest);
  }
}

/** A service that is away for a moment goes on with its work when it is back. */
async function askAgain(run: SummaryRunRecord): Promise<SummaryRunRecord> {
  try {
    return await api.getSummaryRun(run.run_id);
  } catch (failure) {
    if (!isRetryableApiError(failure)) throw failure;
    return run;
  }
}

/** What an asked run tells of its progress, in the words and numbers of the stream. */
function runProgressJob({ status, progress }: SummaryRunRecord): MomentProgressView {
  const stage = i18n.t(`stages.run.${progress.stage}`);
  if (progress.percent !== undefined) {
    const { completed_units: completed, total_units: total } = progress;
    return {
      stage: progress.detail === 'unspecified' ? stage : runDetailStageLabel(progress.detail),
      percent: Math.min(100, Math.max(0, progress.percent)),
      determinate: true,
      ...(total > 0 && { message: `${completed}/${total}` }),
    };
  }
  const [done, total] =
    progress.total_bytes > 0
      ? [progress.processed_bytes, progress.total_bytes]
      : [progress.processed_duration_ms, progress.total_duration_ms];
  const completed = status === 'completed';
  const share = total > 0 ? Math.round((done / total) * 100) : completed ? 100 : 0;
  return {
    stage,
    percent: Math.min(completed ? 100 : 99, share),
    determinate: done > 0 && total > 0,
  };
}
