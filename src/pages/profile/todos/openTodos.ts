import type { TodoRecord } from '../../../api/records/todo';

const last = '9999';

/** What is due first; of two, the one that was begun. */
export function compareOpenTodos(a: TodoRecord, b: TodoRecord): number {
  const isBegun = ({ status }: TodoRecord) => Number(status === 'in_progress');
  return (
    (a.due_at || last).localeCompare(b.due_at || last) ||
    isBegun(b) - isBegun(a) ||
    a.todo_id.localeCompare(b.todo_id)
  );
}
