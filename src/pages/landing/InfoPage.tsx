// "/info": what Parlevo is. Whoever isn't signed in sees the film, and then the sign-in page.
import { lazy, Suspense, useState } from 'react';
import { Navigate } from 'react-router';
import { useAuthStore } from '../../core/auth/authStore';
import { routes } from '../../core/routes';
import { IntroGate } from './intro/IntroGate';
import { introPending, rearmIntro } from './intro/introLatch';
import { usePromoTheme } from './promoTheme';
import './landing.css';

const LandingPage = lazy(async () => ({ default: (await import('./LandingPage')).LandingPage }));

export function InfoPage() {
  const authed = useAuthStore((state) => state.authed);
  const bootstrapping = useAuthStore((state) => state.bootstrapping);
  const [theme, chooseTheme] = usePromoTheme();
  const [filmIsOver, setFilmIsOver] = useState(() => !introPending());
  /** Counts the showings: film and chapters begin anew with each. */
  const [showing, setShowing] = useState(0);

  function toggleTheme() {
    chooseTheme(theme === 'dark' ? 'light' : 'dark');
    if (rearmIntro()) setShowing((count) => count + 1);
  }

  // A session of the last visit may still be on its way.
  if (filmIsOver && !authed && !bootstrapping) return <Navigate to={routes.login} replace />;
  return (
    <div className="pv-page pv-plain pv-promo">
      <IntroGate key={showing} onFinished={() => setFilmIsOver(true)} />
      {authed && (
        <Suspense>
          <LandingPage theme={theme} onToggleTheme={toggleTheme} showing={showing} />
        </Suspense>
      )}
    </div>
  );
}
