import type { ReactNode } from 'react';
import { createBrowserRouter, Navigate, useRouteError, type RouteObject } from 'react-router';
import { useAuthStore } from '../../core/auth/authStore';
import { isShellBuild } from '../../core/config/accessors';
import { loadRealApi } from '../../core/http/api';
import { pagePaths, routes, type PageName } from '../../core/routes';
import { AppRoot } from './AppRoot';
import { RequireAdmin, RequireAuth } from './guards';
import { Layout, pages, type Page } from './pages';
import { NumericSlugRedirect, ScheduleRedirect } from './redirects';
import { signedOutRedirectPath } from './signedOutRedirect';

function pageRoute(name: PageName): RouteObject {
  const page: Page = pages[name];
  let element: ReactNode = page.view;
  if (name === 'conference') element = <NumericSlugRedirect>{element}</NumericSlugRedirect>;
  if (page.visibleTo === 'administrators') element = <RequireAdmin>{element}</RequireAdmin>;
  if (page.visibleTo !== 'everyone') element = <RequireAuth>{element}</RequireAuth>;
  return { path: pagePaths[name], element, handle: page };
}

/** Addresses that the website once had, or that are no page of their own. */
const redirects: RouteObject[] = [
  { path: routes.download, element: <Navigate to={routes.home} replace /> },
  { path: `${routes.conferences}/parlevo-demo/*`, element: <Navigate to={routes.conferences} replace /> },
  { path: `${pagePaths.conference}/schedule`, element: <ScheduleRedirect /> },
  { path: '*', element: <Navigate to={routes.home} replace /> },
];

/** The workbench of the interface kit and the skins; a build leaves it out. */
const developmentPages: RouteObject[] = import.meta.env.DEV
  ? [
      {
        path: '/gallery',
        lazy: { Component: async () => (await import('../gallery/GalleryPage')).GalleryPage },
        HydrateFallback: () => null,
      },
    ]
  : [];

export const appRouter = createBrowserRouter([
  {
    element: <AppRoot />,
    errorElement: <RethrowError />,
    children: [...(Object.keys(pages) as PageName[]).map(pageRoute), ...redirects, ...developmentPages],
  },
]);

/** Fetches the code that the address needs while the texts and the session are still on their way. */
export async function preloadFirstPage(): Promise<void> {
  const page = firstPage();
  if (page === pages.info) {
    // The film comes first, and what follows it arrives while it plays.
    await page.view.type.preload();
    void pages.login.view.type.preload();
  } else {
    if (useAuthStore.getState().bootstrapping) void Layout.preload();
    void page?.view.type.preload();
  }
  // Nearly every page begins with a call, the sign-in page too. What can't be fetched now is fetched with that call.
  loadRealApi().catch(() => undefined);
}

function firstPage(): Page | undefined {
  const { matches, location } = appRouter.state;
  const page = matches.at(-1)?.route.handle as Page | undefined;
  if (!page || page.visibleTo === 'everyone' || useAuthStore.getState().bootstrapping) return page;
  const isPresented =
    signedOutRedirectPath(location.pathname, location.search, isShellBuild()) === routes.info;
  return isPresented ? pages.info : pages.login;
}

/** Raised again, a failure reaches the boundary around the whole client, and our own crash screen. */
function RethrowError(): never {
  throw useRouteError();
}
