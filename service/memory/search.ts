// Finds where in the moments something was spoken of.
import type { Database } from '../core/database';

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
  /** For comparing it with what the same search found elsewhere. */
  score: number;
}

/** From the first instant to the last, in milliseconds since the epoch; the last is not part of it. */
export interface Span {
  from: number;
  to: number;
}

/** All that can be. */
export const everything: Span = { from: 0, to: 2 ** 42 };

export interface SearchedPlaces {
  span?: Span;
  speaker?: string;
  /** Tells the moments in whose title a word stands: that counts for all that was said there. */
  titled?: (word: string) => readonly number[];
}

export interface PassageRow extends Omit<FoundPassage, 'isUser' | 'match' | 'score' | 'quote'> {
  isUser: number;
  quote: string | null;
}

export function toPassage(
  { isUser, quote, ...row }: PassageRow,
  { match, score } = { match: 0, score: 0 },
): FoundPassage {
  return { ...row, isUser: isUser === 1, quote: quote ?? undefined, match, score };
}

/** Somebody may paste a whole letter; each word is looked up. */
const mostTerms = 60;
/** So many are looked at closely. */
const candidates = 400;
/** The newest, of a word that is in everybody's mouth. */
const mostHits = 5000;
/** What a word is worth for the passages before, with and after it: answers are given after it. */
const nearness = [
  ...[0.1, 0.15, 0.25, 0.35].map((worth, index) => [index - 4, worth] as const),
  ...[1, 0.8, 0.7, 0.6, 0.5, 0.45, 0.4, 0.35, 0.3].map((worth, index) => [index, worth] as const),
];
/** For everything else that was said in the same moment. */
const nearInMoment = 0.3;
/** For all that was said under a title with the word. */
const nearTitle = 0.8;
/** From here on, a passage is about the word. */
const isNear = 0.3;
/** Two words that stand side by side as in the question: "Engine two" is no other engine. */
const worthOfPair = 0.5;
/** A rare word counts far more than a usual one. */
const rarityPower = 1.5;

/** The first and the last passage that was said in a moment. */
interface Lines {
  first: number;
  last: number;
}

export function createSearch(database: Database) {
  const hitsOf = database
    .prepare<[string, number], number>(
      'SELECT rowid FROM passage_words WHERE passage_words MATCH ? ORDER BY rowid DESC LIMIT ?',
    )
    .pluck();
  const newestPassage = database.prepare<[], number>('SELECT ifnull(max(id), 0) FROM passages').pluck();
  const momentWith = database
    .prepare<[number], number>('SELECT moment_id FROM passages WHERE id = ?')
    .pluck();
  const linesOf = database.prepare<[number], Lines>(
    `SELECT ifnull(min(id), 1) AS first, ifnull(max(id), 0) AS last FROM passages
     WHERE moment_id = ? AND quote IS NULL`,
  );
  const passagesWithIds = database.prepare<[string], PassageRow>(
    `SELECT passages.*, occurred_at FROM passages JOIN recollections USING (moment_id)
     WHERE id IN (SELECT value FROM json_each(?))`,
  );

  /** Knows the neighbours of each passage, as far as they were asked for. */
  function createNeighbourhood(newest: number) {
    const momentAt = new Int32Array(newest + 1);
    const lines = new Map<number, Lines>();
    const linesIn = (momentId: number): Lines => {
      const known = lines.get(momentId) ?? linesOf.get(momentId)!;
      if (!lines.has(momentId)) momentAt.fill(momentId, known.first, known.last + 1);
      lines.set(momentId, known);
      return known;
    };
    return { linesIn, momentOf: (id: number) => momentAt[id] || momentWith.get(id)! };
  }

  return (
    userId: number,
    phrases: readonly string[],
    { span, speaker, titled = () => [] }: SearchedPlaces = {},
  ): FoundPassage[] => {
    const place = span ? `${ownerWord(userId)} AND (${dayWords(span).join(' OR ')})` : ownerWord(userId);
    const newest = newestPassage.get()!;
    const { linesIn, momentOf } = createNeighbourhood(newest);
    const scores = new Float32Array(newest + 1);
    const matches = new Float32Array(newest + 1);
    const inMoment = new Map<number, number>();
    let most = 0;
    for (const { words, share } of termsOf(phrases)) {
      const wanted = words.endsWith('*') ? `"${words.slice(0, -1)}" *` : `"${words}"`;
      const hits = hitsOf.all(`place : (${place}) AND {speaker words} : ${wanted}`, mostHits);
      const titles = titled(words.replace('*', ''));
      const weight = share * Math.log(1 + newest / (hits.length + titles.length + 0.5)) ** rarityPower;

      const worth = new Float32Array(newest + 1);
      for (const id of hits) {
        const lines = linesIn(momentOf(id));
        // What the minutes say comes after all lines, and has no neighbours.
        const { first, last } = id > lines.last ? { first: id, last: id } : lines;
        for (const [distance, value] of nearness) {
          const near = id + distance;
          if (near >= first && near <= last && value > worth[near]!) worth[near] = value;
        }
      }
      for (const { first, last } of titles.map(linesIn))
        for (let id = first; id <= last; id += 1) worth[id] = Math.max(worth[id]!, nearTitle);

      worth.forEach((value, id) => {
        if (value === 0) return;
        scores[id]! += value * weight;
        if (share === 1 && value >= isNear) matches[id]! += weight;
      });
      for (const momentId of new Set(hits.map(momentOf)))
        inMoment.set(momentId, (inMoment.get(momentId) ?? 0) + nearInMoment * weight);
      // Between two Chinese words stands a pair of characters that is none.
      const isWord = hits.length > 0 || !/\p{Script=Han}/u.test(words);
      if (share === 1 && isWord) most += weight;
    }
    return passagesWithIds
      .all(JSON.stringify(highest(scores, candidates)))
      .filter(({ occurredAt, speaker: by }) => {
        const isInTime = !span || (occurredAt >= span.from && occurredAt < span.to);
        return isInTime && (!speaker || by === speaker);
      })
      .map((row) => {
        const score = scores[row.id]! + (inMoment.get(row.momentId) ?? 0);
        return toPassage(row, { match: matches[row.id]! / most, score });
      })
      .sort((one, other) => other.score - one.score || other.id - one.id);
  };
}

/** Where the highest scores stand. */
function highest(scores: Float32Array, count: number): number[] {
  const found = scores.filter((score) => score > 0).sort();
  const least = found.at(-count) ?? found[0] ?? Infinity;
  const places: number[] = [];
  scores.forEach((score, place) => {
    if (score >= least) places.push(place);
  });
  return places.slice(-count);
}

export function ownerWord(userId: number): string {
  return `user${userId}`;
}

export function dayWord(date: Date): string {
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
export function findable(text: string): string {
  return text
    .normalize('NFKC')
    .replace(/[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー]+/gu, (run) => {
      const characters = [...run];
      const pairs = characters.slice(1).map((character, index) => (characters[index] ?? '') + character);
      return ` ${(pairs.length > 0 ? pairs : characters).join(' ')} `;
    });
}

interface Term {
  /** Letters and numbers; "rent*" stands for all words that begin so. */
  words: string;
  share: number;
}

/** Each word of the phrases once, and those that stand side by side also together. */
function termsOf(phrases: readonly string[]): Term[] {
  const terms = new Map<string, number>();
  for (const phrase of phrases) {
    const words = findable(phrase.toLowerCase()).match(/[\p{L}\p{N}\p{M}]+\*?/gu) ?? [];
    for (const [index, word] of words.entries()) {
      terms.set(word, 1);
      const pair = `${word} ${words[index + 1]}`;
      if (index + 1 < words.length && !word.endsWith('*') && !terms.has(pair)) terms.set(pair, worthOfPair);
    }
  }
  return [...terms].slice(0, mostTerms).map(([words, share]) => ({ words, share }));
}
