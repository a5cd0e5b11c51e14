// Around every page: decides whether the app's frame stands around it.
import { useEffect } from 'react';
import { Outlet, useLocation } from 'react-router';
import { useAuthStore } from '../../core/auth/authStore';
import { conferenceShellMode } from '../../core/conference/frame';
import { routes } from '../../core/routes';
import { useDesktopOAuthDeepLinks } from '../../pages/account/wechat/useDesktopOAuthDeepLinks';
import { FilingFooter } from './FilingFooter';
import { Layout, preloadMainPages } from './pages';
import { useRouteShell } from './routeShell';
import '../app.css';

export function AppRoot() {
  const shell = useRouteShell();
  const { pathname, state } = useLocation();
  const authed = useAuthStore((store) => store.authed);
  const bootstrapping = useAuthStore((store) => store.bootstrapping);

  const framed =
    shell === 'app'
      ? authed && !bootstrapping
      : shell === 'conference' && conferenceShellMode(state, authed) === 'app';
  const hasFilingFooter =
    pathname === routes.info || pathname === routes.login || (shell === 'conference' && !authed);

  useDesktopOAuthDeepLinks();
  useEffect(() => {
    if (framed) preloadMainPages();
  }, [framed]);

  return (
    <>
      {framed ? <Layout /> : <Outlet />}
      {hasFilingFooter && <FilingFooter />}
    </>
  );
}
