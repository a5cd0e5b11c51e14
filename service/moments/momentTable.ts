// How moments and their sources lie in the database.
import type { SourceType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import type { Database } from '../core/database';
import type { Moment, MomentFilter, ProcessingError } from './moment';

/**
 * The statements name their columns in snake_case and these types in camelCase, so the code counts
 * on the database handing over rows with converted names. `assetId` is null for a source without a
 * file.
 */
export interface SourceRow {
  type: SourceType;
  text: string;
  uri: string;
  assetId: number | null;
  createdAt: number;
}

/**
 * The two fields that SQLite cannot hold as they are: an object lies there as JSON text, a boolean
 * as 0 or 1. `toMoment` and `toRow` translate.
 */
type MomentRow = Omit<Moment, 'processingError' | 'transcriptUserEdited'> & {
  processingError: string | null;
  transcriptUserEdited: number;
};

/**
 * Shared by all statements that read moments, so that `toMoment` gets the same fields from each.
 * `key` and `place` are not among them and never reach a `Moment`.
 */
const columns = `moments.id, moments.user_id, title, type, status, duration_sec, summary, occurred_at, created_at,
  updated_at, summary_run_id, processing_error, transcript_revision, transcript_user_edited`;

export function createMomentTable(database: Database) {
  // In `place` the time takes the upper 43 bits and the id the lower 20, together 63, so the
  // number stays positive. Time 1000 and id 3 give 1000 * 1048576 + 3 = 1048576003. Times before
  // 1970 count as 0. AUTOINCREMENT keeps the id of a deleted moment from being given to a new one.
  // The second entry alters the table that the first creates, so their order matters.
  database.tables('moments', [
    // `place` orders moments by their time, and by their age where that is the same.
    `CREATE TABLE moments (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       user_id INTEGER NOT NULL REFERENCES users (id),
       title TEXT NOT NULL,
       type INTEGER NOT NULL,
       status INTEGER NOT NULL,
       duration_sec INTEGER NOT NULL,
       summary TEXT NOT NULL,
       occurred_at INTEGER NOT NULL,
       created_at INTEGER NOT NULL,
       updated_at INTEGER NOT NULL,
       summary_run_id TEXT NOT NULL,
       processing_error TEXT,
       transcript_revision INTEGER NOT NULL,
       transcript_user_edited INTEGER NOT NULL,
       place INTEGER GENERATED ALWAYS AS
         ((min(max(occurred_at, 0), (1 << 43) - 1) << 20) | (id & ((1 << 20) - 1))) VIRTUAL
     ) STRICT;
     CREATE INDEX moments_in_order ON moments (user_id, place);
     CREATE INDEX moments_by_type ON moments (user_id, type, place, status);
     CREATE INDEX moments_by_status ON moments (user_id, status, place, type);
     CREATE TABLE moment_sources (
       id INTEGER PRIMARY KEY,
       moment_id INTEGER NOT NULL REFERENCES moments (id) ON DELETE CASCADE,
       type INTEGER NOT NULL,
       text TEXT NOT NULL,
       uri TEXT NOT NULL,
       asset_id INTEGER REFERENCES assets (id),
       created_at INTEGER NOT NULL,
       UNIQUE (moment_id, asset_id)
     ) STRICT;
     CREATE INDEX moment_sources_by_asset ON moment_sources (asset_id);
     CREATE TABLE moment_counts (
       user_id INTEGER NOT NULL,
       type INTEGER NOT NULL,
       status INTEGER NOT NULL,
       moments INTEGER NOT NULL,
       PRIMARY KEY (user_id, type, status)
     ) STRICT, WITHOUT ROWID;
     CREATE TRIGGER moment_added AFTER INSERT ON moments BEGIN
       INSERT INTO moment_counts VALUES (new.user_id, new.type, new.status, 1)
         ON CONFLICT DO UPDATE SET moments = moments + 1;
     END;
     CREATE TRIGGER moment_removed AFTER DELETE ON moments BEGIN
       UPDATE moment_counts SET moments = moments - 1
         WHERE (user_id, type, status) = (old.user_id, old.type, old.status);
     END;
     CREATE TRIGGER moment_changed AFTER UPDATE OF status ON moments WHEN old.status <> new.status BEGIN
       UPDATE moment_counts SET moments = moments - 1
         WHERE (user_id, type, status) = (old.user_id, old.type, old.status);
       INSERT INTO moment_counts VALUES (new.user_id, new.type, new.status, 1)
         ON CONFLICT DO UPDATE SET moments = moments + 1;
     END`,
    `ALTER TABLE moments ADD COLUMN key TEXT;
     CREATE INDEX moments_by_key ON moments (user_id, key) WHERE key IS NOT NULL`,
  ]);

  // For search.ts. The rows have the negative of `moments.place` as their number: what matches comes newest first, without
  // sorting, and in the direction in which the index reads fastest.
  database.tables('moment search', [
    `CREATE VIRTUAL TABLE moment_words USING fts5 (
       marks, pieces, content = '', contentless_delete = 1, prefix = '1 2', tokenize = 'unicode61'
     )`,
  ]);

  const find = database.prepare<[number | bigint], MomentRow>(`SELECT ${columns} FROM moments WHERE id = ?`);
  // A key counts only within its user, so two users may send the same one. Moments without a key
  // are not in the index that serves this.
  const withKey = database.prepare<[number, string], MomentRow>(
    `SELECT ${columns} FROM moments WHERE user_id = ? AND key = ?`,
  );
  const insert = database.prepare(
    `INSERT INTO moments (user_id, title, type, status, duration_sec, summary, occurred_at, created_at, updated_at,
       summary_run_id, processing_error, transcript_revision, transcript_user_edited, key)
     VALUES (@userId, @title, @type, @status, @durationSec, @summary, @occurredAt, @createdAt, @updatedAt,
       @summaryRunId, @processingError, @transcriptRevision, @transcriptUserEdited, @key)`,
  );
  // User, type and time are left out on purpose of the rules above: the trigger for
  // `moment_counts` watches the status only, and the search finds a moment by its `place`, which
  // is made from the time. Whoever lets one of them change has to carry the counts or the search
  // row along.
  const update = database.prepare(
    `UPDATE moments SET title = @title, status = @status, duration_sec = @durationSec, summary = @summary,
       updated_at = @updatedAt, summary_run_id = @summaryRunId, processing_error = @processingError,
       transcript_revision = @transcriptRevision, transcript_user_edited = @transcriptUserEdited
     WHERE id = @id`,
  );
  // The sources go with the moment through ON DELETE CASCADE, and the trigger takes it out of the
  // counts.
  const remove = database.prepare('DELETE FROM moments WHERE id = ?');
  // Adds up the few rows of `moment_counts` instead of counting moments. A filter of 0 fits every
  // row: with 3 moments of type 1 in one status and 2 in another, type 1 and status 0 give 5. The
  // sum of no rows is null, hence the `coalesce`.
  const count = database
    .prepare<[MomentFilter], number>(
      `SELECT coalesce(sum(moments), 0) FROM moment_counts
       WHERE user_id = @userId AND @type IN (0, type) AND @status IN (0, status)`,
    )
    .pluck();

  // One statement for each combination: an index serves only a condition that is always there.
  const pages = new Map(
    ['', 'type', 'status', 'type status'].map((filtered) => {
      const conditions = filtered.split(' ').filter(Boolean);
      const where = ['user_id = @userId', ...conditions.map((name) => `${name} = @${name}`)].join(' AND ');
      return [
        filtered,
        database.prepare<[MomentFilter & { limit: number; offset: number }], MomentRow>(
          // What is skipped is counted in the index, without reading the moments themselves.
          `SELECT ${columns} FROM moments WHERE id IN
             (SELECT id FROM moments WHERE ${where} ORDER BY place DESC LIMIT @limit OFFSET @offset)
           ORDER BY place DESC`,
        ),
      ];
    }),
  );

  const sources = database.prepare<[number], SourceRow>(
    `SELECT type, text, uri, asset_id, created_at
     FROM moment_sources WHERE moment_id = ? ORDER BY id`,
  );
  // UNIQUE (moment_id, asset_id) refuses the same file twice on one moment. Nulls count as
  // different in SQLite, so texts and links are not limited by it.
  const insertSource = database.prepare(
    `INSERT INTO moment_sources (moment_id, type, text, uri, asset_id, created_at)
     VALUES (@momentId, @type, @text, @uri, @assetId, @createdAt)`,
  );
  const usesOfAsset = database
    .prepare<[number], number>('SELECT count(*) FROM moment_sources WHERE asset_id = ?')
    .pluck();

  const matching = `moment_words JOIN moments ON user_id = @userId AND place = -moment_words.rowid
    WHERE moment_words MATCH @match AND @status IN (0, status)`;
  // The inner LIMIT ends the search early: with 1000 matches and a limit of 240 it stops at 240
  // and returns that.
  const countMatching = database
    .prepare<[MomentFilter & { match: string; limit: number }], number>(
      `SELECT count(*) FROM (SELECT 1 FROM ${matching} LIMIT @limit)`,
    )
    .pluck();
  // Ascending row numbers are descending places, so this is the same newest-first order as in
  // `pages`.
  const pageMatching = database.prepare<
    [MomentFilter & { match: string; limit: number; offset: number }],
    MomentRow
  >(`SELECT ${columns} FROM ${matching} ORDER BY moment_words.rowid LIMIT @limit OFFSET @offset`);

  return {
    find(id: number | bigint): Moment | undefined {
      const row = find.get(id);
      return row && toMoment(row);
    },
    withKey(userId: number, key: string): Moment | undefined {
      const row = withKey.get(userId, key);
      return row && toMoment(row);
    },
    // The key travels beside the moment because `Moment` has no field for it. What comes back is
    // put together from the given values and the new id, without reading the row again.
    insert({ key, ...moment }: Omit<Moment, 'id'> & { key?: string }): Moment {
      const { lastInsertRowid } = insert.run({ ...toRow(moment), key: key ?? null });
      return { ...moment, id: Number(lastInsertRowid) };
    },
    // Writes all changeable columns at once, so it needs the complete moment and not just the
    // changed fields.
    update: (moment: Moment) => void update.run(toRow(moment)),
    remove: (id: number) => void remove.run(id),
    count: (filter: MomentFilter) => count.get(filter) ?? 0,
    page(filter: MomentFilter, limit: number, offset: number): Moment[] {
      // Builds the name under which `pages` keeps its statement: type 2 with status 0 gives
      // 'type', both 0 give ''. The order has to stay type before status, as in the list there, or
      // the `get` finds nothing.
      const filtered = [filter.type && 'type', filter.status && 'status'].filter(Boolean).join(' ');
      return pages
        .get(filtered)!
        .all({ ...filter, limit, offset })
        .map(toMoment);
    },
    /** No further than `limit`. */
    countMatching: (filter: MomentFilter, match: string, limit: number) =>
      countMatching.get({ ...filter, match, limit }) ?? 0,
    pageMatching: (filter: MomentFilter, match: string, limit: number, offset: number): Moment[] =>
      pageMatching.all({ ...filter, match, limit, offset }).map(toMoment),
    sources: (momentId: number) => sources.all(momentId),
    insertSource: (momentId: number, source: SourceRow) => void insertSource.run({ ...source, momentId }),
    /** Whether several moments have it. */
    isAssetShared: (assetId: number) => (usesOfAsset.get(assetId) ?? 0) > 1,
  };
}

function toMoment({ processingError, transcriptUserEdited, ...row }: MomentRow): Moment {
  return {
    ...row,
    processingError: processingError ? (JSON.parse(processingError) as ProcessingError) : undefined,
    transcriptUserEdited: transcriptUserEdited === 1,
  };
}

/**
 * The type leaves out the id so that a moment not yet stored fits too. One that has an id keeps it
 * through the spread, and the UPDATE relies on that for its WHERE.
 */
function toRow({ processingError, transcriptUserEdited, ...moment }: Omit<Moment, 'id'>) {
  return {
    ...moment,
    processingError: processingError ? JSON.stringify(processingError) : null,
    transcriptUserEdited: transcriptUserEdited ? 1 : 0,
  };
}
