import { useCallback, useEffect, useState } from 'react';

/** Whole seconds left (0 when none runs), and the function that starts counting down from a number of seconds. */
export function useCountdown(): [remaining: number, start: (seconds: number) => void] {
  const [endsAt, setEndsAt] = useState(0);
  const [now, setNow] = useState(0);

  const start = useCallback((seconds: number) => {
    const startedAt = performance.now();
    setNow(startedAt);
    setEndsAt(startedAt + seconds * 1000);
  }, []);

  // Against the clock: timers of a page in the background come late.
  const remaining = Math.max(0, Math.ceil((endsAt - now) / 1000));
  useEffect(() => {
    if (remaining === 0) return;
    const nextStepAt = endsAt - (remaining - 1) * 1000;
    const timer = setTimeout(
      () => setNow(Math.max(performance.now(), nextStepAt)),
      nextStepAt - performance.now(),
    );
    return () => clearTimeout(timer);
  }, [endsAt, remaining]);

  return [remaining, start];
}
