// "/info": what Parlevo is. Whoever isn't signed in sees the film, and then the sign-in page.
import { useState, type ComponentType } from 'react';
import { Navigate } from 'react-router';
import { useAuthStore } from '../../core/auth/authStore';
import { routes } from '../../core/routes';
import { FullScreenSpinner } from '../../core/ui/FullScreenSpinner';
import { IntroGate } from './intro/IntroGate';
import { introPending } from './intro/introLatch';
import type { LandingPageProps } from './LandingPage';
import { usePromoTheme } from './promoTheme';
import './landing.css';

interface InfoPageProps {
  /** In a piece of code of its own: most who come here only see the film. */
  Chapters: ComponentType<LandingPageProps>;
}

export function InfoPage({ Chapters }: InfoPageProps) {
  const authed = useAuthStore((state) => state.authed);
  const bootstrapping = useAuthStore((state) => state.bootstrapping);
  const [theme, chooseTheme] = usePromoTheme();
  const [filmIsOver, setFilmIsOver] = useState(() => !introPending());

  if (filmIsOver && !authed && !bootstrapping) return <Navigate to={routes.login} replace />;
  return (
    <div className="pv-page pv-plain pv-promo">
      <IntroGate onFinished={() => setFilmIsOver(true)} />
      {authed ? (
        <Chapters theme={theme} onToggleTheme={() => chooseTheme(theme === 'dark' ? 'light' : 'dark')} />
      ) : (
        // A session of the last visit may still be on its way.
        filmIsOver && <FullScreenSpinner />
      )}
    </div>
  );
}
