import { useEffect, useRef, useState } from 'react';
import type { TodoRecord, TodoStatus } from '../../../api/records/todo';
import { useServiceReturn, useUserReturn } from '../../../core/ui/useReturn';
import { distinct, emptyView } from '../../../memory/listView';
import { useTodoStore } from '../../../memory/todos/todoStore';
import { noDueDate, todoViewKey } from '../../../memory/todos/todoViews';

/** How many of each are there at first. The next few to do are enough; the rest comes by the press. */
const firstOfStatus = { pending: 3, in_progress: 3, completed: 20 } satisfies Partial<
  Record<TodoStatus, number>
>;
type ShownStatus = keyof typeof firstOfStatus;
/** A slip of the finger can be taken back for so long. */
const staysAfterDoneMs = 6000;

/** What is to do next and what has been done, read anew whenever the page opens or the user comes back to it. */
export function useTodos() {
  const open = useTodosOf('pending', 'in_progress');
  const done = useTodosOf('completed');
  const { doneIds, keepAwhile } = useJustDone();
  const todos = useTodoStore((state) => state.todos);
  const error = open.error ?? done.error;

  useEffect(read, []);
  useServiceReturn(() => {
    if (error) read();
  });
  useUserReturn(read);

  const recordsOf = (ids: readonly string[]) =>
    distinct(ids).flatMap((id): TodoRecord[] => (todos[id] ? [todos[id]] : []));
  return {
    open: {
      ...open,
      items: recordsOf([...open.ids, ...doneIds]).toSorted(compareOpenTodos),
      count: `${open.ids.length}${open.hasMore ? '+' : ''}`,
    },
    done: { ...done, items: recordsOf(done.ids.filter((id) => !doneIds.includes(id))) },
    error,
    read,
    keepAwhile,
  };
}

/** The lists of some statuses as one. */
function useTodosOf(...statuses: ShownStatus[]) {
  const todoViews = useTodoStore((state) => state.todoViews);
  const views = statuses.map((status) => todoViews[todoViewKey({ status })] ?? emptyView);
  return {
    ids: distinct(views.flatMap(({ ids }) => ids)),
    hasMore: views.some(({ nextPageToken }) => nextPageToken),
    loading: views.some(({ loading, loaded }) => loading || !loaded),
    error: views.find((view) => view.error)?.error,
    loadMore() {
      for (const status of statuses) void useTodoStore.getState().loadMoreTodos({ status });
    },
  };
}

function read(): void {
  const { loadTodos, todoViews } = useTodoStore.getState();
  for (const [status, first] of Object.entries(firstOfStatus) as [ShownStatus, number][]) {
    const shown = todoViews[todoViewKey({ status })]?.ids.length ?? 0;
    void loadTodos({ status }, { reset: true, limit: Math.max(first, shown) });
  }
}

/** What is due first; of two, the one that was begun. What has just been done stays where it was. */
function compareOpenTodos(a: TodoRecord, b: TodoRecord): number {
  const isBegun = ({ status }: TodoRecord) => Number(status === 'in_progress');
  return (
    (a.due_at || noDueDate).localeCompare(b.due_at || noDueDate) ||
    isBegun(b) - isBegun(a) ||
    a.todo_id.localeCompare(b.todo_id)
  );
}

/** What has just been done leaves the list a little later. */
function useJustDone() {
  const [doneIds, setDoneIds] = useState<readonly string[]>([]);
  const timers = useRef(new Set<number>());
  useEffect(() => {
    const { current } = timers;
    return () => current.forEach((timer) => clearTimeout(timer));
  }, []);

  function keepAwhile(id: string): void {
    setDoneIds((ids) => [...ids, id]);
    timers.current.add(
      window.setTimeout(
        () => setDoneIds((ids) => ids.filter((_, index) => index !== ids.indexOf(id))),
        staysAfterDoneMs,
      ),
    );
  }
  return { doneIds, keepAwhile };
}
