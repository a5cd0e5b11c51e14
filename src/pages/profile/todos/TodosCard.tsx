import { ListTodo } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { TodoRecord, TodoStatus } from '../../../api/records/todo';
import { apiErrorMessage } from '../../../core/errors/apiError';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { Spinner } from '../../../core/ui/Spinner';
import { useToast } from '../../../core/ui/toast';
import { useTodoStore } from '../../../memory/todos/todoStore';
import { LoadMoreRow } from '../editing/listControls';
import { Foldable } from '../Foldable';
import { ProfileCard, ProfileSection } from '../ProfileCard';
import { TodoList } from './TodoList';
import { useTodos } from './useTodos';

export function TodosCard() {
  const { t } = useTranslation();
  const showToast = useToast();
  const busyIds = useTodoStore((state) => state.busyTodoIds);
  const { open, done, error, read, keepAwhile } = useTodos();

  async function setStatus(todo: TodoRecord, status: TodoStatus) {
    const { title, content, due_at } = todo;
    if (status === 'completed') keepAwhile(todo.todo_id);
    try {
      await useTodoStore.getState().updateTodo(todo, { title, content, due_at, status });
    } catch (failure) {
      showToast(apiErrorMessage(failure), 'error');
    }
  }

  const list = { busyIds, onStatus: (todo: TodoRecord, status: TodoStatus) => void setStatus(todo, status) };
  return (
    <ProfileCard>
      <ProfileSection
        id="profile-todos"
        icon={ListTodo}
        title={t('profile.todosTitle')}
        description={open.count}
      >
        {error && <ErrorBanner message={error} onRetry={read} />}
        {open.items.length > 0 ? (
          <TodoList {...list} items={open.items} />
        ) : open.loading && !error ? (
          <Spinner size={20} className="pv-profile-spinner" />
        ) : (
          !error && <p className="pv-profile-nothing">{t('profile.todosEmpty')}</p>
        )}
        <LoadMoreRow show={open.hasMore} loading={open.loading} onClick={open.loadMore} />
        {done.items.length > 0 && (
          <Foldable row={<span>{t('todos.done')}</span>}>
            <TodoList {...list} items={done.items} />
            <LoadMoreRow show={done.hasMore} loading={done.loading} onClick={done.loadMore} />
          </Foldable>
        )}
      </ProfileSection>
    </ProfileCard>
  );
}
