import { useEffect, useMemo } from 'react';
import { useShallow } from 'zustand/react/shallow';
import type { MomentRecord } from '../../../api/records/moment';
import { localDateKey } from '../../../core/time/dayKeys';
import { useMomentsStore } from '../../../recording/moments/momentsStore';
import { dayKeyOf, joinMoments, mentions, normalQuery } from './momentDays';
import type { ChangeView, FoundMoments, TimelineView } from './timelineView';
import { useMomentSearch } from './useMomentSearch';
import { useMonths } from './useMonths';
import { usePause } from './usePause';

/** Between two letters of a word that is being typed. */
const typingPauseMs = 180;

export interface TimelineMoments {
  /** Newest first. */
  shown: readonly MomentRecord[];
  /** What was looked for, and where it was found. */
  query: string;
  passages: FoundMoments['passages'];
  /** Days of the calendar that hold something, as `localDateKey` names them. */
  markedDays: ReadonlySet<string>;
  /** More may come without being asked for: what isn't here yet isn't missing. */
  isWaiting: boolean;
  hasFailed: boolean;
  /** Further ones can be read. */
  hasMore: boolean;
  /** How many of them were read so far. */
  readCount: number;
  readMore: () => void;
  refresh: () => void;
}

export function useTimelineMoments(
  { search, found, day, month }: TimelineView,
  change: ChangeView,
): TimelineMoments {
  const store = useMomentsStore(
    useShallow((all) => ({
      moments: all.moments,
      foundMoments: all.foundMoments,
      timelineAiTitles: all.timelineAiTitles,
      hasMoreMoments: all.hasMoreMoments,
      listError: all.listError,
      loading: all.loading,
      loadMoreMoments: all.loadMoreMoments,
      refreshMoments: all.refreshMoments,
      loadTitles: all.loadTitles,
    })),
  );
  const { moments, foundMoments, timelineAiTitles, loadTitles } = store;

  const query = normalQuery(search);
  const settledQuery = usePause(query, typingPauseMs);
  const service = useMomentSearch(settledQuery, found, (answer) => change({ found: answer }));
  const months = useMonths(
    [day, month].filter((date) => date !== null),
    settledQuery,
  );

  const rowsOf = useMemo(() => {
    const listed = new Map(moments.map((moment) => [moment.id, moment]));
    return (ids: readonly number[]) => ids.flatMap((id) => listed.get(id) ?? foundMoments[id] ?? []);
  }, [moments, foundMoments]);

  const searched = useMemo(() => {
    if (!query) return moments;
    const near = moments.filter((moment) => mentions(moment, query, timelineAiTitles));
    // While a word is typed to its end, what its beginning found stays until the answer comes.
    const isStillGood = found.query !== '' && (found.query.includes(query) || query.includes(found.query));
    return isStillGood ? joinMoments(near, rowsOf(found.ids)) : near;
  }, [query, moments, timelineAiTitles, found, rowsOf]);

  const monthIds = month && months.idsOf(month);
  const isCalendarOpen = month !== null;
  const markedDays = useMemo(
    () => new Set(isCalendarOpen ? [...searched, ...rowsOf(monthIds ?? [])].map(dayKeyOf) : []),
    [isCalendarOpen, searched, monthIds, rowsOf],
  );

  const dayIds = day && months.idsOf(day);
  const shown = useMemo(() => {
    if (!day) return searched;
    const key = localDateKey(day);
    return joinMoments(searched, rowsOf(dayIds ?? [])).filter((moment) => dayKeyOf(moment) === key);
  }, [day, searched, dayIds, rowsOf]);

  const isFiltered = query !== '' || day !== null;
  useEffect(() => {
    // The list has its titles from the store.
    if (isFiltered) loadTitles(shown);
  }, [isFiltered, shown, loadTitles]);

  const refresh = () => {
    void store.refreshMoments();
    service.refresh();
  };
  const common = { shown, query, passages: found.passages, markedDays, refresh };
  if (day)
    return {
      ...common,
      isWaiting: dayIds === undefined,
      hasFailed: months.hasFailed,
      hasMore: false,
      readCount: shown.length,
      readMore: months.retry,
    };
  if (query)
    return {
      ...common,
      isWaiting: found.query !== query,
      hasFailed: service.hasFailed,
      hasMore: found.query === query && found.hasMore,
      readCount: found.ids.length,
      readMore: service.readOn,
    };
  return {
    ...common,
    isWaiting: store.loading,
    hasFailed: store.listError !== null,
    hasMore: store.hasMoreMoments,
    readCount: moments.length,
    readMore: () => void store.loadMoreMoments(),
  };
}
