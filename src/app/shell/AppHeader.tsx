/*
 * Draws the header in two forms at once, both fed by the row of the current page. The narrow one
 * works out from that row where "back" leads, and the wide one takes its title and code from it.
 * Rows are compared by identity, so the route's handle must be the very object in the pages table.
 * Searching, settings and notifications all end in a navigation by the router.
 */
import { Bell, Search, Settings } from 'lucide-react';
import type { FormEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation, useNavigate } from 'react-router';
import { routes } from '../../core/routes';
import { BackButton } from '../../core/ui/BackButton';
import { IconButton } from '../../core/ui/IconButton';
import { SkinSlot } from '../../core/ui/SkinSlot';
import { returning } from '../../core/ui/useComesBack';
import { useNow } from '../../core/ui/useNow';
import { keepComposing } from '../../core/util/keys';
import { twoDigits } from '../../core/util/numbers';
import { RecordingPermissionNotice } from '../notices/RecordingPermissionNotice';
import { useCurrentPage } from '../router/useCurrentPage';
import { pages } from '../router/pages';
import { AppearanceToggle } from './AppearanceToggle';
import { backTarget, isMainPage, type BackTarget } from './navigation';
import { ProductImage } from './ProductImage';
import { RecordingLink } from './RecordingClock';
import { useRecorderActivity } from './useRecorderActivity';

/** One header for narrow and one for wide windows; the stylesheet shows the one that fits. */
export function AppHeader() {
  // Undefined while the address leads to no page; each use below has to allow for that.
  const page = useCurrentPage();
  return (
    <>
      <MobileHeader />
      <TopBar />
      {page === pages.record && <RecordingPermissionNotice />}
    </>
  );
}

function MobileHeader() {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const { pathname, state } = useLocation();
  const page = useCurrentPage();
  // Without a page or a target, the brand stands in place of the back button.
  const target = page && backTarget(page, pathname);

  // Goes back through the history only if the target prefers it and there is an entry of the
  // client's own to return to; otherwise it opens the target's path.
  function goBack({ path, preferHistory }: BackTarget) {
    // The router counts the client's own entries in this tab: 0 is the page by which the user came in.
    const hasHistory = (history.state as { idx?: number } | null)?.idx;
    // With an index of 3 this steps back one entry. With 0, or with no state at all, the test
    // fails and the path is opened, since stepping back could lead out of the client.
    if (preferHistory && hasHistory) void navigate(-1);
    // What a page passes on to those beside it holds for the one above too.
    else void navigate(path, { state: { ...state, ...returning } });
  }

  return (
    <header className="pv-mobile-header">
      {target ? (
        <BackButton label={t('common.back')} onClick={() => goBack(target)} />
      ) : (
        <span className="pv-mobile-header__brand">
          <ProductImage size={30} />
          <span className="pv-mobile-header__title">Parlevo</span>
        </span>
      )}
      <span className="pv-mobile-header__actions">
        {!isMainPage(page) && <RecordingLink />}
        <Hud />
        <IconButton
          className="pv-mobile-settings"
          label={t('userMenu.settings')}
          onClick={() => void navigate(routes.settings)}
        >
          <Settings size={20} aria-hidden="true" />
        </IconButton>
      </span>
    </header>
  );
}

function TopBar() {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const page = useCurrentPage();
  // Matters only on the record page, where a running recording replaces the page's code with
  // "INPUT / LIVE".
  const { recording } = useRecorderActivity();
  const now = useNow();
  return (
    <header className="pv-topbar">
      <div className="pv-topbar__title">
        <p className="pv-topbar__kicker">TODAY · {monthAndDay(now)}</p>
        <p className="pv-topbar__heading">{page?.code ? t(page.title) : 'Parlevo'}</p>
      </div>
      <div className="pv-topbar__actions">
        {page?.code && (
          <span className="pv-topbar__code">
            {page === pages.record && recording ? 'INPUT / LIVE' : page.code}
          </span>
        )}
        {/* The timeline has a field of its own, which searches while one types. */}
        {page !== pages.timeline && <SearchForm />}
        <IconButton label={t('topbar.notifications')} onClick={() => void navigate(routes.suggestions)}>
          <Bell size={18} aria-hidden="true" />
        </IconButton>
        <AppearanceToggle />
        <Hud />
      </div>
    </header>
  );
}

/**
 * The field keeps its own text, and it is read from the form only when that is submitted.
 */
function SearchForm() {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const label = t('timeline.searchPlaceholder');

  function search(event: FormEvent<HTMLFormElement>) {
    // Without this the browser would submit the form itself and load the whole page anew.
    event.preventDefault();
    // Spaces alone become an empty string, and then nothing is opened.
    const text = String(new FormData(event.currentTarget).get('q')).trim();
    // The encoding keeps the text in one parameter: "a&b" becomes "a%26b", where a bare "&" would
    // begin the next one.
    if (text) void navigate(`${routes.timeline}?q=${encodeURIComponent(text)}`);
  }

  return (
    <form className="pv-topbar__search" role="search" onSubmit={search}>
      <Search size={16} aria-hidden="true" />
      <input name="q" type="search" placeholder={label} aria-label={label} onKeyDown={keepComposing} />
    </form>
  );
}

/** The skin's status display, unless the skin places it itself. */
function Hud() {
  // Stands in both headers, so the slot is rendered twice.
  return (
    <span className="pv-skin-hud--inline">
      <SkinSlot name="chrome.hud" />
    </span>
  );
}

/** "MAR 05", in every language. */
function monthAndDay(date: Date): string {
  // The fixed locale keeps the month in English whatever language is chosen.
  const month = date.toLocaleString('en-US', { month: 'short' }).toUpperCase();
  // Day and month both follow the device's time zone. The 5th of March gives "MAR" and "05".
  return `${month} ${twoDigits(date.getDate())}`;
}
