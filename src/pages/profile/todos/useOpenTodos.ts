import { useEffect, useRef, useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import type { TodoRecord, TodoStatus } from '../../../api/records/todo';
import { useServiceReturn, useUserReturn } from '../../../core/ui/useReturn';
import { emptyView } from '../../../memory/listView';
import { useTodoStore } from '../../../memory/todos/todoStore';
import { noDueDate, todoViewKey } from '../../../memory/todos/todoViews';

const openStatuses = ['pending', 'in_progress'] as const satisfies TodoStatus[];
const mostOfAStatus = 3;
/** A slip of the finger can be taken back for so long. */
const staysAfterDoneMs = 6000;

/** The next few things to do, read anew whenever the page opens or the user comes back to it. */
export function useOpenTodos() {
  const { todos, views } = useTodoStore(
    useShallow((state) => ({ todos: state.todos, views: state.todoViews })),
  );
  const [pending, inProgress] = openStatuses.map((status) => views[todoViewKey({ status })] ?? emptyView);
  const both = [pending!, inProgress!];
  const ids = new Set(both.flatMap((view) => view.ids));
  const error = both.find((view) => view.error)?.error;
  const { doneIds, keepAwhile } = useJustDone();

  useEffect(read, []);
  useServiceReturn(() => {
    if (error) read();
  });
  useUserReturn(read);

  return {
    items: [...new Set([...ids, ...doneIds])]
      .flatMap((id): TodoRecord[] => (todos[id] ? [todos[id]] : []))
      .toSorted(compareOpenTodos),
    count: `${ids.size}${both.some(({ nextPageToken }) => nextPageToken) ? '+' : ''}`,
    loading: both.some(({ loading, loaded }) => loading || !loaded),
    error,
    read,
    keepAwhile,
  };
}

function read(): void {
  const { loadTodos } = useTodoStore.getState();
  for (const status of openStatuses) void loadTodos({ status }, { reset: true, limit: mostOfAStatus });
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
