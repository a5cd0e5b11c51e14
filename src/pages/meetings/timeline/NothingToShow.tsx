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
  const query = search.trim();
  if (list.shown.length > 0) return null;
  if (list.hasFailed) return <InlineRetry onRetry={list.readMore} />;
  if (list.isWaiting)
    return (
      <div className="pv-timeline__waiting">
        {['a', 'b', 'c'].map((key) => (
          <Skeleton key={key} className="pv-timeline__placeholder" />
        ))}
      </div>
    );
  if (day)
    return (
      <EmptyState
        title={t('timeline.noDayResults')}
        hint={t('timeline.noDayResultsHint', { date: formatFullDate(day) })}
      />
    );
  if (query)
    return (
      <EmptyState title={t('timeline.noSearchResults')} hint={t('timeline.noSearchResultsHint', { query })} />
    );
  return <EmptyState title={t('timeline.empty')} hint={t('timeline.emptyHint')} />;
}
