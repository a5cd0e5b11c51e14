import { lazy, Suspense, useRef, useState, type ComponentType } from 'react';
import { useTranslation } from 'react-i18next';
import { Navigate, useNavigate } from 'react-router';
import { useAuthStore } from '../../core/auth/authStore';
import { wantedPage } from '../../core/auth/wantedPage';
import { BrandWordmark } from '../../core/ui/BrandMark';
import { FullScreenSpinner } from '../../core/ui/FullScreenSpinner';
import { prefersReducedMotion } from '../../core/ui/reducedMotion';
import { SkinSlot, useHasSkinSlot } from '../../core/ui/SkinSlot';
import { Spinner } from '../../core/ui/Spinner';
import type { DecorationProps } from './decoration/Decoration';
import type { MemoryRiver } from './decoration/memoryRiver';
import { SignInForm } from './signIn/SignInForm';
import { useAuthConfiguration } from './signIn/useAuthConfiguration';
import './login.css';

/** The page does without it if its code doesn't come. */
const Decoration = lazy<ComponentType<DecorationProps>>(() =>
  import('./decoration/Decoration').then(
    ({ Decoration }) => ({ default: Decoration }),
    () => ({ default: () => null }),
  ),
);

/** Long enough to see that the page lets you in. */
const passageMs = 360;
const reducedPassageMs = 90;

/** "passing" is the short way from a sign-in that succeeded to the app. */
type Phase = 'idle' | 'signing-in' | 'passing';

export function LoginPage() {
  const navigate = useNavigate();
  const authed = useAuthStore((state) => state.authed);
  const bootstrapping = useAuthStore((state) => state.bootstrapping);
  const [phase, setPhase] = useState<Phase>('idle');

  async function enter(signIn: () => Promise<void>) {
    setPhase('signing-in');
    try {
      await signIn();
    } catch (failure) {
      setPhase('idle');
      throw failure;
    }
    setPhase('passing');
    setTimeout(
      () => void navigate(wantedPage(), { replace: true }),
      prefersReducedMotion() ? reducedPassageMs : passageMs,
    );
  }

  // The session of the last visit may still be good.
  if (bootstrapping && phase === 'idle')
    return (
      <main>
        <FullScreenSpinner />
      </main>
    );
  // It came back by itself: the service was away, or another tab has signed in.
  if (authed && phase === 'idle') return <Navigate to={wantedPage()} replace />;
  return <SignInPage phase={phase} enter={enter} />;
}

function SignInPage({
  phase,
  enter,
}: {
  phase: Phase;
  enter: (signIn: () => Promise<void>) => Promise<void>;
}) {
  const { t } = useTranslation();
  const [configuration, loadConfiguration] = useAuthConfiguration();
  const [form, setForm] = useState<HTMLFormElement | null>(null);
  const river = useRef<MemoryRiver>(null);
  const passing = phase === 'passing';

  return (
    <main className={`pv-login ${passing ? 'is-passing' : ''}`} aria-busy={passing}>
      <header className="pv-login__brand">
        <BrandButton onPress={(button) => river.current?.echo(button)} />
        <h1 aria-label="Parlevo">
          <BrandWordmark />
        </h1>
      </header>
      <div className="pv-login__quiet" aria-hidden="true">
        <SkinSlot name="auth.companion" size={140} />
      </div>
      <SignInForm
        ref={setForm}
        configuration={configuration}
        onReload={loadConfiguration}
        entering={phase !== 'idle'}
        enter={enter}
        onCodeRequest={() => river.current?.chargeGate()}
      />
      {/* Last of all: first the form stands. */}
      {form && configuration.phase !== 'loading' && (
        <Suspense>
          <Decoration form={form} riverRef={river} />
        </Suspense>
      )}
      <p className="pv-login__passage" role="status">
        {passing && (
          <>
            <Spinner size={18} />
            {t('login.entering')}
          </>
        )}
      </p>
    </main>
  );
}

function BrandButton({ onPress }: { onPress: (button: HTMLElement) => void }) {
  const { t } = useTranslation();
  const hasGlyph = useHasSkinSlot('brand.mark');
  const [echoes, setEchoes] = useState(0);
  return (
    <button
      type="button"
      className={`pv-login__echo ${hasGlyph ? 'has-glyph' : ''}`}
      aria-label={t('login.brandEcho')}
      onClick={(event) => {
        setEchoes(echoes + 1);
        onPress(event.currentTarget);
      }}
    >
      <SkinSlot name="brand.mark" size={22} />
      {/* A new element begins its animation anew. */}
      {echoes > 0 && <i key={echoes} className="pv-login__echo-ring" />}
    </button>
  );
}
