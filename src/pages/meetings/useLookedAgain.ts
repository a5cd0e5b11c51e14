import { useEffect, useEffectEvent } from 'react';

/** Runs when the user comes back to the page: the service doesn't call when other tabs and devices have changed something. */
export function useLookedAgain(look: () => void): void {
  const begin = useEffectEvent(look);
  useEffect(() => {
    const comeBack = () => document.visibilityState === 'visible' && begin();
    window.addEventListener('focus', comeBack);
    document.addEventListener('visibilitychange', comeBack);
    return () => {
      window.removeEventListener('focus', comeBack);
      document.removeEventListener('visibilitychange', comeBack);
    };
  }, []);
}
