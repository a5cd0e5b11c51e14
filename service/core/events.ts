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
  /**
   * The same for a hall full of people: the messages as they are stored, some at a time. Whoever comes late to a topic of
   * hours reads it in pieces, so that nobody else waits for the newest event.
   */
  followMany(topic: string, afterSequence: bigint, handle: (messages: Uint8Array[]) => void): () => void;
  /** The number of the newest event; 0 before the first. */
  latest(topic: string): bigint;
  /** Drops what happened so far; the numbers go on. */
  forget(topic: string): void;
}

/** Some milliseconds of work. */
const eventsPerPiece = 500;
const mostPieces = 100;

interface StoredEvent {
  sequence: number;
  message: Buffer;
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
  const after = database.prepare<[string, number, number], StoredEvent>(
    'SELECT sequence, message FROM events WHERE topic = ? AND sequence > ? ORDER BY sequence LIMIT ?',
  );
  const latest = database.prepare<[string], number>('SELECT latest FROM topics WHERE name = ?').pluck();
  const forget = database.prepare('DELETE FROM events WHERE topic = ?');

  const followers = new Map<string, Set<() => void>>();
  const inTurn = createQueue();
  /** Pieces of topics, by where they begin: until something changes, everybody reads the same. */
  const pieces = new Map<string, StoredEvent[]>();

  function pieceAfter(topic: string, sequence: number): StoredEvent[] {
    const place = `${topic} ${sequence}`;
    const known = pieces.get(place);
    if (known) return known;
    const piece = after.all(topic, sequence, eventsPerPiece);
    if (pieces.size === mostPieces) pieces.clear();
    pieces.set(place, piece);
    return piece;
  }

  /** `readOn` is called whenever there is something new. */
  function join(topic: string, readOn: () => void): () => void {
    const others = followers.get(topic) ?? new Set();
    followers.set(topic, others.add(readOn));
    return () => {
      others.delete(readOn);
      if (others.size === 0) followers.delete(topic);
    };
  }

  return {
    add: database.transaction(
      (
        topic: string,
        schema: DescMessage,
        build: (sequence: bigint) => Record<string, unknown>,
        { passing } = { passing: false },
      ) => {
        pieces.clear();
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
        for (const { sequence, message } of after.all(topic, cursor, -1)) {
          if (ended) return;
          cursor = sequence;
          handle(fromBinary(schema, message));
        }
      };
      const leave = join(topic, readOn);
      readOn();
      return () => {
        ended = true;
        leave();
      };
    },
    followMany(topic, afterSequence, handle) {
      let cursor = Number(afterSequence);
      let ended = false;
      let isInTurn = false;
      const readPiece = () => {
        isInTurn = false;
        const piece = ended ? [] : pieceAfter(topic, cursor);
        cursor = piece.at(-1)?.sequence ?? cursor;
        if (piece.length > 0) handle(piece.map(({ message }) => message));
        if (piece.length === eventsPerPiece) readLater();
      };
      const readLater = () => {
        isInTurn = true;
        inTurn(readPiece);
      };
      const leave = join(topic, () => isInTurn || readPiece());
      readLater();
      return () => {
        ended = true;
        leave();
      };
    },
    latest: (topic) => BigInt(latest.get(topic) ?? 0),
    forget(topic) {
      pieces.clear();
      forget.run(topic);
    },
  };
}

/** Each piece of work gets a turn of its own: between two of them everything else goes on. */
function createQueue(): (work: () => void) => void {
  const waiting: (() => void)[] = [];
  const next = () => {
    try {
      waiting[0]!();
    } finally {
      // Whatever went wrong with one, the others must not wait for ever.
      waiting.shift();
      if (waiting.length > 0) setImmediate(next);
    }
  };
  return (work) => {
    waiting.push(work);
    if (waiting.length === 1) setImmediate(next);
  };
}
