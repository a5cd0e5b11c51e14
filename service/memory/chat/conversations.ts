// How conversations with the memory lie in the database.
import type { ProfileChatRole } from '../../../src/schema/gen/parlevo/v1/profile_chat_pb';
import type { Database } from '../../core/database';
import type { LearntFact } from '../learn';
import type { Reference } from './writer';

export interface SessionRow {
  id: number;
  title: string;
  createdAt: number;
  updatedAt: number;
  messageCount: number;
}

export interface MessageRow {
  id: number;
  sessionId: number;
  role: ProfileChatRole;
  content: string;
  refersTo: string;
  createdAt: number;
}

interface NewMessage {
  sessionId: number;
  userId: number;
  role: ProfileChatRole;
  content: string;
  references?: readonly Reference[];
  /** What the user told about themselves. */
  facts?: readonly LearntFact[];
  /** The key of the question that an answer belongs to. */
  answersKey?: string;
  now: number;
}

export function createConversations(database: Database) {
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
  const sessionsBefore = database.prepare<
    [{ userId: number; updatedAt: number; id: number; limit: number }],
    SessionRow
  >(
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
  const reword = database.prepare(
    'UPDATE chat_messages SET content = ?, refers_to = ? WHERE id = ? AND content = ?',
  );
  const latestAnswer = database
    .prepare<[number], number>('SELECT max(updated_at) FROM chat_sessions WHERE user_id = ?')
    .pluck();

  return {
    session: (id: string | number, userId: number) => sessionById.get(id, userId),
    /** The latest first, after the given place in that order. */
    sessionsBefore: (place: { userId: number; updatedAt: number; id: number; limit: number }) =>
      sessionsBefore.all(place),
    start: (userId: number, title: string, now: number) =>
      Number(insertSession.run(userId, title, now, now).lastInsertRowid),
    remove: (sessionId: number) => void removeSession.run(sessionId),
    messagesOf: (sessionId: number) => messagesOf.all(sessionId),
    message: (id: number) => messageById.get(id),
    answerWith: (userId: number, key: string) => answerByKey.get(userId, key),
    add({ references = [], facts = [], answersKey, ...message }: NewMessage): MessageRow {
      const { lastInsertRowid } = insertMessage.run({
        ...message,
        refersTo: JSON.stringify(references),
        facts: facts.length > 0 ? JSON.stringify(facts) : null,
        answersKey: answersKey || null,
      });
      touchSession.run(message.now, message.sessionId);
      return messageById.get(lastInsertRowid)!;
    },
    /** What the user told, the latest first. */
    toldBy: (userId: number) =>
      withFacts
        .all(userId)
        .map(({ facts, ...told }) => ({ ...told, facts: JSON.parse(facts) as LearntFact[] })),
    answersAbout: (userId: number, momentId: number) => answersAbout.all(userId, momentId),
    replaceAnswer: (messageId: number, content: string) => void replaceAnswer.run(content, messageId),
    /** Unless the answer has changed since it was read. */
    reword: ({ id, content }: MessageRow, text: string, references: readonly Reference[]) =>
      reword.run(text, JSON.stringify(references), id, content).changes > 0,
    /** Changes with every answer. */
    latestAnswer: (userId: number) => String(latestAnswer.get(userId) ?? ''),
  };
}
