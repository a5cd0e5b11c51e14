import { useEffect, useEffectEvent } from 'react';

/** Runs when the view is first shown and whenever the user comes back to the tab: he may have changed things elsewhere. */
export function useEachVisit(visit: () => void): void {
  const begin = useEffectEvent(visit);
  useEffect(() => {
    const comeBack = () => document.visibilityState === 'visible' && begin();
    begin();
    document.addEventListener('visibilitychange', comeBack);
    return () => document.removeEventListener('visibilitychange', comeBack);
  }, []);
}
