// The address of every page. `core/routes` builds the same paths for links.
import { isValidElement } from 'react';
import { createBrowserRouter, Navigate, Outlet, useRouteError, type RouteObject } from 'react-router';
import { useAuthStore } from '../../core/auth/authStore';
import { loadRealApi } from '../../core/http/api';
import { routes } from '../../core/routes';
import { AppRoot } from './AppRoot';
import { RequireAdmin, RequireAuth } from './guards';
import * as pages from './pages';
import { NumericSlugRedirect, ScheduleRedirect } from './redirects';
import type { RouteHandle } from './routeShell';

const app: RouteHandle = { shell: 'app' };
const conference: RouteHandle = { shell: 'conference' };

const signedInPages: RouteObject[] = [
  { index: true, element: <pages.RecordPage /> },
  { path: 'timeline', element: <pages.MeetingsPage /> },
  { path: 'moments/:id', element: <pages.MeetingDetailPage /> },
  { path: 'chat', element: <pages.ProfileChatPage /> },
  { path: 'profile', element: <pages.ProfilePage /> },
  { path: 'suggestions', element: <pages.SuggestionsPage /> },
  { path: 'settings', element: <pages.SettingsPage /> },
  {
    path: 'admin',
    element: (
      <RequireAdmin>
        <pages.AdminPage />
      </RequireAdmin>
    ),
  },
];

const conferencePages: RouteObject[] = [
  { index: true, element: <pages.ConferencesPage /> },
  { path: 'parlevo-demo/*', element: <Navigate to={routes.conferences} replace /> },
  {
    path: ':slug',
    element: (
      <NumericSlugRedirect>
        <pages.ConferenceDetailPage />
      </NumericSlugRedirect>
    ),
  },
  { path: ':slug/schedule', element: <ScheduleRedirect /> },
  { path: ':slug/sessions/:sessionId', element: <pages.ConferenceSessionPage /> },
  {
    element: (
      <RequireAuth>
        <Outlet />
      </RequireAuth>
    ),
    children: [
      { path: ':slug/manage', element: <pages.ManageConferencePage /> },
      { path: ':slug/manage/sessions/:sessionId', element: <pages.ConferenceSessionEditPage /> },
    ],
  },
];

const publicPages: RouteObject[] = [
  { path: routes.login, element: <pages.LoginPage /> },
  { path: routes.authCallback, element: <pages.OAuthCallbackPage /> },
  { path: routes.share(':token'), element: <pages.SharePage /> },
  { path: routes.info, element: <pages.InfoPage /> },
  { path: routes.privacy, element: <pages.LegalPage kind="privacy" /> },
  { path: routes.terms, element: <pages.LegalPage kind="terms" /> },
  { path: routes.download, element: <Navigate to={routes.home} replace /> },
  { path: '/demo/memory-profile', element: <pages.ProfileMemoryDemoPage /> },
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
    children: [
      ...publicPages,
      ...developmentPages,
      { path: routes.conferences, handle: conference, children: conferencePages },
      {
        path: routes.home,
        handle: app,
        element: (
          <RequireAuth>
            <Outlet />
          </RequireAuth>
        ),
        children: signedInPages,
      },
      { path: '*', element: <Navigate to={routes.home} replace /> },
    ],
  },
]);

/** Fetches the code that the address needs while the texts and the session are still on their way. */
export function preloadFirstPage(): void {
  // Nearly every page begins with a call, the sign-in page too. What can't be fetched now is fetched with that call.
  loadRealApi().catch(() => undefined);
  if (useAuthStore.getState().bootstrapping) pages.Layout.preload();
  for (const { route } of appRouter.state.matches) {
    const { element } = route as RouteObject;
    if (isValidElement(element)) (element.type as { preload?: () => void }).preload?.();
  }
}

/** Raised again, a failure reaches the boundary around the whole client, and our own crash screen. */
function RethrowError(): never {
  throw useRouteError();
}
