import type { ReactNode } from 'react';
import { Navigate, useLocation } from 'react-router';
import { useAuthStore } from '../../core/auth/authStore';
import { isShellBuild } from '../../core/config/accessors';
import { routes } from '../../core/routes';
import { FullScreenSpinner } from '../../core/ui/FullScreenSpinner';
import { signedOutRedirectPath } from './signedOutRedirect';

/** Whoever was signed in a moment ago, or at his last visit, wants to sign in again, not to read what the product is. */
let wasSignedIn = useAuthStore.getState().bootstrapping;
useAuthStore.subscribe(({ authed }) => {
  wasSignedIn ||= authed;
});

export function RequireAuth({ children }: { children: ReactNode }) {
  const { pathname, search } = useLocation();
  const bootstrapping = useAuthStore((state) => state.bootstrapping);
  const authed = useAuthStore((state) => state.authed);
  if (bootstrapping) return <FullScreenSpinner />;
  if (authed) return children;
  const target = wasSignedIn ? routes.login : signedOutRedirectPath(pathname, search, isShellBuild());
  return <Navigate to={target} state={{ wantedPage: pathname + search }} replace />;
}

/** Inside `RequireAuth`. */
export function RequireAdmin({ children }: { children: ReactNode }) {
  const user = useAuthStore((state) => state.user);
  if (!user) return <FullScreenSpinner />;
  return user.is_admin ? children : <Navigate to={routes.home} replace />;
}
