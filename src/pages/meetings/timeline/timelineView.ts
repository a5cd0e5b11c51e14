// What the user has set on the timeline. Opening a moment and coming back must not cost a search.
import { useCallback, useEffect, useRef, useState } from 'react';
import { useLocation, useSearchParams } from 'react-router';
import { isSessionCurrent, sessionGeneration } from '../../../core/session/generation';
import { useComesBack } from '../../../core/ui/useComesBack';

export interface FoundMoments {
  /** That brought them up. */
  query: string;
  ids: readonly number[];
  /** By moment, the words that were found where its title doesn't hold them. */
  passages: Readonly<Record<number, string>>;
  hasMore: boolean;
}

export interface TimelineView {
  search: string;
  found: FoundMoments;
  /** Only the moments of this day are shown. */
  day: Date | null;
  /** Shown by the calendar, while it is open. */
  month: Date | null;
  isCollapsed: boolean;
}

export const nothingFound: FoundMoments = { query: '', ids: [], passages: {}, hasMore: false };

const untouched: TimelineView = {
  search: '',
  found: nothingFound,
  day: null,
  month: null,
  isCollapsed: false,
};

/** As the page was left last. */
let left: { view: TimelineView; generation: number } | undefined;

export type ChangeView = (changes: Partial<TimelineView>) => void;

export function useTimelineView(): [TimelineView, ChangeView] {
  const comesBack = useComesBack();
  const { key } = useLocation();
  const asked = useSearchParams()[0].get('q')?.trim() ?? '';
  const [answeredKey, setAnsweredKey] = useState(key);
  const [view, setView] = useState<TimelineView>(() =>
    comesBack && left && isSessionCurrent(left.generation) ? left.view : { ...untouched, search: asked },
  );
  // Each search from the top bar is an address of its own, also when it asks for the same words again.
  if (key !== answeredKey) {
    setAnsweredKey(key);
    if (asked) setView({ ...view, search: asked, day: null });
  }

  const latest = useRef(view);
  useEffect(() => {
    latest.current = view;
  });
  useEffect(
    () => () => {
      left = { view: latest.current, generation: sessionGeneration() };
    },
    [],
  );
  return [view, useCallback((changes) => setView((present) => ({ ...present, ...changes })), [])];
}
