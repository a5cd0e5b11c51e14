// Finds moments by what stands in them: any piece of a word, in every script, newest first.
import type { Database } from '../core/database';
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

/** Found together with the words, so that nobody's search goes through the moments of others. */
function marksOf({ userId, type }: Pick<Moment, 'userId' | 'type'>): string[] {
  return type ? [`user${userId}`, `type${type}`] : [`user${userId}`];
}

/** Each once: how often a word was said makes no difference. */
function wordsIn(text: string): string[][] {
  const words = text
    .normalize('NFKC')
    .toLowerCase()
    .match(/[\p{L}\p{N}]+/gu);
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
