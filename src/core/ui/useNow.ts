import { useEffect, useState } from 'react';

const minuteMs = 60_000;

/**
 * The time as the page shows it: a greeting and "today" must not be those of yesterday.
 * @param everyMinutes how old it may get while somebody looks
 */
export function useNow(everyMinutes = 10): Date {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    const update = () => setNow(new Date());
    const timer = setInterval(update, everyMinutes * minuteMs);
    document.addEventListener('visibilitychange', update);
    return () => {
      clearInterval(timer);
      document.removeEventListener('visibilitychange', update);
    };
  }, [everyMinutes]);
  return now;
}
