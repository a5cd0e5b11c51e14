// Conversations with the memory. An answer is kept whole before its first piece is sent, so a client whose connection breaks
// gets the rest of it by asking again with the same key, also after a restart.
import type { MessageInitShape } from '@bufbuild/protobuf';
import { create } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import type { FastifyReply } from 'fastify';
import { EventEmitter, once } from 'node:events';
import { Readable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { writeJson } from '../../../src/schema/codec';
import { MemorySource } from '../../../src/schema/gen/common/v1/common_pb';
import {
  ChatWithProfileRequestSchema,
  ChatWithProfileResponseSchema,
  DeleteProfileChatSessionRequestSchema,
  DeleteProfileChatSessionResponseSchema,
  GetProfileChatSessionMessagesRequestSchema,
  GetProfileChatSessionMessagesResponseSchema,
  ListProfileChatSessionsRequestSchema,
  ListProfileChatSessionsResponseSchema,
  ProfileChatRole,
  type ChatWithProfileRequest,
} from '../../../src/schema/gen/parlevo/v1/profile_chat_pb';
import { Failure } from '../../core/errors';
import { toFailure } from '../../core/failures';
import { cursorPageByNumbers } from '../../core/paging';
import { translatedMessage } from '../../core/translations';
import { knownTimeZone } from '../../minutes/dates';
import { clip } from '../../minutes/wording';
import type { Service } from '../../pieces';
import { factsAbout, outdatedWords, type KnownFact } from '../knownFacts';
import { answerTo } from './answer';
import { answerTexts } from './answerTexts';
import { createConversations, type MessageRow, type SessionRow } from './conversations';
import { answerByModel, type ModelQuestion } from './modelAnswer';
import { languageOf } from './question';
import type { AnswerSources, Reference } from './writer';

export interface Chat {
  /** What users told about themselves. */
  facts(userId: number): KnownFact[];
  /** Changes with every answer. */
  latestAnswer(userId: number): string;
  /** Earlier answers no longer quote the moment. */
  forget(userId: number, momentId: number): void;
}

interface UnfinishedAnswer {
  userId: number;
  text: string;
  changes: EventEmitter;
  stop(): void;
}

const longestQuestion = 20_000;
/** Everybody else waits meanwhile. Who pastes a letter asks before it or behind it. */
const readAtEachEnd = 2000;
const titleLength = 40;
/** Sessions are small rows; clients read one page of them. */
const sessionsPageSize = 100;

export function addChat(
  { database, faults, mind, routes, server }: Service,
  moments: Omit<AnswerSources, 'facts' | 'outdatedWords'>,
): Chat {
  const conversations = createConversations(database);
  const chat: Chat = {
    facts: (userId) =>
      conversations.toldBy(userId).flatMap(({ sessionId, facts, createdAt }) =>
        facts.map((fact) => ({
          ...fact,
          source: MemorySource.CHAT,
          externalId: String(sessionId),
          occurredAt: createdAt,
        })),
      ),
    latestAnswer: conversations.latestAnswer,
    forget(userId, momentId) {
      // They may quote it.
      for (const answer of unfinished.values()) if (answer.userId === userId) answer.stop();
      for (const { id, content } of conversations.answersAbout(userId, momentId))
        conversations.replaceAnswer(id, answerTexts[languageOf(content, '')].forgotten);
    },
  };
  const factSources = { recollections: moments.recollections, chat };
  const sources: AnswerSources = {
    ...moments,
    facts: (userId) => factsAbout(userId, factSources),
    outdatedWords: (userId) => outdatedWords(userId, factSources),
  };

  function requireSession(id: string, userId: number): SessionRow {
    const session = conversations.session(id, userId);
    if (!session)
      throw new Failure('notFound', 'CHAT_SESSION_NOT_FOUND', 'This conversation no longer exists.');
    return session;
  }

  /** The question and its answer are kept together or not at all. */
  const answerNewly = database.transaction(
    (request: ChatWithProfileRequest, userId: number, interfaceLanguage: string) => {
      const question = request.message.trim();
      const now = Date.now();
      const sessionId = request.sessionId
        ? requireSession(request.sessionId, userId).id
        : conversations.start(userId, clip(question, titleLength), now);
      const earlier = conversations
        .messagesOf(sessionId)
        .filter(({ role }) => role === ProfileChatRole.USER)
        .map(({ content }) => endsOf(content));
      const asker = {
        userId,
        earlier,
        interfaceLanguage,
        now: new Date(now),
        timeZone: knownTimeZone(request.timeZone),
      };
      const plain = answerTo(endsOf(question), asker, sources);
      const { text, references, facts } = plain;
      const place = { sessionId, userId, now };
      conversations.add({ ...place, role: ProfileChatRole.USER, content: question, facts });
      const answer = conversations.add({
        ...place,
        role: ProfileChatRole.ASSISTANT,
        content: text,
        references,
        answersKey: request.idempotencyKey,
      });
      return { answer, question: { text: endsOf(question), asker, plain } };
    },
  );

  const closing = new AbortController();
  server.addHook('preClose', async () => closing.abort());
  /** What a model still writes, by the id of the plain answer that stands until then. */
  const unfinished = new Map<number, UnfinishedAnswer>();

  /** Goes on to its end also when nobody listens any more. */
  async function writeAnswer(answer: MessageRow, question: ModelQuestion): Promise<void> {
    const stopping = new AbortController();
    const { userId } = question.asker;
    const writing = { userId, text: '', changes: new EventEmitter(), stop: () => stopping.abort() };
    unfinished.set(answer.id, writing);
    const signal = AbortSignal.any([closing.signal, stopping.signal]);
    const references: Reference[] = [];
    try {
      for await (const piece of answerByModel(mind!, sources, question, references, signal)) {
        writing.text += piece;
        writing.changes.emit('change');
      }
      if (writing.text.trim() && !signal.aborted) conversations.reword(answer, writing.text, references);
    } catch (error) {
      if (!signal.aborted) mind!.doWithout(error);
    } finally {
      unfinished.delete(answer.id);
      writing.changes.emit('change');
    }
  }

  /** What is written already, then the rest as it comes. */
  async function* eventsSoFar(answer: MessageRow, after: number): AsyncGenerator<ChatEvent> {
    let sequence = after;
    for (let writing = unfinished.get(answer.id); writing; writing = unfinished.get(answer.id)) {
      // The last piece may still grow.
      for (const event of eventsOf({ ...answer, content: writing.text }).slice(sequence, -2)) {
        sequence += 1;
        yield event;
      }
      if (unfinished.has(answer.id)) await once(writing.changes, 'change');
    }
    yield* eventsAfter(eventsOf(conversations.message(answer.id) ?? answer), sequence);
  }

  routes.streamRoute(
    'POST /profile/chat:stream',
    { request: ChatWithProfileRequestSchema },
    ({ request, caller: { userId }, traceId }, reply) => {
      const { message, idempotencyKey, afterSequence, sessionId } = request;
      if (!message.trim() || message.length > longestQuestion)
        throw new Failure(
          'invalid',
          'CHAT_MESSAGE_INVALID',
          `A question needs 1 to ${longestQuestion} characters.`,
        );
      const kept = idempotencyKey ? conversations.answerWith(userId, idempotencyKey) : undefined;
      if (!kept && afterSequence > 0)
        throw new Failure('notFound', 'CHAT_ANSWER_NOT_FOUND', 'This answer no longer exists.');
      if (!kept && sessionId) requireSession(sessionId, userId);

      const interfaceLanguage = reply.request.headers['accept-language'] ?? '';
      let events: Iterable<ChatEvent> | AsyncIterable<ChatEvent>;
      try {
        if (!kept && faults.take('chat-fails'))
          throw new Failure('unavailable', 'FAULT', 'This failure was ordered.');
        const { answer, question } = kept
          ? { answer: kept, question: undefined }
          : answerNewly(request, userId, interfaceLanguage);
        if (mind && question?.plain.isSearched) void writeAnswer(answer, question);
        events = eventsSoFar(answer, afterSequence);
      } catch (error) {
        const failure = toFailure(error, `An answer failed, trace ${traceId}`);
        const value = { error: translatedMessage(failure, traceId, interfaceLanguage) };
        events = [{ sessionId, sequence: 1, event: { case: 'failed', value } }];
      }
      return stream(reply, events, faults.take('chat-breaks') ? eventsBeforeBreak : undefined);
    },
  );

  routes.route(
    'GET /profile/chat/sessions',
    { request: ListProfileChatSessionsRequestSchema, response: ListProfileChatSessionsResponseSchema },
    ({ request: { page }, caller: { userId } }) => {
      const { rows, pageInfo } = cursorPageByNumbers(
        page,
        (limit, [updatedAt = Number.MAX_SAFE_INTEGER, id = 0]) =>
          conversations.sessionsBefore({ userId, updatedAt, id, limit }),
        ({ updatedAt, id }) => [updatedAt, id],
        sessionsPageSize,
      );
      return { sessions: rows.map(toSession), pageInfo };
    },
  );

  routes.route(
    'GET /profile/chat/sessions/{session_id}/messages',
    {
      request: GetProfileChatSessionMessagesRequestSchema,
      response: GetProfileChatSessionMessagesResponseSchema,
    },
    ({ request: { sessionId }, caller }) => {
      const session = requireSession(sessionId, caller.userId);
      // All on one page: half a conversation is of no use.
      const messages = conversations.messagesOf(session.id).map((row) => ({
        messageId: String(row.id),
        role: row.role,
        content: row.content,
        references: referencesOf(row),
        createdAt: timestampFromMs(row.createdAt),
      }));
      return { session: toSession(session), messages };
    },
  );

  routes.route(
    'DELETE /profile/chat/sessions/{session_id}',
    { request: DeleteProfileChatSessionRequestSchema, response: DeleteProfileChatSessionResponseSchema },
    ({ request: { sessionId }, caller }) => {
      conversations.remove(requireSession(sessionId, caller.userId).id);
      return {};
    },
  );

  return chat;
}

function endsOf(text: string): string {
  if (text.length <= 2 * readAtEachEnd) return text;
  return `${text.slice(0, readAtEachEnd)} ${text.slice(-readAtEachEnd)}`;
}

type ChatEvent = MessageInitShape<typeof ChatWithProfileResponseSchema>;

/** About a line of text. */
const pieceLength = 60;
/** For tests of clients whose connection breaks. */
const eventsBeforeBreak = 3;

/** The same answer always gives the same events. */
function eventsOf(answer: MessageRow): ChatEvent[] {
  const sessionId = String(answer.sessionId);
  const characters = [...answer.content];
  const pieces = Array.from({ length: Math.ceil(characters.length / pieceLength) }, (_, index) =>
    characters.slice(index * pieceLength, (index + 1) * pieceLength).join(''),
  );
  return [
    ...pieces.map((text) => ({ case: 'delta' as const, value: { text } })),
    { case: 'completed' as const, value: { answer: answer.content, references: referencesOf(answer) } },
  ].map((event, index) => ({ sessionId, sequence: index + 1, event }));
}

/** The last one, which holds the whole answer, always comes: the one that began may have been longer. */
function eventsAfter(events: readonly ChatEvent[], sequence: number): ChatEvent[] {
  const rest = events.slice(sequence);
  return rest.length > 0 ? rest : events.slice(-1).map((event) => ({ ...event, sequence: sequence + 1 }));
}

function stream(
  reply: FastifyReply,
  events: Iterable<ChatEvent> | AsyncIterable<ChatEvent>,
  breakAfter = Infinity,
): FastifyReply {
  async function* lines() {
    let sent = 0;
    for await (const event of events) {
      if (sent++ === breakAfter) {
        // What was written reaches the client first.
        await wait(50);
        reply.raw.destroy();
        return;
      }
      const message = create(ChatWithProfileResponseSchema, event);
      yield `${JSON.stringify(writeJson(ChatWithProfileResponseSchema, message))}\n`;
    }
  }
  return reply.type('application/x-ndjson').send(Readable.from(lines()));
}

function referencesOf({ refersTo }: MessageRow) {
  return (JSON.parse(refersTo) as Reference[]).map(({ momentId, content }) => ({
    source: MemorySource.PARLEVO_MOMENT,
    externalId: String(momentId),
    content,
  }));
}

function toSession(row: SessionRow) {
  return {
    sessionId: String(row.id),
    title: row.title,
    messageCount: row.messageCount,
    createdAt: timestampFromMs(row.createdAt),
    updatedAt: timestampFromMs(row.updatedAt),
  };
}
