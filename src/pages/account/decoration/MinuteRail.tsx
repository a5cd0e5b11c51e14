/*
 * Draws the login footer: a company name, a ruler of the day that can be pressed, and a clock. A
 * timer renews the time each second, and the minute derived from it decides when the ruler is
 * painted again; a change of size or of the design tokens repaints it too. The pointer's place on
 * the ruler is turned into a minute, which feeds the tip and, on a click, goes to the parent
 * through `onSelectMinute`. The ruler is painted on a canvas, while tip and clock are ordinary
 * elements rendered by React.
 */
import { useEffect, useRef, useState, type MouseEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { currentLocale } from '../../../core/language/i18n';
import { fitCanvas } from '../../../core/ui/canvasLoop';
import { readDesignTokenRgb, watchDesignTokens } from '../../../core/ui/designTokens';
import { clamp } from '../../../core/util/numbers';
import { minuteOfDay, minutesPerDay } from './minutes';

/** Moments of the day that carry a light. */
const markedMinutes = [83, 247, 361, 522, 688, 817, 943, 1109, 1264, 1372];
const tickMinutes = 10;
/**
 * Minutes count from 0, so the right edge of the rail stands for this one and not for
 * `minutesPerDay`.
 */
const lastMinute = minutesPerDay - 1;
/**
 * `h23` makes midnight read 00 and not 24. `as const` keeps the literal types that the date
 * formatting options ask for; plain `string` would not be accepted.
 */
const clockFormat = { hour: '2-digit', minute: '2-digit', second: '2-digit', hourCycle: 'h23' } as const;
/** Half the tip's width: it stays inside the rail. */
const tipInset = 22;

/** The day's minutes on a ruler, and the time. */
export function MinuteRail({ onSelectMinute }: { onSelectMinute: (minute: number) => void }) {
  const { t } = useTranslation();
  const canvas = useRef<HTMLCanvasElement>(null);
  const [time, setTime] = useState(() => new Date());
  const [tip, setTip] = useState({ minute: 0, left: tipInset });

  useEffect(() => {
    const tick = setInterval(() => setTime(new Date()), 1000);
    return () => clearInterval(tick);
  }, []);

  // The state changes every second, but this number stays equal for a whole minute, so the effect
  // below does not set up its observers again on each tick.
  const minute = minuteOfDay(time);
  useEffect(() => {
    const draw = () => drawRail(canvas.current!, minute);
    // A ResizeObserver also reports once when it begins to observe, and that gives the first
    // drawing without a direct call.
    const size = new ResizeObserver(draw);
    size.observe(canvas.current!);
    const stopTokens = watchDesignTokens(draw);
    return () => {
      size.disconnect();
      stopTokens();
    };
  }, [minute]);

  // On a rail 600 wide that begins at 100, a pointer at 250 gives the fraction 0.25 and, with
  // 1,439 as the last minute, minute 360. The tip's place is clamped apart from the minute: at 105
  // the minute is 12, but the tip stays at 22.
  function minuteUnder({ clientX, currentTarget }: MouseEvent): { minute: number; left: number } {
    const { left, width } = currentTarget.getBoundingClientRect();
    const fraction = clamp((clientX - left) / width, 0, 1);
    return {
      minute: Math.round(fraction * lastMinute),
      left: clamp(clientX - left, tipInset, width - tipInset),
    };
  }

  return (
    <footer className="pv-login__footer">
      <span>{t('login.company')}</span>
      <button
        type="button"
        className="pv-minute-rail"
        aria-label={t('login.railHint')}
        onPointerMove={(event) => setTip(minuteUnder(event))}
        // Pressed by a key, it has no place under the pointer.
        onClick={(event) => onSelectMinute(event.detail === 0 ? minute : minuteUnder(event).minute)}
      >
        <canvas ref={canvas} />
        <span className="pv-minute-rail__tip" style={{ left: tip.left }} aria-hidden="true">
          {String(tip.minute).padStart(4, '0')} / {minutesPerDay}
        </span>
      </button>
      <time className="pv-clock">{time.toLocaleTimeString(currentLocale(), clockFormat)}</time>
    </footer>
  );
}

function drawRail(canvas: HTMLCanvasElement, now: number): void {
  const { width, height, ratio } = fitCanvas(canvas);
  const context = canvas.getContext('2d')!;
  // Replaces the transform and does not multiply it, so repeated drawings do not scale up. From
  // here on, lengths are in CSS pixels.
  context.setTransform(ratio, 0, 0, ratio, 0, 0);
  context.clearRect(0, 0, width, height);
  const colour = (token: string) => `rgb(${readDesignTokenRgb(token).join(' ')})`;
  const [muted, faint, accent, blue] = ['--pv-muted', '--pv-faint', '--pv-accent', '--pv-blue'].map(colour);
  // The last minute lands at `width - 1`, where a bar one pixel wide still fits: 599 on a rail of
  // 600.
  const position = (minute: number) => (minute / lastMinute) * (width - 1);

  for (let minute = 0; minute < minutesPerDay; minute += tickMinutes) {
    const past = minute <= now;
    // Full hours have the long mark whether past or not; past and future differ there in colour
    // and opacity.
    const length = minute % 60 === 0 ? 9 : past ? 4 : 3;
    context.fillStyle = past ? muted! : faint!;
    context.globalAlpha = past ? 0.75 : 0.35;
    context.fillRect(position(minute), height - length, 1, length);
  }
  // The ticks leave their own opacity behind, which would dim the lights and the bar.
  context.globalAlpha = 1;
  for (const [index, minute] of markedMinutes.entries()) {
    context.fillStyle = index % 4 === 0 ? blue! : accent!;
    context.beginPath();
    context.arc(position(minute), height - 12, index % 3 === 0 ? 1.25 : 0.9, 0, 2 * Math.PI);
    context.fill();
  }
  // Painted last, so that the present minute lies over ticks and lights.
  context.fillStyle = accent!;
  context.fillRect(position(now), 3, 1, height - 3);
}
