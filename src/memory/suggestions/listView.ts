// One list of suggestions or to-dos as a page shows it: it holds ids, the records are shared by all lists.

export interface ListViewState {
  ids: readonly string[];
  /** Empty: there is no further page. */
  nextPageToken: string;
  loaded: boolean;
  loading: boolean;
  /** For the user: why the last attempt failed. */
  error?: string;
  /** How many it was last asked to show at once. */
  limit: number;
}

export const emptyView: ListViewState = {
  ids: [],
  nextPageToken: '',
  loaded: false,
  loading: false,
  limit: 20,
};

/**
 * The ids of an answer, behind those that came live since it was asked for: the service may not have known them yet.
 * @param before the view's ids when the request was sent
 */
export function withArrivals(
  current: readonly string[],
  before: readonly string[],
  answered: readonly string[],
): string[] {
  const known = new Set(before);
  return distinct([...current.filter((id) => !known.has(id)), ...answered]);
}

export function distinct(ids: readonly string[]): string[] {
  return [...new Set(ids)];
}

export function without(ids: readonly string[], removed: ReadonlySet<string>): readonly string[] {
  return ids.some((id) => removed.has(id)) ? ids.filter((id) => !removed.has(id)) : ids;
}

/** The later version of a record: a slow answer must not bring back an older one. */
export function newer<Item extends { updated_at?: string }>(known: Item | undefined, read: Item): Item {
  const isOlder = known && Date.parse(read.updated_at ?? '') < Date.parse(known.updated_at ?? '');
  return isOlder ? known : read;
}
