// Numbered events that clients follow and take up again after a break. They survive a restart.
import {
  create,
  fromBinary,
  toBinary,
  type DescMessage,
  type MessageInitShape,
  type MessageShape,
} from '@bufbuild/protobuf';
import type { Database } from './database';

export interface Events {
  /**
   * Adds an event to a topic, such as "moment/7". It gets the next number, from 1 on, and `build` writes it into the
   * message. Inside a transaction nobody hears of it before the commit. A passing event is forgotten with the next one:
   * interim text, of no use to whoever comes later.
   */
  add<Desc extends DescMessage>(
    topic: string,
    schema: Desc,
    build: (sequence: bigint) => MessageInitShape<Desc>,
    options?: { passing: boolean },
  ): void;
  /** Hands over everything after a number, then whatever comes. Returns the function that ends it. */
  follow<Desc extends DescMessage>(
    topic: string,
    schema: Desc,
    afterSequence: bigint,
    handle: (event: MessageShape<Desc>) => void,
  ): () => void;
  /** The number of the newest event; 0 before the first. */
  latest(topic: string): bigint;
  /** Drops what happened so far; the numbers go on. */
  forget(topic: string): void;
}

export function createEvents(database: Database): Events {
  database.tables('events', [
    `CREATE TABLE topics (name TEXT PRIMARY KEY, latest INTEGER NOT NULL) STRICT, WITHOUT ROWID;
     CREATE TABLE events (
       topic TEXT NOT NULL,
       sequence INTEGER NOT NULL,
       message BLOB NOT NULL,
       PRIMARY KEY (topic, sequence)
     ) STRICT, WITHOUT ROWID`,
    'ALTER TABLE events ADD COLUMN passing INTEGER NOT NULL DEFAULT 0',
  ]);
  const next = database
    .prepare<[string], number>(
      `INSERT INTO topics VALUES (?, 1) ON CONFLICT (name) DO UPDATE SET latest = latest + 1 RETURNING latest`,
    )
    .pluck();
  const insert = database.prepare('INSERT INTO events VALUES (?, ?, ?, ?)');
  const pass = database.prepare('DELETE FROM events WHERE topic = ? AND sequence = ? AND passing');
  const after = database.prepare<[string, number], { sequence: number; message: Buffer }>(
    'SELECT sequence, message FROM events WHERE topic = ? AND sequence > ? ORDER BY sequence',
  );
  const latest = database.prepare<[string], number>('SELECT latest FROM topics WHERE name = ?').pluck();
  const forget = database.prepare('DELETE FROM events WHERE topic = ?');

  const followers = new Map<string, Set<() => void>>();

  return {
    add: database.transaction(
      (
        topic: string,
        schema: DescMessage,
        build: (sequence: bigint) => Record<string, unknown>,
        { passing } = { passing: false },
      ) => {
        const sequence = next.get(topic) ?? 1;
        pass.run(topic, sequence - 1);
        const message = toBinary(schema, create(schema, build(BigInt(sequence))));
        insert.run(topic, sequence, message, passing ? 1 : 0);
        // By then the transaction around it is over, one way or the other, and each follower reads what is there.
        queueMicrotask(() => followers.get(topic)?.forEach((readOn) => readOn()));
      },
    ) as Events['add'],
    follow(topic, schema, afterSequence, handle) {
      let cursor = Number(afterSequence);
      let ended = false;
      const readOn = () => {
        for (const { sequence, message } of after.all(topic, cursor)) {
          if (ended) return;
          cursor = sequence;
          handle(fromBinary(schema, message));
        }
      };
      const others = followers.get(topic) ?? new Set();
      followers.set(topic, others.add(readOn));
      readOn();
      return () => {
        ended = true;
        others.delete(readOn);
        if (others.size === 0) followers.delete(topic);
      };
    },
    latest: (topic) => BigInt(latest.get(topic) ?? 0),
    forget: (topic) => void forget.run(topic),
  };
}
