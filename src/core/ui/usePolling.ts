import { useEffect, useEffectEvent } from 'react';

/**
 * While `active`: reads again and again, each time so long after the last answer, and at once when somebody comes back
 * to the page. Nothing is read while nobody looks.
 */
export function usePolling(active: boolean, pauseMs: number, read: () => Promise<unknown>): void {
  const readNow = useEffectEvent(read);

  useEffect(() => {
    if (!active) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let stopped = false;

    async function next() {
      timer = undefined;
      if (!document.hidden) await readNow();
      if (!stopped) wait();
    }
    function wait() {
      timer = setTimeout(() => void next(), pauseMs);
    }
    function onLook() {
      // Without a timer an answer is on its way.
      if (document.hidden || !timer) return;
      clearTimeout(timer);
      void next();
    }

    wait();
    document.addEventListener('visibilitychange', onLook);
    return () => {
      stopped = true;
      clearTimeout(timer);
      document.removeEventListener('visibilitychange', onLook);
    };
  }, [active, pauseMs]);
}
