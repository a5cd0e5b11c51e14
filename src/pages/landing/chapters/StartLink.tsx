import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { useAuthStore } from '../../../core/auth/authStore';
import { routes } from '../../../core/routes';

/** Into the app, or to where one becomes a user of it. */
export function StartLink({ className = '', style }: { className?: string; style?: CSSProperties }) {
  const { t } = useTranslation();
  const authed = useAuthStore((state) => state.authed);
  return (
    <Link to={authed ? routes.home : routes.login} className={`pv-promo-button ${className}`} style={style}>
      {t(authed ? 'info.ctaOpen' : 'info.ctaStart')}
    </Link>
  );
}
