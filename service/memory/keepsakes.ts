// What users keep in their memory: goals, people, to-dos, words of their own. Each is a message with an id and an etag.
import { create, fromBinary, toBinary, type Message } from '@bufbuild/protobuf';
import type { GenMessage } from '@bufbuild/protobuf/codegenv2';
import { timestampNow, type Timestamp } from '@bufbuild/protobuf/wkt';
import type { CursorPageRequest } from '../../src/schema/gen/common/v1/common_pb';
import type { Database } from '../core/database';
import { Failure } from '../core/errors';
import { checkEtag, newEtag } from '../core/etags';
import { cursorPage } from '../core/paging';

/**
 * The fields that the store itself reads or stamps, whatever the kind. A message type without
 * status or origin still fits, since both are optional and are stored as 0.
 */
type Keepsake = Message & {
  etag: string;
  createdAt?: Timestamp;
  updatedAt?: Timestamp;
  status?: number;
  origin?: number;
};

interface Kind<Kept> {
  schema: GenMessage<Kept & Message>;
  idField: keyof Kept & string;
  /** For the text of failures: "This goal does not exist." */
  name: string;
  notFoundCode: string;
  etagCode: string;
  /** Lists go by it; what has the same place, or none, by age. */
  placeOf?(kept: Kept): string;
}

/** 0, the unspecified value, stands for all. */
interface Filter {
  status?: number;
  origin?: number;
}

export interface Keepsakes<Kept> {
  all(userId: number): Kept[];
  /** Raises "notFound". */
  get(userId: number, id: string): Kept;
  /**
   * Gives undefined where get raises, also for an id that belongs to another user or another kind.
   */
  find(userId: number, id: string): Kept | undefined;
  add(userId: number, content: Partial<Kept>): Kept;
  /** Without an expected etag, whatever is there is changed. */
  change(userId: number, id: string, change: (current: Kept) => Partial<Kept>, expectedEtag?: string): Kept;
  remove(userId: number, id: string, expectedEtag?: string): void;
  page(
    userId: number,
    page: CursorPageRequest | undefined,
    options?: { filter?: Filter; usual?: number },
  ): { rows: Kept[]; pageInfo: { nextPageToken: string; hasMore: boolean } };
}

interface Row {
  id: number;
  place: string;
  message: Buffer;
}

/**
 * Call it once for each kind; all kinds share one table and are told apart by the type name of
 * their message. The message blob holds the whole keepsake. The columns place, status and origin
 * are copies for sorting and filtering, so they have to be written together with it, as save does.
 */
export function createKeepsakes<Kept extends Keepsake>(
  database: Database,
  { schema, idField, name, notFoundCode, etagCode, placeOf = () => '' }: Kind<Kept>,
): Keepsakes<Kept> {
  database.tables('keepsakes', [
    `CREATE TABLE keepsakes (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       user_id INTEGER NOT NULL REFERENCES users (id),
       kind TEXT NOT NULL,
       place TEXT NOT NULL,
       status INTEGER NOT NULL,
       origin INTEGER NOT NULL,
       message BLOB NOT NULL
     ) STRICT;
     CREATE INDEX keepsakes_in_order ON keepsakes (user_id, kind, place, id)`,
  ]);
  const kind = schema.typeName;
  const all = database.prepare<[number, string], Row>(
    'SELECT id, place, message FROM keepsakes WHERE user_id = ? AND kind = ? ORDER BY place, id',
  );
  // Ids arrive as zero-padded text, but the column is an integer: SQLite converts the text before
  // it compares, so '0000000012' finds row 12.
  const byId = database.prepare<[string, number, string], Row>(
    'SELECT id, place, message FROM keepsakes WHERE id = ? AND user_id = ? AND kind = ?',
  );
  // Goes on behind the last row shown, comparing place first and id second: after ('b', 7) come
  // ('b', 9) and ('c', 2), but not ('a', 12). A status or origin of 0 lets every row through.
  const after = database.prepare<[object], Row>(
    `SELECT id, place, message FROM keepsakes
     WHERE user_id = @userId AND kind = @kind AND (place, id) > (@place, @id)
       AND @status IN (0, status) AND @origin IN (0, origin)
     ORDER BY place, id LIMIT @limit`,
  );
  // The id has to be inside the message, and only the insert yields it. So an empty row goes in
  // first, and save fills it.
  const insert = database.prepare(
    `INSERT INTO keepsakes (user_id, kind, place, status, origin, message) VALUES (?, ?, '', 0, 0, x'')`,
  );
  const write = database.prepare(
    `UPDATE keepsakes SET place = @place, status = @status, origin = @origin, message = @message WHERE id = @id`,
  );
  // Looks at neither user nor kind, like the update above; callers must have found the keepsake
  // through get before.
  const remove = database.prepare('DELETE FROM keepsakes WHERE id = ?');

  const toMessage = ({ message }: Row): Kept => fromBinary(schema, message);

  // Id, etag and update time come after the content, so whatever the caller passes for them is
  // overwritten, and each save gives a new etag.
  function save(id: string, content: Partial<Kept>): Kept {
    const kept: Kept = create(schema, {
      ...content,
      [idField]: id,
      etag: newEtag(),
      updatedAt: timestampNow(),
    } as never);
    const { status = 0, origin = 0 } = kept;
    write.run({ id, place: placeOf(kept), status, origin, message: toBinary(schema, kept) });
    return kept;
  }

  const keepsakes: Keepsakes<Kept> = {
    all: (userId) => all.all(userId, kind).map(toMessage),
    find(userId, id) {
      const row = byId.get(id, userId, kind);
      return row && toMessage(row);
    },
    get(userId, id) {
      const kept = keepsakes.find(userId, id);
      if (!kept) throw new Failure('notFound', notFoundCode, `This ${name} does not exist.`);
      return kept;
    },
    add(userId, content) {
      const { lastInsertRowid } = insert.run(userId, kind);
      return save(textOf(lastInsertRowid), { ...content, createdAt: timestampNow() });
    },
    change(userId, id, change, expectedEtag) {
      const current = keepsakes.get(userId, id);
      if (expectedEtag !== undefined) checkEtag(expectedEtag, current.etag, etagCode);
      // The id is taken from the stored message, not from the argument: "12" finds the row too,
      // but the message must keep its padded form. The merge is shallow, so a list in the change
      // replaces the whole list.
      return save(current[idField] as string, { ...current, ...change(current) });
    },
    remove(userId, id, expectedEtag) {
      const current = keepsakes.get(userId, id);
      if (expectedEtag !== undefined) checkEtag(expectedEtag, current.etag, etagCode);
      remove.run(id);
    },
    page(userId, page, { filter = {}, usual } = {}) {
      const { status = 0, origin = 0 } = filter;
      const { rows, pageInfo } = cursorPage(
        page,
        (limit, start) => {
          // A start is the id, a space and the place, which may hold spaces itself: "12 b c" gives
          // id 12 and place "b c". Anything else falls back to ('', 0), which lies before every
          // row because ids begin at 1.
          const [, id = '0', place = ''] = /^(\d+) (.*)$/.exec(start) ?? [];
          return after.all({ userId, kind, place, id, status, origin, limit });
        },
        ({ id, place }) => `${id} ${place}`,
        usual,
      );
      return { rows: rows.map(toMessage), pageInfo };
    },
  };
  return keepsakes;
}

/** Sorted as text, as the client does it, ids still go by age. */
function textOf(id: number | bigint): string {
  // Without the padding "10" would sort before "9"; with it, "0000000009" comes before
  // "0000000010".
  return String(id).padStart(10, '0');
}
