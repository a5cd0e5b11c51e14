// Which lists a to-do belongs to, and where in them.
import type { TodoOrigin, TodoRecord, TodoStatus } from '../../api/records/todo';

export interface TodoFilter {
  status?: TodoStatus;
  origin?: TodoOrigin;
}

/** Names the list of all to-dos that pass the filter. */
export function todoViewKey({ status, origin }: TodoFilter): string {
  return `${status ?? 'all'}:${origin ?? 'all'}`;
}

export function filterOfTodoView(key: string): TodoFilter {
  const [status, origin] = key.split(':').map((part) => (part === 'all' ? undefined : part));
  return { status: status as TodoStatus | undefined, origin: origin as TodoOrigin | undefined };
}

export function todoMatchesView(todo: TodoRecord, key: string): boolean {
  const { status, origin } = filterOfTodoView(key);
  return (!status || status === todo.status) && (!origin || origin === todo.origin);
}

const groups: Record<TodoStatus, number> = { pending: 0, in_progress: 0, completed: 1, cancelled: 2 };
/** Sorts behind every date. */
export const noDueDate = '9999';

/** What is due first, then what was done last, then what was given up. */
export function compareTodos(a: TodoRecord | undefined, b: TodoRecord | undefined): number {
  if (!a || !b) return Number(!a) - Number(!b);
  const group = groups[a.status ?? 'pending'];
  const otherGroup = groups[b.status ?? 'pending'];
  if (group !== otherGroup) return group - otherGroup;
  const byTime =
    group === groups.pending
      ? (a.due_at || noDueDate).localeCompare(b.due_at || noDueDate)
      : group === groups.completed
        ? (b.completed_at ?? '').localeCompare(a.completed_at ?? '')
        : 0;
  return byTime || a.todo_id.localeCompare(b.todo_id);
}
