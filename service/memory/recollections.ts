// Keeps what was learnt from the moments, and finds again what was said.
import type { Database } from '../core/database';
import { lengthOf } from '../minutes/wording';
import { speechFunctions, type Learnt, type LearntFact, type SpeechFunction } from './learn';

export interface RememberedMoment {
  id: number;
  userId: number;
  /** When it was recorded or written. */
  occurredAt: Date;
}

export interface FoundPassage {
  id: number;
  momentId: number;
  /** Empty when nobody knows. */
  speaker: string;
  isUser: boolean;
  text: string;
  startMs: number;
  /** When the moment began, in milliseconds since the epoch. */
  occurredAt: number;
  /** For what the minutes say: the words that it rests on. */
  quote?: string;
  /** From 0 to 1: how much of what was looked for stands in or near it. Rare words count more. */
  match: number;
}

/** What the minutes say in words of their own. */
export interface Statement {
  text: string;
  quote: string;
}

export type Recollection = Pick<Learnt, 'topics' | 'thoughts'> & { momentId: number; occurredAt: number };
export type RememberedFact = LearntFact & { momentId: number; occurredAt: number };

/** From the first instant to the last, in milliseconds since the epoch; the last is not part of it. */
export interface Span {
  from: number;
  to: number;
}

/** All that can be. */
export const everything: Span = { from: 0, to: 2 ** 42 };

export interface Recollections {
  remember(moment: RememberedMoment, learnt: Learnt, statements?: readonly Statement[]): void;
  /** The words of the moment were corrected; what is kept of it stays until they are read. */
  correct(momentId: number, isCorrected?: boolean): void;
  /** Moments whose corrected words nobody has read yet. */
  corrected(): number[];
  forget(momentId: number): void;
  /** The best first. `words` are phrases of which a passage and its neighbours should have as many as possible. */
  search(userId: number, words: readonly string[], where?: SearchedPlaces): FoundPassage[];
  /** The passage with the one before it, and what was said then, as far as there is room. */
  around(passage: Pick<FoundPassage, 'id' | 'momentId' | 'quote'>, letters: number): FoundPassage[];
  /** What somebody said last, moment by moment, the longest first. */
  latestOf(userId: number, speaker: string, count: number, span?: Span): FoundPassage[];
  /** What the newest moments were about. */
  recent(userId: number, count: number): Recollection[];
  facts(userId: number): RememberedFact[];
  /** With whom the user spoke in the newest moments, the latest first. */
  speakers(userId: number, count: number, span?: Span): Encounter[];
  spokenMs(userId: number, span: Span): Record<SpeechFunction, number>;
}

export interface SearchedPlaces {
  span?: Span;
  speaker?: string;
  /** Tells the moments in whose title a word stands: that counts for all that was said there. */
  titled?: (word: string) => readonly number[];
}

export interface Encounter {
  speaker: string;
  momentId: number;
  occurredAt: number;
}

interface PassageRow extends Omit<FoundPassage, 'isUser' | 'match' | 'quote'> {
  isUser: number;
  quote: string | null;
}

function toPassage({ isUser, quote, ...row }: PassageRow, match = 0): FoundPassage {
  return { ...row, isUser: isUser === 1, quote: quote ?? undefined, match };
}

/** So many are looked at closely. */
const candidates = 400;
/** The newest, of a word that is in everybody's mouth. */
const mostHits = 5000;
/** What a word is worth for the passage in which it stands, and for those further and further away: some 300 words. */
const nearness = [0.5, 0.3, 0.25, 0.2, 0.15, 0.1];
/** For all that was said in a moment with the word in its title. */
const nearTitle = 0.3;
/** From here on, a passage is about the word. */
const near = 0.25;
/** Of short passages. */
const mostFollowing = 40;
const mostFacts = 300;

export function createRecollections(database: Database): Recollections {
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
  const hitsOf = database.prepare<[string, number], { id: number; momentId: number }>(
    `SELECT id, moment_id FROM passage_words JOIN passages ON id = passage_words.rowid
     WHERE passage_words MATCH ? ORDER BY passage_words.rowid DESC LIMIT ?`,
  );
  const newestPassage = database.prepare<[], number>('SELECT ifnull(max(id), 0) FROM passages').pluck();
  const idsOf = database.prepare<[number], { first: number; last: number }>(
    'SELECT ifnull(min(id), 1) AS first, ifnull(max(id), 0) AS last FROM passages WHERE moment_id = ?',
  );
  const following = database.prepare<[number, number, number], PassageRow>(
    `SELECT passages.*, occurred_at FROM passages JOIN recollections USING (moment_id)
     WHERE id >= ? AND moment_id = ? AND quote IS NULL ORDER BY id LIMIT ?`,
  );
  const passagesWithIds = database.prepare<[string], PassageRow>(
    `SELECT passages.*, occurred_at FROM passages JOIN recollections USING (moment_id)
     WHERE id IN (SELECT value FROM json_each(?))`,
  );
  const latestOf = database.prepare<[object], PassageRow>(
    `SELECT passages.*, occurred_at FROM recollections CROSS JOIN passages USING (moment_id)
     WHERE user_id = @userId AND occurred_at >= @from AND occurred_at < @to AND speaker = @speaker
     ORDER BY occurred_at DESC, length(text) DESC LIMIT @count`,
  );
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
  const speakers = database.prepare<[object], Encounter>(
    `SELECT speaker, moment_id, max(occurred_at) AS occurredAt
     FROM passages JOIN recollections USING (moment_id)
     WHERE speaker <> '' AND NOT is_user AND moment_id IN
       (SELECT moment_id FROM recollections
        WHERE user_id = @userId AND occurred_at >= @from AND occurred_at < @to
        ORDER BY occurred_at DESC LIMIT @count)
     GROUP BY speaker ORDER BY occurredAt DESC`,
  );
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
        forget.run(id);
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
        const place = `${ownerWord(userId)} ${dayWord(occurredAt)}`;
        for (const { speaker, isUser, startMs, text } of passages) {
          const row = insertPassage.run(id, speaker, isUser ? 1 : 0, startMs, text, null);
          insertWords.run(row.lastInsertRowid, place, findable(speaker), findable(text));
        }
        for (const { text, quote } of statements) {
          const row = insertPassage.run(id, '', 0, 0, text, quote);
          insertWords.run(row.lastInsertRowid, place, '', findable(text));
        }
      },
    ),

    correct: (momentId, isCorrected = true) => void correct.run(isCorrected ? 1 : 0, momentId),
    corrected: () => corrected.all(),
    forget: (momentId) => void forget.run(momentId),

    search(userId, words, { span, speaker, titled = () => [] } = {}) {
      const place = span ? `${ownerWord(userId)} AND (${dayWords(span).join(' OR ')})` : ownerWord(userId);
      const newest = newestPassage.get()!;
      const bounds = new Map<number, { first: number; last: number }>();
      const idsIn = (momentId: number) => {
        if (!bounds.has(momentId)) bounds.set(momentId, idsOf.get(momentId)!);
        return bounds.get(momentId)!;
      };
      const found = new Map<number, { score: number; match: number }>();
      let most = 0;
      for (const [phrase, word] of new Map(words.map((one) => [quoted(one), one]))) {
        if (phrase === '""') continue;
        const worth = new Map<number, number>();
        const add = (id: number, more: number) => worth.set(id, 1 - (1 - (worth.get(id) ?? 0)) * (1 - more));
        const hits = hitsOf.all(`place : (${place}) AND {speaker words} : ${phrase}`, mostHits);
        for (const { id, momentId } of hits) {
          const { first, last } = idsIn(momentId);
          for (const [distance, more] of nearness.entries()) {
            if (id + distance <= last) add(id + distance, more);
            if (distance > 0 && id - distance >= first) add(id - distance, more);
          }
        }
        const titles = titled(word);
        for (const momentId of titles) {
          const { first, last } = idsIn(momentId);
          for (let id = first; id <= last; id += 1) add(id, nearTitle);
        }
        const weight = Math.log(1 + newest / (hits.length + titles.length + 0.5));
        most += weight;
        for (const [id, value] of worth) {
          const { score, match } = found.get(id) ?? { score: 0, match: 0 };
          found.set(id, { score: score + value * weight, match: match + (value >= near ? weight : 0) });
        }
      }
      const best = [...found].sort(([, one], [, other]) => other.score - one.score);
      const rank = new Map(best.map(([id], index) => [id, index]));
      return passagesWithIds
        .all(JSON.stringify(best.slice(0, candidates).map(([id]) => id)))
        .filter(({ occurredAt, speaker: by }) => {
          const isInTime = !span || (occurredAt >= span.from && occurredAt < span.to);
          return isInTime && (!speaker || by === speaker);
        })
        .map((row) => toPassage(row, found.get(row.id)!.match / most))
        .sort((one, other) => rank.get(one.id)! - rank.get(other.id)!);
    },

    around({ id, momentId, quote }, letters) {
      if (quote !== undefined) return [];
      const passages = following.all(id - 1, momentId, mostFollowing).map((row) => toPassage(row));
      let length = 0;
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

function ownerWord(userId: number): string {
  return `user${userId}`;
}

function dayWord(date: Date): string {
  return `d${date.toISOString().slice(0, 10).replaceAll('-', '')}`;
}

const dayMs = 24 * 60 * 60 * 1000;
const mostDays = 62;

/** Every day that the span touches; for a long one its months, as beginnings of days. */
function dayWords({ from, to }: Span): string[] {
  const isLong = to - from > mostDays * dayMs;
  const words = new Set<string>();
  for (let day = from; day < to + dayMs; day += dayMs) {
    const word = dayWord(new Date(day));
    words.add(isLong ? `${word.slice(0, -2)}*` : word);
  }
  return [...words];
}

/** Scripts without spaces are found by pairs of characters, since nothing says where their words begin. */
function findable(text: string): string {
  return text
    .normalize('NFKC')
    .replace(/[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー]+/gu, (run) => {
      const characters = [...run];
      const pairs = characters.slice(1).map((character, index) => (characters[index] ?? '') + character);
      return ` ${(pairs.length > 0 ? pairs : characters).join(' ')} `;
    });
}

/** A phrase for the full-text search, in which nothing is an operator. */
function quoted(words: string): string {
  return `"${findable(words)
    .replace(/[^\p{L}\p{N}\p{M}]+/gu, ' ')
    .trim()}"`;
}
