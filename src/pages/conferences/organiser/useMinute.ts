import { useEffect, useState } from 'react';

const minuteMs = 60_000;

/** The time, not older than a minute: talks begin and end while the page is open. */
export function useMinute(): Date {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    const timer = setInterval(() => setNow(new Date()), minuteMs);
    return () => clearInterval(timer);
  }, []);
  return now;
}
