// A client that got no answer asks again with the same key. It must get the first answer, not a second moment.
import { createHash } from 'node:crypto';
import type { FastifyRequest } from 'fastify';
import type { Database } from './database';
import { Failure } from './errors';

/** What happens when a known key comes with another body: the first answer all the same, or a refusal. */
export type RepeatedKey = 'same-answer' | 'same-body-only';

/** As long as a client keeps a recording that it could not send, and no longer than the words of a deleted moment are kept. */
const keptForMs = 30 * 24 * 60 * 60 * 1000;
/** A whole transcript, for example, that every correction answers: kept as long, they would fill the disk. */
const large = { bytes: 50_000, keptForMs: 60 * 60 * 1000 };

interface KeyedCall {
  userId: number;
  operation: string;
  request: FastifyRequest;
  repeated: RepeatedKey;
}

export function createIdempotency(database: Database) {
  database.tables('idempotency', [
    `CREATE TABLE answers (
       user_id INTEGER NOT NULL,
       path TEXT NOT NULL,
       key TEXT NOT NULL,
       body_hash TEXT NOT NULL,
       answer TEXT NOT NULL,
       created_at INTEGER NOT NULL,
       PRIMARY KEY (user_id, path, key)
     ) STRICT, WITHOUT ROWID`,
    'CREATE INDEX answers_by_time ON answers (created_at)',
  ]);
  const dropOld = database.prepare('DELETE FROM answers WHERE created_at < ?');
  dropOld.run(Date.now() - keptForMs);
  const find = database.prepare<[number, string, string], { bodyHash: string; answer: string }>(
    'SELECT body_hash, answer FROM answers WHERE user_id = ? AND path = ? AND key = ?',
  );
  const dropLarge = database.prepare(
    `DELETE FROM answers WHERE user_id = ? AND octet_length(answer) > ${large.bytes} AND created_at < ?`,
  );
  const keep = database.prepare('INSERT INTO answers VALUES (?, ?, ?, ?, ?, ?)');

  return {
    /** The answer and the key are kept in one transaction with what the call wrote. */
    once({ userId, operation, request, repeated }: KeyedCall, respond: () => string): string {
      const key = keyOf(request);
      if (!key) return respond();
      const path = `${operation.split(' ')[0]} ${request.url.split('?')[0]}`;
      const bodyHash = createHash('sha256')
        .update(JSON.stringify(request.body ?? {}))
        .digest('hex');
      return database.transaction(() => {
        const earlier = find.get(userId, path, key);
        if (earlier && repeated === 'same-body-only' && earlier.bodyHash !== bodyHash)
          throw new Failure(
            'conflict',
            'IDEMPOTENCY_CONFLICT',
            'This key was already used for something else.',
          );
        if (earlier) return earlier.answer;
        const answer = respond();
        dropOld.run(Date.now() - keptForMs);
        if (answer.length > large.bytes) dropLarge.run(userId, Date.now() - large.keptForMs);
        keep.run(userId, path, key, bodyHash, answer, Date.now());
        return answer;
      })();
    },
  };
}

export function keyOf(request: FastifyRequest): string {
  const body = request.body as { idempotency_key?: unknown; idempotencyKey?: unknown } | null | undefined;
  const key = request.headers['idempotency-key'] ?? body?.idempotency_key ?? body?.idempotencyKey;
  return typeof key === 'string' ? key : '';
}
