// What the service proposes to remember: every record once, and lists that hold their ids.
import { create } from 'zustand';
import type { WarningRecord } from '../../api/records/shared';
import type {
  AcceptedSuggestionRecord,
  SuggestionKind,
  SuggestionRecord,
  SuggestionSkipReason,
} from '../../api/records/suggestion';
import { reportRuntimeError } from '../../core/errors/report';
import { api } from '../../core/http/api';
import { isSessionCurrent, onSessionReset, sessionGeneration } from '../../core/session/generation';
import { useMomentsStore } from '../../recording/moments/momentsStore';
import { MemorySource } from '../../schema/gen/common/v1/common_pb';
import type { SuggestionChanged, SuggestionEvent } from '../../schema/gen/parlevo/v1/suggestion_pb';
import { useProfileStore } from '../profile/profileStore';
import {
  distinct,
  emptyView,
  extendView,
  fillView,
  mapViews,
  newer,
  whileBusy,
  without,
  type ChangeBusy,
  type ListViewState,
  type LoadOptions,
  type StoredView,
} from '../listView';
import { useTodoStore } from '../todos/todoStore';
import { skipReasons, toAcceptance, type SkipReasons, type VoiceprintNames } from './acceptance';
import { followSuggestionEvents } from './suggestionEvents';
import { isOfAMoment, suggestionViewKey, withNews, withRefreshed } from './suggestionViews';

/** What has just been found, for a notice over whatever page is open. */
export interface SuggestionNoticeState {
  /** "moment" when all of it comes from one. */
  source: 'moment' | 'profile';
  /**
   * Absent once the source is "profile". As no moment equals an absent one, such a notice does not
   * turn back to "moment" until it has gone and a new one begins.
   */
  momentId?: number;
  /** At least one. */
  ids: readonly string[];
}

interface AcceptedSuggestions {
  accepted: AcceptedSuggestionRecord[];
  /** Why the others were not. */
  skipped: SkipReasons;
}

/**
 * Views and notice hold ids only. A removal takes an id out of both, and its record out of
 * `suggestions`, in one `set`, so that no list is left with an id whose record has gone.
 */
interface SuggestionData {
  suggestions: Record<string, SuggestionRecord>;
  /** By `suggestionViewKey`. */
  suggestionViews: Record<string, ListViewState>;
  /** Being accepted or dismissed. */
  busySuggestionIds: readonly string[];
  refreshingSuggestions: boolean;
  /**
   * The service's own time, or this device's clock when the answer has none.
   */
  suggestionsRefreshedAt?: string;
  suggestionNotice?: SuggestionNoticeState;
}

interface SuggestionActions {
  /** Once, unless `reset`; the newest first. Failures stand in the view. */
  loadSuggestions(kind?: SuggestionKind, options?: LoadOptions & { momentId?: number }): Promise<void>;
  /**
   * Continues the lists by kind and the list of all, not those of a moment.
   */
  loadMoreSuggestions(kind?: SuggestionKind, limit?: number): Promise<void>;
  /** Has the service look for new ones, of all kinds when none is given. Raises its failure. */
  refreshSuggestions(kinds?: SuggestionKind[]): Promise<WarningRecord[]>;
  /** Raises the failure of the request; what it refused stands in the answer. */
  acceptSuggestions(
    items: readonly SuggestionRecord[],
    names?: VoiceprintNames,
  ): Promise<AcceptedSuggestions>;
  /** Raises its failure. */
  dismissSuggestion(suggestion: SuggestionRecord): Promise<void>;
  /** Does nothing while they are followed already. */
  startSuggestionEvents(): void;
  stopSuggestionEvents(): void;
  dismissSuggestionNotice(): void;
  reset(): void;
}

/** As many as one address can name. */
const suggestionIdBatch = 50;
/** Nothing is left to decide about these. */
const skipResolvedReasons: SuggestionSkipReason[] = ['already_accepted', 'dismissed', 'resource_exists'];

/**
 * The optional fields are named too: `set` merges, so one left out here would survive a reset.
 */
const nothing: SuggestionData = {
  suggestions: {},
  suggestionViews: {},
  busySuggestionIds: [],
  refreshingSuggestions: false,
  suggestionsRefreshedAt: undefined,
  suggestionNotice: undefined,
};

/** Decided in this session: a slow answer must not bring them back. */
const handledSuggestionIds = new Set<string>();
/** Delivered live in this session: only others are news. */
const seenSuggestionIds = new Set<string>();
/**
 * Present while a stream is followed, which is what makes a second start do nothing.
 */
let suggestionEventsController: AbortController | undefined;

/**
 * List answers, refreshes and re-reads all bring their records in through `keepSuggestions`, and
 * what is decided or no longer open leaves through `removeSuggestions`. Refreshing, accepting,
 * dismissing and re-reading note the session before they wait and compare it afterwards, so that
 * an answer for an earlier user does not reach the state of the next.
 */
export const useSuggestionStore = create<SuggestionData & SuggestionActions>()((set, get) => {
  // Reads the state anew at each call and merges only the changed fields, so a request that took
  // long does not write back a view from before it. A view comes into being with its first change.
  const viewOf = (key: string): StoredView => ({
    get: () => get().suggestionViews[key] ?? emptyView,
    change: (change) =>
      set(({ suggestionViews }) => ({
        suggestionViews: { ...suggestionViews, [key]: { ...(suggestionViews[key] ?? emptyView), ...change } },
      })),
  });

  // Works on the ids as they are at that moment, so overlapping requests can each add and take
  // away their own.
  const changeBusy: ChangeBusy = (next) =>
    set(({ busySuggestionIds }) => ({ busySuggestionIds: next(busySuggestionIds) }));

  /** Answers the ids of those that are still to be decided. */
  function keepSuggestions(items: readonly SuggestionRecord[]): string[] {
    const open = items.filter(({ suggestion_id }) => !handledSuggestionIds.has(suggestion_id));
    // Only a strictly older version is passed over. With equal times, or when one is missing, the
    // record just read wins.
    set(({ suggestions }) => ({
      suggestions: {
        ...suggestions,
        ...Object.fromEntries(
          open.map((item) => [item.suggestion_id, newer(suggestions[item.suggestion_id], item)]),
        ),
      },
    }));
    // Includes ids whose known record was kept as the newer one: they are open all the same.
    return open.map(({ suggestion_id }) => suggestion_id);
  }

  function removeSuggestions(ids: readonly string[]): void {
    // Without this, a call with no ids would still go on to load further pages for empty lists.
    if (ids.length === 0) return;
    const removed = new Set(ids);
    // Has to come before the `set`, which drops the records that tell where the voices were heard.
    // Ids without a record add nothing.
    showNewNames(ids.flatMap((id) => get().suggestions[id] ?? []));
    set(({ suggestions, suggestionViews, suggestionNotice }) => {
      // The notice goes with its last id: of "a" and "b", removing "a" leaves "b", removing both
      // leaves no notice.
      const noticeIds = without(suggestionNotice?.ids ?? [], removed);
      return {
        suggestions: Object.fromEntries(Object.entries(suggestions).filter(([id]) => !removed.has(id))),
        suggestionViews: mapViews(suggestionViews, (view) => ({ ...view, ids: without(view.ids, removed) })),
        suggestionNotice:
          suggestionNotice && noticeIds.length > 0 ? { ...suggestionNotice, ids: noticeIds } : undefined,
      };
    });
    // Whoever has decided about a whole page sees the next one, not an empty list.
    for (const [key, { ids: left, nextPageToken }] of Object.entries(get().suggestionViews))
      if (left.length === 0 && nextPageToken && !isOfAMoment(key))
        void get().loadMoreSuggestions(key === 'all' ? undefined : (key as SuggestionKind));
  }

  // Also keeps the ids out of later answers until the reset. `rereadSuggestions` removes without
  // this mark, so what it took away may return if the service lists it again.
  function markHandled(ids: readonly string[]): void {
    for (const id of ids) handledSuggestionIds.add(id);
    removeSuggestions(ids);
  }

  /** Reads them as they are now; those that are no longer open go. Answers the others, in the same order. */
  async function rereadSuggestions(ids: readonly string[], session: number): Promise<string[]> {
    // 120 ids make three batches, 0 to 49, 50 to 99 and 100 to 119; no ids make no request.
    const batches = Array.from({ length: Math.ceil(ids.length / suggestionIdBatch) }, (_, batch) =>
      ids.slice(batch * suggestionIdBatch, (batch + 1) * suggestionIdBatch),
    );
    // One failed batch fails the whole before anything is removed. Otherwise its ids would be
    // missing from the answer and be taken for no longer open.
    const pages = await Promise.all(
      batches.map((suggestion_ids) => api.listSuggestions({ suggestion_ids: [...suggestion_ids] })),
    );
    if (!isSessionCurrent(session)) return [];
    const open = keepSuggestions(pages.flatMap(({ items }) => items));
    removeSuggestions(ids.filter((id) => !open.includes(id)));
    return open;
  }

  // A failed re-read is passed on to the stream, which reconnects and gets the event again.
  // Nothing is marked as seen before the re-read has succeeded, so the repeated event can still be
  // announced.
  async function handleEvent(event: SuggestionEvent, session: number): Promise<void> {
    const { changed } = event;
    if (!changed?.suggestionIds.length || !isSessionCurrent(session)) return;
    const momentId = momentOf(changed);
    const open = await rereadSuggestions(changed.suggestionIds, session);
    // Must be worked out before the next line adds the same ids, or nothing would ever be news.
    const news = open.filter((id) => !seenSuggestionIds.has(id));
    for (const id of open) seenSuggestionIds.add(id);
    // Gets all open ids, not only the news: a suggestion that merely changed moves to the front of
    // its lists without a new notice.
    set(({ suggestions, suggestionViews }) => ({
      suggestionViews: withNews(suggestionViews, suggestions, open, momentId),
    }));
    announce(news, momentId);
  }

  function announce(ids: readonly string[], momentId: number | undefined): void {
    if (ids.length === 0) return;
    set(({ suggestionNotice: notice }) => {
      const all = distinct([...(notice?.ids ?? []), ...ids]);
      // A notice for moment 7 stays one when more comes from 7; something from 8, or from no
      // moment, turns it into "profile".
      const isOneMoment = momentId !== undefined && (!notice || notice.momentId === momentId);
      return {
        suggestionNotice: isOneMoment
          ? { source: 'moment', momentId, ids: all }
          : { source: 'profile', ids: all },
      };
    });
  }

  return {
    ...nothing,

    // The key and the request take the same kind and moment; if they differed, a list would fill
    // with the answer meant for another.
    loadSuggestions: (kind, { momentId, ...options } = {}) =>
      fillView(
        viewOf(suggestionViewKey(kind, momentId)),
        options,
        () => api.listSuggestions({ kind, limit: options.limit, moment_id: momentId }),
        keepSuggestions,
      ),

    loadMoreSuggestions: (kind, limit = emptyView.limit) =>
      extendView(
        viewOf(suggestionViewKey(kind)),
        (page_token) => api.listSuggestions({ kind, page_token, limit }),
        keepSuggestions,
      ),

    async refreshSuggestions(kinds = []) {
      // A second call while one is under way gets an empty list at once and does not wait for the
      // first.
      if (get().refreshingSuggestions) return [];
      const session = sessionGeneration();
      // Taken before the request, so that ids arriving live meanwhile can be told apart.
      // `withRefreshed` puts those in front even if the answer lacks them.
      const before = get().suggestionViews;
      set({ refreshingSuggestions: true });
      try {
        const answer = await api.refreshSuggestions(kinds);
        if (!isSessionCurrent(session)) return answer.warnings;
        // Stored first, because the arranging below looks up kind and age in the stored records.
        const found = keepSuggestions(answer.suggestions);
        set(({ suggestions, suggestionViews }) => ({
          suggestionViews: withRefreshed(suggestionViews, suggestions, found, kinds, before),
        }));
        set({ suggestionsRefreshedAt: answer.refreshed_at ?? new Date().toISOString() });
        return answer.warnings;
      } finally {
        // In a later session the flag was already cleared by the reset and may now belong to that
        // session's own refresh.
        if (isSessionCurrent(session)) set({ refreshingSuggestions: false });
      }
    },

    async acceptSuggestions(items, names = {}) {
      const session = sessionGeneration();
      const busy = get().busySuggestionIds;
      // What is busy already is left out of the request and of the result, where it is neither
      // accepted nor skipped.
      const sent = items.filter(({ suggestion_id }) => !busy.includes(suggestion_id));
      const ids = sent.map(({ suggestion_id }) => suggestion_id);
      const nothingAccepted: AcceptedSuggestions = { accepted: [], skipped: new Map() };
      if (ids.length === 0) return nothingAccepted;
      return whileBusy(changeBusy, ids, async () => {
        const answer = await api.acceptSuggestions(
          sent.map((item) => toAcceptance(item, names[item.suggestion_id])),
        );
        if (!isSessionCurrent(session)) return nothingAccepted;
        const skipped = skipReasons(ids, answer);
        const isDecided = (id: string) => skipResolvedReasons.includes(skipped.get(id)!);
        // Accepted ones go, and so do those refused as "resource_exists"; "stale_etag" and
        // "unknown" stay in the lists for another attempt.
        markHandled(ids.filter((id) => !skipped.has(id) || isDecided(id)));
        for (const { todo } of answer.accepted) if (todo) useTodoStore.getState().mergeTodo(todo);
        if (sent.some(({ suggestion_id, kind }) => !skipped.has(suggestion_id) && isPartOfProfile(kind)))
          void useProfileStore.getState().loadProfile();
        // Another attempt with the old version would be refused again.
        const stale = ids.filter((id) => skipped.get(id) === 'stale_etag');
        // Not awaited, since the acceptance itself is complete. If the re-read fails, the old
        // record stays, and a further attempt refused for its version starts another re-read.
        if (stale.length > 0) rereadSuggestions(stale, session).catch(() => undefined);
        return { accepted: answer.accepted, skipped };
      });
    },

    async dismissSuggestion({ suggestion_id }) {
      if (get().busySuggestionIds.includes(suggestion_id)) return;
      const session = sessionGeneration();
      await whileBusy(changeBusy, [suggestion_id], async () => {
        // Marked as handled only after the service has agreed; a failure leaves the suggestion
        // where it was.
        await api.dismissSuggestions([suggestion_id]);
        if (isSessionCurrent(session)) markHandled([suggestion_id]);
      });
    },

    startSuggestionEvents() {
      if (suggestionEventsController) return;
      // Lets the handlers below tell this stream from one started after a stop.
      const own = new AbortController();
      suggestionEventsController = own;
      // Fixed at the start, so an event delivered after a change of session is passed over.
      const session = sessionGeneration();
      followSuggestionEvents(own.signal, (event) => handleEvent(event, session))
        .catch((failure: unknown) => {
          // A stop also ends in a rejection, which is no failure to report.
          if (!own.signal.aborted) reportRuntimeError(failure);
        })
        .finally(() => {
          // After a stop and a new start the variable holds the newer controller. Clearing that
          // would allow a second stream beside it.
          if (suggestionEventsController === own) suggestionEventsController = undefined;
        });
    },

    stopSuggestionEvents() {
      suggestionEventsController?.abort();
      // Cleared at once, so a new start need not wait for the old stream to settle.
      suggestionEventsController = undefined;
    },

    dismissSuggestionNotice: () => set({ suggestionNotice: undefined }),

    // The controller and the two sets are not part of the state, so `set(nothing)` alone would
    // leave them for the next user.
    reset() {
      get().stopSuggestionEvents();
      handledSuggestionIds.clear();
      seenSuggestionIds.clear();
      set(nothing);
    },
  };
});

onSessionReset(() => useSuggestionStore.getState().reset());

/** Whether it was done here or in another tab: where a voice was heard that has a name now, its lines show it. */
function showNewNames(decided: readonly SuggestionRecord[]): void {
  // Only suggestions with a voiceprint have occurrences; the other kinds refresh no moment.
  for (const { moment_id } of decided.flatMap(({ voiceprint }) => voiceprint?.occurrences ?? []))
    void useMomentsStore.getState().refreshMoment(moment_id);
}

function isPartOfProfile(kind: SuggestionKind): boolean {
  return kind === 'profile_relation' || kind === 'profile_goal';
}

/** The moment whose minutes the suggestions come from. */
function momentOf({ triggerSource, triggerExternalId }: SuggestionChanged): number | undefined {
  // "7" gives 7. An empty text gives 0 and other words give NaN, both refused below, as is a
  // number too large to be held exactly, which might name another moment.
  const id = Number(triggerExternalId);
  const isMoment = triggerSource === MemorySource.PARLEVO_MOMENT && Number.isSafeInteger(id) && id > 0;
  return isMoment ? id : undefined;
}
