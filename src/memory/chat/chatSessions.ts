// The conversations with the memory as the client holds them, and how they are told together with what the service knows.
import type { ChatAnswerReference, ChatMessageRecord, ChatSessionRecord } from '../../api/records/chat';
import { i18n } from '../../core/language/i18n';
import { randomId } from '../../core/util/random';
import { textOrFallback } from '../../core/util/text';

export interface ChatMessage {
  id: string;
  role: 'user' | 'assistant';
  text: string;
  /** Milliseconds since the epoch, like all times here. */
  at: number;
  references: ChatAnswerReference[];
}

/** A question that has no answer yet. */
export interface OpenQuestion {
  text: string;
  /** By it the service knows a question that it has heard before. */
  idempotencyKey: string;
}

export interface ChatSession {
  /** Never changes, also when the service gives the conversation an id. */
  key: string;
  /** Null until the service has heard the first question. */
  remoteSessionId: string | null;
  title: string;
  messages: ChatMessage[];
  createdAt: number;
  updatedAt: number;
  /** For the user: why an answer, or the conversation itself, could not be had. */
  chatError: string | null;
  /** Can be asked again. */
  failedQuestion: OpenQuestion | null;
  /** The messages that the service keeps are among `messages`. */
  historyLoaded: boolean;
}

export function newChatSession(): ChatSession {
  const now = Date.now();
  return {
    key: randomId(),
    remoteSessionId: null,
    title: '',
    messages: [],
    createdAt: now,
    updatedAt: now,
    chatError: null,
    failedQuestion: null,
    historyLoaded: true,
  };
}

export function newMessage(role: ChatMessage['role'], text: string): ChatMessage {
  return { id: randomId(), role, text, at: Date.now(), references: [] };
}

export function chatSessionTitle({ title }: ChatSession): string {
  return textOrFallback(title, i18n.t('sessionUi.newChatFallback'));
}

interface ListReading {
  /** The service's ids that were known when its list was asked for. */
  knownBefore: ReadonlySet<string | null>;
  answeringKey: string | null;
  /** All conversations are to be read anew. */
  isVisit: boolean;
}

/** In the service's order, behind those that it didn't know when it wrote its list. */
export function withList(
  held: readonly ChatSession[],
  listed: readonly ChatSessionRecord[],
  { knownBefore, answeringKey, isVisit }: ListReading,
): ChatSession[] {
  const isListed = new Set(listed.map(({ session_id }) => session_id));
  const begunSince = held.filter(
    ({ remoteSessionId: id }) => !id || (!isListed.has(id) && !knownBefore.has(id)),
  );
  const kept = listed.map((one) => {
    const known = held.find(({ remoteSessionId }) => remoteSessionId === one.session_id);
    // What the service has of a question that is being answered is on its way already.
    if (known && known.key === answeringKey) return known;
    const session = listedSession(one, known);
    return isVisit ? { ...session, historyLoaded: false } : session;
  });
  return [...begunSince, ...kept];
}

/** As the service lists it, with what is held of it. */
function listedSession(listed: ChatSessionRecord, held: ChatSession | undefined): ChatSession {
  const session = held ?? { ...newChatSession(), key: listed.session_id, historyLoaded: false };
  const stopped = session.failedQuestion ? 1 : 0;
  return {
    ...session,
    remoteSessionId: listed.session_id,
    title: textOrFallback(listed.title, session.title),
    createdAt: timeOf(listed.created_at) ?? session.createdAt,
    updatedAt: timeOf(listed.updated_at) ?? session.updatedAt,
    // With more messages another tab has gone on with it; an answer that was stopped here is none.
    historyLoaded: session.historyLoaded && listed.message_count <= session.messages.length + stopped,
  };
}

/**
 * The conversation as the service keeps it. A question that still has no answer there stays, and so does what was added while
 * the history was on its way.
 * @param before the messages from before the request, for which the history stands
 */
export function withHistory(
  session: ChatSession,
  history: readonly ChatMessageRecord[],
  before: readonly ChatMessage[],
): ChatSession {
  // Under the same id, a message stays on the page as it is.
  const messages = history.map(toMessage).map((message, index) => {
    const held = before[index];
    const isSame = held?.role === message.role && held.text === message.text;
    return isSame ? { ...message, id: held.id } : message;
  });
  const { failedQuestion } = session;
  const isAnswered = messages.findLast(({ role }) => role === 'user')?.text === failedQuestion?.text;
  const open = failedQuestion && !isAnswered ? before.findLast(({ role }) => role === 'user') : undefined;
  const added = session.messages.filter((message) => !before.includes(message));
  return {
    ...session,
    messages: [...messages, ...(open ? [open] : []), ...added],
    chatError: open ? session.chatError : null,
    failedQuestion: open ? failedQuestion : null,
    historyLoaded: true,
  };
}

function toMessage({ message_id, role, content, references, created_at }: ChatMessageRecord): ChatMessage {
  return { id: message_id, role, text: content, at: timeOf(created_at) ?? Date.now(), references };
}

function timeOf(instant: string | undefined): number | undefined {
  return instant ? Date.parse(instant) : undefined;
}
