// Whatever page is open: the service has found something worth remembering.
import { Sparkles, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation } from 'react-router';
import type { SuggestionRecord } from '../../api/records/suggestion';
import { routes } from '../../core/routes';
import { Button } from '../../core/ui/Button';
import { IconButton } from '../../core/ui/IconButton';
import { useWideViewport } from '../../core/ui/useMediaQuery';
import { Frozen, usePresence } from '../../core/ui/usePresence';
import { SuggestionList } from '../../memory/suggestions/SuggestionList';
import { useSuggestionStore, type SuggestionNoticeState } from '../../memory/suggestions/suggestionStore';
import { suggestionTitle } from '../../memory/suggestions/suggestionTexts';
import { useSuggestionActions } from '../../memory/suggestions/useSuggestionActions';
import { useMomentsStore } from '../../recording/moments/momentsStore';
import { useRecorderActivity } from '../shell/useRecorderActivity';
import './suggestionNotice.css';

/**
 * Applies to a wide window before the list is unfolded: of five suggestions two are named, while
 * the title still counts five.
 */
const rowsAtFirst = 2;

/** Hears of what the service finds for as long as the frame stands. */
export function SuggestionNotice() {
  const { t } = useTranslation();
  const notice = useSuggestionStore((state) => state.suggestionNotice);
  const suggestions = useSuggestionStore((state) => state.suggestions);
  const box = useRef<HTMLElement>(null);
  /** "Later" also holds for what is found after it. */
  const [isPutOff, setPutOff] = useState(false);

  // Bound to the mount, not to the visible box: the component returns null while there is nothing
  // to show, yet stays mounted and goes on listening. The cleanup pairs each start with a stop.
  useEffect(() => {
    useSuggestionStore.getState().startSuggestionEvents();
    return () => useSuggestionStore.getState().stopSuggestionEvents();
  }, []);

  // An id without a record in the store is dropped rather than shown empty: two ids of which one
  // has a record give one row and a count of 1.
  const items = (notice?.ids ?? []).flatMap((id) => suggestions[id] ?? []);
  // The moment shows its suggestions itself.
  const isShownThere = useIsOpen(notice?.momentId);
  // Nothing covers what is being said. It comes once the recording has ended.
  const { recording } = useRecorderActivity();
  // Each condition hides the notice without discarding it, so ids that arrive during a recording
  // show up once it ends. Only `isPutOff` lasts: nothing here sets it back, so it holds until the
  // component is mounted anew.
  const open = items.length > 0 && !isPutOff && !isShownThere && !recording;
  // `present` can outlast `open`, which gives the box time to leave: it is then inert, carries
  // `is-leaving`, and its content is frozen because the items may already be gone.
  const present = usePresence(open, box);
  if (!present) return null;
  return (
    <section
      ref={box}
      className={`pv-notice pv-suggestion-notice ${open ? '' : 'is-leaving'}`}
      inert={!open}
      role="status"
      aria-live="polite"
      // What changes, not the whole list again with each answer.
      aria-atomic="false"
      aria-label={t('suggestions.notice.label')}
    >
      <Frozen frozen={!open}>
        <NoticeContent source={notice?.source} items={items} onLater={() => setPutOff(true)} />
      </Frozen>
    </section>
  );
}

/** On a page of its own or, in a wide window, beside the timeline. */
function useIsOpen(momentId: number | undefined): boolean {
  const isWide = useWideViewport();
  const { pathname } = useLocation();
  // With no detail loaded and no `momentId` both sides are undefined and therefore equal, so this
  // is true for no moment at all. The check below must come before its use, but after the hooks,
  // which have to run on every render.
  const isRead = useMomentsStore(({ currentDetail }) => currentDetail?.moment.id === momentId);
  if (momentId === undefined) return false;
  // In a narrow window a loaded detail on the timeline doesn't count, so there the notice still
  // appears; the moment's own address counts at any width.
  return (isRead && isWide && pathname === routes.timeline) || pathname === routes.moment(momentId);
}

interface NoticeContentProps {
  source: SuggestionNoticeState['source'] | undefined;
  items: readonly SuggestionRecord[];
  onLater: () => void;
}

function NoticeContent({ source, items, onLater }: NoticeContentProps) {
  const { t } = useTranslation();
  const isWide = useWideViewport();
  // Goes one way: nothing folds the list again while this content is mounted. Once the notice has
  // left the page, the next one starts folded.
  const [expanded, setExpanded] = useState(false);
  const busyIds = useSuggestionStore((state) => state.busySuggestionIds);
  const { accept, dismiss, confirmDialog } = useSuggestionActions();
  // Any source but 'profile', a missing one included, gets the title for a moment.
  const titleKey =
    source === 'profile' ? 'suggestions.notice.profileTitle' : 'suggestions.notice.momentTitle';
  // Two effects: `onLater` puts off the notices still to come, and the store drops the present
  // one. The cross and the wide window's "Later" button both end here.
  const close = () => {
    onLater();
    useSuggestionStore.getState().dismissSuggestionNotice();
  };
  // One button for two places: in the head of a narrow window, under the first rows of a wide one.
  // It goes once the list is unfolded.
  const reviewButton = (
    <Button size="sm" onClick={() => setExpanded(true)}>
      {t('suggestions.notice.view')}
    </Button>
  );
  return (
    <>
      <div className="pv-suggestion-notice__head">
        <Sparkles size={16} aria-hidden="true" />
        <h2>{t(titleKey, { count: items.length })}</h2>
        {!isWide && !expanded && reviewButton}
        <IconButton label={t('suggestions.notice.later')} onClick={close}>
          <X size={16} aria-hidden="true" />
        </IconButton>
      </div>
      {expanded && (
        <div className="pv-suggestion-notice__all">
          <SuggestionList
            compact
            items={items}
            busyIds={busyIds}
            onAccept={(item, name) => void accept([item], name && { [item.suggestion_id]: name })}
            onDismiss={(item) => void dismiss(item)}
          />
        </div>
      )}
      {isWide && !expanded && (
        <>
          <ul className="pv-suggestion-notice__first">
            {items.slice(0, rowsAtFirst).map((item) => (
              <li key={item.suggestion_id}>
                <strong className="pv-truncate">{suggestionTitle(item)}</strong>
                <span> · {t(`suggestions.kind.${item.kind}`)}</span>
              </li>
            ))}
          </ul>
          <div className="pv-suggestion-notice__buttons">
            <Button variant="ghost" size="sm" onClick={close}>
              {t('suggestions.notice.later')}
            </Button>
            {reviewButton}
          </div>
        </>
      )}
      {confirmDialog}
    </>
  );
}
