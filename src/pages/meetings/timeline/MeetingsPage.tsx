// The user's moments by day, and on a wide window the open one beside them.
import { ChevronsRight } from 'lucide-react';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate, useSearchParams } from 'react-router';
import { routes, wordsHash } from '../../../core/routes';
import { IconButton } from '../../../core/ui/IconButton';
import { useWideViewport } from '../../../core/ui/useMediaQuery';
import { useSuccession } from '../../../core/ui/useSuccession';
import { useMomentsStore } from '../../../recording/moments/momentsStore';
import { MomentBeside } from './MomentBeside';
import { FirstDay } from './FirstDay';
import { MomentList } from './MomentList';
import type { MomentRowProps } from './MomentTimelineRow';
import './timeline.css';
import { useTimelineView } from './timelineView';
import { useTimelineMoments, type TimelineMoments } from './useTimelineMoments';

export function MeetingsPage() {
  const { t } = useTranslation();
  const [view, changeView] = useTimelineView();
  const isWide = useWideViewport();
  const page = useSuccession<HTMLDivElement>(view.isCollapsed);
  const { pane, selectedId, open, clear } = useSelection(isWide);
  const list = useTimelineMoments(view, changeView);
  const first = useFirst(list);
  const shownId = selectedId ?? (isWide ? first : null);

  if (useIsFirstDay()) return <FirstDay />;

  return (
    <div
      ref={page}
      className={`pv-timeline ${view.isCollapsed ? 'is-collapsed' : ''}`}
      role="group"
      aria-label={t('timeline.title')}
      tabIndex={-1}
    >
      {view.isCollapsed && (
        <IconButton
          className="pv-timeline__expand"
          label={t('timeline.expandList')}
          onClick={() => changeView({ isCollapsed: false })}
        >
          <ChevronsRight size={18} aria-hidden="true" />
        </IconButton>
      )}
      <MomentList
        list={list}
        view={view}
        onChange={changeView}
        isWide={isWide}
        selectedId={shownId}
        onOpen={open}
        onDeleted={(moment) => moment.id === selectedId && clear()}
      />
      {isWide && <MomentBeside ref={pane} selectedId={shownId} />}
    </div>
  );
}

/** Whether the service has said that there is nothing at all. */
function useIsFirstDay(): boolean {
  const [isRead, setRead] = useState(false);
  useEffect(
    () =>
      void useMomentsStore
        .getState()
        .loadMoments()
        .then(() => setRead(true)),
    [],
  );
  const isEmpty = useMomentsStore(({ moments, listError }) => moments.length === 0 && listError === null);
  return isRead && isEmpty;
}

/** The newest moment is open beside the list until another is chosen, or as long as a search leaves it there. */
function useFirst({ shown, isWaiting }: TimelineMoments): number | null {
  const [first, setFirst] = useState<number | null>(null);
  const isListed = shown.some(({ id }) => id === first);
  const next = isListed || isWaiting ? first : (shown[0]?.id ?? null);
  if (next !== first) setFirst(next);
  return next;
}

/** The address names the moment beside the list; a narrow window has a page for it. */
function useSelection(isWide: boolean) {
  const navigate = useNavigate();
  const [query, setQuery] = useSearchParams();
  const selectedId = Number(query.get('id')) || null;
  const isSelected = selectedId !== null;
  const pane = useRef<HTMLDivElement>(null);
  const entered = useRef<number>(null);
  const open = useCallback<MomentRowProps['onOpen']>(
    ({ id }, words) => {
      // Pressed by keyboard: a mouse leaves no mark around what has the focus.
      if (document.activeElement?.matches(':focus-visible')) entered.current = id;
      // Going back leads out of all that was read, not through it. The address knows of a press that the page hasn't drawn yet.
      const replace = new URLSearchParams(location.search).has('id');
      if (isWide) void navigate({ search: `?id=${id}`, hash: wordsHash(words) }, { replace });
      else void navigate(routes.momentWords(id, words));
    },
    [isWide, navigate],
  );
  // Without it, all the rest of the list would lie between a moment and its minutes.
  useEffect(() => {
    if (!isSelected || entered.current !== selectedId) return;
    entered.current = null;
    pane.current?.focus({ preventScroll: true });
  });
  return { pane, selectedId, open, clear: () => setQuery({}, { replace: true }) };
}
