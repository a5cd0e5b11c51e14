// One list of suggestions or to-dos as a page shows it: it holds ids, the records are shared by all lists.
import { apiErrorMessage } from '../core/errors/apiError';
import { isSessionCurrent, sessionGeneration } from '../core/session/generation';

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

export type ListViews = Readonly<Record<string, ListViewState>>;

export function mapViews(
  views: ListViews,
  change: (view: ListViewState, key: string) => ListViewState,
): Record<string, ListViewState> {
  return Object.fromEntries(Object.entries(views).map(([key, view]) => [key, change(view, key)]));
}

export interface LoadOptions {
  /** Reads again what is there already. */
  reset?: boolean;
  limit?: number;
}

/** The view as it stands in its store. */
export interface StoredView {
  get: () => ListViewState;
  change: (change: Partial<ListViewState>) => void;
}

/** Asks for a page of a list. */
type ReadPage<Item> = () => Promise<{ items: Item[]; next_page_token: string }>;
/** Stores the records and answers the ids of those that belong into the list. */
type KeepItems<Item> = (items: Item[]) => string[];

/** Reads the beginning of a list. Failures stand in the view. */
export async function fillView<Item>(
  view: StoredView,
  { reset = false, limit = emptyView.limit }: LoadOptions,
  read: ReadPage<Item>,
  keep: KeepItems<Item>,
): Promise<void> {
  const { ids: before, loading, loaded } = view.get();
  if (loading || (loaded && !reset)) return;
  view.change({ limit });
  // What is there stays until the answer takes its place.
  await readInto(view, read, (items) => withArrivals(view.get().ids, before, keep(items)));
}

/** Reads the next page of a list, if there is one. */
export async function extendView<Item>(
  view: StoredView,
  read: (pageToken: string) => ReturnType<ReadPage<Item>>,
  keep: KeepItems<Item>,
): Promise<void> {
  const { nextPageToken, loading } = view.get();
  if (!nextPageToken || loading) return;
  await readInto(
    view,
    () => read(nextPageToken),
    (items) => distinct([...view.get().ids, ...keep(items)]),
  );
}

/** @param place puts what was read into the list: answers all its ids */
async function readInto<Item>(
  view: StoredView,
  read: ReadPage<Item>,
  place: (items: Item[]) => string[],
): Promise<void> {
  const session = sessionGeneration();
  view.change({ loading: true });
  try {
    const { items, next_page_token } = await read();
    if (isSessionCurrent(session))
      view.change({
        ids: place(items),
        nextPageToken: next_page_token,
        loaded: true,
        loading: false,
        error: undefined,
      });
  } catch (failure) {
    if (isSessionCurrent(session)) view.change({ loading: false, error: apiErrorMessage(failure) });
  }
}

export type ChangeBusy = (next: (busy: readonly string[]) => readonly string[]) => void;

/** Notes the records as busy for as long as a request for them runs: further ones are refused. */
export async function whileBusy<Result>(
  changeBusy: ChangeBusy,
  ids: readonly string[],
  action: () => Promise<Result>,
): Promise<Result> {
  const session = sessionGeneration();
  changeBusy((busy) => [...busy, ...ids]);
  try {
    return await action();
  } finally {
    if (isSessionCurrent(session)) changeBusy((busy) => busy.filter((id) => !ids.includes(id)));
  }
}
