// Where a page is still to be built. Its words go away with it, so they stand here and not in the dictionaries.
import { useTranslation } from 'react-i18next';
import { Link, Navigate, useNavigationType } from 'react-router';
import { useAuthStore } from '../core/auth/authStore';
import { currentLanguage } from '../core/language/i18n';
import type { Language } from '../core/language/languages';
import { routes } from '../core/routes';
import { SkinBrandMark } from '../core/ui/BrandMark';
import { useCurrentPage } from './router/currentPage';
import { pages } from './router/pages';

const texts: Record<Language, string> = {
  zh: '这个页面还在建设中',
  en: 'This page is still being built',
  ja: 'このページは準備中です',
  ko: '이 페이지는 아직 준비 중입니다',
  es: 'Esta página aún está en construcción',
  fr: 'Cette page est encore en construction',
};

export function PlaceholderPage() {
  const { t } = useTranslation();
  const authed = useAuthStore((state) => state.authed);
  const page = useCurrentPage();
  const wasSentHere = useNavigationType() !== 'POP';
  // The presentation is the first thing that a newcomer would see.
  if (page === pages.info && wasSentHere && !authed) return <Navigate to={routes.login} replace />;

  const message = (
    <>
      <span className="pv-placeholder__mark">
        <SkinBrandMark size={64} />
      </span>
      <h2 className="pv-h2">{texts[currentLanguage()]}</h2>
    </>
  );
  if (page?.shell === 'app') return <div className="pv-placeholder">{message}</div>;
  return (
    <main className="pv-placeholder">
      {message}
      <Link className="pv-text-action" to={authed ? routes.home : routes.login}>
        {t(authed ? 'legal.openApp' : 'legal.login')}
      </Link>
    </main>
  );
}
