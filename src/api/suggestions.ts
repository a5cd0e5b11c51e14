// The operations for what the service proposes to remember, and for to-dos.
import { randomId } from '../core/util/random';
import { isoToTimestamp, readJson } from '../schema/codec';
import { SpeakerSubjectSchema } from '../schema/gen/common/v1/common_pb';
import { GetSuggestionEventCursorResponseSchema } from '../schema/gen/parlevo/v1/suggestion_pb';
import { UserTodoOriginSchema, UserTodoStatusSchema } from '../schema/gen/parlevo/v1/todo_pb';
import { SuggestionKindSchema } from '../schema/gen/suggestion/v1/payload_pb';
import {
  parseAcceptSuggestionsResponse,
  parseListSuggestionsResponse,
  parseRefreshSuggestionsResponse,
} from './convert/suggestion';
import { parseListUserTodosResponse, parseUserTodo } from './convert/todo';
import { operations } from './operations';
import { boundedLimit, cursorQuery, type CursorOptions } from './paging';
import type { SpeakerSubjectName } from './records/shared';
import type {
  AcceptSuggestionsResultRecord,
  RefreshedSuggestions,
  SuggestionKind,
  SuggestionRecord,
  VoiceprintSuggestion,
} from './records/suggestion';
import type { TodoOrigin, TodoRecord, TodoStatus } from './records/todo';
import { request, toDecimal, toInt64, toWireEnum, toWireEnumName } from './request';

/** An empty token: there is no further page. */
interface Page<Item> {
  items: Item[];
  next_page_token: string;
}

interface ListSuggestionsOptions extends CursorOptions {
  /** These and no others, whatever else the options say. */
  suggestion_ids?: string[];
  kind?: SuggestionKind;
  /** Those that came from this moment. */
  moment_id?: number;
}

export async function listSuggestions(options: ListSuggestionsOptions = {}): Promise<Page<SuggestionRecord>> {
  // An empty list counts as none and leads to the ordinary listing below, not to an empty result.
  // A caller with no ids to look up should therefore not call at all.
  if (options.suggestion_ids?.length) {
    const query = { suggestion_ids: options.suggestion_ids };
    const { items } = parseListSuggestionsResponse(await request(operations.listSuggestions, { query }));
    // A lookup by ids is a single answer: the empty token ends a loop that reads on until there's
    // no further page.
    return { items, next_page_token: '' };
  }
  // The limit comes last in the copy, so that cursorQuery sees the bounded one and not the one
  // asked for. A moment_id of 0 counts as not given.
  const query = {
    kind: toWireEnumName(SuggestionKindSchema, options.kind),
    ...cursorQuery({ ...options, limit: boundedLimit(options.limit) }),
    moment_id: options.moment_id ? toDecimal(options.moment_id) : undefined,
  };
  const page = parseListSuggestionsResponse(await request(operations.listSuggestions, { query }));
  return { items: page.items, next_page_token: page.nextPageToken };
}

/** The number of the newest event: whoever follows the events from here misses none. */
export async function getSuggestionEventCursor(): Promise<bigint> {
  // Whoever also loads the list should take this number first: an event between the two would
  // otherwise be neither in the list nor after the number. It stays a bigint because a plain
  // number loses digits above 2^53.
  const body = await request(operations.getSuggestionEventCursor);
  return readJson(GetSuggestionEventCursorResponseSchema, body).latestSequence;
}

/** Has the service look for new ones. Without kinds, of every kind. */
export async function refreshSuggestions(kinds: SuggestionKind[] = []): Promise<RefreshedSuggestions> {
  // toWireEnum may give nothing for a kind. flatMap then flattens [] to no entry, so two kinds of
  // which one has no wire value go out as one.
  const message = { kinds: kinds.flatMap((kind) => toWireEnum(SuggestionKindSchema, kind) ?? []) };
  return parseRefreshSuggestionsResponse(await request(operations.refreshSuggestions, { message }));
}

export interface SuggestionAcceptance {
  suggestion_id: string;
  expected_etag: string;
  /** The names of a person are to be recognised in the next recording. */
  also_create_hotwords?: boolean;
  /** In place of what was proposed, for a voice. */
  voiceprint_override?: VoiceprintOverride;
}

/**
 * Name and occurrences must both be given, even to correct just one of them: the message is built
 * from the override alone, with nothing filled in from the proposal.
 */
export type VoiceprintOverride = Pick<VoiceprintSuggestion, 'suggested_display_name' | 'occurrences'> & {
  speaker_subject?: SpeakerSubjectName;
};

export async function acceptSuggestions(
  items: readonly SuggestionAcceptance[],
): Promise<AcceptSuggestionsResultRecord> {
  // The override is a choice between message types, given as a pair of case and value; "as const"
  // keeps the case a literal, where a plain string would be too wide a type. Without an override,
  // && passes undefined on and toVoiceprintMessage isn't called.
  const message = {
    items: items.map((item) => ({
      suggestionId: item.suggestion_id,
      expectedEtag: item.expected_etag,
      alsoCreateHotwords: item.also_create_hotwords,
      override: item.voiceprint_override && {
        case: 'voiceprint' as const,
        value: toVoiceprintMessage(item.voiceprint_override),
      },
    })),
  };
  return parseAcceptSuggestionsResponse(await request(operations.acceptSuggestions, { message }));
}

function toVoiceprintMessage(voiceprint: VoiceprintOverride) {
  return {
    suggestedDisplayName: voiceprint.suggested_display_name,
    speakerSubject: toWireEnum(SpeakerSubjectSchema, voiceprint.speaker_subject),
    occurrences: voiceprint.occurrences.map((occurrence) => ({
      momentId: toInt64(occurrence.moment_id),
      speakerId: occurrence.speaker_id,
      speakingMs: toInt64(occurrence.speaking_ms),
      segmentCount: occurrence.segment_count,
      sampleText: occurrence.sample_text,
      occurredAt: isoToTimestamp(occurrence.occurred_at),
    })),
  };
}

/** The service won't propose them again. */
export async function dismissSuggestions(suggestionIds: string[]): Promise<void> {
  // Takes bare ids, without the etags that acceptSuggestions sends for its items.
  await request(operations.dismissSuggestions, { message: { suggestionIds } });
}

export async function listTodos(
  options: CursorOptions & { status?: TodoStatus; origin?: TodoOrigin } = {},
): Promise<Page<TodoRecord>> {
  const query = {
    status: toWireEnumName(UserTodoStatusSchema, options.status),
    origin: toWireEnumName(UserTodoOriginSchema, options.origin),
    ...cursorQuery({ ...options, limit: boundedLimit(options.limit) }),
  };
  const page = parseListUserTodosResponse(await request(operations.listTodos, { query }));
  return { items: page.items, next_page_token: page.nextPageToken };
}

interface TodoInput {
  title: string;
  content?: string;
  due_at?: string;
  status?: TodoStatus;
}

export async function createTodo(input: TodoInput): Promise<TodoRecord> {
  // The key is new at each call, so calling again after a failure is another request to the
  // service, not a repeat of the first.
  const message = { ...todoFields(input), idempotencyKey: randomId() };
  return parseUserTodo(await request(operations.createTodo, { message }));
}

/** Replaces all that the input names; the task that it came from stays. */
export async function updateTodo(
  todoId: string,
  input: TodoInput,
  expectedEtag: string,
): Promise<TodoRecord> {
  const message = { todoId, ...todoFields(input), expectedEtag };
  return parseUserTodo(await request(operations.updateTodo, { path: { todo_id: todoId }, message }));
}

/**
 * Gives createTodo and updateTodo the same shape: the outer content holds title, text and due
 * time, with the status beside it. From { title: 'Call' } comes a status of pending, while the
 * text stays undefined and isoToTimestamp is handed undefined for the due time.
 */
function todoFields({ title, content, due_at, status = 'pending' }: TodoInput) {
  return {
    content: { title, content, dueAt: isoToTimestamp(due_at) },
    status: toWireEnum(UserTodoStatusSchema, status),
  };
}

export async function deleteTodo(todoId: string, expectedEtag: string): Promise<void> {
  await request(operations.deleteTodo, {
    path: { todo_id: todoId },
    query: { expected_etag: expectedEtag },
  });
}
