// The moment that the user reads: all of it, and what becomes of it meanwhile.
import type { MomentDetailRecord, MomentRecord } from '../../api/records/moment';
import type { SummaryRunRecord } from '../../api/records/summaryRun';
import type { TranscriptRecord } from '../../api/records/transcript';
import { apiErrorMessage, isNotFoundError, isRetryableApiError } from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import { i18n } from '../../core/language/i18n';
import { wsBackoffDelay } from '../../core/live/backoff';
import { isSessionCurrent, sessionGeneration } from '../../core/session/generation';
import { abortableDelay } from '../../core/util/abort';
import { retry } from '../base/retry';
import { followRun, isRunFinished } from './followRun';
import type { GrowingMinutes } from './growingMinutes';
import {
  fetchMomentBeginning,
  fetchMomentDetail,
  fetchWholeTranscript,
  settlingDelaysMs,
  withTranscriptRevision,
  withWholeTranscript,
} from './momentDetail';
import type { GetMoments, MomentsStore, SetMoments } from './momentsState';
import type { ShownMoments } from './shownMoments';

type OpenMomentActions = Pick<
  MomentsStore,
  'loadMoment' | 'refreshMoment' | 'cancelMomentLoad' | 'updateRunTranscript' | 'reloadRunTranscript'
>;

/**
 * The actions share one AbortController. `loadMoment` aborts the old one and makes the next;
 * `refreshMoment` borrows the signal of the load that is current. Work that waits looks at that
 * signal again after the wait, so what was begun for an earlier moment ends without writing to the
 * state.
 */
export function openMoment(
  set: SetMoments,
  get: GetMoments,
  { isOpen, showDetail }: ShownMoments,
  { beginFollowing, followerOf, showTranscriptWhenThere, dropProgressiveSummary }: GrowingMinutes,
): OpenMomentActions {
  /** The moment that is open, or being opened; the next one aborts it, and then nothing of it is shown any more. */
  let detailLoad: AbortController | undefined;

  /** In the open moment, when it is that run's. */
  async function showTranscriptOf(
    runId: string,
    answer: Promise<TranscriptRecord>,
  ): Promise<TranscriptRecord> {
    // The generation is read before the wait and compared after it, so that an answer from an
    // earlier session isn't shown. The run is compared too, because another moment may be open by
    // then. The caller gets the transcript or the failure either way.
    const generation = sessionGeneration();
    const transcript = await answer;
    const detail = get().currentDetail;
    if (isSessionCurrent(generation) && detail?.moment.summary_run_id === runId) {
      const moment = withTranscriptRevision(detail.moment, transcript);
      showDetail({ ...detail, editable_transcript: transcript, moment });
    }
    return transcript;
  }

  async function showWholeTranscript({ moment }: MomentDetailRecord, signal: AbortSignal): Promise<void> {
    const whole = await fetchWholeTranscript(moment.summary_run_id!, signal).catch(() => undefined);
    // Read anew after the wait: a refresh or finished minutes may have replaced the detail
    // meanwhile, and adding to the one that was passed in would undo that.
    const detail = get().currentDetail;
    if (signal.aborted || detail?.moment.id !== moment.id || !detail.transcript_incomplete) return;
    set({ currentDetail: withWholeTranscript(detail, whole) });
  }

  /** Shows how minutes that are being made of the open moment grow, and then the minutes. */
  async function followToMinutes(detail: MomentDetailRecord, signal: AbortSignal): Promise<void> {
    const momentId = detail.moment.id;
    const run = await latestRun(detail.moment);
    // A completed run whose document isn't in the detail goes on, since the detail may have been
    // read before the run ended; it is fetched again below. A failed or cancelled run goes on as
    // well, so that its error is shown.
    if (signal.aborted || !run || (run.status === 'completed' && detail.summary_document)) return;
    const endFollowing = isRunFinished(run) ? undefined : beginFollowing(momentId);
    try {
      // Not awaited: the transcript can appear while the run is still being followed.
      if (endFollowing) void showTranscriptWhenThere(momentId, signal);
      const finished = await followRun(momentId, run, followerOf(momentId, signal));
      // Whoever waited for the minutes shall not miss them for a network that is away just now.
      const latest = await retry(() => fetchMomentDetail(momentId), {
        tries: 10,
        delayMs: wsBackoffDelay,
        isRetryable: isRetryableApiError,
        signal,
      }).catch(() => undefined);
      if (signal.aborted) return;
      // The finished minutes are shown before the growing ones are dropped, so that there is no
      // gap between them. If they couldn't be fetched, the detail that is open stays. A completed
      // run sets the error to null, which clears an older one.
      if (latest) showDetail(latest);
      dropProgressiveSummary(momentId);
      set({ error: runFailureText(finished) });
    } finally {
      // Also reached by the early return above and when following throws; otherwise the moment
      // would go on counting as followed.
      endFollowing?.();
    }
    void showSoundWhenThere(momentId, signal);
  }

  /** What another device has recorded: its sound may arrive after its minutes. */
  async function showSoundWhenThere(momentId: number, signal: AbortSignal): Promise<void> {
    // One refresh after each delay, until the recording is there, another moment is open or the
    // delays are used up. An aborted wait ends early without an error, and the next check leaves
    // the loop.
    for (const delay of settlingDelaysMs) {
      const detail = get().currentDetail;
      const isWanted = isOpen(momentId) && detail?.moment.type === 'conversation' && !detail.recording;
      if (signal.aborted || !isWanted) return;
      await abortableDelay(delay, signal).catch(() => undefined);
      await get().refreshMoment(momentId);
    }
  }

  return {
    async loadMoment(momentId) {
      detailLoad?.abort();
      detailLoad = new AbortController();
      // Kept in a constant, because `detailLoad` may already belong to the next moment when an
      // answer arrives.
      const { signal } = detailLoad;
      set({ currentDetail: null, detailLoading: true, error: null });
      dropProgressiveSummary(momentId);
      try {
        const detail = await fetchMomentBeginning(momentId);
        if (signal.aborted) return;
        // `open` is needed here: `currentDetail` was set to null above, so `isOpen` is false and
        // the detail would otherwise reach just the lists.
        showDetail(detail, { open: true });
        set({ detailLoading: false, unopenedMoment: null });
        if (detail.transcript_incomplete) void showWholeTranscript(detail, signal);

        // Awaited inside the `try`, so that a failure while following is shown as well. The
        // loading state has ended before, as a run can take long.
        await followToMinutes(detail, signal);
      } catch (failure) {
        if (signal.aborted) return;
        // Once the moment is open, a later failure leaves it open and sets the error alone. Before
        // that, it is noted which moment couldn't be opened and whether the service doesn't know
        // it.
        const unopenedMoment = isOpen(momentId) ? null : { id: momentId, isGone: isNotFoundError(failure) };
        set({ error: apiErrorMessage(failure), unopenedMoment });
      } finally {
        // An aborted load leaves this alone: the load that took its place has set it to true for
        // itself.
        if (!signal.aborted) set({ detailLoading: false });
      }
    },

    async refreshMoment(momentId) {
      const signal = detailLoad?.signal;
      // A function, because the answer can change during each request. A moment with an entry in
      // `summaryJobs` is left alone.
      const isStale = () => signal?.aborted || !isOpen(momentId) || momentId in get().summaryJobs;
      if (!signal || isStale()) return;
      try {
        const { moment } = await api.getMoment(momentId);
        // The first answer serves to compare `updated_at`; the whole detail is fetched when that
        // differs. `currentDetail` can't be null here, since `isStale` has just found the moment
        // open.
        if (isStale() || moment.updated_at === get().currentDetail!.moment.updated_at) return;
        const detail = await fetchMomentDetail(momentId);
        if (isStale()) return;
        showDetail(withUnchangedParts(detail, get().currentDetail!));
        await followToMinutes(detail, signal);
      } catch (failure) {
        // Gone at the service counts as deleted elsewhere. Other failures are passed over in
        // silence, and what is shown stays.
        if (isNotFoundError(failure) && !signal.aborted) get().takeNews({ kind: 'deleted', momentId });
      }
    },

    // The aborted controller stays in place, so `refreshMoment` does nothing until the next
    // `loadMoment`. The detail itself isn't cleared.
    cancelMomentLoad() {
      detailLoad?.abort();
      set({ detailLoading: false, unopenedMoment: null });
    },

    updateRunTranscript: (runId, edits, expectedRevision) =>
      showTranscriptOf(runId, api.updateRunTranscript(runId, edits, expectedRevision)),

    reloadRunTranscript: (runId) => showTranscriptOf(runId, api.getRunTranscript(runId)),
  };
}

/** What is the same stays the same object: nobody's page is laid out anew under his eyes for another title. */
function withUnchangedParts(latest: MomentDetailRecord, shown: MomentDetailRecord): MomentDetailRecord {
  // Compared by content, as each answer brings new objects. The same content with its keys in
  // another order counts as changed, which costs no more than a new layout.
  const isSame = (name: 'summary_document' | 'editable_transcript') =>
    JSON.stringify(latest[name]) === JSON.stringify(shown[name]);
  return {
    ...latest,
    ...(isSame('summary_document') && { summary_document: shown.summary_document }),
    ...(isSame('editable_transcript') && { editable_transcript: shown.editable_transcript }),
  };
}

/** A run that the service no longer knows is none. */
async function latestRun({ summary_run_id }: MomentRecord): Promise<SummaryRunRecord | undefined> {
  if (!summary_run_id) return undefined;
  try {
    return await api.getSummaryRun(summary_run_id);
  } catch (failure) {
    if (isNotFoundError(failure)) return undefined;
    // Other failures go to the caller: `loadMoment` shows them, `refreshMoment` doesn't.
    throw failure;
  }
}

function runFailureText({ status, error }: SummaryRunRecord): string | null {
  if (status === 'completed') return null;
  return (
    error?.message || i18n.t(status === 'cancelled' ? 'errors.summaryCancelled' : 'errors.summaryFailed')
  );
}
