// What the user has to do.
import { timestampDate, timestampNow } from '@bufbuild/protobuf/wkt';
import {
  CreateUserTodoRequestSchema,
  DeleteUserTodoRequestSchema,
  DeleteUserTodoResponseSchema,
  ListUserTodosRequestSchema,
  ListUserTodosResponseSchema,
  UpdateUserTodoRequestSchema,
  UserTodoOrigin,
  UserTodoSchema,
  UserTodoStatus,
  type UserTodo,
} from '../../src/schema/gen/parlevo/v1/todo_pb';
import type { TodoContent } from '../../src/schema/gen/suggestion/v1/payload_pb';
import { Failure } from '../core/errors';
import type { Service } from '../pieces';
import { createKeepsakes, type Keepsakes } from './keepsakes';

/** As many as the client asks for when it names no number. */
const usualPage = 20;

export function addTodos({ database, routes }: Service): Keepsakes<UserTodo> {
  const todos = createKeepsakes(database, {
    schema: UserTodoSchema,
    idField: 'todoId',
    name: 'to-do',
    notFoundCode: 'USER_TODO_NOT_FOUND',
    etagCode: 'USER_TODO_ETAG_MISMATCH',
    placeOf,
  });

  routes.route(
    'GET /todos',
    { request: ListUserTodosRequestSchema, response: ListUserTodosResponseSchema },
    ({ request: { status, origin, page }, caller }) => {
      const { rows, pageInfo } = todos.page(caller.userId, page, {
        filter: { status, origin },
        usual: usualPage,
      });
      return { todos: rows, pageInfo };
    },
  );

  routes.route(
    'POST /todos',
    { request: CreateUserTodoRequestSchema, response: UserTodoSchema, idempotent: 'same-body-only' },
    ({ request: { content, status }, caller }) =>
      todos.add(caller.userId, {
        content: checked(content),
        ...standing(status),
        origin: UserTodoOrigin.USER_CREATED,
      }),
  );

  routes.route(
    'PUT /todos/{todo_id}',
    { request: UpdateUserTodoRequestSchema, response: UserTodoSchema },
    ({ request: { todoId, content, status, expectedEtag }, caller }) =>
      todos.change(
        caller.userId,
        todoId,
        (current) => ({
          // Clients send back what can be edited; the task that the to-do came from is not among it.
          content: { ...checked(content), sourceTask: content?.sourceTask ?? current.content?.sourceTask },
          ...standing(status, current),
        }),
        expectedEtag,
      ),
  );

  routes.route(
    'DELETE /todos/{todo_id}',
    { request: DeleteUserTodoRequestSchema, response: DeleteUserTodoResponseSchema },
    ({ request: { todoId, expectedEtag }, caller }) => {
      todos.remove(caller.userId, todoId, expectedEtag);
      return {};
    },
  );

  return todos;
}

export function isOpen({ status }: UserTodo): boolean {
  return status === UserTodoStatus.PENDING || status === UserTodoStatus.IN_PROGRESS;
}

function checked(content: TodoContent | undefined): TodoContent {
  if (!content?.title.trim())
    throw new Failure('invalid', 'TODO_TITLE_MISSING', 'Enter what needs to be done.');
  return content;
}

/** When it was done is kept as long as it stays done. */
function standing(status: UserTodoStatus, current?: UserTodo): Pick<UserTodo, 'status' | 'completedAt'> {
  const isDone = status === UserTodoStatus.COMPLETED;
  return {
    status: status || UserTodoStatus.PENDING,
    completedAt: isDone ? (current?.completedAt ?? timestampNow()) : undefined,
  };
}

/**
 * Open ones by when they are due, then the done ones, the latest first, then the cancelled ones. The client sorts the same
 * way after each change; in another order its rows would jump.
 */
function placeOf({ status, content, completedAt }: UserTodo): string {
  const latest = 8_640_000_000_000_000;
  const inOrder = (ms: number) => String(ms).padStart(16, '0');
  if (status === UserTodoStatus.CANCELLED) return '2';
  if (status === UserTodoStatus.COMPLETED)
    return `1${inOrder(latest - (completedAt ? timestampDate(completedAt).getTime() : 0))}`;
  return `0${inOrder(Math.max(0, content?.dueAt ? timestampDate(content.dueAt).getTime() : latest))}`;
}
