// Conversations with the memory. An answer is kept whole before its first piece is sent, so a client whose connection breaks
// gets the rest of it by asking again with the same key, also after a restart.
import type { MessageInitShape } from '@bufbuild/protobuf';
import { create } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import type { FastifyReply } from 'fastify';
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
import { cursorPage } from '../../core/paging';
import { translated } from '../../core/translations';
import { knownTimeZone } from '../../minutes/dates';
import { clip } from '../../minutes/wording';
import type { Service } from '../../pieces';
import { factsAbout, type KnownFact } from '../knownFacts';
import type { LearntFact } from '../learn';
import { answerTo } from './answer';
import { answerTexts } from './answerTexts';
import { languageOf } from './question';
import type { AnswerSources, Reference } from './writer';

interface SessionRow {
  id: number;
  title: string;
  createdAt: number;
  updatedAt: number;
  messageCount: number;
}

interface MessageRow {
  id: number;
  sessionId: number;
  role: ProfileChatRole;
  content: string;
  refersTo: string;
  createdAt: number;
}

export interface Chat {
  /** What users told about themselves. */
  facts(userId: number): KnownFact[];
  /** Changes with every answer. */
  latestAnswer(userId: number): string;
  /** Earlier answers no longer quote the moment. */
  forget(userId: number, momentId: number): void;
}

const longestQuestion = 20_000;
/** Everybody else waits meanwhile. Who pastes a letter asks before it or behind it. */
const readAtEachEnd = 2000;
const titleLength = 40;
/** Sessions are small rows; clients read one page of them. */
const sessionsPageSize = 100;

export function addChat({ database, faults, routes }: Service, moments: Omit<AnswerSources, 'facts'>): Chat {
  database.tables('chat', [
    `CREATE TABLE chat_sessions (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       user_id INTEGER NOT NULL REFERENCES users (id),
       title TEXT NOT NULL,
       created_at INTEGER NOT NULL,
       updated_at INTEGER NOT NULL
     ) STRICT;
     CREATE INDEX chat_sessions_by_time ON chat_sessions (user_id, updated_at, id);
     CREATE TABLE chat_messages (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       session_id INTEGER NOT NULL REFERENCES chat_sessions (id) ON DELETE CASCADE,
       user_id INTEGER NOT NULL,
       role INTEGER NOT NULL,
       content TEXT NOT NULL,
       refers_to TEXT NOT NULL,
       -- What the user told about themselves
       facts TEXT,
       -- The key of the question that an answer belongs to
       answers_key TEXT,
       created_at INTEGER NOT NULL,
       UNIQUE (user_id, answers_key)
     ) STRICT;
     CREATE INDEX chat_messages_of_session ON chat_messages (session_id);
     CREATE INDEX chat_messages_with_facts ON chat_messages (user_id) WHERE facts IS NOT NULL`,
  ]);
  const withCount = `SELECT chat_sessions.*,
    (SELECT count(*) FROM chat_messages WHERE session_id = chat_sessions.id) AS message_count FROM chat_sessions`;
  const sessionById = database.prepare<[string | number, number], SessionRow>(
    `${withCount} WHERE id = ? AND user_id = ?`,
  );
  const sessionsBefore = database.prepare<[object], SessionRow>(
    `${withCount} WHERE user_id = @userId AND (updated_at, id) < (@updatedAt, @id)
     ORDER BY updated_at DESC, id DESC LIMIT @limit`,
  );
  const insertSession = database.prepare(
    'INSERT INTO chat_sessions (user_id, title, created_at, updated_at) VALUES (?, ?, ?, ?)',
  );
  const touchSession = database.prepare('UPDATE chat_sessions SET updated_at = ? WHERE id = ?');
  const removeSession = database.prepare('DELETE FROM chat_sessions WHERE id = ?');
  const messagesOf = database.prepare<[number], MessageRow>(
    'SELECT * FROM chat_messages WHERE session_id = ? ORDER BY id',
  );
  const answerByKey = database.prepare<[number, string], MessageRow>(
    'SELECT * FROM chat_messages WHERE user_id = ? AND answers_key = ?',
  );
  const messageById = database.prepare<[number | bigint], MessageRow>(
    'SELECT * FROM chat_messages WHERE id = ?',
  );
  const insertMessage = database.prepare(
    `INSERT INTO chat_messages (session_id, user_id, role, content, refers_to, facts, answers_key, created_at)
     VALUES (@sessionId, @userId, @role, @content, @refersTo, @facts, @answersKey, @now)`,
  );
  const withFacts = database.prepare<[number], { sessionId: number; facts: string; createdAt: number }>(
    `SELECT session_id, facts, created_at FROM chat_messages WHERE user_id = ? AND facts IS NOT NULL
     ORDER BY id DESC`,
  );
  const answersAbout = database.prepare<[number, number], Pick<MessageRow, 'id' | 'content'>>(
    `SELECT id, content FROM chat_messages WHERE user_id = ?
       AND EXISTS (SELECT 1 FROM json_each(refers_to) WHERE value ->> 'momentId' = ?)`,
  );
  const replaceAnswer = database.prepare(
    `UPDATE chat_messages SET content = ?, refers_to = '[]' WHERE id = ?`,
  );
  const latestAnswer = database
    .prepare<[number], number>('SELECT max(updated_at) FROM chat_sessions WHERE user_id = ?')
    .pluck();

  const chat: Chat = {
    facts: (userId) =>
      withFacts.all(userId).flatMap(({ sessionId, facts, createdAt }) =>
        (JSON.parse(facts) as LearntFact[]).map((fact) => ({
          ...fact,
          source: MemorySource.CHAT,
          externalId: String(sessionId),
          occurredAt: createdAt,
        })),
      ),
    latestAnswer: (userId) => String(latestAnswer.get(userId) ?? ''),
    forget(userId, momentId) {
      for (const { id, content } of answersAbout.all(userId, momentId))
        replaceAnswer.run(answerTexts[languageOf(content, '')].forgotten, id);
    },
  };
  const sources: AnswerSources = {
    ...moments,
    facts: (userId) => factsAbout(userId, { recollections: moments.recollections, chat }),
  };

  function requireSession(id: string, userId: number): SessionRow {
    const session = sessionById.get(id, userId);
    if (!session)
      throw new Failure('notFound', 'CHAT_SESSION_NOT_FOUND', 'This conversation no longer exists.');
    return session;
  }

  /** The question and its answer are kept together or not at all. */
  const answerNewly = database.transaction(
    (request: ChatWithProfileRequest, userId: number, interfaceLanguage: string): MessageRow => {
      const question = request.message.trim();
      const now = Date.now();
      const sessionId = request.sessionId
        ? requireSession(request.sessionId, userId).id
        : Number(insertSession.run(userId, clip(question, titleLength), now, now).lastInsertRowid);
      const earlier = messagesOf
        .all(sessionId)
        .filter(({ role }) => role === ProfileChatRole.USER)
        .map(({ content }) => endsOf(content));
      const asker = {
        userId,
        earlier,
        interfaceLanguage,
        now: new Date(now),
        timeZone: knownTimeZone(request.timeZone),
      };
      const { text, references, facts } = answerTo(endsOf(question), asker, sources);
      insertMessage.run({
        sessionId,
        userId,
        role: ProfileChatRole.USER,
        content: question,
        refersTo: '[]',
        facts: facts.length > 0 ? JSON.stringify(facts) : null,
        answersKey: null,
        now,
      });
      const { lastInsertRowid } = insertMessage.run({
        sessionId,
        userId,
        role: ProfileChatRole.ASSISTANT,
        content: text,
        refersTo: JSON.stringify(references),
        facts: null,
        answersKey: request.idempotencyKey || null,
        now,
      });
      touchSession.run(now, sessionId);
      return messageById.get(lastInsertRowid)!;
    },
  );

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
      const kept = idempotencyKey ? answerByKey.get(userId, idempotencyKey) : undefined;
      if (!kept && afterSequence > 0)
        throw new Failure('notFound', 'CHAT_ANSWER_NOT_FOUND', 'This answer no longer exists.');
      if (!kept && sessionId) requireSession(sessionId, userId);

      const interfaceLanguage = reply.request.headers['accept-language'] ?? '';
      let events: ChatEvent[];
      try {
        if (!kept && faults.take('chat-fails'))
          throw new Failure('unavailable', 'FAULT', 'This failure was ordered.');
        events = eventsOf(kept ?? answerNewly(request, userId, interfaceLanguage));
      } catch (error) {
        const failure = toFailure(error, `An answer failed, trace ${traceId}`);
        const value = failure.toMessage(traceId);
        value.message = translated(failure, interfaceLanguage) ?? value.message;
        events = [{ sessionId, sequence: 1, event: { case: 'failed', value: { error: value } } }];
      }
      return stream(
        reply,
        events.filter(({ sequence = 0 }) => sequence > afterSequence),
        faults.take('chat-breaks') ? eventsBeforeBreak : undefined,
      );
    },
  );

  routes.route(
    'GET /profile/chat/sessions',
    { request: ListProfileChatSessionsRequestSchema, response: ListProfileChatSessionsResponseSchema },
    ({ request: { page }, caller: { userId } }) => {
      const { rows, pageInfo } = cursorPage(
        page,
        (limit, before) => {
          const [updatedAt = Number.MAX_SAFE_INTEGER, id = 0] = before ? before.split(' ').map(Number) : [];
          return sessionsBefore.all({ userId, updatedAt, id, limit });
        },
        ({ updatedAt, id }) => `${updatedAt} ${id}`,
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
      const messages = messagesOf.all(session.id).map((row) => ({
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
      removeSession.run(requireSession(sessionId, caller.userId).id);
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

function stream(reply: FastifyReply, events: readonly ChatEvent[], breakAfter = Infinity): FastifyReply {
  async function* lines() {
    for (const [index, event] of events.entries()) {
      if (index === breakAfter) {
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
