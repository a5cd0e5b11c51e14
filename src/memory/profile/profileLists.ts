// Goals and relations: two lists of the profile, of which the service gives the beginning at once and the rest in pages.
import type { ProfileGoalRecord, ProfileRecord, ProfileRelationRecord } from '../../api/records/profile';
import type { CursorPageWithMore } from '../../api/records/shared';
import { api } from '../../core/http/api';

/** Where the next page of a list begins; the first page has no token. */
export interface ListCursor {
  token: string;
  hasMore: boolean;
}

export interface ProfileList<Item> {
  name: 'goals' | 'relations';
  /** Where the store keeps how far it has read, and that it is reading on. */
  cursor: 'goalsCursor' | 'relationsCursor';
  loading: 'loadingMoreGoals' | 'loadingMoreRelations';
  itemsOf: (profile: ProfileRecord) => readonly Item[];
  idOf: (item: Item) => string;
  readPage: (pageToken?: string) => Promise<CursorPageWithMore<Item>>;
}

export const goalList: ProfileList<ProfileGoalRecord> = {
  name: 'goals',
  cursor: 'goalsCursor',
  loading: 'loadingMoreGoals',
  itemsOf: ({ goals }) => goals,
  idOf: ({ goal_id }) => goal_id,
  readPage: (pageToken) => api.listProfileGoals(pageToken),
};

export const relationList: ProfileList<ProfileRelationRecord> = {
  name: 'relations',
  cursor: 'relationsCursor',
  loading: 'loadingMoreRelations',
  itemsOf: ({ relations }) => relations,
  idOf: ({ relation_id }) => relation_id,
  readPage: (pageToken) => api.listProfileRelations(pageToken),
};

/** The profile holds so many of each at most. */
const inlineListSize = 100;

export function firstCursor<Item>({ itemsOf }: ProfileList<Item>, profile: ProfileRecord): ListCursor {
  return { token: '', hasMore: itemsOf(profile).length >= inlineListSize };
}

/** Until something new has come: the first page repeats what the profile holds itself. */
export async function readOn<Item>(
  list: ProfileList<Item>,
  known: readonly Item[],
  cursor: ListCursor,
): Promise<{ items: Item[]; cursor: ListCursor }> {
  let { token } = cursor;
  for (;;) {
    const page = await list.readPage(token || undefined);
    token = page.nextPageToken;
    const hasMore = page.hasMore && token !== '';
    if (!hasMore || withNew(list, known, page.items).length > known.length)
      return { items: page.items, cursor: { token, hasMore } };
  }
}

export function withNew<Item>(
  { idOf }: ProfileList<Item>,
  items: readonly Item[],
  added: readonly Item[],
): Item[] {
  const known = new Set(items.map(idOf));
  return [...items, ...added.filter((item) => !known.has(idOf(item)))];
}

export function withChanged<Item>(
  { idOf }: ProfileList<Item>,
  items: readonly Item[],
  changed: Item,
): Item[] {
  return items.map((item) => (idOf(item) === idOf(changed) ? changed : item));
}

export function without<Item>(
  { idOf }: ProfileList<Item>,
  items: readonly Item[],
  ids: readonly string[],
): Item[] {
  return items.filter((item) => !ids.includes(idOf(item)));
}
