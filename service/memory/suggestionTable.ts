// How suggestions lie in the database, each with the moments that speak for it.
import { fromBinary, toBinary } from '@bufbuild/protobuf';
import {
  SuggestionCandidateSchema,
  type SuggestionCandidate,
  type SuggestionKind,
} from '../../src/schema/gen/suggestion/v1/payload_pb';
import type { Database } from '../core/database';
import { newEtag } from '../core/etags';

/**
 * A row begins as 'open'. Decided rows stay in the table, since their `dedupeKey` is what keeps
 * the same thing from being proposed again.
 */
type State = 'open' | 'accepted' | 'dismissed';

/**
 * What `SELECT *` yields, with the columns in camel case. `etag` and `updatedAt` change together
 * when a moment says something new, whereas a decision moves only `updatedAt`. `firstSuggestedAt`
 * is never written again after the insert.
 */
export interface SuggestionRow {
  id: number;
  kind: SuggestionKind;
  dedupeKey: string;
  state: State;
  etag: string;
  firstSuggestedAt: number;
  updatedAt: number;
}

/** `kind` and `momentId` are 0 for all; the others tell after which suggestion the page begins. */
interface OpenBefore {
  userId: number;
  kind: SuggestionKind;
  momentId: bigint;
  updatedAt: number;
  id: number;
}

/** A colleague's voice is in thousands of moments; what the newest ones tell of it is enough. */
const mostSources = 50;
/** Nobody reads further than this. */
const mostRead = 1000;

/**
 * Sets up both tables and prepares the statements once; the object returned is the way to them. A
 * suggestion's content isn't in its own row but in the candidates of its sources, so whoever wants
 * to show it has to read these too.
 */
export function createSuggestionTable(database: Database) {
  database.tables('suggestions', [
    `CREATE TABLE suggestions (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       user_id INTEGER NOT NULL REFERENCES users (id),
       kind INTEGER NOT NULL,
       dedupe_key TEXT NOT NULL,
       state TEXT NOT NULL,
       etag TEXT NOT NULL,
       first_suggested_at INTEGER NOT NULL,
       updated_at INTEGER NOT NULL,
       UNIQUE (user_id, dedupe_key)
     ) STRICT;
     CREATE INDEX suggestions_in_order ON suggestions (user_id, state, updated_at, id);
     CREATE TABLE suggestion_sources (
       suggestion_id INTEGER NOT NULL REFERENCES suggestions (id) ON DELETE CASCADE,
       moment_id INTEGER NOT NULL,
       candidate BLOB NOT NULL,
       PRIMARY KEY (suggestion_id, moment_id)
     ) STRICT, WITHOUT ROWID;
     CREATE INDEX suggestion_sources_of_moment ON suggestion_sources (moment_id)`,
  ]);
  const byKey = database.prepare<[number, string], SuggestionRow>(
    'SELECT * FROM suggestions WHERE user_id = ? AND dedupe_key = ?',
  );
  // The id comes as the client wrote it. SQLite compares the text with the integer column as a
  // number, so '12' finds row 12 and a text that is no number finds nothing.
  const byId = database.prepare<[number, string], SuggestionRow>(
    'SELECT * FROM suggestions WHERE user_id = ? AND id = ?',
  );
  // The pair is compared as a whole: after (500, 7) come (500, 6) and (499, 90), but not (500, 8).
  // Without the id, rows of the same millisecond would be lost or repeated between two pages.
  const openBefore = database.prepare<[OpenBefore], SuggestionRow>(
    `SELECT * FROM suggestions WHERE user_id = @userId AND state = 'open' AND (updated_at, id) < (@updatedAt, @id)
       AND @kind IN (0, kind)
       AND (@momentId = 0 OR id IN (SELECT suggestion_id FROM suggestion_sources WHERE moment_id = @momentId))
     ORDER BY updated_at DESC, id DESC LIMIT ${mostRead}`,
  );
  // A list can't be bound to one parameter, so the kinds come as JSON text and `json_each` makes
  // rows of them.
  const newestOpen = database.prepare<[object], SuggestionRow>(
    `SELECT * FROM suggestions WHERE user_id = @userId AND state = 'open'
       AND (@kinds = '[]' OR kind IN (SELECT value FROM json_each(@kinds)))
     ORDER BY updated_at DESC, id DESC LIMIT ${mostRead}`,
  );
  const insert = database.prepare(
    `INSERT INTO suggestions (user_id, kind, dedupe_key, state, etag, first_suggested_at, updated_at)
     VALUES (@userId, @kind, @dedupeKey, 'open', @etag, @now, @now)`,
  );
  const touch = database.prepare('UPDATE suggestions SET etag = ?, updated_at = ? WHERE id = ?');
  const decide = database.prepare('UPDATE suggestions SET state = ?, updated_at = ? WHERE id = ?');
  // Whatever is counted or merged from these rows ends at the limit: with 80 moments, the 50 with
  // the highest ids are seen.
  const sourcesOf = database.prepare<[number], { momentId: number; candidate: Buffer }>(
    `SELECT moment_id, candidate FROM suggestion_sources WHERE suggestion_id = ?
     ORDER BY moment_id DESC LIMIT ${mostSources}`,
  );
  const ofMoment = database
    .prepare<[number], number>('SELECT suggestion_id FROM suggestion_sources WHERE moment_id = ?')
    .pluck();
  const source = database
    .prepare<[number, number], Buffer>(
      'SELECT candidate FROM suggestion_sources WHERE suggestion_id = ? AND moment_id = ?',
    )
    .pluck();
  const insertSource = database.prepare('INSERT OR REPLACE INTO suggestion_sources VALUES (?, ?, ?)');
  const removeSource = database.prepare(
    'DELETE FROM suggestion_sources WHERE suggestion_id = ? AND moment_id = ?',
  );
  // Decided suggestions are spared even without a source, or the next moment could propose them
  // afresh.
  const removeUnfounded = database.prepare(
    `DELETE FROM suggestions WHERE id = ? AND state = 'open'
       AND NOT EXISTS (SELECT 1 FROM suggestion_sources WHERE suggestion_id = suggestions.id)`,
  );

  return {
    withKey: (userId: number, dedupeKey: string) => byKey.get(userId, dedupeKey),
    withId: (userId: number, id: string) => byId.get(userId, id),
    /** The latest first. */
    openBefore: (place: OpenBefore) => openBefore.all(place),
    /** Without kinds, those of all. */
    newestOpen: (userId: number, kinds: readonly SuggestionKind[]) =>
      newestOpen.all({ userId, kinds: JSON.stringify(kinds) }),
    // The new row has no source yet. The caller has to follow with `keepSource`, as a row without
    // one has nothing to show.
    add: (suggestion: Pick<SuggestionRow, 'kind' | 'dedupeKey'> & { userId: number; now: number }) =>
      Number(insert.run({ ...suggestion, etag: newEtag() }).lastInsertRowid),
    decide: (id: number, state: State) => void decide.run(state, Date.now(), id),
    /** The newest moments first, with what each proposed. */
    sourcesOf: (id: number) =>
      sourcesOf.all(id).map(({ momentId, candidate }) => ({
        momentId,
        candidate: fromBinary(SuggestionCandidateSchema, candidate),
      })),
    /** The suggestions for which a moment speaks. */
    ofMoment: (momentId: number) => ofMoment.all(momentId),
    /** Answers whether the moment says something new. */
    keepSource(id: number, momentId: number, candidate: SuggestionCandidate, now: number): boolean {
      // Compared in binary form, so a change in any field that is written counts as new.
      const words = Buffer.from(toBinary(SuggestionCandidateSchema, candidate));
      // With the same bytes nothing is written, and an etag that a client already holds stays
      // good. Without a source from this moment there is nothing to compare, and it goes on.
      if (source.get(id, momentId)?.equals(words)) return false;
      insertSource.run(id, momentId, words);
      // The new etag makes an acceptance based on the former content fail, and the new time moves
      // the suggestion to the front of the lists.
      touch.run(newEtag(), now, id);
      return true;
    },
    /** An open suggestion for which nothing speaks any more goes with it. */
    removeSource(id: number, momentId: number): void {
      // The source has to go first, for the second statement looks whether there are any left.
      removeSource.run(id, momentId);
      removeUnfounded.run(id);
    },
  };
}
