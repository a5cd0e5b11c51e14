import { ListTodo } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { TodoRecord, TodoStatus } from '../../../api/records/todo';
import { apiErrorMessage } from '../../../core/errors/apiError';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { Spinner } from '../../../core/ui/Spinner';
import { useToast } from '../../../core/ui/toast';
import { useTodoStore } from '../../../memory/todos/todoStore';
import { ProfileCard, ProfileSection } from '../ProfileCard';
import { TodoList } from './TodoList';
import { useOpenTodos } from './useOpenTodos';

export function TodosCard() {
  const { t } = useTranslation();
  const showToast = useToast();
  const busyIds = useTodoStore((state) => state.busyTodoIds);
  const { items, count, loading, error, read, keepAwhile } = useOpenTodos();

  async function setStatus(todo: TodoRecord, status: TodoStatus) {
    const { title, content, due_at } = todo;
    if (status === 'completed') keepAwhile(todo.todo_id);
    try {
      await useTodoStore.getState().updateTodo(todo, { title, content, due_at, status });
    } catch (failure) {
      showToast(apiErrorMessage(failure), 'error');
    }
  }

  return (
    <ProfileCard>
      <ProfileSection id="profile-todos" icon={ListTodo} title={t('profile.todosTitle')} description={count}>
        {error && <ErrorBanner message={error} onRetry={read} />}
        {items.length > 0 ? (
          <TodoList
            items={items}
            busyIds={busyIds}
            onStatus={(todo, status) => void setStatus(todo, status)}
          />
        ) : loading && !error ? (
          <Spinner size={20} className="pv-profile-spinner" />
        ) : (
          !error && <p className="pv-profile-nothing">{t('profile.todosEmpty')}</p>
        )}
      </ProfileSection>
    </ProfileCard>
  );
}
