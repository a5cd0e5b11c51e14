// Finds moments by what stands in them: any piece of a word, in every script, newest first.
import type { Database } from '../core/database';
import { clip } from '../minutes/wording';
import type { Moment, MomentQuery } from './moment';

export interface MomentSearch {
  /** What can be found of a moment from now on. */
  index(moment: Moment, text: string): void;
  /** Before the moment itself goes. */
  remove(momentId: number): void;
  /** For `moment_words MATCH`; undefined when the query holds no letter and no digit. */
  matchOf(query: MomentQuery): string | undefined;
}

/** Three letters are rare enough to find a word quickly. Shorter queries go by the beginnings of these pieces. */
const pieceLength = 3;
/** All of a day of talk. More would keep everybody else waiting. */
const mostPieces = 100_000;
/** More than that is no search but a text that somebody pasted. */
const mostWords = 16;

export function createMomentSearch(database: Database): MomentSearch {
  const remove = database.prepare(
    'DELETE FROM moment_words WHERE rowid = (SELECT -place FROM moments WHERE id = ?)',
  );
  const insert = database.prepare(
    'INSERT INTO moment_words (rowid, marks, pieces) SELECT -place, ?, ? FROM moments WHERE id = ?',
  );

  return {
    index(moment, text) {
      const pieces = wordsIn(text).flatMap(piecesOf).slice(0, mostPieces).join(' ');
      remove.run(moment.id);
      insert.run(marksOf(moment).join(' '), pieces, moment.id);
    },
    remove: (momentId) => void remove.run(momentId),
    matchOf(query) {
      const words = wordsIn(query.query).slice(0, mostWords);
      if (words.length === 0) return undefined;
      return `marks : (${marksOf(query).join(' AND ')}) AND pieces : (${words.map(matchOfWord).join(' AND ')})`;
    },
  };
}

function plain(text: string): string {
  return text.normalize('NFKC').toLowerCase();
}

/** "Über" is found by "uber". */
function withoutAccents(text: string): string {
  return plain(text).normalize('NFD').replace(/\p{M}/gu, '').normalize('NFC');
}

/** What `passageIn` looks for. */
export function wordsOfQuery(query: string): string[] {
  return wordsIn(withoutAccents(query)).map((word) => word.join(''));
}

export function wordsFound(text: string, words: readonly string[]): string[] {
  const all = withoutAccents(text);
  return words.filter((word) => all.includes(word));
}

/** Little enough for a row of the list. */
const longestPassage = 160;
const mostBefore = 30;

/** Of the line that holds most of the words, the part where they begin; empty when none does. */
export function passageIn(lines: readonly string[], words: readonly string[]): string {
  let best = { line: '', found: [] as string[] };
  for (const line of lines) {
    const found = wordsFound(line, words);
    if (found.length > best.found.length) best = { line, found };
    if (found.length === words.length) break;
  }
  const { line, found } = best;
  const place = Math.min(line.length, ...found.map((word) => withoutAccents(line).indexOf(word)));
  if (place <= mostBefore) return clip(line, longestPassage);
  const start = Math.max(line.lastIndexOf(' ', place - mostBefore / 2) + 1, place - mostBefore);
  return `… ${clip(line.slice(start), longestPassage)}`;
}

/** Found together with the words, so that nobody's search goes through the moments of others. */
function marksOf({ userId, type }: Pick<Moment, 'userId' | 'type'>): string[] {
  return type ? [`user${userId}`, `type${type}`] : [`user${userId}`];
}

/** Each once: how often a word was said makes no difference. */
function wordsIn(text: string): string[][] {
  const words = plain(text).match(/[\p{L}\p{N}]+/gu);
  return [...new Set(words)].map((word) => [...word]);
}

/** "plan" → "pla", "lan", "an", "n": every piece of a word stands at the beginning of one of them. */
function piecesOf(word: string[]): string[] {
  return word.map((_letter, start) => word.slice(start, start + pieceLength).join(''));
}

function matchOfWord(word: string[]): string {
  if (word.length < pieceLength) return `"${word.join('')}"*`;
  return `"${piecesOf(word)
    .slice(0, 1 - pieceLength)
    .join(' ')}"`;
}
