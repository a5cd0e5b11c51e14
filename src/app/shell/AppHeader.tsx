import { Bell, Search, Settings } from 'lucide-react';
import type { FormEvent, KeyboardEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation, useNavigate } from 'react-router';
import { routes } from '../../core/routes';
import { BackButton } from '../../core/ui/BackButton';
import { IconButton } from '../../core/ui/IconButton';
import { SkinSlot } from '../../core/ui/SkinSlot';
import { isComposing } from '../../core/util/keys';
import { AppearanceToggle } from './AppearanceToggle';
import { backTarget, routeHeading, type BackTarget } from './navigation';
import { ProductImage } from './ProductImage';

/** One header for narrow and one for wide windows; the stylesheet shows the one that fits. */
export function AppHeader() {
  return (
    <>
      <MobileHeader />
      <TopBar />
    </>
  );
}

function MobileHeader() {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const target = backTarget(pathname);
  const heading = routeHeading(pathname);

  function goBack({ path, preferHistory }: BackTarget) {
    // The router counts the client's own entries in this tab: 0 is the page by which the user came in.
    const hasHistory = (history.state as { idx?: number } | null)?.idx;
    if (preferHistory && hasHistory) void navigate(-1);
    else void navigate(path);
  }

  return (
    <header className="pv-mobile-header">
      {heading && <h1 className="pv-sr-only">{t(heading.titleKey)}</h1>}
      {target ? (
        <BackButton label={t('common.back')} onClick={() => goBack(target)} />
      ) : (
        <span className="pv-mobile-header__brand">
          <ProductImage size={30} />
          <span className="pv-mobile-header__title">Parlevo</span>
        </span>
      )}
      <span className="pv-mobile-header__actions">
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
  const heading = routeHeading(useLocation().pathname);
  return (
    <header className="pv-topbar">
      <div className="pv-topbar__title">
        <p className="pv-topbar__kicker">TODAY · {todayKicker()}</p>
        <h1 className="pv-topbar__heading">{heading ? t(heading.titleKey) : 'Parlevo'}</h1>
      </div>
      <div className="pv-topbar__actions">
        {heading && <span className="pv-topbar__code">{heading.code}</span>}
        <SearchForm />
        <IconButton label={t('topbar.notifications')} onClick={() => void navigate(routes.suggestions)}>
          <Bell size={18} aria-hidden="true" />
        </IconButton>
        <AppearanceToggle />
        <Hud />
      </div>
    </header>
  );
}

function SearchForm() {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const label = t('timeline.searchPlaceholder');

  function search(event: FormEvent<HTMLFormElement>) {
    event.preventDefault();
    const text = String(new FormData(event.currentTarget).get('q')).trim();
    if (text) void navigate(`${routes.timeline}?q=${encodeURIComponent(text)}`);
  }

  return (
    <form className="pv-topbar__search" role="search" onSubmit={search}>
      <Search size={16} aria-hidden="true" />
      <input name="q" type="search" placeholder={label} aria-label={label} onKeyDown={keepComposing} />
    </form>
  );
}

/** The Enter that ends a word of an input method must not send the form. */
function keepComposing(event: KeyboardEvent) {
  if (event.key === 'Enter' && isComposing(event)) event.preventDefault();
}

/** The skin's status display, unless the skin places it itself. */
function Hud() {
  return (
    <span className="pv-skin-hud--inline">
      <SkinSlot name="chrome.hud" />
    </span>
  );
}

/** "MAR 05", in every language. */
function todayKicker(): string {
  const date = new Date();
  const month = date.toLocaleString('en-US', { month: 'short' }).toUpperCase();
  return `${month} ${String(date.getDate()).padStart(2, '0')}`;
}
