/*
 * Shows a running clock that starts at 432 seconds and moves on only through the visibility loop.
 * The loop adds its elapsed time to `passed`, which keeps the fraction that the displayed state
 * drops; with reduced motion the start value stays.
 */
import { useEffect, useRef, useState } from 'react';
import { runWhileVisible } from '../../../core/ui/canvasLoop';
import { prefersReducedMotion } from '../../../core/ui/reducedMotion';
import { fraction, twoDigits } from '../../../core/util/numbers';

/** The meeting shown has been going on for a while. */
const startSeconds = 432;

/** Counts on while it can be seen. */
export function LiveTimer() {
  const label = useRef<HTMLSpanElement>(null);
  const [seconds, setSeconds] = useState(startSeconds);

  useEffect(() => {
    if (prefersReducedMotion()) return;
    let passed = startSeconds;
    return runWhileVisible(label.current!, ({ elapsed }) => {
      passed += elapsed / 1000;
      setSeconds(Math.floor(passed));
      // The milliseconds left to the next whole second: 432.25 gives 750.
      return 1000 * (1 - fraction(passed));
    });
  }, []);

  return (
    <span ref={label} className="pv-promo-timer">
      {formatHms(seconds)}
    </span>
  );
}

/**
 * 432 splits into 0, 7 and 12.
 */
function formatHms(seconds: number): string {
  return [seconds / 3600, (seconds / 60) % 60, seconds % 60]
    .map((part) => twoDigits(Math.floor(part)))
    .join(':');
}
