// The user's to-dos: every record once, and lists that hold their ids.
import { create } from 'zustand';
import type { TodoRecord, TodoStatus } from '../../api/records/todo';
import { apiErrorCode } from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import { isSessionCurrent, onSessionReset, sessionGeneration } from '../../core/session/generation';
import {
  emptyView,
  extendView,
  fillView,
  mapViews,
  newer,
  whileBusy,
  type ChangeBusy,
  type ListViewState,
  type LoadOptions,
  type StoredView,
} from '../listView';
import { compareTodos, filterOfTodoView, todoMatchesView, todoViewKey, type TodoFilter } from './todoViews';

interface TodoData {
  todos: Record<string, TodoRecord>;
  /** By `todoViewKey`. */
  todoViews: Record<string, ListViewState>;
  /** Being changed. */
  busyTodoIds: readonly string[];
}

interface TodoStore extends TodoData {
  loadTodos(filter?: TodoFilter, options?: LoadOptions): Promise<void>;
  loadMoreTodos(filter: TodoFilter): Promise<void>;
  /** Raises its failure; a to-do that was changed elsewhere is read again. */
  updateTodo(
    todo: TodoRecord,
    content: { title: string; content?: string; due_at?: string; status: TodoStatus },
  ): Promise<TodoRecord>;
  /** Shows what the service has just answered, in all lists that it belongs to now, at its place. */
  mergeTodo(todo: TodoRecord): void;
  reset(): void;
}

const nothing: TodoData = { todos: {}, todoViews: {}, busyTodoIds: [] };

export const useTodoStore = create<TodoStore>()((set, get) => {
  const viewOf = (key: string): StoredView => ({
    get: () => get().todoViews[key] ?? emptyView,
    change: (change) =>
      set(({ todoViews }) => ({
        todoViews: { ...todoViews, [key]: { ...(todoViews[key] ?? emptyView), ...change } },
      })),
  });

  function keepTodos(items: readonly TodoRecord[], viewKey: string): string[] {
    const todos = items.map((item) => newer(get().todos[item.todo_id], item));
    set((state) => ({
      todos: { ...state.todos, ...Object.fromEntries(todos.map((todo) => [todo.todo_id, todo])) },
    }));
    return todos.filter((todo) => todoMatchesView(todo, viewKey)).map(({ todo_id }) => todo_id);
  }

  function rereadTodoViews(isMeant: (view: ListViewState) => boolean): void {
    for (const [key, view] of Object.entries(get().todoViews))
      if (view.loaded && isMeant(view))
        void get().loadTodos(filterOfTodoView(key), {
          reset: true,
          limit: Math.max(view.limit, view.ids.length),
        });
  }

  return {
    ...nothing,

    loadTodos(filter = {}, options = {}) {
      const key = todoViewKey(filter);
      return fillView(
        viewOf(key),
        options,
        () => api.listTodos({ ...filter, limit: options.limit }),
        (items) => keepTodos(items, key),
      );
    },

    loadMoreTodos(filter) {
      const key = todoViewKey(filter);
      return extendView(
        viewOf(key),
        (page_token) => api.listTodos({ ...filter, page_token }),
        (items) => keepTodos(items, key),
      );
    },

    async updateTodo(todo, content) {
      if (get().busyTodoIds.includes(todo.todo_id)) return todo;
      const session = sessionGeneration();
      const changeBusy: ChangeBusy = (next) => set(({ busyTodoIds }) => ({ busyTodoIds: next(busyTodoIds) }));
      return whileBusy(changeBusy, [todo.todo_id], async () => {
        try {
          const updated = await api.updateTodo(todo.todo_id, content, todo.etag);
          if (isSessionCurrent(session)) get().mergeTodo(updated);
          return updated;
        } catch (failure) {
          if (isSessionCurrent(session) && apiErrorCode(failure) === 'USER_TODO_ETAG_MISMATCH')
            rereadTodoViews(({ ids }) => ids.includes(todo.todo_id));
          throw failure;
        }
      });
    },

    mergeTodo(todo) {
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
    },

    reset: () => set(nothing),
  };
});

onSessionReset(() => useTodoStore.getState().reset());
