import { useEffect, useRef, useState } from 'react';
import { prefersReducedMotion } from '../../../core/ui/reducedMotion';

/** The meeting shown has been going on for a while. */
const startSeconds = 432;

/** Counts on while it can be seen. */
export function LiveTimer() {
  const label = useRef<HTMLSpanElement>(null);
  const [seconds, setSeconds] = useState(startSeconds);

  useEffect(() => {
    if (prefersReducedMotion()) return;
    let timer: ReturnType<typeof setInterval> | undefined;
    const observer = new IntersectionObserver(([entry]) => {
      clearInterval(timer);
      if (entry!.isIntersecting) timer = setInterval(() => setSeconds((last) => last + 1), 1000);
    });
    observer.observe(label.current!);
    return () => {
      clearInterval(timer);
      observer.disconnect();
    };
  }, []);

  return (
    <span ref={label} className="pv-promo-timer">
      {formatHms(seconds)}
    </span>
  );
}

function formatHms(seconds: number): string {
  return [seconds / 3600, (seconds / 60) % 60, seconds % 60]
    .map((part) => String(Math.floor(part)).padStart(2, '0'))
    .join(':');
}
