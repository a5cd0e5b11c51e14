/*
 * Opens real databases in temporary folders and checks that table steps run once, that deleted
 * text leaves the file, and that pages stay right while rows vanish. Each test gets a folder of
 * its own from `open` and can pass it in again to see what a restart finds. It must close the
 * database first, because an open one holds an exclusive lock on its file.
 */
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { openDatabase } from './database';
import { cursorPage, offsetPage } from './paging';

function open(dataFolder = fs.mkdtempSync(path.join(os.tmpdir(), 'parlevo-database-'))) {
  // Registered before the database opens, so the folder goes even if that fails. A folder opened
  // twice is removed twice, which `force` allows.
  onTestFinished(() => fs.rmSync(dataFolder, { recursive: true, force: true }));
  return { dataFolder, database: openDatabase(dataFolder) };
}

test('tables are brought up to date step by step, each once, whole or not at all', () => {
  const { dataFolder, database } = open();
  const steps = ['CREATE TABLE notes (text TEXT)', "INSERT INTO notes VALUES ('first')"];
  database.tables('notes', steps.slice(0, 1));
  database.tables('notes', steps);
  // The insert is valid and runs before the error, so only a rollback of the whole step keeps
  // 'half' out.
  const broken = "INSERT INTO notes VALUES ('half'); no SQL at all";
  expect(() => database.tables('notes', [...steps, broken])).toThrow();
  database.close();

  const again = open(dataFolder).database;
  // The failed step wasn't counted: two are on record, so just the new third one runs.
  again.tables('notes', [...steps, "INSERT INTO notes VALUES ('third')"]);
  expect(again.prepare('SELECT text FROM notes').pluck().all()).toEqual(['first', 'third']);
  expect(() => again.tables('notes', steps)).toThrow('newer version');
  again.close();
});

test('nothing that was deleted is left in the file', () => {
  const { dataFolder, database } = open();
  database.exec('CREATE TABLE notes (text TEXT); CREATE TABLE drafts (text TEXT)');
  // At three bytes for each "…", the text takes over 15,000 bytes and spreads over several
  // database pages.
  for (const table of ['notes', 'drafts'])
    database.prepare(`INSERT INTO ${table} VALUES (?)`).run(`What was said in private. ${'…'.repeat(5000)}`);
  // Moves the rows from the write-ahead log into the main file. Otherwise the text might never
  // have been there, and its absence would prove nothing.
  database.pragma('wal_checkpoint');
  database.exec('DELETE FROM notes; DROP TABLE drafts');
  database.close();
  expect(fs.readFileSync(path.join(dataFolder, 'parlevo.db')).includes('in private')).toBe(false);
});

test('pages by cursor miss nothing and repeat nothing while rows go', () => {
  const { database } = open();
  database.exec('CREATE TABLE notes (id INTEGER PRIMARY KEY)');
  for (let id = 1; id <= 7; id++) database.prepare('INSERT INTO notes VALUES (?)').run(id);
  const select = database
    .prepare<[number, number], number>('SELECT id FROM notes WHERE id > ? ORDER BY id LIMIT ?')
    .pluck();
  const page = (pageToken: string) =>
    cursorPage(
      { $typeName: 'common.v1.CursorPageRequest', limit: 3, pageToken },
      (limit, after) => select.all(Number(after), limit),
      (id) => id,
    );
  const first = page('');
  // Leaves 2, 4, 5, 6 and 7. Continuing after id 3 finds 4 next, while skipping three rows would
  // lose 4 and 5.
  database.exec('DELETE FROM notes WHERE id IN (1, 3)');
  const second = page(first.pageInfo.nextPageToken);
  const third = page(second.pageInfo.nextPageToken);
  expect([first.rows, second.rows, third.rows]).toEqual([[1, 2, 3], [4, 5, 6], [7]]);
  expect(third.pageInfo).toEqual({ nextPageToken: '', hasMore: false });

  const last = offsetPage(
    { $typeName: 'common.v1.OffsetPageRequest', limit: 500, offset: 5 },
    () => 7,
    (limit, offset) => [limit, offset],
  );
  // The limit of 500 arrives as 100. The two values returned count as two rows, and 5 + 2 reaches
  // the total of 7, so nothing more follows.
  expect(last).toMatchObject({ rows: [100, 5], pageInfo: { total: 7, count: 2, hasMore: false } });
  database.close();
});
