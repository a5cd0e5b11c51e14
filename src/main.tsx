// Start-up, from top to bottom. Imports only load: whatever must happen, happens in the lines below them, in this order.
import './core/config/buildConfig'; // First: a wrong build value stops everything behind it.
import './core/ui/styles/main.css';
import './skins/styles';

import { MotionConfig } from 'motion/react';
import { createRoot } from 'react-dom/client';
import { RouterProvider } from 'react-router';
import { appRouter, preloadFirstPage } from './app/router/appRouter';
import { importPageWithReload } from './app/router/importPage';
import { StartupIntro } from './app/StartupIntro';
import { installSessionRetries, useAuthStore } from './core/auth/authStore';
import { followOtherTabs } from './core/auth/otherTabs';
import { ErrorBoundary } from './core/errors/ErrorBoundary';
import { installGlobalErrorReporters } from './core/errors/report';
import { followLanguageOfOtherTabs, startLanguage } from './core/language/i18n';
import { isDesktopShell } from './core/platform/desktopBridge';
import { installScreenLockRenewal } from './core/platform/keepAlive';
import { notifyWebBundleReady } from './core/platform/webBundle';
import { startStyles } from './core/ui/startStyles';
import { ToastProvider } from './core/ui/toast';
import { importEventually } from './core/util/importing';
import { SkinProvider } from './skins/SkinProvider';
import { followSkinOfOtherTabs } from './skins/skinStore';

// The texts first: no page is drawn without them. A file of their own, they may be gone after a deployment like any page.
const language = importPageWithReload('language', () => startLanguage());
const styles = startStyles();
void preloadFirstPage();
await Promise.all([language, styles]);

installScreenLockRenewal();
installSessionRetries();
followOtherTabs();
followLanguageOfOtherTabs();
followSkinOfOtherTabs();

// From here on, the service hears of a failure that nothing else handles.
installGlobalErrorReporters();

void notifyWebBundleReady();

// Recordings go on behind all pages, once there is somebody whose they are. The desktop shell has questions before.
const installRecordings = () =>
  void importEventually(() =>
    importPageWithReload('recordings', async () =>
      (await import('./app/recordings')).installRecordings(appRouter),
    ),
  );
if (isDesktopShell()) installRecordings();
else {
  const stopWaiting = useAuthStore.subscribe(({ authed }) => {
    if (!authed) return;
    stopWaiting();
    installRecordings();
  });
}

// Restores the session of the last visit while the page is drawn; until it has, the guards wait.
void useAuthStore.getState().bootstrap();

createRoot(document.getElementById('root')!).render(
  <MotionConfig reducedMotion="user">
    <ErrorBoundary>
      {/* Whoever chooses a skin in a tab that is older than the last deployment gets it with the new version. */}
      <SkinProvider importSkin={importPageWithReload}>
        <ToastProvider>
          <RouterProvider router={appRouter} />
          <StartupIntro />
        </ToastProvider>
      </SkinProvider>
    </ErrorBoundary>
  </MotionConfig>,
);
