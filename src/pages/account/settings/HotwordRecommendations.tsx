/*
 * Offers suggested hotwords with checkboxes and adds the chosen ones to the user's list. The
 * suggestions come from the shared suggestion store, are compared with the hotwords passed in, and
 * are preselected as far as the list has room. Importing accepts the selection and hands the
 * resulting records to onCreated; when the parent adds them, the new hotwords come back as a prop,
 * and both the room and the shown words are worked out afresh.
 */
import { ListPlus, RefreshCw, Sparkles, X } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { HotwordRecord } from '../../../api/records/hotword';
import type { SuggestionRecord } from '../../../api/records/suggestion';
import { routes } from '../../../core/routes';
import { Button } from '../../../core/ui/Button';
import { IconButton } from '../../../core/ui/IconButton';
import { Skeleton } from '../../../core/ui/Skeleton';
import { emptyView } from '../../../memory/listView';
import { useSuggestionStore } from '../../../memory/suggestions/suggestionStore';
import { suggestionViewKey } from '../../../memory/suggestions/suggestionViews';
import { useSuggestionActions } from '../../../memory/suggestions/useSuggestionActions';
import { mostHotwords, newHotwordSuggestions } from './hotwordList';

/**
 * The limit for the load on mount; how many can be ticked depends on the room in the list instead.
 */
const mostRecommendations = 12;

interface HotwordRecommendationsProps {
  hotwords: readonly HotwordRecord[];
  onCreated: (created: HotwordRecord[]) => void;
}

/** Words that came up in the user's moments and may be worth knowing. */
export function HotwordRecommendations({ hotwords, onCreated }: HotwordRecommendationsProps) {
  const { t } = useTranslation();
  // The store has no entry for this key until a view exists, so the empty view stands in and the
  // fields read below are there from the first render.
  const view =
    useSuggestionStore((state) => state.suggestionViews[suggestionViewKey('user_hotword')]) ?? emptyView;
  const suggestions = useSuggestionStore((state) => state.suggestions);
  const busyIds = useSuggestionStore((state) => state.busySuggestionIds);
  const { accept, dismiss, refresh, refreshing, confirmDialog } = useSuggestionActions();
  /** Until the user has touched the selection, it holds as many as there is room for. */
  const [chosenIds, setChosenIds] = useState<readonly string[]>();
  const [importing, setImporting] = useState(false);

  // Loads once when the card appears, with reset set. The action is taken from getState because
  // the effect only calls it and need not subscribe to it.
  useEffect(() => {
    const options = { reset: true, limit: mostRecommendations };
    void useSuggestionStore.getState().loadSuggestions('user_hotword', options);
  }, []);

  // Held at zero, since a list longer than the limit would give a negative number, and slice(0,
  // -2) would select all but the last two instead of none.
  const room = Math.max(0, mostHotwords - hotwords.length);
  // An id whose record is not in the store is dropped by the empty array, so the rest works with
  // real records only.
  const shown = newHotwordSuggestions(
    view.ids.flatMap((id) => suggestions[id] ?? []),
    hotwords,
  );
  // Undefined means untouched, and the first words are taken: with room for 3 and 5 shown, the
  // first 3 are ticked. An empty array is a choice too, so a user who has unticked everything
  // keeps nothing ticked. Filtering the shown words also lets go of chosen ids that have left the
  // list.
  const selected = chosenIds
    ? shown.filter(({ suggestion_id }) => chosenIds.includes(suggestion_id))
    : shown.slice(0, room);
  // Blocks only the boxes that are not ticked, so that one can still be unticked to make place for
  // another.
  const isFull = selected.length >= room;

  // Starts from what is selected now, not from chosenIds, so the first click turns the
  // preselection into a fixed choice: with a, b and c ticked by default, unticking b stores a and
  // c, and d does not move up into the gap.
  function toggle(item: SuggestionRecord) {
    const next = selected.includes(item) ? selected.filter((one) => one !== item) : [...selected, item];
    setChosenIds(next.map(({ suggestion_id }) => suggestion_id));
  }

  // Only what accept returns is passed on, not what was selected. An accepted suggestion can carry
  // a single hotword, a list of created ones, or both, and they are flattened into one array.
  async function importSelected() {
    setImporting(true);
    const accepted = await accept(selected);
    onCreated(
      accepted.flatMap(({ hotword, created_hotwords }) => [
        ...(hotword ? [hotword] : []),
        ...created_hotwords,
      ]),
    );
    setImporting(false);
  }

  // The choice is forgotten only after the refresh has ended, so the preselection then applies to
  // the words that are shown.
  async function lookAgain() {
    await refresh(['user_hotword']);
    setChosenIds(undefined);
  }

  // Recommendations are an extra, so a failed load leaves out the whole card. This return must
  // stay below the hooks, which React needs to run in the same order at each render.
  if (view.error) return null;
  return (
    <div className="pv-card-soft pv-settings__finds">
      <div className="pv-settings__finds-head">
        <Sparkles size={16} aria-hidden="true" />
        <h3 className="pv-h3">{t('settings.hotwordRecommendations')}</h3>
        <Link className="pv-text-action" to={routes.suggestions}>
          {t('settings.hotwordRecommendationsAll')}
        </Link>
        <IconButton
          label={t('settings.hotwordRefreshRecommendations')}
          disabled={refreshing || view.loading}
          onClick={() => void lookAgain()}
        >
          <RefreshCw
            size={15}
            className={refreshing || view.loading ? 'pv-spinner' : ''}
            aria-hidden="true"
          />
        </IconButton>
      </div>
      {!view.loaded ? (
        <Skeleton className="pv-settings__placeholder" />
      ) : shown.length === 0 ? (
        <p className="pv-muted">{t('settings.hotwordRecommendationsEmpty')}</p>
      ) : (
        <>
          <ul className="pv-settings__words">
            {shown.map((item) => {
              const isSelected = selected.includes(item);
              const isBusy = busyIds.includes(item.suggestion_id);
              return (
                <li key={item.suggestion_id} className="pv-settings__word">
                  <label className="pv-check">
                    <input
                      type="checkbox"
                      checked={isSelected}
                      disabled={isBusy || (!isSelected && isFull)}
                      onChange={() => toggle(item)}
                    />
                    <Recommendation item={item} />
                  </label>
                  <IconButton
                    label={t('suggestions.dismiss')}
                    disabled={isBusy}
                    onClick={() => void dismiss(item)}
                  >
                    <X size={15} aria-hidden="true" />
                  </IconButton>
                </li>
              );
            })}
          </ul>
          <div className="pv-settings__finds-foot">
            <span className="pv-muted" role="status">
              {t('settings.hotwordRecommendationsSelected', { n: selected.length })}
            </span>
            <Button
              type="button"
              size="sm"
              loading={importing}
              disabled={selected.length === 0 || room === 0}
              onClick={() => void importSelected()}
            >
              <ListPlus size={16} aria-hidden="true" />
              {t('settings.hotwordImportSelected')}
            </Button>
          </div>
        </>
      )}
      {confirmDialog}
    </div>
  );
}

function Recommendation({ item }: { item: SuggestionRecord }) {
  const { t } = useTranslation();
  // Producers come first, then the mentions if there are any: two producers and four mentions give
  // three parts joined by dots, while a count of zero adds no part. The number is passed twice
  // because i18next picks the plural form by count, and n is there for the text.
  const origin = [
    ...item.producers.map((producer) => t(`suggestions.producer.${producer}`)),
    ...(item.mention_count > 0
      ? [t('settings.hotwordRecommendationMentions', { n: item.mention_count, count: item.mention_count })]
      : []),
  ];
  return (
    <span className="pv-settings__find">
      <span className="pv-truncate">{item.hotword?.phrase}</span>
      <span className="pv-settings__detail">{origin.join(' · ')}</span>
    </span>
  );
}
