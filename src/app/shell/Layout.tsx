// The frame around every page of the signed-in app.
import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { Outlet, useLocation } from 'react-router';
import { loadMissingUser } from '../../core/auth/authStore';
import { routes } from '../../core/routes';
import { SkinSlot } from '../../core/ui/SkinSlot';
import { FeedbackDock } from '../notices/FeedbackDock';
import { ShellUpdateBanner } from '../notices/ShellUpdateBanner';
import { WebBundleUpdateBanner } from '../notices/WebBundleUpdateBanner';
import { PageSkeleton } from '../PageSkeleton';
import { LoadingView } from '../router/loadingView';
import { AppHeader } from './AppHeader';
import { BottomNav } from './BottomNav';
import { ImpersonationBanner } from './ImpersonationBanner';
import { isTabPath, routeKey } from './navigation';
import { Sidebar } from './Sidebar';
import './shell.css';

export function Layout() {
  useEffect(loadMissingUser, []);
  const { pathname } = useLocation();
  const hasTabs = isTabPath(pathname);
  return (
    <div className="pv-frame">
      <SkinSlot name="chrome.ambience" />
      <ImpersonationBanner />
      <Sidebar />
      <div className="pv-skin-hud--detached">
        <SkinSlot name="chrome.hud" />
      </div>
      <div className="pv-column">
        <AppHeader />
        <ShellUpdateBanner />
        <WebBundleUpdateBanner />
        <PageArea />
        {hasTabs && <BottomNav />}
      </div>
      <FeedbackDock liftedForTabs={hasTabs} />
    </div>
  );
}

function PageArea() {
  const { pathname } = useLocation();
  const flush = pathname === routes.timeline ? 'pv-main--flush' : '';
  return (
    <main className={`pv-main pv-scroll-none ${flush}`}>
      <RoutedPage key={routeKey(pathname)} />
    </main>
  );
}

/** Created anew for every page, and so its entrance plays each time. */
function RoutedPage() {
  const { hash } = useLocation();
  const page = useRef<HTMLDivElement>(null);

  const beginAtTop = useEffectEvent(() => {
    // Unless the address names a place on the page.
    if (!hash) page.current?.parentElement?.scrollTo({ top: 0, behavior: 'instant' });
  });
  useLayoutEffect(() => beginAtTop(), []);

  return (
    <div ref={page} className="pv-route-enter">
      <LoadingView value={<PageSkeleton />}>
        <Outlet />
      </LoadingView>
    </div>
  );
}
