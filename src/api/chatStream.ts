// The chat over the user's memory. The answer comes as numbered events, a line each; when the connection breaks, the next
// request asks for the events after the last one seen, so that no piece is lost or shown twice.
import { apiBaseUrl } from '../core/config/accessors';
import { errorBodyMessage, ServiceError } from '../core/errors/apiError';
import { tokenAfterRefusal } from '../core/http/refresh';
import { bearerToken } from '../core/http/tokens';
import { currentLocale, i18n } from '../core/language/i18n';
import { abortableDelay, abortReason } from '../core/util/abort';
import { wsBackoffDelay, wsMaxFastRetries } from '../core/live/backoff';
import { isSessionCurrent, sessionGeneration } from '../core/session/generation';
import { userTimeZone } from '../core/time/zones';
import { randomId } from '../core/util/random';
import { readJson } from '../schema/codec';
import { ChatWithProfileResponseSchema } from '../schema/gen/parlevo/v1/profile_chat_pb';
import { toChatReference } from './convert/chat';
import { fillPath } from './request';
import { operations } from './operations';
import type { ChatAnswerRecord } from './records/chat';

/** What is known of the answer so far; it outlives the connections. */
interface Progress {
  sessionId: string;
  /** All pieces of text received, in order. */
  text: string;
  /** The last event seen; the next connection begins after it. */
  sequence: number;
}

interface Question {
  message: string;
  /** Kept for all requests of this question: by it the service knows that it is already answering. */
  idempotencyKey: string;
  generation: number;
  onDelta: (text: string) => void;
  onSession: (sessionId: string) => void;
  signal: AbortSignal | undefined;
}

interface ChatStreamOptions {
  /** That of an earlier attempt, whose answer may only have been lost. */
  idempotencyKey?: string;
  /** Receives the conversation's id with the first line of the answer. */
  onSession?: (sessionId: string) => void;
}

/** The stream broke off before the answer was complete: worth another connection. */
class ChatStreamInterrupted extends Error {
  override name = 'ChatStreamInterrupted';
  override message = 'profile chat stream interrupted';
}

/**
 * Asks one question. When the answer can't be completed, what has arrived of it is returned, marked as cut off.
 * @param sessionId none for a new conversation
 * @param onDelta receives each piece of text as it arrives
 */
export async function chatWithProfileStream(
  message: string,
  sessionId?: string,
  onDelta: (text: string) => void = () => {},
  signal?: AbortSignal,
  { idempotencyKey = randomId(), onSession = () => {} }: ChatStreamOptions = {},
): Promise<ChatAnswerRecord> {
  const generation = sessionGeneration();
  const question = { message, idempotencyKey, generation, onDelta, onSession, signal };
  const progress: Progress = { sessionId: sessionId ?? '', text: '', sequence: 0 };

  let drops = 0;
  for (let attempt = 0; ; attempt++) {
    const { sequence } = progress;
    try {
      const body = await openStream(question, progress, attempt);
      return await readProfileChatStream(body, progress, question);
    } catch (failure) {
      if (signal?.aborted) throw abortReason(signal);
      if (!(failure instanceof ChatStreamInterrupted)) throw failure;
    }
    // A connection that brought something was good: the drops are counted anew.
    if (progress.sequence > sequence) drops = 0;
    if (drops >= wsMaxFastRetries) break;
    await abortableDelay(wsBackoffDelay(drops), signal);
    drops += 1;
  }

  if (!progress.text) throw new Error(i18n.t('errors.profileChatInterrupted'));
  return { session_id: progress.sessionId, answer: progress.text, references: [], is_cut_off: true };
}

type ByteStream = ReadableStream<Uint8Array<ArrayBuffer>>;

async function openStream(question: Question, progress: Progress, attempt: number): Promise<ByteStream> {
  const answer = await postProfileChat(question, progress).catch((failure: unknown) => {
    // `fetch` fails with a TypeError when no answer came. The network that broke the stream may still be away.
    throw attempt > 0 && failure instanceof TypeError ? new ChatStreamInterrupted() : failure;
  });
  if (answer.ok && answer.body) return answer.body;
  // The service no longer holds the answer that it had begun.
  if (answer.status === 404 && progress.sequence > 0)
    throw new Error(i18n.t('errors.profileChatInterrupted'));
  throw await refusalOf(answer);
}

/** In the service's own words, when it gives any. */
async function refusalOf(answer: Response): Promise<ServiceError> {
  const { status, headers } = answer;
  const body: unknown = await answer.json().catch(() => undefined);
  const message = errorBodyMessage(body) || requestFailed(status);
  return new ServiceError(message, { status, headers, data: { ...(body as object | undefined), message } });
}

/** Sends the question, a second time when the service refuses the token and a new one can be had. */
async function postProfileChat(question: Question, progress: Progress): Promise<Response> {
  // Sent for whoever is signed in by now, the question would land in another user's memory.
  if (!isSessionCurrent(question.generation)) throw new Error(i18n.t('errors.sessionChanged'));
  const body = JSON.stringify({
    message: question.message,
    session_id: progress.sessionId || undefined,
    idempotency_key: question.idempotencyKey,
    after_sequence: progress.sequence,
    time_zone: userTimeZone(),
  });
  const answer = await fetchProfileChatStream(body, bearerToken(), question.signal);
  if (answer.status !== 401) return answer;
  const refusal = new ServiceError(requestFailed(401), { status: 401, headers: answer.headers });
  return fetchProfileChatStream(body, await tokenAfterRefusal(refusal, question.generation), question.signal);
}

function fetchProfileChatStream(
  body: string,
  token: string | null,
  signal: AbortSignal | undefined,
): Promise<Response> {
  const [method, path] = operations.chatWithProfileStream.call.split(' ') as [string, string];
  return fetch(apiBaseUrl() + fillPath(path), {
    method,
    headers: {
      'Content-Type': 'application/json',
      'Accept-Language': currentLocale(),
      ...(token && { Authorization: `Bearer ${token}` }),
    },
    body,
    signal,
  });
}

function requestFailed(status: number): string {
  return i18n.t('errors.profileChatRequestFailed', { status });
}

/** Reads to the end of the body. Once the answer is complete, nothing that happens to the connection can spoil it. */
async function readProfileChatStream(
  body: ByteStream,
  progress: Progress,
  { onDelta, onSession, signal }: Question,
): Promise<ChatAnswerRecord> {
  let answer: ChatAnswerRecord | undefined;
  try {
    for await (const line of linesOf(body)) {
      // Several lines may have come at once, before the user stopped the answer.
      signal?.throwIfAborted();
      const idBefore = progress.sessionId;
      answer = applyLine(line, progress, onDelta) ?? answer;
      if (progress.sessionId !== idBefore) onSession(progress.sessionId);
    }
  } catch (failure) {
    if (!answer) throw failure;
  }
  if (!answer) throw new ChatStreamInterrupted();
  return answer;
}

/** The lines with text in them. A failure of the connection, and a last line cut short by it, are interruptions. */
async function* linesOf(body: ByteStream): AsyncGenerator<string> {
  const reader = body.getReader();
  const decoder = new TextDecoder();
  let rest = '';
  // A connection from before the network was lost may stay silent for ever; the next one gets what is missing.
  const leave = () => void reader.cancel().catch(() => {});
  globalThis.addEventListener?.('online', leave);
  try {
    for (;;) {
      const { done, value } = await reader.read().catch(() => {
        throw new ChatStreamInterrupted();
      });
      const lines = (rest + decoder.decode(value, { stream: !done })).split('\n');
      rest = done ? '' : lines.pop()!;
      if (done && !isJson(lines.at(-1)!)) lines.pop();
      for (const line of lines) if (line.trim()) yield line;
      if (done) return;
    }
  } finally {
    globalThis.removeEventListener?.('online', leave);
    leave();
  }
}

function isJson(text: string): boolean {
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
}

/** Notes what the event brings; the finished answer when it is the one that completes it. */
function applyLine(
  line: string,
  progress: Progress,
  onDelta: (text: string) => void,
): ChatAnswerRecord | undefined {
  const { sessionId, sequence, event } = readJson(ChatWithProfileResponseSchema, JSON.parse(line));
  if (sessionId) progress.sessionId = sessionId;
  if (sequence > 0) {
    if (sequence <= progress.sequence) return undefined;
    progress.sequence = sequence;
  }
  switch (event.case) {
    case 'delta':
      if (event.value.text) {
        progress.text += event.value.text;
        onDelta(event.value.text);
      }
      return undefined;
    case 'completed':
      return {
        session_id: progress.sessionId,
        answer: event.value.answer,
        references: event.value.references.map(toChatReference),
      };
    case 'failed':
      throw new Error(event.value.error?.message || i18n.t('errors.profileChatFailed'));
    default:
      return undefined;
  }
}
