/*
 * Keeps pages from those who may not see them. While the session is being restored a spinner
 * stands in, so nobody is sent away too early. A signed-out visitor's address is remembered before
 * the redirect and forgotten once he is signed in.
 */
import { useEffect, type ReactNode } from 'react';
import { Navigate, useLocation } from 'react-router';
import { useAuthStore } from '../../core/auth/authStore';
import { forgetWantedPage, rememberWantedPage } from '../../core/auth/wantedPage';
import { isShellBuild } from '../../core/config/accessors';
import { routes } from '../../core/routes';
import { FullScreenSpinner } from '../../core/ui/FullScreenSpinner';
import { signedOutRedirectPath } from './signedOutRedirect';

/** Whoever was signed in a moment ago, or at his last visit, wants to sign in again, not to read what the product is. */
let wasSignedIn = useAuthStore.getState().bootstrapping;
// Goes one way: signing out sets `authed` to false, but the flag stays true until the page is
// loaded anew.
useAuthStore.subscribe(({ authed }) => {
  wasSignedIn ||= authed;
});

export function RequireAuth({ children }: { children: ReactNode }) {
  const bootstrapping = useAuthStore((state) => state.bootstrapping);
  const authed = useAuthStore((state) => state.authed);
  useEffect(() => {
    if (authed) forgetWantedPage();
  }, [authed]);
  if (bootstrapping) return <FullScreenSpinner />;
  return authed ? children : <SignInFirst />;
}

function SignInFirst() {
  const { pathname, search, hash } = useLocation();
  useEffect(() => rememberWantedPage(pathname + search + hash), [pathname, search, hash]);
  const target = wasSignedIn ? routes.login : signedOutRedirectPath(pathname, search, isShellBuild());
  return <Navigate to={target} replace />;
}

/** Inside `RequireAuth`. */
export function RequireAdmin({ children }: { children: ReactNode }) {
  const user = useAuthStore((state) => state.user);
  // Signed in but with no user record yet: waiting here keeps an administrator from being sent
  // home.
  if (!user) return <FullScreenSpinner />;
  return user.is_admin ? children : <Navigate to={routes.home} replace />;
}
