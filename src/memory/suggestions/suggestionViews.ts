// Which lists a suggestion belongs to, and where in them.
import type { SuggestionKind, SuggestionRecord } from '../../api/records/suggestion';
import { distinct, emptyView, mapViews, withArrivals, type ListViews, type ListViewState } from '../listView';

type Suggestions = Readonly<Record<string, SuggestionRecord>>;

/** Names the list of all open suggestions, of those of a kind, or of those that came from one moment. */
export function suggestionViewKey(kind?: SuggestionKind, momentId?: number): string {
  return momentId ? `${kind ?? 'all'}${ofMoment(momentId)}` : (kind ?? 'all');
}

const ofMoment = (momentId: number | '') => `:moment-${momentId}`;
export const isOfAMoment = (key: string) => key.includes(ofMoment(''));

/** What has just been found, in the lists that anybody has opened; the last one ends up first. */
export function withNews(
  views: ListViews,
  suggestions: Suggestions,
  ids: readonly string[],
  momentId: number | undefined,
): Record<string, ListViewState> {
  return mapViews(views, (view, key) => {
    if (!(view.loaded || view.loading) || (isOfAMoment(key) && !key.endsWith(ofMoment(momentId ?? ''))))
      return view;
    const arrived = ids.filter((id) => isOfKind(key, suggestions[id]));
    return arrived.length > 0 ? { ...view, ids: distinct([...arrived.toReversed(), ...view.ids]) } : view;
  });
}

/**
 * What the service answers when it has looked for new ones.
 * @param found all that are open, of these kinds or, without any, of all
 * @param before the views when it was asked
 */
export function withRefreshed(
  views: ListViews,
  suggestions: Suggestions,
  found: readonly string[],
  kinds: readonly SuggestionKind[],
  before: ListViews,
): Record<string, ListViewState> {
  const isEveryKind = kinds.length === 0;
  const isRefreshed = (id: string) => isEveryKind || kinds.includes(suggestions[id]?.kind as SuggestionKind);
  return mapViews(isEveryKind ? { all: emptyView, ...views } : views, (view, key) => {
    const arrange = (ids: readonly string[]) => withArrivals(view.ids, before[key]?.ids ?? [], ids);
    if (isOfAMoment(key)) return view;
    if (key === 'all' && !isEveryKind) {
      // The answer tells nothing of the other kinds, nor of their further pages.
      const others = view.ids.filter((id) => !isRefreshed(id));
      const ids = [...found, ...others].toSorted((a, b) => compareByAge(suggestions[a], suggestions[b]));
      return view.loaded ? { ...view, ids: arrange(ids), error: undefined } : view;
    }
    if (!isEveryKind && !kinds.includes(key as SuggestionKind)) return view;
    const ids = found.filter((id) => isOfKind(key, suggestions[id]));
    return { ...view, ids: arrange(ids), nextPageToken: '', loaded: true, error: undefined };
  });
}

function isOfKind(viewKey: string, suggestion: SuggestionRecord | undefined): boolean {
  const [kind] = viewKey.split(':');
  return kind === 'all' || kind === suggestion?.kind;
}

/** The newest first, as the service lists them. */
function compareByAge(a: SuggestionRecord | undefined, b: SuggestionRecord | undefined): number {
  return (b?.updated_at ?? '').localeCompare(a?.updated_at ?? '');
}
