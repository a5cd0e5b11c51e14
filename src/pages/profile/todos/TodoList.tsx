import { Ban, Circle, CircleCheck, CircleDot, type LucideIcon } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { TodoRecord, TodoStatus } from '../../../api/records/todo';
import { routes } from '../../../core/routes';
import { formatMonthDay } from '../../../core/time/format';
import { IconButton } from '../../../core/ui/IconButton';
import { Spinner } from '../../../core/ui/Spinner';
import { isPast } from '../../../minutes/summary/dates';
import '../items.css';

const icons: Record<TodoStatus, LucideIcon> = {
  pending: Circle,
  in_progress: CircleDot,
  completed: CircleCheck,
  cancelled: Ban,
};

interface TodoListProps {
  items: readonly TodoRecord[];
  /** Those that are being changed. */
  busyIds: readonly string[];
  onStatus: (todo: TodoRecord, status: TodoStatus) => void;
}

export function TodoList({ items, busyIds, onStatus }: TodoListProps) {
  return (
    <ul className="pv-profile-list">
      {items.map((todo) => (
        <TodoRow
          key={todo.todo_id}
          todo={todo}
          busy={busyIds.includes(todo.todo_id)}
          onStatus={(status) => onStatus(todo, status)}
        />
      ))}
    </ul>
  );
}

interface TodoRowProps {
  todo: TodoRecord;
  busy: boolean;
  onStatus: (status: TodoStatus) => void;
}

function TodoRow({ todo, busy, onStatus }: TodoRowProps) {
  const { t } = useTranslation();
  const { title, status = 'pending', due_at, origin, source_moment_id } = todo;
  const isOver = status === 'completed' || status === 'cancelled';
  const isOverdue = !isOver && isPast(due_at);
  const Icon = icons[status];
  return (
    <li className={`pv-todo is-${status}`}>
      <IconButton
        aria-description={title}
        className="pv-todo__mark"
        label={t(isOver ? 'todos.markPending' : 'todos.markCompleted')}
        busy={busy}
        onClick={() => onStatus(isOver ? 'pending' : 'completed')}
      >
        {busy ? <Spinner size={18} /> : <Icon size={20} aria-hidden="true" />}
      </IconButton>
      <div className="pv-item-head">
        <p className="pv-todo__title">{title}</p>
        <ul className="pv-todo__facts">
          {due_at && (
            <li className={isOverdue ? 'pv-todo__overdue' : ''}>
              {t(isOverdue ? 'todos.overdue' : 'todos.due', { date: formatMonthDay(new Date(due_at)) })}
            </li>
          )}
          <li>{t(`todos.origin.${origin}`)}</li>
          {source_moment_id && (
            <li>
              <Link className="pv-text-action" to={routes.moment(source_moment_id)}>
                {t('todos.sourceMoment')}
              </Link>
            </li>
          )}
        </ul>
      </div>
    </li>
  );
}
