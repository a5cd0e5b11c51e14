/*
 * Picks what stands in place of an empty list. The order of the checks matters: a failure comes
 * before waiting, so that a retry is offered instead of placeholders, and "no results" is said
 * only once a filter is set and nothing is awaited any more.
 */
import { useTranslation } from 'react-i18next';
import { formatFullDate } from '../../../core/time/format';
import { EmptyState } from '../../../core/ui/EmptyState';
import { InlineRetry } from '../../../core/ui/ErrorBanner';
import { Skeleton } from '../../../core/ui/Skeleton';
import type { TimelineMoments } from './useTimelineMoments';

interface NothingToShowProps {
  list: TimelineMoments;
  search: string;
  day: Date | null;
}

/** Why the list is empty; nothing while it isn't. */
export function NothingToShow({ list, search, day }: NothingToShowProps) {
  const { t } = useTranslation();
  // Spaces alone count as no search.
  const query = search.trim();
  if (list.shown.length > 0) return null;
  if (list.hasFailed) return <InlineRetry onRetry={list.readMore} />;
  // Without a filter, something is there: it was not asked for yet.
  if (list.isWaiting || (!day && !query))
    return (
      <div className="pv-timeline__waiting">
        {['a', 'b', 'c'].map((key) => (
          <Skeleton key={key} className="pv-timeline__placeholder" />
        ))}
      </div>
    );
  // The day goes first: with both a day and a query, the message names the date.
  if (day)
    return (
      <EmptyState
        title={t('timeline.noDayResults')}
        hint={t('timeline.noDayResultsHint', { date: formatFullDate(day) })}
      />
    );
  return (
    <EmptyState title={t('timeline.noSearchResults')} hint={t('timeline.noSearchResultsHint', { query })} />
  );
}
