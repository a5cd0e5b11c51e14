/*
 * Converts to-do messages into records, either one at a time or as a page with a cursor. Both
 * parsers read the body with readJson and go through toTodoRecord, so a single to-do and a listed
 * one have the same shape and the same id check. The converters are exported too, for callers that
 * already hold a decoded message.
 */
import { readJson, timestampToIso } from '../../schema/codec';
import {
  ListUserTodosResponseSchema,
  UserTodoOrigin,
  UserTodoSchema,
  UserTodoStatus,
  type UserTodo,
} from '../../schema/gen/parlevo/v1/todo_pb';
import type { TodoSourceTaskRef } from '../../schema/gen/suggestion/v1/payload_pb';
import type { CursorPage } from '../records/shared';
import type { TodoRecord, TodoSourceTask } from '../records/todo';
import { listedNames, twoValuedNames } from './enumMaps';
import { withoutAbsent } from './shared';

/**
 * A to-do with no status set reads as 'pending', the same as one marked PENDING.
 */
const todoStatusNames = listedNames({
  [UserTodoStatus.UNSPECIFIED]: 'pending',
  [UserTodoStatus.PENDING]: 'pending',
  [UserTodoStatus.IN_PROGRESS]: 'in_progress',
  [UserTodoStatus.COMPLETED]: 'completed',
  [UserTodoStatus.CANCELLED]: 'cancelled',
});

const todoOriginNames = twoValuedNames(UserTodoOrigin.SUGGESTED, 'suggested', 'user_created');

/**
 * Passes undefined through, so a to-do without a source task gets no source_task object rather
 * than one with blank ids.
 */
export function toTodoSourceTask(task: TodoSourceTaskRef | undefined): TodoSourceTask | undefined {
  return task && { document_id: task.documentId, template_id: task.templateId, task_id: task.taskId };
}

/**
 * Title, text, due date and source task sit in the nested content message, which may be missing:
 * the title then falls back to an empty string and the others to undefined. A numeric source
 * moment id of 0 counts as absent, while 42 becomes '42'.
 */
export function toTodoRecord(todo: UserTodo): TodoRecord {
  if (!todo.todoId) throw new Error('Invalid API response: todo_id is required');
  return withoutAbsent<TodoRecord>({
    todo_id: todo.todoId,
    title: todo.content?.title ?? '',
    content: todo.content?.content || undefined,
    status: todoStatusNames(todo.status),
    due_at: timestampToIso(todo.content?.dueAt),
    origin: todoOriginNames(todo.origin),
    source_task: toTodoSourceTask(todo.content?.sourceTask),
    source_moment_id: todo.sourceMomentId ? String(todo.sourceMomentId) : undefined,
    completed_at: timestampToIso(todo.completedAt),
    created_at: timestampToIso(todo.createdAt),
    updated_at: timestampToIso(todo.updatedAt),
    etag: todo.etag,
  });
}

export function parseUserTodo(body: unknown): TodoRecord {
  return toTodoRecord(readJson(UserTodoSchema, body));
}

/**
 * A missing pageInfo gives an empty nextPageToken, so the field is a string in either case. One
 * to-do without an id makes the whole page throw.
 */
export function parseListUserTodosResponse(body: unknown): CursorPage<TodoRecord> {
  const { todos, pageInfo } = readJson(ListUserTodosResponseSchema, body);
  return { items: todos.map(toTodoRecord), nextPageToken: pageInfo?.nextPageToken ?? '' };
}
