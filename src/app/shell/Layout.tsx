// The frame around every page of the signed-in app.
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { Outlet, useLocation } from 'react-router';
import { loadMissingUser } from '../../core/auth/authStore';
import { lazyExtra } from '../../core/ui/lazyExtra';
import { SkinSlot } from '../../core/ui/SkinSlot';
import { useScrollPosition } from '../../core/ui/useScrollPosition';
import { takeOverAccountLook } from '../../skins/accountLook';
import { FeedbackDock } from '../notices/FeedbackDock';
import { ShellUpdateBanner } from '../notices/ShellUpdateBanner';
import { WebBundleUpdateBanner } from '../notices/WebBundleUpdateBanner';
import { PageSkeleton } from '../PageSkeleton';
import { useCurrentPage } from '../router/useCurrentPage';
import { LoadingView } from '../router/loadingView';
import { pages } from '../router/pages';
import { AppHeader } from './AppHeader';
import { BottomNav } from './BottomNav';
import { ImpersonationBanner } from './ImpersonationBanner';
import { isMainPage, pageKey } from './navigation';
import { Sidebar } from './Sidebar';
import { usePageFocus } from './usePageFocus';
import { useRecorderTrouble } from './useRecorderTrouble';
import { useScrollKeys } from './useScrollKeys';
import './shell.css';

/**
 * The import sits inside the function, so the dialog's module is requested when lazyExtra calls it
 * rather than along with the shell. The function then picks the named export out of the module.
 */
const OnboardingDialog = lazyExtra(
  async () => (await import('../onboarding/OnboardingDialog')).OnboardingDialog,
);
const SuggestionNotice = lazyExtra(
  async () => (await import('../notices/SuggestionNotice')).SuggestionNotice,
);

export function Layout() {
  // Passed as it stands, the function runs after the frame has mounted and not again on page
  // changes; whatever it returns, React takes as the cleanup.
  useEffect(loadMissingUser, []);
  useEffect(takeOverAccountLook, []);
  const page = useCurrentPage();
  // Pages are rows of one table and compared by identity. While this is true, the hook shows no
  // toasts.
  useRecorderTrouble(page === pages.record);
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
        <SuggestionNotice />
        {isMainPage(page) && <BottomNav />}
      </div>
      <OnboardingDialog />
      <FeedbackDock />
    </div>
  );
}

function PageArea() {
  const { t } = useTranslation();
  const { pathname } = useLocation();
  const page = useCurrentPage();
  // One key drives both the remount of the route below and the move of the focus, so the two agree
  // on what a new page is: /moments/1 and /moments/2 differ, a conference and the conference list
  // do not.
  const key = pageKey(page, pathname);
  // The key sits on the inner div, so the main element outlives a change of page and the three
  // hooks go on with the same element.
  const area = useRef<HTMLElement>(null);
  useScrollPosition(area);
  useScrollKeys(area);
  usePageFocus(area, key);
  // The negative tabIndex lets scripts focus the area while the Tab key passes it by.
  return (
    <main
      ref={area}
      tabIndex={-1}
      aria-label={page && t(page.title)}
      className={`pv-main pv-scroll-none ${page === pages.timeline ? 'pv-main--flush' : ''}`}
    >
      {page && !page.showsTitle && <h1 className="pv-sr-only">{t(page.title)}</h1>}
      {/* Created anew for every page, and so its entrance plays each time. */}
      <div key={key} className="pv-route-enter">
        <LoadingView value={<PageSkeleton />}>
          <Outlet />
        </LoadingView>
      </div>
    </main>
  );
}
