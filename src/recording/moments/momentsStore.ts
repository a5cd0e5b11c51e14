// All moments that the client shows: the list, the one that is open, and the minutes being made.
import { create } from 'zustand';
import type { ListMomentsOptions } from '../../api/moments';
import type { MomentDetailRecord, MomentPage } from '../../api/records/moment';
import { apiErrorMessage, isNotFoundError } from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import { isSessionCurrent, onSessionReset, sessionGeneration } from '../../core/session/generation';
import { sharedRuns } from '../../core/util/singleFlight';
import { deleteRecoveryForMoment } from '../assets/recovery';
import { onRecordingArrived } from '../base/arrivals';
import { discardRecordingsOfMoment } from '../segments/leftBehind';
import { noteChosenTitle } from './chosenTitles';
import { growingMinutes } from './growingMinutes';
import { minutesMaking } from './minutesMaking';
import { hasTranscriptText, settlingMoment } from './momentDetail';
import { mergeMomentList, overlappingRows, withRowOrFirst } from './momentList';
import { nothing, type MomentsStore } from './momentsState';
import { openMoment } from './openMoment';
import { otherTabs } from './otherTabs';
import { shownMoments, without } from './shownMoments';
import { fetchTimelineAiTitles, forgetAskedTitles } from './timelineTitles';

/** Deleted since the session began. */
const goneMoments = new Set<number>();
/**
 * Keyed by name: calls to `loadMoments` that overlap share one 'first page' run and so one
 * request, while 'next page' runs under a key of its own.
 */
const loads = sharedRuns();

export const useMomentsStore = create<MomentsStore>()((set, get) => {
  const shown = shownMoments(set, get);
  const { isOpen, showDetail, changeMoment, noteTitles } = shown;
  const growing = growingMinutes(set, get);
  // `abortAll` is taken out here so that it doesn't become an action of the store; only `reset`
  // calls it.
  const { abortAll: abortMaking, ...minutesActions } = minutesMaking(set, shown, growing);

  // Lists show the title of the minutes in place of the moment's own, so that entry has to go or
  // the new title would stay hidden behind it.
  function showTitle(momentId: number, title: string, isChosen: boolean): void {
    noteChosenTitle(momentId, isChosen);
    changeMoment(momentId, (moment) => ({ ...moment, title }));
    set(({ timelineAiTitles }) => ({ timelineAiTitles: without(timelineAiTitles, momentId) }));
  }

  // The id is remembered before the rows go, so that a list answer still under way can't bring the
  // moment back. An open detail is left alone here; `takeNews` closes it itself.
  function forgetMoment(momentId: number): void {
    goneMoments.add(momentId);
    set(({ moments, foundMoments, timelineAiTitles }) => ({
      moments: moments.filter(({ id }) => id !== momentId),
      foundMoments: without(foundMoments, momentId),
      timelineAiTitles: without(timelineAiTitles, momentId),
    }));
  }

  // Failures pass through to the caller: `loadFirstPage` shows them, `refreshMoments` drops them.
  async function readFirstPage(): Promise<void> {
    const generation = sessionGeneration();
    const page = await listExisting();
    if (!isSessionCurrent(generation)) return;
    const moments = mergeMomentList(page, get().moments);
    // Counted against the merged list, not the page: with a total of 4, a page of 2 rows and 2
    // later rows kept from before, 4 > 4 is false and nothing more is offered.
    set({ moments, hasMoreMoments: page.total > moments.length, listError: null });
    void fetchTimelineAiTitles(moments, noteTitles);
  }

  async function loadFirstPage(): Promise<void> {
    const generation = sessionGeneration();
    set({ loading: true, error: null });
    try {
      await readFirstPage();
    } catch (failure) {
      if (isSessionCurrent(generation))
        set({ error: apiErrorMessage(failure), listError: apiErrorMessage(failure) });
    } finally {
      // After a session change the flag may already belong to a load of the next session, so an
      // old run must not clear it.
      if (isSessionCurrent(generation)) set({ loading: false });
    }
  }

  async function loadNextPage(): Promise<void> {
    const generation = sessionGeneration();
    try {
      // With 50 rows shown the next page starts at 40; with 10 or fewer it starts at 0.
      const offset = Math.max(0, get().moments.length - overlappingRows);
      const page = await listExisting({ offset });
      if (!isSessionCurrent(generation)) return;
      // The list is read again after the wait, since it may have changed meanwhile. Rows already
      // shown keep their present version, and the overlap adds only what was missing.
      const known = new Set(get().moments.map(({ id }) => id));
      const moments = [...get().moments, ...page.moments.filter(({ id }) => !known.has(id))];
      set({ moments, hasMoreMoments: page.has_more, listError: null });
      void fetchTimelineAiTitles(page.moments, noteTitles);
    } catch (failure) {
      if (isSessionCurrent(generation)) set({ listError: apiErrorMessage(failure) });
    }
  }

  return {
    ...nothing,
    ...openMoment(set, get, shown, growing),
    ...minutesActions,

    loadMoments: () => loads.share('first page', loadFirstPage),

    // Neither `loading` nor an error is set, so what is shown stays as it is when this fails.
    refreshMoments: () => readFirstPage().catch(() => undefined),

    async loadMoreMoments() {
      if (get().hasMoreMoments) await loads.share('next page', loadNextPage);
      // What was made meanwhile may stand there, although nothing was ever read.
      else if (get().listError) await get().loadMoments();
    },

    // A failure goes to the caller and leaves the store untouched. The page is returned even when
    // the session has changed, but then it isn't kept.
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

    // Ends early once the moment is done or failed and has both text and a recording. If the third
    // look brings the last of these, that is after 0 + 500 + 1000 ms of delays. Answers undefined
    // when the looks run out or the session ends.
    async watchRecordedMoment(momentId, transcriptPreview) {
      for await (const answer of settlingMoment(momentId)) {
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
        // A refresh may have brought the new moment in already; then its row is replaced instead
        // of doubled.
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
      // Must be read before the changes below. For a moment that isn't open this is false, which
      // no title equals, so the title counts as chosen.
      const titleOfMinutes = isOpen(momentId) && get().currentDetail?.summary_document?.title?.trim();
      const isChosen = changes.title !== titleOfMinutes;
      changeMoment(momentId, () => updated);
      showTitle(momentId, updated.title, isChosen);
      otherTabs.tell({ kind: 'renamed', momentId, title: updated.title, isChosen });
    },

    async deleteMoment(momentId) {
      const generation = sessionGeneration();
      // Any failure but "not found" stops here, before anything is removed locally.
      await api.deleteMoment(momentId).catch((failure: unknown) => {
        // Somebody was quicker, on another device.
        if (!isNotFoundError(failure)) throw failure;
      });
      if (!isSessionCurrent(generation)) return;
      // Sound that is still on its way to it would otherwise make a moment anew.
      await Promise.allSettled([deleteRecoveryForMoment(momentId), discardRecordingsOfMoment(momentId)]);
      // Reached even if the cleanup above failed, because `allSettled` doesn't reject.
      forgetMoment(momentId);
      otherTabs.tell({ kind: 'deleted', momentId });
    },

    // Applies the news without telling it on, or tabs would keep answering each other.
    takeNews(news) {
      const { momentId } = news;
      if (news.kind === 'renamed') {
        showTitle(momentId, news.title, news.isChosen);
        return;
      }
      forgetMoment(momentId);
      // Whoever reads it here is told, before what he does with it fails.
      if (isOpen(momentId)) set({ currentDetail: null, unopenedMoment: { id: momentId, isGone: true } });
    },

    // Running work is stopped before the data is emptied, so that it doesn't write into the
    // cleared state. `set` merges, so the actions survive.
    reset() {
      get().cancelMomentLoad();
      abortMaking();
      growing.reset();
      loads.clear();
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
  otherTabs.follow((news) => useMomentsStore.getState().takeNews(news));
}

/** An answer may have been on its way already when one of its moments was deleted. */
async function listExisting(wanted?: ListMomentsOptions): Promise<MomentPage> {
  // Only the rows are filtered; `total` and `has_more` stay as the service gave them.
  const page = await api.listMoments(wanted);
  return { ...page, moments: page.moments.filter(({ id }) => !goneMoments.has(id)) };
}

function withDoneStatusAndPreview(
  detail: MomentDetailRecord,
  transcriptPreview: string | undefined,
): MomentDetailRecord {
  const { moment, summary_document } = detail;
  const hasSummary = Boolean(moment.summary?.trim());
  // Minutes that are there outweigh a lagging 'processing', whereas 'failed' stays 'failed'. A
  // summary of blanks counts as none.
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
