import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { useAuthStore } from '../../core/auth/authStore';
import { routes } from '../../core/routes';
import { resetSessionState } from '../../core/session/generation';
import {
  endImpersonation,
  getImpersonation,
  takeRunOutImpersonation,
} from '../../core/session/impersonation';
import { useToast } from '../../core/ui/toast';

interface ImpersonationBannerProps {
  /** "bar" lies over the page, "inline" stands in the sidebar. */
  variant?: 'bar' | 'inline';
  collapsed?: boolean;
}

/** Reminds an administrator that he sees, and changes, someone else's account. */
export function ImpersonationBanner({ variant = 'bar', collapsed = false }: ImpersonationBannerProps) {
  const { t } = useTranslation();
  const showToast = useToast();
  const authed = useAuthStore((state) => state.authed);
  useEffect(() => {
    // Else he might take his own moments for the other user's, and write into his own account.
    if (authed && takeRunOutImpersonation()) showToast(t('impersonation.exited'), 'info');
  }, [authed, showToast, t]);
  const impersonation = getImpersonation();
  if (!impersonation) return null;
  const text = t('impersonation.banner', { name: impersonation.user.username });

  async function exit() {
    endImpersonation();
    // A new page: nothing that was loaded as the other user may stay. On a slow line it takes a while, and calls are the
    // administrator's own from now on, so the old page lets go of the user at once, and puts away what he was recording.
    await resetSessionState('impersonation-ended');
    location.assign(routes.home);
  }

  return (
    <div
      className={`pv-impersonation pv-impersonation--${variant} ${collapsed ? 'is-collapsed' : ''}`}
      title={collapsed ? text : undefined}
    >
      <span aria-hidden="true">⚠️</span>
      <span className={collapsed ? 'pv-sr-only' : 'pv-impersonation__text'}>{text}</span>
      <button type="button" className="pv-impersonation__exit" onClick={() => void exit()}>
        {t('impersonation.exit')}
      </button>
    </div>
  );
}
