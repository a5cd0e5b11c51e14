import { expect, test, vi } from 'vitest';
import type { TodoRecord } from '../../api/records/todo';
import { ServiceError } from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import { useTodoStore } from './todoStore';

vi.mock('../../core/http/api', () => ({ api: { listTodos: vi.fn(), updateTodo: vi.fn() } }));

const service = vi.mocked(api);
const store = () => useTodoStore.getState();

function todo(id: string, fields: Partial<TodoRecord> = {}): TodoRecord {
  return { todo_id: id, title: id, status: 'pending', origin: 'suggested', etag: 'first', ...fields };
}

const page = <Item>(items: Item[], next_page_token = '') => ({ items, next_page_token });

test('to-dos stand where they belong, and what is done makes room for the next ones', async () => {
  const [soon, later, open] = [
    todo('soon', { due_at: '2026-03-02T08:00:00Z' }),
    todo('later', { due_at: '2026-04-02T08:00:00Z' }),
    todo('open'),
  ];
  service.listTodos.mockImplementation(async ({ status } = {}) =>
    status === 'pending' ? page([soon, later], 'more') : page([todo('done', { status: 'completed' })]),
  );
  await store().loadTodos({ status: 'pending' }, { limit: 2 });
  await store().loadTodos();
  await store().loadTodos({ status: 'completed' });

  const completed = { ...soon, status: 'completed', completed_at: '2026-03-03T08:00:00Z' } as const;
  service.updateTodo.mockResolvedValueOnce(completed);
  service.listTodos.mockResolvedValueOnce(page([later, open]));
  await store().updateTodo(soon, { title: 'soon', status: 'completed' });
  expect(store().todoViews['completed:all']!.ids).toEqual(['soon', 'done']);
  await vi.waitFor(() => expect(store().todoViews['pending:all']!.ids).toEqual(['later', 'open']));

  // Changed in another window: read again for the next attempt.
  service.updateTodo.mockRejectedValueOnce(
    new ServiceError('', { status: 409, data: { code: 'USER_TODO_ETAG_MISMATCH' } }),
  );
  service.listTodos.mockResolvedValueOnce(page([{ ...later, etag: 'second' }]));
  await expect(store().updateTodo(later, { title: 'later', status: 'completed' })).rejects.toThrow();
  await vi.waitFor(() => expect(store().todos.later!.etag).toBe('second'));
  expect(store().busyTodoIds).toEqual([]);
});
