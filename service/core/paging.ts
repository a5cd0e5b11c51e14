// Lists in pages: by position, or by a token that names where the next page begins.
import type { CursorPageRequest, OffsetPageRequest } from '../../src/schema/gen/common/v1/common_pb';

const usualLimit = 50;
const highestLimit = 100;

function limitOf(page: { limit: number } | undefined, usual = usualLimit): number {
  return Math.min(Math.max(page?.limit || usual, 1), highestLimit);
}

/** `read` gets the limit and the offset. `count` counts the whole list, where its end isn't on this page. */
export function offsetPage<Row>(
  page: OffsetPageRequest | undefined,
  count: () => number,
  read: (limit: number, offset: number) => Row[],
) {
  const limit = limitOf(page);
  const offset = Math.max(page?.offset ?? 0, 0);
  const rows = read(limit, offset);
  const isEnd = rows.length < limit && (rows.length > 0 || offset === 0);
  const total = isEnd ? offset + rows.length : count();
  const hasMore = offset + rows.length < total;
  return { rows, pageInfo: { filtered: total, total, offset, limit, count: rows.length, hasMore } };
}

/**
 * `read` gets the limit and the place after which the page begins, empty for the first one; `placeOf` tells the place of
 * a row. Rows that come or go meanwhile shift nothing.
 */
export function cursorPage<Row>(
  page: CursorPageRequest | undefined,
  read: (limit: number, after: string) => Row[],
  placeOf: (row: Row) => string | number,
  usual?: number,
) {
  const limit = limitOf(page, usual);
  const after = Buffer.from(page?.pageToken ?? '', 'base64url').toString('utf8');
  // One more than asked for tells whether another page follows.
  const found = read(limit + 1, after);
  const rows = found.slice(0, limit);
  const last = rows.at(-1);
  const hasMore = found.length > limit && last !== undefined;
  const nextPageToken = hasMore ? Buffer.from(String(placeOf(last))).toString('base64url') : '';
  return { rows, pageInfo: { nextPageToken, hasMore } };
}

/** The same for lists that go by numbers, as by a time and then an id. `after` is empty for the first page. */
export function cursorPageByNumbers<Row>(
  page: CursorPageRequest | undefined,
  read: (limit: number, after: readonly number[]) => Row[],
  placeOf: (row: Row) => readonly number[],
  usual?: number,
) {
  return cursorPage(
    page,
    (limit, after) => read(limit, after ? after.split(' ').map(Number) : []),
    (row) => placeOf(row).join(' '),
    usual,
  );
}
