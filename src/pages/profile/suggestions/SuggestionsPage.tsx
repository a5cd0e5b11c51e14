// What Parlevo has found in the user's moments and proposes to keep.
import { RefreshCw } from 'lucide-react';
import { useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { SuggestionKind } from '../../../api/records/suggestion';
import { routes } from '../../../core/routes';
import { formatMonthDayTime } from '../../../core/time/format';
import { Button } from '../../../core/ui/Button';
import { EmptyState } from '../../../core/ui/EmptyState';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { SegmentedTabs } from '../../../core/ui/SegmentedTabs';
import { Spinner } from '../../../core/ui/Spinner';
import { useServiceReturn } from '../../../core/ui/useReturn';
import { useProfileStore } from '../../../memory/profile/profileStore';
import { useSuggestionStore } from '../../../memory/suggestions/suggestionStore';
import { suggestionViewKey } from '../../../memory/suggestions/suggestionViews';
import { useSuggestionActions } from '../../../memory/suggestions/useSuggestionActions';
import { OpenSuggestions } from './OpenSuggestions';
import './suggestionsPage.css';

/**
 * Apart from "all", each value is also the suggestion kind given to the store, and all of them end
 * the translation key of their tab's label.
 */
const suggestionTabs = ['all', 'profile_relation', 'user_hotword', 'user_todo'] as const;
type SuggestionTab = (typeof suggestionTabs)[number];

/**
 * Shared by the first load, a retry and loading more, so these ask for pages of the same size.
 */
const suggestionsPageSize = 20;

/**
 * Holds the chosen tab and the suggestion actions, and leaves the list to SuggestionsOfKind. That
 * child is keyed by tab, so changing tabs drops its ticks and skipped notice, while the actions
 * and their confirm dialog live up here and carry on.
 */
export function SuggestionsPage() {
  const { t } = useTranslation();
  const [tab, setTab] = useState<SuggestionTab>('all');
  // Undefined stands for all kinds, both when loading and when refreshing; a single kind is passed
  // to refresh as an array of one.
  const kind = tab === 'all' ? undefined : tab;
  const refreshedAt = useSuggestionStore((state) => state.suggestionsRefreshedAt);
  const actions = useSuggestionActions();

  // Suggestions may point to a relation by id, and OpenSuggestions finds the person's name in the
  // loaded profile. The void matters: an effect may return only a cleanup function, not a promise.
  useEffect(() => void useProfileStore.getState().loadProfile(), []);

  return (
    <div className="pv-suggestions-page">
      <header className="pv-suggestions-page__head">
        <div>
          <h1 className="pv-h1">{t('suggestions.title')}</h1>
          <p className="pv-muted">{t('suggestions.subtitle')}</p>
        </div>
        <Button
          type="button"
          variant="ghost"
          size="sm"
          disabled={actions.refreshing}
          onClick={() => void actions.refresh(kind && [kind])}
        >
          {actions.refreshing ? <Spinner size={14} /> : <RefreshCw size={14} aria-hidden="true" />}
          {t(actions.refreshing ? 'suggestions.refreshing' : 'suggestions.refresh')}
        </Button>
      </header>
      <div className="pv-suggestions-page__tabs">
        <SegmentedTabs
          value={tab}
          onChange={setTab}
          ariaLabel={t('suggestions.title')}
          tabs={suggestionTabs.map((value) => ({ value, label: t(`suggestions.kind.${value}`) }))}
        />
        {refreshedAt && (
          <p className="pv-muted">
            {t('suggestions.lastRefreshed', { time: formatMonthDayTime(new Date(refreshedAt)) })}
          </p>
        )}
      </div>
      <SuggestionsOfKind key={tab} kind={kind} actions={actions} />
      {actions.confirmDialog}
    </div>
  );
}

interface SuggestionsOfKindProps {
  /** Without one, all. */
  kind: SuggestionKind | undefined;
  actions: ReturnType<typeof useSuggestionActions>;
}

/**
 * Reads one view from the store and shows its state around the list. The view holds ids, paging
 * and the loading and error state; the records themselves lie in a map shared by the views, so
 * both are needed to build the items.
 */
function SuggestionsOfKind({ kind, actions }: SuggestionsOfKindProps) {
  const { t } = useTranslation();
  // Undefined before anything is known of this kind, hence the optional access below.
  const view = useSuggestionStore((state) => state.suggestionViews[suggestionViewKey(kind)]);
  const suggestions = useSuggestionStore((state) => state.suggestions);
  // Ids without a record are dropped: ids a and b with a record for a alone give one item. The
  // memo keeps the same array until the view or the records change.
  const items = useMemo(() => (view?.ids ?? []).flatMap((id) => suggestions[id] ?? []), [view, suggestions]);
  const loadSuggestions = useSuggestionStore((state) => state.loadSuggestions);
  const loadMoreSuggestions = useSuggestionStore((state) => state.loadMoreSuggestions);

  // Runs on mount and passes no reset, unlike the retry below.
  useEffect(() => void loadSuggestions(kind, { limit: suggestionsPageSize }), [kind, loadSuggestions]);
  // Used by both the error banner and the return of the service; reset asks the store to start
  // over instead of going on from what it has.
  const readAgain = () => void loadSuggestions(kind, { reset: true, limit: suggestionsPageSize });
  useServiceReturn(() => {
    // A view without an error is left as it is, so what is shown isn't read again for nothing.
    if (view?.error) readAgain();
  });

  const isEmpty = items.length === 0;
  // The large spinner is for an empty list only; once there are items, loading shows on the button
  // for more. The empty state waits until the view has loaded, is idle and has no error, so it
  // doesn't flash up before the first answer or stand beside an error. OpenSuggestions stays
  // mounted even with no items, which keeps its skipped notice.
  return (
    <>
      {view?.error && <ErrorBanner message={view.error} onRetry={readAgain} />}
      {isEmpty && view?.loading && (
        <div className="pv-suggestions-page__waiting">
          <Spinner size={24} />
        </div>
      )}
      {isEmpty && view?.loaded && !view.loading && !view.error && <NothingProposed />}
      <OpenSuggestions items={items} actions={actions} />
      {view?.nextPageToken && !isEmpty && (
        <Button
          type="button"
          variant="ghost"
          size="sm"
          className="pv-suggestions-page__more"
          loading={view.loading}
          onClick={() => void loadMoreSuggestions(kind, suggestionsPageSize)}
        >
          {t('suggestions.loadMore')}
        </Button>
      )}
    </>
  );
}

/** They come by themselves, from what is recorded. */
function NothingProposed() {
  const { t } = useTranslation();
  return (
    <EmptyState
      title={t('suggestions.emptyTitle')}
      hint={t('suggestions.emptyHint')}
      action={
        <Link className="pv-button pv-button--primary" to={routes.record}>
          {t('record.startRecording')}
        </Link>
      }
    />
  );
}
