// In a native shell, every start opens with the product's film, over the page that is being prepared.
import { lazy, Suspense, useEffect, useState } from 'react';
import { isShellBuild } from '../core/config/accessors';
import { importPageWithReload } from './router/importPage';

interface IntroProps {
  onFinished: () => void;
  standalone: boolean;
}

const Intro = lazy(async () => {
  const loading = importPageWithReload(
    'startup-intro',
    async () => (await import('../pages/landing/intro/IntroGate')).IntroGate,
  );
  // Nobody is kept from the app by a decoration.
  return { default: await loading.catch(() => NoIntro) };
});

export function StartupIntro() {
  const [isPlaying, setPlaying] = useState(isShellBuild);
  if (!isPlaying) return null;
  return (
    <Suspense fallback={<div className="pv-startup-ground" aria-hidden="true" />}>
      <Intro standalone onFinished={() => setPlaying(false)} />
    </Suspense>
  );
}

function NoIntro({ onFinished }: IntroProps) {
  useEffect(onFinished, [onFinished]);
  return null;
}
