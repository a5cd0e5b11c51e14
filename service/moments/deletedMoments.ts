// Deleted moments: out of everybody's sight, kept for 30 days with all that belongs to them, and then removed with their files.
import { deserialize, serialize } from 'node:v8';
import { camelCase } from '../core/database';
import type { Service } from '../pieces';
import type { Asset } from './assets';

export interface DeletedMoment {
  momentId: number;
  userId: number;
  title: string;
  /** Milliseconds since the epoch. */
  deletedAt: number;
}

export interface DeletedMoments {
  /** Call it before the moment and its rows go. `files` are those that no other moment needs. */
  keep(moment: { id: number; userId: number; title: string }, files: readonly Asset[]): void;
  /** The latest first. */
  list(): DeletedMoment[];
  /** Puts the rows and the files of a moment back; answers whether it was still there. */
  bringBack(momentId: number): boolean;
}

/** What users are told before they delete. */
const keptForMs = 30 * 24 * 60 * 60 * 1000;
const lookEveryMs = 60 * 60 * 1000;

type Row = Record<string, unknown>;

interface Kept {
  files: string[];
  rows: [table: string, rows: Row[]][];
}

/** In the order in which they can be put back. Columns that only number the rows are left out: others have the numbers by then. */
const tables = [
  { name: 'moments', rows: 'id = ?', without: '' },
  { name: 'moment_sources', rows: 'moment_id = ?', without: 'id' },
  { name: 'transcripts', rows: 'moment_id = ?', without: '' },
  { name: 'transcript_segments', rows: 'moment_id = ?', without: '' },
  { name: 'runs', rows: 'moment_id = ? AND is_going = 0 ORDER BY number', without: 'number' },
];

export function createDeletedMoments({ database, objects, server }: Service): DeletedMoments {
  database.tables('deleted moments', [
    `CREATE TABLE deleted_moments (
       moment_id INTEGER PRIMARY KEY,
       user_id INTEGER NOT NULL REFERENCES users (id),
       title TEXT NOT NULL,
       deleted_at INTEGER NOT NULL,
       content BLOB NOT NULL
     ) STRICT;
     CREATE INDEX deleted_moments_by_time ON deleted_moments (deleted_at)`,
  ]);
  const insert = database.prepare('INSERT INTO deleted_moments VALUES (?, ?, ?, ?, ?)');
  const list = database.prepare<[], DeletedMoment>(
    `SELECT moment_id, user_id, title, deleted_at FROM deleted_moments
     ORDER BY deleted_at DESC`,
  );
  const contentOf = database
    .prepare<[number], Buffer>('SELECT content FROM deleted_moments WHERE moment_id = ?')
    .pluck();
  const old = database
    .prepare<[number], number>('SELECT moment_id FROM deleted_moments WHERE deleted_at < ?')
    .pluck();
  const remove = database.prepare('DELETE FROM deleted_moments WHERE moment_id = ?');
  const hasAsset = database.prepare('SELECT 1 FROM assets WHERE id = ?');

  function read(momentId: number): Kept | undefined {
    const content = contentOf.get(momentId);
    return content && (deserialize(content) as Kept);
  }

  /** Without those that SQLite computes itself. */
  function columnsOf(table: string): string[] {
    return (database.pragma(`table_info(${table})`) as { name: string }[]).map(({ name }) => name);
  }

  function rowsOf(table: string, condition: string, without: string, value: number): Row[] {
    const columns = columnsOf(table).filter((name) => name !== without);
    return database
      .prepare<[number], Row>(`SELECT ${columns.join(', ')} FROM ${table} WHERE ${condition}`)
      .all(value);
  }

  function putBack(table: string, rows: readonly Row[]): void {
    const [first] = rows;
    if (!first) return;
    const columns = columnsOf(table).filter((name) => camelCase(name) in first);
    const values = columns.map((name) => `@${camelCase(name)}`);
    const put = database.prepare(
      `INSERT INTO ${table} (${columns.join(', ')}) VALUES (${values.join(', ')})`,
    );
    for (const row of rows) put.run(row);
  }

  const removeOld = database.transaction(() => {
    for (const momentId of old.all(Date.now() - keptForMs)) {
      for (const key of read(momentId)!.files) objects.remove(key);
      remove.run(momentId);
    }
  });
  removeOld();
  const timer = setInterval(removeOld, lookEveryMs).unref();
  server.addHook('onClose', async () => clearInterval(timer));

  return {
    keep({ id, userId, title }, files) {
      const kept: Kept = {
        files: files.map(({ objectKey }) => objectKey),
        rows: [
          ['assets', files.flatMap((asset) => rowsOf('assets', 'id = ?', '', asset.id))],
          ...tables.map(({ name, rows, without }): Kept['rows'][number] => [
            name,
            rowsOf(name, rows, without, id),
          ]),
        ],
      };
      insert.run(id, userId, title, Date.now(), serialize(kept));
      for (const key of kept.files) objects.hide(key, true);
    },
    list: () => list.all(),
    bringBack: database.transaction((momentId: number): boolean => {
      const kept = read(momentId);
      if (!kept) return false;
      for (const [table, rows] of kept.rows)
        putBack(
          table,
          // A file that another moment shared went with that one.
          rows.filter(({ assetId }) => assetId == null || hasAsset.get(assetId)),
        );
      for (const key of kept.files) objects.hide(key, false);
      remove.run(momentId);
      return true;
    }),
  };
}
