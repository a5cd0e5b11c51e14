// Finds moments by what stands in them: any piece of a word, in every script, newest first.
import type { Database } from '../core/database';

export interface MomentSearch {
  /** What can be found of a moment from now on. */
  index(momentId: number, userId: number, text: string): void;
  /** Before the moment itself goes. */
  remove(momentId: number): void;
  /** For `moment_words MATCH`; undefined when the query holds no letter and no digit. */
  matchOf(userId: number, query: string): string | undefined;
}

/** Three letters are rare enough to find a word quickly. Shorter queries go by the beginnings of these pieces. */
const pieceLength = 3;

export function createMomentSearch(database: Database): MomentSearch {
  // The rows are numbered by `moments.place`: what matches comes newest first, without sorting.
  database.tables('moment search', [
    `CREATE VIRTUAL TABLE moment_words USING fts5 (
       owner, pieces, content = '', contentless_delete = 1, prefix = '1 2', tokenize = 'unicode61'
     )`,
  ]);
  const remove = database.prepare(
    'DELETE FROM moment_words WHERE rowid = (SELECT place FROM moments WHERE id = ?)',
  );
  const insert = database.prepare(
    'INSERT INTO moment_words (rowid, owner, pieces) SELECT place, ?, ? FROM moments WHERE id = ?',
  );

  return {
    index(momentId, userId, text) {
      remove.run(momentId);
      insert.run(
        ownerOf(userId),
        wordsIn(text)
          .map((word) => piecesOf(word).join(' '))
          .join(' '),
        momentId,
      );
    },
    remove: (momentId) => void remove.run(momentId),
    matchOf(userId, query) {
      const words = wordsIn(query);
      if (words.length === 0) return undefined;
      return `owner : ${ownerOf(userId)} AND pieces : (${words.map(matchOfWord).join(' AND ')})`;
    },
  };
}

function ownerOf(userId: number): string {
  return `user${userId}`;
}

function wordsIn(text: string): string[][] {
  const words = text
    .normalize('NFKC')
    .toLowerCase()
    .match(/[\p{L}\p{N}]+/gu);
  return (words ?? []).map((word) => [...word]);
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
