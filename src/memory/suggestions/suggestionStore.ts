// What the service proposes to remember, and the user's to-dos: every record once, and lists that hold their ids.
import { create } from 'zustand';
import type { WarningRecord } from '../../api/records/shared';
import type {
  AcceptedSuggestionRecord,
  SuggestionKind,
  SuggestionRecord,
  SuggestionSkipReason,
} from '../../api/records/suggestion';
import type { TodoRecord, TodoStatus } from '../../api/records/todo';
import type { SuggestionAcceptance, VoiceprintOverride } from '../../api/suggestions';
import { apiErrorCode, apiErrorMessage } from '../../core/errors/apiError';
import { reportRuntimeError } from '../../core/errors/report';
import { api } from '../../core/http/api';
import { isSessionCurrent, onSessionReset, sessionGeneration } from '../../core/session/generation';
import { MemorySource } from '../../schema/gen/common/v1/common_pb';
import type { SuggestionChanged, SuggestionEvent } from '../../schema/gen/parlevo/v1/suggestion_pb';
import { useProfileStore } from '../profile/profileStore';
import { distinct, emptyView, newer, withArrivals, without, type ListViewState } from './listView';
import { followSuggestionEvents } from './suggestionEvents';
import { compareTodos, filterOfTodoView, todoMatchesView, todoViewKey, type TodoFilter } from './todoViews';

/** What has just been found, for a notice over whatever page is open. */
export interface SuggestionNoticeState {
  /** "moment" when all of it comes from one. */
  source: 'moment' | 'profile';
  momentId?: number;
  /** At least one. */
  ids: readonly string[];
}

/** The user's own words for a voice, by suggestion. */
export type VoiceprintNames = Record<string, VoiceprintName>;
export type VoiceprintName = Pick<VoiceprintOverride, 'suggested_display_name'> & {
  speaker_subject?: 'self' | 'other';
};

/** By suggestion. */
export type SkipReasons = ReadonlyMap<string, SuggestionSkipReason>;

export interface AcceptedSuggestions {
  accepted: AcceptedSuggestionRecord[];
  /** Why the others were not. */
  skipped: SkipReasons;
}

interface LoadOptions {
  /** Reads again what is there already. */
  reset?: boolean;
  limit?: number;
}

interface SuggestionData {
  suggestions: Record<string, SuggestionRecord>;
  /** By `suggestionViewKey`. */
  suggestionViews: Record<string, ListViewState>;
  todos: Record<string, TodoRecord>;
  /** By `todoViewKey`. */
  todoViews: Record<string, ListViewState>;
  /** Being accepted or dismissed. */
  busySuggestionIds: readonly string[];
  busyTodoIds: readonly string[];
  refreshingSuggestions: boolean;
  suggestionsRefreshedAt?: string;
  suggestionNotice?: SuggestionNoticeState;
}

interface SuggestionActions {
  /** Once, unless `reset`; the newest first. Failures stand in the view. */
  loadSuggestions(kind?: SuggestionKind, options?: LoadOptions & { momentId?: number }): Promise<void>;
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
  loadTodos(filter?: TodoFilter, options?: LoadOptions): Promise<void>;
  /** Raises its failure; a to-do that was changed elsewhere is read again. */
  updateTodo(
    todo: TodoRecord,
    content: { title: string; content?: string; due_at?: string; status: TodoStatus },
  ): Promise<TodoRecord>;
  reset(): void;
}

export type SuggestionStore = SuggestionData & SuggestionActions;

/** Names the list of all open suggestions, of those of a kind, or of those that came from one moment. */
export function suggestionViewKey(kind?: SuggestionKind, momentId?: number): string {
  return momentId ? `${kind ?? 'all'}${ofMoment(momentId)}` : (kind ?? 'all');
}

const ofMoment = (momentId: number | '') => `:moment-${momentId}`;
const isOfAMoment = (key: string) => key.includes(ofMoment(''));

/** As many as one address can name. */
const suggestionIdBatch = 50;
/** Nothing is left to decide about these. */
const skipResolvedReasons: SuggestionSkipReason[] = ['already_accepted', 'dismissed', 'resource_exists'];

const nothing: SuggestionData = {
  suggestions: {},
  suggestionViews: {},
  todos: {},
  todoViews: {},
  busySuggestionIds: [],
  busyTodoIds: [],
  refreshingSuggestions: false,
  suggestionsRefreshedAt: undefined,
  suggestionNotice: undefined,
};

/** Decided in this session: a slow answer must not bring them back. */
const handledSuggestionIds = new Set<string>();
/** Delivered live in this session: only others are news. */
const seenSuggestionIds = new Set<string>();
let suggestionEventsController: AbortController | undefined;

export const useSuggestionStore = create<SuggestionStore>()((set, get) => {
  type Views = 'suggestionViews' | 'todoViews';

  function changeView(views: Views, key: string, change: Partial<ListViewState>): void {
    set((state) => ({
      [views]: { ...state[views], [key]: { ...(state[views][key] ?? emptyView), ...change } },
    }));
  }

  /** @param keep stores the records and answers the ids of those that belong into the list */
  async function fillView<Item>(
    views: Views,
    key: string,
    { reset = false, limit = emptyView.limit }: LoadOptions,
    read: () => Promise<{ items: Item[]; next_page_token: string }>,
    keep: (items: Item[]) => string[],
  ): Promise<void> {
    const before = get()[views][key] ?? emptyView;
    if (before.loading || (before.loaded && !reset)) return;
    const session = sessionGeneration();
    // What is there stays until the answer takes its place.
    changeView(views, key, { loading: true, error: undefined, limit });
    try {
      const { items, next_page_token } = await read();
      if (!isSessionCurrent(session)) return;
      const ids = keep(items);
      changeView(views, key, {
        ids: withArrivals(get()[views][key]?.ids ?? [], before.ids, ids),
        nextPageToken: next_page_token,
        loaded: true,
        loading: false,
      });
    } catch (failure) {
      if (isSessionCurrent(session))
        changeView(views, key, { loading: false, error: apiErrorMessage(failure) });
    }
  }

  /** Answers the ids of those that are still to be decided. */
  function keepSuggestions(items: readonly SuggestionRecord[]): string[] {
    const open = items.filter(({ suggestion_id }) => !handledSuggestionIds.has(suggestion_id));
    set(({ suggestions }) => ({
      suggestions: {
        ...suggestions,
        ...Object.fromEntries(
          open.map((item) => [item.suggestion_id, newer(suggestions[item.suggestion_id], item)]),
        ),
      },
    }));
    return open.map(({ suggestion_id }) => suggestion_id);
  }

  function removeSuggestions(ids: readonly string[]): void {
    if (ids.length === 0) return;
    const removed = new Set(ids);
    set(({ suggestions, suggestionViews, suggestionNotice }) => {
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

  function markHandled(ids: readonly string[]): void {
    for (const id of ids) handledSuggestionIds.add(id);
    removeSuggestions(ids);
  }

  /** Reads them as they are now; those that are no longer open go. Answers the others, in the same order. */
  async function rereadSuggestions(ids: readonly string[], session: number): Promise<string[]> {
    const batches = Array.from({ length: Math.ceil(ids.length / suggestionIdBatch) }, (_, batch) =>
      ids.slice(batch * suggestionIdBatch, (batch + 1) * suggestionIdBatch),
    );
    const pages = await Promise.all(
      batches.map((suggestion_ids) => api.listSuggestions({ suggestion_ids: [...suggestion_ids] })),
    );
    if (!isSessionCurrent(session)) return [];
    const open = keepSuggestions(pages.flatMap(({ items }) => items));
    removeSuggestions(ids.filter((id) => !open.includes(id)));
    return open;
  }

  /** While a request for these runs, further ones are refused. */
  async function whileBusy<Result>(
    list: 'busySuggestionIds' | 'busyTodoIds',
    ids: readonly string[],
    action: () => Promise<Result>,
  ): Promise<Result> {
    const session = sessionGeneration();
    set((state) => ({ [list]: [...state[list], ...ids] }));
    try {
      return await action();
    } finally {
      if (isSessionCurrent(session))
        set((state) => ({ [list]: state[list].filter((id) => !ids.includes(id)) }));
    }
  }

  async function handleEvent(event: SuggestionEvent, session: number): Promise<void> {
    const { changed } = event;
    if (!changed?.suggestionIds.length || !isSessionCurrent(session)) return;
    const momentId = momentOf(changed);
    const open = await rereadSuggestions(changed.suggestionIds, session);
    const news = open.filter((id) => !seenSuggestionIds.has(id));
    for (const id of open) seenSuggestionIds.add(id);
    showFirst(open, momentId);
    announce(news, momentId);
  }

  /** In the lists that anybody has opened; the last one ends up first. */
  function showFirst(ids: readonly string[], momentId: number | undefined): void {
    set(({ suggestions, suggestionViews }) => ({
      suggestionViews: mapViews(suggestionViews, (view, key) => {
        if (!(view.loaded || view.loading) || (isOfAMoment(key) && !key.endsWith(ofMoment(momentId ?? ''))))
          return view;
        const arrived = ids.filter((id) => isOfKind(key, suggestions[id]));
        return arrived.length > 0 ? { ...view, ids: distinct([...arrived.toReversed(), ...view.ids]) } : view;
      }),
    }));
  }

  /** @param found all that are open, of these kinds or, without any, of all */
  function showRefreshed(
    found: readonly string[],
    kinds: readonly SuggestionKind[],
    before: SuggestionData['suggestionViews'],
  ): void {
    const isEveryKind = kinds.length === 0;
    set(({ suggestions, suggestionViews }) => {
      const isRefreshed = (id: string) =>
        isEveryKind || kinds.includes(suggestions[id]?.kind as SuggestionKind);
      const views = isEveryKind ? { all: emptyView, ...suggestionViews } : suggestionViews;
      return {
        suggestionViews: mapViews(views, (view, key) => {
          const arrange = (ids: readonly string[]) => withArrivals(view.ids, before[key]?.ids ?? [], ids);
          if (isOfAMoment(key)) return view;
          if (key === 'all' && !isEveryKind) {
            // The answer tells nothing of the other kinds, nor of their further pages.
            const others = view.ids.filter((id) => !isRefreshed(id));
            const ids = [...found, ...others].toSorted((a, b) =>
              compareByAge(suggestions[a], suggestions[b]),
            );
            return view.loaded ? { ...view, ids: arrange(ids), error: undefined } : view;
          }
          if (!isEveryKind && !kinds.includes(key as SuggestionKind)) return view;
          const ids = found.filter((id) => isOfKind(key, suggestions[id]));
          return { ...view, ids: arrange(ids), nextPageToken: '', loaded: true, error: undefined };
        }),
      };
    });
  }

  function announce(ids: readonly string[], momentId: number | undefined): void {
    if (ids.length === 0) return;
    set(({ suggestionNotice: notice }) => {
      const all = distinct([...(notice?.ids ?? []), ...ids]);
      const isOneMoment = momentId !== undefined && (!notice || notice.momentId === momentId);
      return {
        suggestionNotice: isOneMoment
          ? { source: 'moment', momentId, ids: all }
          : { source: 'profile', ids: all },
      };
    });
  }

  function keepTodos(items: readonly TodoRecord[], viewKey: string): string[] {
    const todos = items.map((item) => newer(get().todos[item.todo_id], item));
    set((state) => ({
      todos: { ...state.todos, ...Object.fromEntries(todos.map((todo) => [todo.todo_id, todo])) },
    }));
    return todos.filter((todo) => todoMatchesView(todo, viewKey)).map(({ todo_id }) => todo_id);
  }

  /** In all lists that it belongs to now, at its place. */
  function mergeTodo(todo: TodoRecord): void {
    set((state) => {
      const todos = { ...state.todos, [todo.todo_id]: todo };
      const todoViews = mapViews(state.todoViews, (view, key) => {
        const others = view.ids.filter((id) => id !== todo.todo_id);
        const ids = view.loaded && todoMatchesView(todo, key) ? [...others, todo.todo_id] : others;
        return { ...view, ids: ids.toSorted((a, b) => compareTodos(todos[a], todos[b])) };
      });
      return { todos, todoViews };
    });
    // What is done makes room for what the service still has.
    rereadTodoViews(({ ids, nextPageToken, limit }) => ids.length < limit && nextPageToken !== '');
  }

  function rereadTodoViews(isMeant: (view: ListViewState) => boolean): void {
    for (const [key, view] of Object.entries(get().todoViews))
      if (view.loaded && isMeant(view))
        void get().loadTodos(filterOfTodoView(key), { reset: true, limit: view.limit });
  }

  return {
    ...nothing,

    loadSuggestions: (kind, { momentId, ...options } = {}) =>
      fillView(
        'suggestionViews',
        suggestionViewKey(kind, momentId),
        options,
        () => api.listSuggestions({ kind, limit: options.limit, moment_id: momentId }),
        keepSuggestions,
      ),

    async loadMoreSuggestions(kind, limit = emptyView.limit) {
      const key = suggestionViewKey(kind);
      const view = get().suggestionViews[key];
      if (!view?.nextPageToken || view.loading) return;
      const session = sessionGeneration();
      changeView('suggestionViews', key, { loading: true, error: undefined });
      try {
        const page = await api.listSuggestions({ kind, page_token: view.nextPageToken, limit });
        if (!isSessionCurrent(session)) return;
        const ids = keepSuggestions(page.items);
        changeView('suggestionViews', key, {
          ids: distinct([...(get().suggestionViews[key]?.ids ?? []), ...ids]),
          nextPageToken: page.next_page_token,
          loading: false,
        });
      } catch (failure) {
        if (isSessionCurrent(session))
          changeView('suggestionViews', key, { loading: false, error: apiErrorMessage(failure) });
      }
    },

    async refreshSuggestions(kinds = []) {
      if (get().refreshingSuggestions) return [];
      const session = sessionGeneration();
      const before = get().suggestionViews;
      set({ refreshingSuggestions: true });
      try {
        const answer = await api.refreshSuggestions(kinds);
        if (!isSessionCurrent(session)) return answer.warnings;
        showRefreshed(keepSuggestions(answer.suggestions), kinds, before);
        set({ suggestionsRefreshedAt: answer.refreshed_at ?? new Date().toISOString() });
        return answer.warnings;
      } finally {
        if (isSessionCurrent(session)) set({ refreshingSuggestions: false });
      }
    },

    async acceptSuggestions(items, names = {}) {
      const session = sessionGeneration();
      const busy = get().busySuggestionIds;
      const sent = items.filter(({ suggestion_id }) => !busy.includes(suggestion_id));
      const ids = sent.map(({ suggestion_id }) => suggestion_id);
      if (ids.length === 0) return { accepted: [], skipped: new Map() };
      return whileBusy('busySuggestionIds', ids, async () => {
        const answer = await api.acceptSuggestions(
          sent.map((item) => toAcceptance(item, names[item.suggestion_id])),
        );
        const skipped = new Map<string, SuggestionSkipReason>();
        if (!isSessionCurrent(session)) return { accepted: [], skipped };
        const accepted = new Set(answer.accepted.map(({ suggestion_id }) => suggestion_id));
        for (const id of ids)
          if (!accepted.has(id))
            skipped.set(
              id,
              answer.skipped.find(({ suggestion_id }) => suggestion_id === id)?.reason ?? 'unknown',
            );
        markHandled(ids.filter((id) => !skipped.has(id) || skipResolvedReasons.includes(skipped.get(id)!)));
        for (const { todo } of answer.accepted) if (todo) mergeTodo(todo);
        if (sent.some(({ suggestion_id, kind }) => accepted.has(suggestion_id) && isPartOfProfile(kind)))
          void useProfileStore.getState().loadProfile();
        // Another attempt with the old version would be refused again.
        const stale = ids.filter((id) => skipped.get(id) === 'stale_etag');
        if (stale.length > 0) rereadSuggestions(stale, session).catch(() => undefined);
        return { accepted: answer.accepted, skipped };
      });
    },

    async dismissSuggestion({ suggestion_id }) {
      if (get().busySuggestionIds.includes(suggestion_id)) return;
      const session = sessionGeneration();
      await whileBusy('busySuggestionIds', [suggestion_id], async () => {
        await api.dismissSuggestions([suggestion_id]);
        if (isSessionCurrent(session)) markHandled([suggestion_id]);
      });
    },

    startSuggestionEvents() {
      if (suggestionEventsController) return;
      const own = new AbortController();
      suggestionEventsController = own;
      const session = sessionGeneration();
      followSuggestionEvents(own.signal, (event) => handleEvent(event, session))
        .catch((failure: unknown) => {
          if (!own.signal.aborted) reportRuntimeError(failure);
        })
        .finally(() => {
          if (suggestionEventsController === own) suggestionEventsController = undefined;
        });
    },

    stopSuggestionEvents() {
      suggestionEventsController?.abort();
      suggestionEventsController = undefined;
    },

    dismissSuggestionNotice: () => set({ suggestionNotice: undefined }),

    loadTodos(filter = {}, options = {}) {
      const key = todoViewKey(filter);
      return fillView(
        'todoViews',
        key,
        options,
        () => api.listTodos({ ...filter, limit: options.limit }),
        (items) => keepTodos(items, key),
      );
    },

    async updateTodo(todo, content) {
      if (get().busyTodoIds.includes(todo.todo_id)) return todo;
      const session = sessionGeneration();
      return whileBusy('busyTodoIds', [todo.todo_id], async () => {
        try {
          const updated = await api.updateTodo(todo.todo_id, content, todo.etag);
          if (isSessionCurrent(session)) mergeTodo(updated);
          return updated;
        } catch (failure) {
          if (isSessionCurrent(session) && apiErrorCode(failure) === 'USER_TODO_ETAG_MISMATCH')
            rereadTodoViews(({ ids }) => ids.includes(todo.todo_id));
          throw failure;
        }
      });
    },

    reset() {
      get().stopSuggestionEvents();
      handledSuggestionIds.clear();
      seenSuggestionIds.clear();
      set(nothing);
    },
  };
});

onSessionReset(() => useSuggestionStore.getState().reset());

function mapViews(
  views: Record<string, ListViewState>,
  change: (view: ListViewState, key: string) => ListViewState,
): Record<string, ListViewState> {
  return Object.fromEntries(Object.entries(views).map(([key, view]) => [key, change(view, key)]));
}

function isPartOfProfile(kind: SuggestionKind): boolean {
  return kind === 'profile_relation' || kind === 'profile_goal';
}

function isOfKind(viewKey: string, suggestion: SuggestionRecord | undefined): boolean {
  const [kind] = viewKey.split(':');
  return kind === 'all' || kind === suggestion?.kind;
}

/** The newest first, as the service lists them. */
function compareByAge(a: SuggestionRecord | undefined, b: SuggestionRecord | undefined): number {
  return (b?.updated_at ?? '').localeCompare(a?.updated_at ?? '');
}

/** The moment whose minutes the suggestions come from. */
function momentOf({ triggerSource, triggerExternalId }: SuggestionChanged): number | undefined {
  const id = Number(triggerExternalId);
  const isMoment = triggerSource === MemorySource.PARLEVO_MOMENT && Number.isSafeInteger(id) && id > 0;
  return isMoment ? id : undefined;
}

function toAcceptance(item: SuggestionRecord, name: VoiceprintName | undefined): SuggestionAcceptance {
  return {
    suggestion_id: item.suggestion_id,
    expected_etag: item.etag,
    // The names of a person are to be recognised in the next recording.
    also_create_hotwords: item.kind === 'profile_relation',
    voiceprint_override:
      name && item.voiceprint ? { ...name, occurrences: item.voiceprint.occurrences } : undefined,
  };
}
