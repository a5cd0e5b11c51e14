// The one database. A write that was answered survives a crash, a kill and a power cut.
import Sqlite from 'better-sqlite3';
import path from 'node:path';
import { StartError } from './errors';

export interface Database extends Sqlite.Database {
  /**
   * Brings the tables of an area up to date. Each step is a piece of SQL that runs once on every data folder, in
   * order: to change a table, add a step at the end and leave the old ones as they are.
   */
  tables(area: string, steps: string[]): void;
}

/** Long enough for a service that was just told to stop to let go of its folder. */
const lockWaitMs = 2000;

export function openDatabase(dataFolder: string): Database {
  let database: Sqlite.Database | undefined;
  try {
    database = new Sqlite(path.join(dataFolder, 'parlevo.db'), { timeout: lockWaitMs });
    // One process owns the folder. The lock ends with the process, however that ends.
    database.pragma('locking_mode = EXCLUSIVE');
    database.pragma('journal_mode = WAL');
    // Every commit reaches the disk before it is answered.
    database.pragma('synchronous = FULL');
    database.pragma('fullfsync = ON');
    database.pragma('foreign_keys = ON');
    // What was deleted can't be read from the file either.
    database.pragma('secure_delete = ON');
    database.exec('CREATE TABLE IF NOT EXISTS areas (name TEXT PRIMARY KEY, steps INTEGER NOT NULL) STRICT');
  } catch (error) {
    database?.close();
    const { code, message } = error as { code?: string; message: string };
    throw new StartError(
      code?.startsWith('SQLITE_BUSY')
        ? `Another Parlevo service is using the data folder ${dataFolder}.`
        : `The database in ${dataFolder} can't be opened: ${message}`,
    );
  }
  nameRowsAsCodeDoes(database);
  return Object.assign(database, { tables: tablesOf(database, dataFolder) });
}

/** What is `user_id` in SQL arrives as `userId`. */
function nameRowsAsCodeDoes(database: Sqlite.Database): void {
  const prepare = database.prepare.bind(database) as (sql: string) => Sqlite.Statement<unknown[]>;
  const prepareNamed = (sql: string) => {
    const statement = prepare(sql);
    if (!statement.reader) return statement;
    const { all, get, pluck } = statement;
    let names: string[] | undefined;
    const toRow = (values: unknown) => {
      if (!values) return undefined;
      names ??= statement.columns().map(({ name }) => camelCase(name));
      const row: Record<string, unknown> = {};
      for (const [index, name] of names.entries()) row[name] = (values as unknown[])[index];
      return row;
    };
    return Object.assign(statement.raw(), {
      all: (...parameters: unknown[]) => all.apply(statement, parameters).map(toRow),
      get: (...parameters: unknown[]) => toRow(get.apply(statement, parameters)),
      // Single values have no names.
      pluck: () => Object.assign(pluck.call(statement), { all, get }),
    });
  };
  database.prepare = prepareNamed as Sqlite.Database['prepare'];
}

export function camelCase(column: string): string {
  return column.replace(/_(\w)/g, (_match, letter: string) => letter.toUpperCase());
}

function tablesOf(database: Sqlite.Database, dataFolder: string): Database['tables'] {
  const stepsOf = database.prepare<[string], number>('SELECT steps FROM areas WHERE name = ?').pluck();
  const remember = database.prepare('INSERT OR REPLACE INTO areas (name, steps) VALUES (?, ?)');
  return (area, steps) => {
    const done = stepsOf.get(area) ?? 0;
    if (done > steps.length)
      throw new StartError(`The data folder ${dataFolder} was written by a newer version of Parlevo.`);
    for (const [index, step] of steps.entries()) {
      if (index < done) continue;
      database.transaction(() => {
        database.exec(step);
        remember.run(area, index + 1);
      })();
    }
  };
}
