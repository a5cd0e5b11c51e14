// Keeps what was learnt from the moments, and finds again what was said.
import type { Database } from '../core/database';
import { lengthOf } from '../minutes/wording';
import {
  createSearch,
  dayWord,
  everything,
  findable,
  ownerWord,
  toPassage,
  type FoundPassage,
  type PassageRow,
  type SearchedPlaces,
  type Span,
} from './search';
import { speechFunctions, type Learnt, type LearntFact, type SpeechFunction } from './learn';

/**
 * Stores one row for each moment, with topics, thoughts and facts as JSON and speaking times as
 * columns, and below it the passages that were said or stated. Each passage is also indexed for
 * full-text search under its own id, which is how a hit leads back to its row. Remembering a
 * moment replaces all that was kept of it in one transaction; forgetting it takes its passages and
 * their indexed words along. Search yields passages, and around widens one of them by its
 * neighbours through the order of ids. The other readers go by user and time, and all state lives
 * in the database.
 */
export interface RememberedMoment {
  id: number;
  userId: number;
  /** When it was recorded or written. */
  occurredAt: Date;
}

/** What the minutes say in words of their own. */
export interface Statement {
  text: string;
  /**
   * Stored but not indexed. Its presence also marks a passage as a statement, which keeps it out
   * of the spoken neighbours.
   */
  quote: string;
}

/**
 * Here occurredAt is in milliseconds since the epoch, unlike the Date of a RememberedMoment.
 */
export type Recollection = Pick<Learnt, 'topics' | 'thoughts'> & { momentId: number; occurredAt: number };
export type RememberedFact = LearntFact & { momentId: number; occurredAt: number };

export interface Recollections {
  /**
   * Replaces whatever was kept under this id. The new row starts out as not corrected, so
   * remembering a moment again also takes it off the corrected list.
   */
  remember(moment: RememberedMoment, learnt: Learnt, statements?: readonly Statement[]): void;
  /** The words of the moment were corrected; what is kept of it stays until they are read. */
  correct(momentId: number, isCorrected?: boolean): void;
  /** Moments whose corrected words nobody has read yet. */
  corrected(): number[];
  /**
   * An unknown id is no error; nothing is deleted then.
   */
  forget(momentId: number): void;
  /** The best first. A passage and its neighbours should have as many words of the phrases as possible. */
  search(userId: number, phrases: readonly string[], where?: SearchedPlaces): FoundPassage[];
  /** The passage with what was said before and after it, as far as there is room. */
  around(passage: Pick<FoundPassage, 'id' | 'momentId' | 'quote'>, letters: number): FoundPassage[];
  /** What somebody said last, moment by moment, the longest first. */
  latestOf(userId: number, speaker: string, count: number, span?: Span): FoundPassage[];
  /** What the newest moments were about. */
  recent(userId: number, count: number): Recollection[];
  /**
   * Those of the newest moments first, each with the moment it comes from.
   */
  facts(userId: number): RememberedFact[];
  /** With whom the user spoke in the newest moments, the latest first. */
  speakers(userId: number, count: number, span?: Span): Encounter[];
  /**
   * Adds up the milliseconds for each speech function; a span without moments gives zeros.
   */
  spokenMs(userId: number, span: Span): Record<SpeechFunction, number>;
}

export interface Encounter {
  speaker: string;
  momentId: number;
  occurredAt: number;
}

/** Of short passages. */
const mostFollowing = 40;
/** "Then the twentieth": the reason was given before. */
const saidBefore = 3;
/**
 * Counts moments that have facts, not single facts: one moment may bring several.
 */
const mostFacts = 300;

export function createRecollections(database: Database): Recollections {
  // Later entries alter the table that the first one creates, so their order matters. Each name in
  // speechFunctions becomes a column, and the insert and the sums below use the same names; a new
  // name therefore also needs a column in tables that already exist.
  database.tables('recollections', [
    `CREATE TABLE recollections (
       moment_id INTEGER PRIMARY KEY,
       user_id INTEGER NOT NULL,
       occurred_at INTEGER NOT NULL,
       topics TEXT NOT NULL,
       thoughts TEXT NOT NULL,
       -- NULL for the many moments that tell nothing about the user
       facts TEXT,
       ${speechFunctions.map((purpose) => `${purpose}_ms INTEGER NOT NULL`).join(', ')}
     ) STRICT;
     CREATE INDEX recollections_by_time ON recollections (user_id, occurred_at);
     CREATE INDEX recollections_with_facts ON recollections (user_id, occurred_at) WHERE facts IS NOT NULL;
     CREATE TABLE passages (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       moment_id INTEGER NOT NULL REFERENCES recollections (moment_id) ON DELETE CASCADE,
       speaker TEXT NOT NULL,
       is_user INTEGER NOT NULL,
       start_ms INTEGER NOT NULL,
       text TEXT NOT NULL
     ) STRICT;
     CREATE INDEX passages_of_moment ON passages (moment_id);
     -- Holds no text of its own. Owner and day are words like the others, so that nothing else needs to be looked at.
     CREATE VIRTUAL TABLE passage_words USING fts5 (
       place, speaker, words, content = '', contentless_delete = 1, tokenize = 'porter unicode61 remove_diacritics 2'
     );
     CREATE TRIGGER passage_forgotten AFTER DELETE ON passages BEGIN
       DELETE FROM passage_words WHERE rowid = old.id;
     END`,
    `ALTER TABLE recollections ADD COLUMN is_corrected INTEGER NOT NULL DEFAULT 0;
     CREATE INDEX recollections_corrected ON recollections (moment_id) WHERE is_corrected = 1`,
    `-- For what the minutes say: the words that it rests on
     ALTER TABLE passages ADD COLUMN quote TEXT`,
  ]);
  // The passages follow through ON DELETE CASCADE, and the trigger then removes their words.
  // SQLite cascades only while foreign keys are enabled on the connection.
  const forget = database.prepare('DELETE FROM recollections WHERE moment_id = ?');
  const correct = database.prepare('UPDATE recollections SET is_corrected = ? WHERE moment_id = ?');
  const corrected = database
    .prepare<[], number>('SELECT moment_id FROM recollections WHERE is_corrected = 1')
    .pluck();
  const insert = database.prepare(
    `INSERT INTO recollections (moment_id, user_id, occurred_at, topics, thoughts, facts,
       ${speechFunctions.map((purpose) => `${purpose}_ms`).join(', ')})
     VALUES (@id, @userId, @occurredAt, @topics, @thoughts, @facts,
       ${speechFunctions.map((purpose) => `@${purpose}`).join(', ')})`,
  );
  const insertPassage = database.prepare(
    'INSERT INTO passages (moment_id, speaker, is_user, start_ms, text, quote) VALUES (?, ?, ?, ?, ?, ?)',
  );
  const insertWords = database.prepare(
    'INSERT INTO passage_words (rowid, place, speaker, words) VALUES (?, ?, ?, ?)',
  );
  // Ids grow in the order in which the lines were inserted, so ordering by id gives the order of
  // speech. The moment is checked as well, because an id a little lower may belong to another
  // moment.
  const following = database.prepare<[number, number, number], PassageRow>(
    `SELECT passages.*, occurred_at FROM passages JOIN recollections USING (moment_id)
     WHERE id >= ? AND moment_id = ? AND quote IS NULL ORDER BY id LIMIT ?`,
  );
  // In SQLite, CROSS JOIN fixes the order of the loops: first the user's moments in the span, then
  // the passages of each.
  const latestOf = database.prepare<[object], PassageRow>(
    `SELECT passages.*, occurred_at FROM recollections CROSS JOIN passages USING (moment_id)
     WHERE user_id = @userId AND occurred_at >= @from AND occurred_at < @to AND speaker = @speaker
     ORDER BY occurred_at DESC, length(text) DESC LIMIT @count`,
  );
  // The id decides between moments of the same instant, so the order is the same on each read.
  const recent = database.prepare<
    [number, number],
    { momentId: number; occurredAt: number; topics: string; thoughts: string }
  >(
    `SELECT moment_id, occurred_at, topics, thoughts FROM recollections WHERE user_id = ?
     ORDER BY occurred_at DESC, moment_id DESC LIMIT ?`,
  );
  const withFacts = database.prepare<
    [number, number],
    { momentId: number; occurredAt: number; facts: string }
  >(
    `SELECT moment_id, occurred_at, facts FROM recollections WHERE user_id = ? AND facts IS NOT NULL
     ORDER BY occurred_at DESC LIMIT ?`,
  );
  // With max(), SQLite takes the bare moment_id from the row that holds the maximum, so it is the
  // speaker's latest moment. The count limits the moments looked at, not the people: 5 moments may
  // yield 8 speakers or none. Statements have no speaker and drop out.
  const speakers = database.prepare<[object], Encounter>(
    `SELECT speaker, moment_id, max(occurred_at) AS occurredAt
     FROM passages JOIN recollections USING (moment_id)
     WHERE speaker <> '' AND NOT is_user AND moment_id IN
       (SELECT moment_id FROM recollections
        WHERE user_id = @userId AND occurred_at >= @from AND occurred_at < @to
        ORDER BY occurred_at DESC LIMIT @count)
     GROUP BY speaker ORDER BY occurredAt DESC`,
  );
  // A sum without GROUP BY gives exactly one row even if no moment matches, and ifnull turns its
  // NULLs into 0.
  const spoken = database.prepare<[number, number, number], Record<SpeechFunction, number>>(
    `SELECT ${speechFunctions.map((purpose) => `ifnull(sum(${purpose}_ms), 0) AS ${purpose}`).join(', ')}
     FROM recollections WHERE user_id = ? AND occurred_at >= ? AND occurred_at < ?`,
  );

  return {
    remember: database.transaction(
      (
        { id, userId, occurredAt }: RememberedMoment,
        learnt: Learnt,
        statements: readonly Statement[] = [],
      ) => {
        const { passages, topics, thoughts, facts, spokenMs } = learnt;
        // Clears the old row first, since the moment id is the primary key and a second insert
        // would fail. Inside the transaction, a later error brings the old state back.
        forget.run(id);
        // No facts are stored as NULL rather than "[]", which keeps such moments out of the
        // partial index. Times are rounded because a STRICT integer column refuses fractions:
        // 1200.6 becomes 1201, and a missing one 0.
        insert.run({
          id,
          userId,
          occurredAt: occurredAt.getTime(),
          topics: JSON.stringify(topics),
          thoughts: JSON.stringify(thoughts),
          facts: facts.length > 0 ? JSON.stringify(facts) : null,
          ...Object.fromEntries(
            speechFunctions.map((purpose) => [purpose, Math.round(spokenMs[purpose] ?? 0)]),
          ),
        });
        // The user and the UTC day, written as two words. The search puts them into the same
        // full-text query, so it must build them with the same functions.
        const place = `${ownerWord(userId)} ${dayWord(occurredAt)}`;
        for (const { speaker, isUser, startMs, text } of passages) {
          // The text is stored as it was said; only the index gets the findable form.
          const row = insertPassage.run(id, speaker, isUser ? 1 : 0, startMs, text, null);
          // The rowid has to be the passage id: the trigger deletes by it, and the search reads
          // passages by it.
          insertWords.run(row.lastInsertRowid, place, findable(speaker), findable(text));
        }
        // Must come after the spoken lines. The search recognises a statement by an id above the
        // last spoken line of its moment, and then gives it no neighbours.
        for (const { text, quote } of statements) {
          const row = insertPassage.run(id, '', 0, 0, text, quote);
          insertWords.run(row.lastInsertRowid, place, '', findable(text));
        }
      },
    ),

    correct: (momentId, isCorrected = true) => void correct.run(isCorrected ? 1 : 0, momentId),
    corrected: () => corrected.all(),
    forget: (momentId) => void forget.run(momentId),

    search: createSearch(database),

    around({ id, momentId, quote }, letters) {
      // A statement was not spoken at any point of the conversation, so nothing stands around it.
      if (quote !== undefined) return [];
      // For passage 20 the reading starts at id 17, or later if the moment begins later.
      const passages = following.all(id - saidBefore, momentId, mostFollowing).map((row) => toPassage(row));
      let length = 0;
      // The length is added before the index is checked, so the first two passages count but are
      // not cut off. With room for 100 letters, lengths of 60, 50 and 30 add up to 60, 110 and
      // 140: the end is index 2, and two passages remain.
      const end = passages.findIndex(({ text }, index) => (length += lengthOf(text)) > letters && index > 1);
      return end < 0 ? passages : passages.slice(0, end);
    },

    latestOf: (userId, speaker, count, span = everything) =>
      latestOf.all({ userId, speaker, count, ...span }).map((row) => toPassage(row)),

    recent: (userId, count) =>
      recent.all(userId, count).map(({ momentId, occurredAt, topics, thoughts }) => ({
        momentId,
        occurredAt,
        topics: JSON.parse(topics) as Learnt['topics'],
        thoughts: JSON.parse(thoughts) as Learnt['thoughts'],
      })),

    // The moment's id and time are written after the fact's own fields and win over fields of the
    // same name.
    facts: (userId) =>
      withFacts.all(userId, mostFacts).flatMap(({ momentId, occurredAt, facts }) =>
        (JSON.parse(facts) as LearntFact[]).map((fact) => ({
          ...fact,
          momentId,
          occurredAt,
        })),
      ),

    speakers: (userId, count, span = everything) => speakers.all({ userId, count, ...span }),

    spokenMs: (userId, { from, to }) => spoken.get(userId, from, to)!,
  };
}
