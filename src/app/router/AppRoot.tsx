// Around every page: decides whether the app's frame stands around it.
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { Outlet, useLocation } from 'react-router';
import { useAuthStore } from '../../core/auth/authStore';
import { conferenceShellMode } from '../../core/conference/frame';
import { setPageTitle } from '../../core/ui/usePageTitle';
import { useSuccession } from '../../core/ui/useSuccession';
import { useDesktopOAuthDeepLinks } from '../../pages/account/wechat/useDesktopOAuthDeepLinks';
import { ImpersonationBanner } from '../shell/ImpersonationBanner';
import { useCurrentPage } from './useCurrentPage';
import { FilingFooter } from './FilingFooter';
import { Layout, pages, preloadMainPages, type Page } from './pages';
import '../app.css';

export function AppRoot() {
  const { t } = useTranslation();
  const page = useCurrentPage();
  const { pathname, state } = useLocation();
  const authed = useAuthStore((store) => store.authed);
  const bootstrapping = useAuthStore((store) => store.bootstrapping);

  const framed =
    page?.shell === 'app'
      ? authed && !bootstrapping
      : page?.shell === 'conference' && conferenceShellMode(state, authed) === 'app';
  const hasFilingFooter =
    page === pages.info || page === pages.login || (page?.shell === 'conference' && !authed);

  const beginning = useSuccession<HTMLDivElement>(pathname);
  useDesktopOAuthDeepLinks();
  useEffect(() => {
    if (framed) preloadMainPages();
  }, [framed]);

  return (
    <>
      {/* Anew for each address: the last page's own title must not stay for another page of its kind. */}
      <PageTitle key={pathname} page={page} />
      {/* Where a screen reader and the keyboard begin on a page that takes another's place; the frame has a place of its own. */}
      {!framed && (
        <div
          ref={beginning}
          role="region"
          aria-label={page && t(page.title)}
          tabIndex={-1}
          className="pv-sr-only"
        />
      )}
      {framed ? <Layout /> : <Outlet />}
      {hasFilingFooter && <FilingFooter />}
      {!framed && <ImpersonationBanner />}
    </>
  );
}

/** Stands first, so that a page with a title of its own sets it after this one. */
function PageTitle({ page }: { page: Page | undefined }) {
  const { t } = useTranslation();
  const title = page ? `${t(page.title)} - Parlevo` : 'Parlevo';
  useEffect(() => {
    setPageTitle(title);
  }, [title]);
  return null;
}
