// The making of minutes that the user has asked for, from his press of the button until he sees them, or why there are none.
import type { MomentDetailRecord, MomentRecord } from '../../api/records/moment';
import type { SummaryRunRecord } from '../../api/records/summaryRun';
import { apiErrorMessage, errorTraceId, isRetryableApiError } from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import { i18n } from '../../core/language/i18n';
import { deleteRecoveryForMoment, hasRecoveryForMoment, recoverMomentRecording } from '../assets/recovery';
import { betterTitle } from './defaultTitle';
import { followRun, isRunFinished } from './followRun';
import type { GrowingMinutes } from './growingMinutes';
import { fetchMomentDetail, isTranscriptConflict, settlingMoment } from './momentDetail';
import type { MomentsStore, SetMoments } from './momentsState';
import type { ShownMoments } from './shownMoments';

type MinutesActions = Pick<MomentsStore, 'processMoment' | 'regenerateMomentSummary'>;

export function minutesMaking(
  set: SetMoments,
  { isOpen, showDetail, changeMoment }: ShownMoments,
  { beginFollowing, followerOf, showTranscriptWhenThere, dropProgressiveSummary }: GrowingMinutes,
): MinutesActions & { abortAll: () => void } {
  const processings = new Set<AbortController>();

  /** From the order to make minutes until they are shown. */
  async function makeMinutes(momentId: number, order: () => Promise<SummaryRunRecord>): Promise<void> {
    await processing(momentId, async (signal) => {
      const started = await order();
      if (!isRunFinished(started)) void showTranscriptWhenThere(momentId, signal);
      const run = await followRun(momentId, started, followerOf(momentId, signal));
      if (run.status !== 'completed') throw new Error(run.error?.message || i18n.t('errors.summaryFailed'));
      const detail = await withBetterTitle(await fetchMomentDetail(momentId));
      if (signal.aborted) return;
      showDetail(detail);
    });
  }

  /** The recording itself never arrived, but this device still has it. */
  async function sendKeptRecording(momentId: number): Promise<void> {
    await processing(momentId, async (signal) => {
      if (!(await recoverMomentRecording(momentId, signal)))
        throw new Error(i18n.t('errors.recordingRecoveryUnavailable'));
      for await (const detail of settlingMoment(momentId)) {
        showDetail(detail, { add: true });
        if (detail.moment.status !== 'failed') return deleteRecoveryForMoment(momentId);
      }
      throw new Error(i18n.t('errors.recordingRecoveryPending'));
    });
  }

  /** What all work on a moment's minutes has in common: its progress, its end with the session, its failure. */
  async function processing(momentId: number, work: (signal: AbortSignal) => Promise<void>): Promise<void> {
    const controller = new AbortController();
    const { signal } = controller;
    processings.add(controller);
    const endFollowing = beginFollowing(momentId);
    if (isOpen(momentId)) set({ error: null });
    try {
      await work(signal);
    } catch (failure) {
      if (!signal.aborted) await showFailure(momentId, failure, signal);
      throw failure;
    } finally {
      processings.delete(controller);
      if (!signal.aborted) {
        dropProgressiveSummary(momentId);
        endFollowing();
      }
    }
  }

  async function showFailure(momentId: number, failure: unknown, signal: AbortSignal): Promise<void> {
    const detail = await fetchMomentDetail(momentId).catch(() => undefined);
    if (signal.aborted) return;
    if (detail) showDetail(detail);
    changeMoment(momentId, (moment) => withProcessingErrorTrace(moment, failure));
    if (isOpen(momentId)) set({ error: apiErrorMessage(failure) });
  }

  return {
    processMoment: (momentId) =>
      hasRecoveryForMoment(momentId)
        ? sendKeptRecording(momentId)
        : makeMinutes(momentId, () => api.processMoment(momentId)),

    regenerateMomentSummary: (momentId, expectedTranscriptRevision) =>
      makeMinutes(momentId, () => orderNewMinutes(momentId, expectedTranscriptRevision)),

    abortAll() {
      for (const processing of processings) processing.abort();
      processings.clear();
    },
  };
}

/** Of the words as they stand now: they may have been corrected in another window since this one has read them. */
async function orderNewMinutes(momentId: number, transcriptRevision: number): Promise<SummaryRunRecord> {
  try {
    return await api.regenerateMomentSummary(momentId, transcriptRevision);
  } catch (failure) {
    if (!isTranscriptConflict(failure)) throw failure;
    const { moment } = await api.getMoment(momentId);
    return api.regenerateMomentSummary(momentId, moment.transcript_revision);
  }
}

async function withBetterTitle(detail: MomentDetailRecord): Promise<MomentDetailRecord> {
  const title = betterTitle(detail);
  if (!title) return detail;
  const renamed = await api.updateMoment(detail.moment.id, { title }).catch(() => undefined);
  return renamed ? { ...detail, moment: renamed } : detail;
}

/** Marked with the trace of the failure, by which support finds it. */
function withProcessingErrorTrace(moment: MomentRecord, failure: unknown): MomentRecord {
  const trace_id = errorTraceId(failure);
  if (!trace_id) return moment;
  const message = apiErrorMessage(failure);
  return { ...moment, processing_error: { message, retryable: isRetryableApiError(failure), trace_id } };
}
