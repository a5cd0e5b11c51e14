// All moments that the client shows: the list, the one that is open, and the minutes being made.
import { create } from 'zustand';
import type { ListMomentsOptions, NewMoment, TranscriptEdit } from '../../api/moments';
import type { MomentDetailRecord, MomentPage, MomentRecord } from '../../api/records/moment';
import type { MomentProgressView } from '../../api/records/shared';
import type { SummaryRunRecord } from '../../api/records/summaryRun';
import type { TranscriptRecord } from '../../api/records/transcript';
import {
  apiErrorMessage,
  errorTraceId,
  isNotFoundError,
  isRetryableApiError,
} from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import { i18n } from '../../core/language/i18n';
import { abortableDelay } from '../../core/live/abort';
import { wsBackoffDelay } from '../../core/live/backoff';
import { isSessionCurrent, onSessionReset, sessionGeneration } from '../../core/session/generation';
import { deleteRecoveryForMoment, hasRecoveryForMoment, recoverMomentRecording } from '../assets/recovery';
import { onRecordingArrived } from '../base/arrivals';
import { retry } from '../base/retry';
import { applyLiveSummaryPatch, emptyLiveSummary, type LiveSummaryState } from '../live/liveSummary';
import { discardRecordingsOfMoment } from '../segments/sync';
import { hasChosenTitle, noteChosenTitle } from './chosenTitles';
import { isDefaultMomentTitle } from './defaultTitle';
import { followRun, isRunFinished } from './followRun';
import {
  fetchMomentBeginning,
  fetchMomentDetail,
  fetchWholeTranscript,
  hasTranscriptText,
  hasWarningCode,
  momentWarningCodes,
  waitForTranscript,
  withTranscriptRevision,
  withWholeTranscript,
} from './momentDetail';
import {
  fetchTimelineAiTitles,
  forgetAskedTitles,
  mergeMomentList,
  withRow,
  withRowOrFirst,
} from './momentList';
import { onNewsOfOtherTabs, tellOtherTabs } from './otherTabs';
import type { SummaryFollower } from './stream';

/** A moment's transcript, sound and minutes arrive one after the other: seven looks within twenty seconds. */
const settlingDelaysMs = [0, 500, 1000, 2000, 3000, 5000, 8000];
/** Every page begins with the end of the last one: moments deleted on another device moved the others up meanwhile. */
const overlappingRows = 10;

interface MomentsData {
  /** In the service's order, newest first. */
  moments: MomentRecord[];
  /** Older ones can be read by `loadMoreMoments`. */
  hasMoreMoments: boolean;
  /** Why the list, or its next page, could not be read; for the user. */
  listError: string | null;
  /** What searches and the calendar brought up, by id: the list itself need not reach so far. */
  foundMoments: Record<number, MomentRecord>;
  /** What the minutes are called, by moment: lists show it in place of the moment's title. */
  timelineAiTitles: Record<number, string>;
  currentDetail: MomentDetailRecord | null;
  loading: boolean;
  detailLoading: boolean;
  /** The moment that could not be opened: it exists no more, or the service was away. */
  unopenedMoment: { id: number; isGone: boolean } | null;
  /** By moment, while somebody waits for its minutes; null until the first progress is known. */
  summaryJobs: Record<number, MomentProgressView | null>;
  /** The minutes as they grow, by moment. */
  progressiveSummaries: Record<number, LiveSummaryState>;
  /** For the user. */
  error: string | null;
}

interface MomentsActions {
  loadMoments(): Promise<void>;
  /** What is new, without a word when it can't be had. */
  refreshMoments(): Promise<void>;
  loadMoreMoments(): Promise<void>;
  /** A page of the moments asked for; from now on `foundMoments` has them as they are. */
  findMoments(wanted: ListMomentsOptions): Promise<MomentPage>;
  /** What the minutes of these moments are called. */
  loadTitles(moments: readonly MomentRecord[]): void;
  /** Opens a moment and follows its minutes to their end. */
  loadMoment(momentId: number): Promise<void>;
  /** What other tabs and devices have made of the open moment, without a word when it can't be had. */
  refreshMoment(momentId: number): Promise<void>;
  cancelMomentLoad(): void;
  /** Reads a moment again until what was just recorded is there. */
  watchRecordedMoment(momentId: number, transcriptPreview?: string): Promise<MomentDetailRecord | undefined>;
  createMoment(moment: NewMoment): Promise<MomentRecord>;
  updateMoment(momentId: number, changes: { title: string }): Promise<void>;
  /** `isChosen` unless the minutes are called the same. */
  showTitle(momentId: number, title: string, isChosen: boolean): void;
  deleteMoment(momentId: number): Promise<void>;
  /** It exists no more. */
  forgetMoment(momentId: number): void;
  processMoment(momentId: number): Promise<void>;
  regenerateMomentSummary(momentId: number, expectedTranscriptRevision: number): Promise<void>;
  updateRunTranscript(
    runId: string,
    edits: readonly TranscriptEdit[],
    expectedRevision: number,
  ): Promise<TranscriptRecord>;
  /** All of it, as it stands now. */
  reloadRunTranscript(runId: string): Promise<TranscriptRecord>;
  reset(): void;
}

export type MomentsStore = MomentsData & MomentsActions;

const nothing: MomentsData = {
  moments: [],
  hasMoreMoments: false,
  listError: null,
  foundMoments: {},
  timelineAiTitles: {},
  currentDetail: null,
  loading: false,
  detailLoading: false,
  unopenedMoment: null,
  summaryJobs: {},
  progressiveSummaries: {},
  error: null,
};

/** Deleted since the session began. */
const goneMoments = new Set<number>();
let listLoad: Promise<void> | undefined;
let moreLoad: Promise<void> | undefined;
/** The moment that is being opened; the next one aborts it, and then nothing of it is shown any more. */
let detailLoad: AbortController | undefined;
/** The making of minutes that the user has asked for. */
const processings = new Set<AbortController>();
/** How many wait for a moment's minutes: its page and a button may do so at once. */
let followerCounts = new Map<number, number>();

export const useMomentsStore = create<MomentsStore>()((set, get) => {
  const isOpen = (momentId: number) => get().currentDetail?.moment.id === momentId;

  /** Wherever the moment is shown, but for its place in the list. */
  function showDetail(detail: MomentDetailRecord, { add = false, open = false } = {}): void {
    const { moment } = detail;
    set((state) => ({
      moments: (add ? withRowOrFirst : withRow)(state.moments, moment),
      foundMoments: withFound(state.foundMoments, moment.id, () => moment),
      currentDetail: open || isOpen(moment.id) ? detail : state.currentDetail,
    }));
    noteTitle(moment.id, detail.summary_document?.title);
  }

  function changeMoment(momentId: number, change: (moment: MomentRecord) => MomentRecord): void {
    set(({ moments, foundMoments, currentDetail }) => ({
      moments: moments.map((moment) => (moment.id === momentId ? change(moment) : moment)),
      foundMoments: withFound(foundMoments, momentId, change),
      currentDetail: isOpen(momentId)
        ? { ...currentDetail!, moment: change(currentDetail!.moment) }
        : currentDetail,
    }));
  }

  function noteTitle(momentId: number, title = ''): void {
    const text = title.trim();
    if (text) noteTitles({ [momentId]: text });
  }

  function noteTitles(titles: Record<number, string>): void {
    const wanted = Object.entries(titles).filter(([momentId]) => !hasChosenTitle(Number(momentId)));
    if (wanted.length > 0)
      set((state) => ({ timelineAiTitles: { ...state.timelineAiTitles, ...Object.fromEntries(wanted) } }));
  }

  const dropProgressiveSummary = (momentId: number) =>
    set(({ progressiveSummaries }) => ({ progressiveSummaries: without(progressiveSummaries, momentId) }));

  /** Shows that the moment's minutes are being made, until every such call has been ended. */
  function beginFollowing(momentId: number): () => void {
    const counts = followerCounts;
    counts.set(momentId, (counts.get(momentId) ?? 0) + 1);
    set(({ summaryJobs, progressiveSummaries }) => ({
      summaryJobs: { [momentId]: null, ...summaryJobs },
      progressiveSummaries: { [momentId]: emptyLiveSummary, ...progressiveSummaries },
    }));
    return () => {
      const left = (counts.get(momentId) ?? 1) - 1;
      counts.set(momentId, left);
      if (left === 0 && counts === followerCounts)
        set(({ summaryJobs }) => ({ summaryJobs: without(summaryJobs, momentId) }));
    };
  }

  function followerOf(momentId: number, signal: AbortSignal): SummaryFollower {
    return {
      signal,
      onProgress(view) {
        if (signal.aborted || !(momentId in get().summaryJobs)) return;
        set(({ summaryJobs }) => ({ summaryJobs: { ...summaryJobs, [momentId]: view } }));
      },
      onSummary(patch) {
        if (signal.aborted) return;
        const { progressiveSummaries } = get();
        const present = progressiveSummaries[momentId] ?? emptyLiveSummary;
        const changed = applyLiveSummaryPatch(present, patch);
        if (changed !== present)
          set({ progressiveSummaries: { ...progressiveSummaries, [momentId]: changed } });
      },
    };
  }

  /** Puts the transcript into the open moment as soon as the service has it. */
  async function showTranscriptWhenThere(momentId: number, signal: AbortSignal): Promise<void> {
    const isWanted = () => {
      const detail = get().currentDetail;
      return (
        detail?.moment.id === momentId &&
        !hasTranscriptText(detail) &&
        !hasWarningCode(detail.warnings, momentWarningCodes.INCLUDE_NOT_APPLICABLE)
      );
    };
    const found = await waitForTranscript(momentId, signal, isWanted).catch(() => undefined);
    if (!found || signal.aborted || !isWanted()) return;
    const detail = get().currentDetail!;
    const { transcript_text, editable_transcript, warnings } = found;
    if (hasTranscriptText(found)) {
      set({ currentDetail: { ...detail, transcript_text, editable_transcript, warnings } });
      return;
    }
    const includeCodes: string[] = Object.values(momentWarningCodes);
    const others = detail.warnings.filter(({ code }) => !includeCodes.includes(code));
    set({ currentDetail: { ...detail, warnings: [...others, ...warnings] } });
  }

  /** In the open moment, when it is that run's. */
  async function showTranscriptOf(
    runId: string,
    answer: Promise<TranscriptRecord>,
  ): Promise<TranscriptRecord> {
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
    const detail = get().currentDetail;
    if (signal.aborted || detail?.moment.id !== moment.id || !detail.transcript_incomplete) return;
    set({ currentDetail: withWholeTranscript(detail, whole) });
  }

  /** Shows how minutes that are being made of the open moment grow, and then the minutes. */
  async function followToMinutes(detail: MomentDetailRecord, signal: AbortSignal): Promise<void> {
    const momentId = detail.moment.id;
    const run = await latestRun(detail.moment);
    if (signal.aborted || !run || (run.status === 'completed' && detail.summary_document)) return;
    const endFollowing = isRunFinished(run) ? undefined : beginFollowing(momentId);
    try {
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
      if (latest) showDetail(latest);
      dropProgressiveSummary(momentId);
      set({ error: runFailureText(finished) });
    } finally {
      endFollowing?.();
    }
    void showSoundWhenThere(momentId, signal);
  }

  /** What another device has recorded: its sound may arrive after its minutes. */
  async function showSoundWhenThere(momentId: number, signal: AbortSignal): Promise<void> {
    for (const delay of settlingDelaysMs) {
      const detail = get().currentDetail;
      const isWanted = isOpen(momentId) && detail?.moment.type === 'conversation' && !detail.recording;
      if (signal.aborted || !isWanted) return;
      await abortableDelay(delay, signal).catch(() => undefined);
      await get().refreshMoment(momentId);
    }
  }

  /** From the order to make minutes until they are shown. */
  async function makeMinutes(momentId: number, order: () => Promise<SummaryRunRecord>): Promise<void> {
    await processing(momentId, async (signal) => {
      const started = await order();
      if (!isRunFinished(started)) void showTranscriptWhenThere(momentId, signal);
      const run = await followRun(momentId, started, followerOf(momentId, signal));
      if (run.status !== 'completed') throw new Error(run.error?.message || i18n.t('errors.summaryFailed'));
      const detail = await withTitleOfMinutes(await fetchMomentDetail(momentId));
      if (signal.aborted) return;
      showDetail(detail);
    });
  }

  /** The recording itself never arrived, but this device still has it. */
  async function sendKeptRecording(momentId: number): Promise<void> {
    await processing(momentId, async (signal) => {
      if (!(await recoverMomentRecording(momentId, signal)))
        throw new Error(i18n.t('errors.recordingRecoveryUnavailable'));
      for (const delay of settlingDelaysMs) {
        await abortableDelay(delay, signal);
        const detail = await fetchMomentDetail(momentId).catch(() => undefined);
        if (signal.aborted) return;
        if (!detail) continue;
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

  async function readFirstPage(): Promise<void> {
    const generation = sessionGeneration();
    const page = await listExisting();
    if (!isSessionCurrent(generation)) return;
    const moments = mergeMomentList(page, get().moments);
    set({ moments, hasMoreMoments: page.total > moments.length, listError: null });
    void fetchTimelineAiTitles(moments, noteTitles);
  }

  return {
    ...nothing,

    loadMoments() {
      listLoad ??= loadFirstPage().finally(() => (listLoad = undefined));
      return listLoad;

      async function loadFirstPage() {
        const generation = sessionGeneration();
        set({ loading: true, error: null, listError: null });
        try {
          await readFirstPage();
        } catch (failure) {
          if (isSessionCurrent(generation))
            set({ error: apiErrorMessage(failure), listError: apiErrorMessage(failure) });
        } finally {
          if (isSessionCurrent(generation)) set({ loading: false });
        }
      }
    },

    refreshMoments: () => readFirstPage().catch(() => undefined),

    loadMoreMoments() {
      if (!get().hasMoreMoments) return Promise.resolve();
      moreLoad ??= loadNextPage().finally(() => (moreLoad = undefined));
      return moreLoad;

      async function loadNextPage() {
        const generation = sessionGeneration();
        set({ listError: null });
        try {
          const offset = Math.max(0, get().moments.length - overlappingRows);
          const page = await listExisting({ offset });
          if (!isSessionCurrent(generation)) return;
          const known = new Set(get().moments.map(({ id }) => id));
          const moments = [...get().moments, ...page.moments.filter(({ id }) => !known.has(id))];
          set({ moments, hasMoreMoments: page.has_more });
          void fetchTimelineAiTitles(page.moments, noteTitles);
        } catch (failure) {
          if (isSessionCurrent(generation)) set({ listError: apiErrorMessage(failure) });
        }
      }
    },

    async findMoments(wanted) {
      const generation = sessionGeneration();
      const page = await listExisting(wanted);
      if (isSessionCurrent(generation)) {
        const found = Object.fromEntries(page.moments.map((moment) => [moment.id, moment]));
        set(({ foundMoments }) => ({ foundMoments: { ...foundMoments, ...found } }));
      }
      return page;
    },

    loadTitles: (moments) => void fetchTimelineAiTitles(moments, noteTitles),

    async loadMoment(momentId) {
      detailLoad?.abort();
      detailLoad = new AbortController();
      const { signal } = detailLoad;
      set({ currentDetail: null, detailLoading: true, unopenedMoment: null, error: null });
      dropProgressiveSummary(momentId);
      try {
        const detail = await fetchMomentBeginning(momentId);
        if (signal.aborted) return;
        showDetail(detail, { open: true });
        set({ detailLoading: false });
        if (detail.transcript_incomplete) void showWholeTranscript(detail, signal);

        await followToMinutes(detail, signal);
      } catch (failure) {
        if (signal.aborted) return;
        const unopenedMoment = isOpen(momentId) ? null : { id: momentId, isGone: isNotFoundError(failure) };
        set({ error: apiErrorMessage(failure), unopenedMoment });
      } finally {
        if (!signal.aborted) set({ detailLoading: false });
      }
    },

    async refreshMoment(momentId) {
      const signal = detailLoad?.signal;
      const isStale = () => signal?.aborted || !isOpen(momentId) || momentId in get().summaryJobs;
      if (!signal || isStale()) return;
      try {
        const { moment } = await api.getMoment(momentId);
        if (isStale() || moment.updated_at === get().currentDetail!.moment.updated_at) return;
        const detail = await fetchMomentDetail(momentId);
        if (isStale()) return;
        showDetail(withUnchangedParts(detail, get().currentDetail!));
        await followToMinutes(detail, signal);
      } catch (failure) {
        if (isNotFoundError(failure) && !signal.aborted) closeDeleted(momentId);
      }
    },

    cancelMomentLoad() {
      detailLoad?.abort();
      set({ detailLoading: false });
    },

    async watchRecordedMoment(momentId, transcriptPreview) {
      const generation = sessionGeneration();
      for (const delay of settlingDelaysMs) {
        await abortableDelay(delay);
        if (!isSessionCurrent(generation)) return undefined;
        const answer = await fetchMomentDetail(momentId).catch(() => undefined);
        if (!isSessionCurrent(generation)) return undefined;
        if (!answer) continue;
        const detail = withDoneStatusAndPreview(answer, transcriptPreview);
        showDetail(detail, { add: true });
        const { status } = detail.moment;
        const hasEnded = status === 'done' || status === 'failed';
        if (hasEnded && hasTranscriptText(detail) && detail.recording) return detail;
      }
      return undefined;
    },

    async createMoment(moment) {
      const generation = sessionGeneration();
      set({ error: null });
      try {
        const created = await api.createMoment(moment);
        if (isSessionCurrent(generation))
          set(({ moments }) => ({ moments: withRowOrFirst(moments, created) }));
        return created;
      } catch (failure) {
        if (isSessionCurrent(generation)) set({ error: apiErrorMessage(failure) });
        throw failure;
      }
    },

    async updateMoment(momentId, changes) {
      const generation = sessionGeneration();
      const updated = await api.updateMoment(momentId, changes);
      if (!isSessionCurrent(generation)) return;
      const titleOfMinutes = isOpen(momentId) && get().currentDetail?.summary_document?.title?.trim();
      const isChosen = changes.title !== titleOfMinutes;
      changeMoment(momentId, () => updated);
      get().showTitle(momentId, updated.title, isChosen);
      tellOtherTabs({ kind: 'renamed', momentId, title: updated.title, isChosen });
    },

    showTitle(momentId, title, isChosen) {
      noteChosenTitle(momentId, isChosen);
      changeMoment(momentId, (moment) => ({ ...moment, title }));
      set(({ timelineAiTitles }) => ({ timelineAiTitles: without(timelineAiTitles, momentId) }));
    },

    async deleteMoment(momentId) {
      const generation = sessionGeneration();
      await api.deleteMoment(momentId).catch((failure: unknown) => {
        // Somebody was quicker, on another device.
        if (!isNotFoundError(failure)) throw failure;
      });
      if (!isSessionCurrent(generation)) return;
      // Sound that is still on its way to it would otherwise make a moment anew.
      await Promise.allSettled([deleteRecoveryForMoment(momentId), discardRecordingsOfMoment(momentId)]);
      get().forgetMoment(momentId);
      tellOtherTabs({ kind: 'deleted', momentId });
    },

    forgetMoment(momentId) {
      goneMoments.add(momentId);
      set(({ moments, foundMoments, timelineAiTitles }) => ({
        moments: moments.filter(({ id }) => id !== momentId),
        foundMoments: without(foundMoments, momentId),
        timelineAiTitles: without(timelineAiTitles, momentId),
      }));
    },

    processMoment: (momentId) =>
      hasRecoveryForMoment(momentId)
        ? sendKeptRecording(momentId)
        : makeMinutes(momentId, () => api.processMoment(momentId)),

    regenerateMomentSummary: (momentId, expectedTranscriptRevision) =>
      makeMinutes(momentId, () => api.regenerateMomentSummary(momentId, expectedTranscriptRevision)),

    updateRunTranscript: (runId, edits, expectedRevision) =>
      showTranscriptOf(runId, api.updateRunTranscript(runId, edits, expectedRevision)),

    reloadRunTranscript: (runId) => showTranscriptOf(runId, api.getRunTranscript(runId)),

    reset() {
      detailLoad?.abort();
      for (const processing of processings) processing.abort();
      processings.clear();
      followerCounts = new Map();
      listLoad = undefined;
      moreLoad = undefined;
      forgetAskedTitles();
      goneMoments.clear();
      set(nothing);
    },
  };
});

/** Called once, at start. */
export function installMomentsStore(): void {
  onSessionReset(() => useMomentsStore.getState().reset());
  onRecordingArrived((momentId) => void useMomentsStore.getState().watchRecordedMoment(momentId));
  onNewsOfOtherTabs((news) => {
    if (news.kind === 'deleted') closeDeleted(news.momentId);
    else useMomentsStore.getState().showTitle(news.momentId, news.title, news.isChosen);
  });
}

function closeDeleted(momentId: number): void {
  useMomentsStore.getState().forgetMoment(momentId);
  // Whoever reads it here is told, before what he does with it fails.
  if (useMomentsStore.getState().currentDetail?.moment.id === momentId)
    useMomentsStore.setState({ currentDetail: null, unopenedMoment: { id: momentId, isGone: true } });
}

/** What is the same stays the same object: nobody's page is laid out anew under his eyes for another title. */
function withUnchangedParts(latest: MomentDetailRecord, shown: MomentDetailRecord): MomentDetailRecord {
  const isSame = (name: 'summary_document' | 'editable_transcript') =>
    JSON.stringify(latest[name]) === JSON.stringify(shown[name]);
  return {
    ...latest,
    ...(isSame('summary_document') && { summary_document: shown.summary_document }),
    ...(isSame('editable_transcript') && { editable_transcript: shown.editable_transcript }),
  };
}

/** An answer may have been on its way already when one of its moments was deleted. */
async function listExisting(wanted?: ListMomentsOptions): Promise<MomentPage> {
  const page = await api.listMoments(wanted);
  return { ...page, moments: page.moments.filter(({ id }) => !goneMoments.has(id)) };
}

/** A run that the service no longer knows is none. */
async function latestRun({ summary_run_id }: MomentRecord): Promise<SummaryRunRecord | undefined> {
  if (!summary_run_id) return undefined;
  try {
    return await api.getSummaryRun(summary_run_id);
  } catch (failure) {
    if (isNotFoundError(failure)) return undefined;
    throw failure;
  }
}

function runFailureText({ status, error }: SummaryRunRecord): string | null {
  if (status === 'completed') return null;
  return (
    error?.message || i18n.t(status === 'cancelled' ? 'errors.summaryCancelled' : 'errors.summaryFailed')
  );
}

/** Nobody chose "Recording · 09:30": the minutes know better what it was about. */
async function withTitleOfMinutes(detail: MomentDetailRecord): Promise<MomentDetailRecord> {
  const { moment, summary_document } = detail;
  const title = summary_document?.title?.trim();
  if (!title || title === moment.title || !isDefaultMomentTitle(moment.title)) return detail;
  const renamed = await api.updateMoment(moment.id, { title }).catch(() => undefined);
  return renamed ? { ...detail, moment: renamed } : detail;
}

function withDoneStatusAndPreview(
  detail: MomentDetailRecord,
  transcriptPreview: string | undefined,
): MomentDetailRecord {
  const { moment, summary_document } = detail;
  const hasSummary = Boolean(moment.summary?.trim());
  const isDone = moment.status === 'processing' && (summary_document || hasSummary);
  return {
    ...detail,
    moment: {
      ...moment,
      status: isDone ? 'done' : moment.status,
      ...(transcriptPreview && !hasSummary && { transcript_preview: transcriptPreview }),
    },
  };
}

/** Marked with the trace of the failure, by which support finds it. */
function withProcessingErrorTrace(moment: MomentRecord, failure: unknown): MomentRecord {
  const trace_id = errorTraceId(failure);
  if (!trace_id) return moment;
  const message = apiErrorMessage(failure);
  return { ...moment, processing_error: { message, retryable: isRetryableApiError(failure), trace_id } };
}

function withFound(
  found: Record<number, MomentRecord>,
  momentId: number,
  change: (moment: MomentRecord) => MomentRecord,
): Record<number, MomentRecord> {
  const moment = found[momentId];
  return moment ? { ...found, [momentId]: change(moment) } : found;
}

function without<Value>(map: Record<number, Value>, key: number): Record<number, Value> {
  if (!(key in map)) return map;
  const { [key]: _, ...rest } = map;
  return rest;
}
