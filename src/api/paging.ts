// How lists are asked for page by page.
import { clamp } from '../core/util/numbers';

/** By a token: the one that came with the page before; none for the first page. */
export interface CursorOptions {
  limit?: number;
  page_token?: string;
}

export function cursorQuery({ limit, page_token: pageToken }: CursorOptions = {}) {
  return { 'page.limit': limit, 'page.page_token': pageToken || undefined };
}

const usualLimit = 20;
const highestLimit = 100;

/** For lists that refuse a limit out of bounds. */
export function boundedLimit(limit = usualLimit): number {
  return clamp(limit, 1, highestLimit);
}

/** By position, in the lists of the administration console. */
export interface OffsetOptions {
  offset?: number;
  limit?: number;
}

const usualAdminLimit = 50;

export function offsetQuery({ offset = 0, limit = usualAdminLimit }: OffsetOptions) {
  return { offset, limit };
}
