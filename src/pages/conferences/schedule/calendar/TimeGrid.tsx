import { useEffect, useEffectEvent, useMemo, useRef, type CSSProperties } from 'react';
import { currentLocale } from '../../../../core/language/i18n';
import { localDateKey } from '../../../../core/time/dayKeys';
import { formatHourMinute } from '../../../../core/time/format';
import { dateFormatter } from '../../../../core/time/zones';
import { twoDigits } from '../../../../core/util/numbers';
import { periodTitle, weekDays } from './calendarDates';
import { minuteOfDay, placeOnDay, type CalendarEvent, type PlacedEvent } from './calendarEvents';
import { SessionEvent } from './SessionEvent';

export interface GridProps {
  /** A day of the period that is shown. */
  date: Date;
  events: CalendarEvent[];
  /** The time now, by the clock of the calendar. */
  clock: Date;
  peekedId?: number;
  onPeek: (sessionId: number) => void;
  onSelectDay: (day: Date) => void;
}

interface TimeGridProps extends GridProps {
  period: 'day' | 'week';
  /** When the first session of the open day begins. */
  firstStart: Date;
}

const hourPixels = 48;
/** Of a title in a narrow column, and a little more, for the edges. */
const linePixels = 16;
const hours = Array.from({ length: 24 }, (_, hour) => hour);
/** The time that matters stands so far down the visible part. */
const timeShare = 0.32;

/** The hours of a day or a week from top to bottom. Other days need a grid of their own, by `key`. */
export function TimeGrid(props: TimeGridProps) {
  const { date, period, events, clock, firstStart, peekedId, onPeek, onSelectDay } = props;
  const locale = currentLocale();
  const scroller = useRef<HTMLDivElement>(null);
  const columns = useMemo(
    () =>
      (period === 'day' ? [date] : weekDays(date)).map((day) => ({
        day,
        key: localDateKey(day),
        events: placeOnDay(events, day),
      })),
    [date, period, events],
  );
  const today = localDateKey(clock);
  const showsToday = columns.some(({ key }) => key === today);

  /** The time now stands in its place. */
  const isCovered = (hour: number) => showsToday && Math.abs(minuteOfDay(clock) - hour * 60) < 20;

  const scrollToTime = useEffectEvent(() => {
    const element = scroller.current!;
    const time = (minuteOfDay(showsToday ? clock : firstStart) / 60) * hourPixels;
    element.scrollTo({ top: time - timeShare * element.clientHeight, behavior: 'instant' });
  });
  // Once: the clock goes on, but the page stands still.
  useEffect(() => scrollToTime(), []);

  const dayKey = localDateKey(date);
  // With many rooms, a week is wider than the page.
  useEffect(() => {
    const { scrollLeft, clientWidth, firstElementChild } = scroller.current!;
    const { offsetLeft, offsetWidth } = scroller.current!.querySelector<HTMLElement>(
      `[data-day="${dayKey}"]`,
    )!;
    const left = offsetLeft - (firstElementChild as HTMLElement).offsetWidth;
    const isInView = left >= scrollLeft && offsetLeft + offsetWidth <= scrollLeft + clientWidth;
    if (!isInView) scroller.current!.scrollTo({ left, behavior: 'instant' });
  }, [dayKey]);

  return (
    <div
      ref={scroller}
      className={`pv-time-grid pv-time-grid--${period}`}
      role="group"
      aria-label={periodTitle(date, period, locale)}
      // It scrolls, also when no session in it can be reached with the keyboard.
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      style={
        { '--hour': `${hourPixels}px`, '--columns': columns.map(columnWidth).join(' ') } as CSSProperties
      }
    >
      <div className="pv-time-grid__corner" />
      {columns.map(({ day, key }) => (
        <button
          key={key}
          type="button"
          className={`pv-time-grid__day ${key === today ? 'is-today' : ''}`}
          aria-current={key === today ? 'date' : undefined}
          onClick={() => onSelectDay(day)}
        >
          <span>{dateFormatter(locale, { weekday: 'short' }).format(day)}</span>{' '}
          <strong>{day.getDate()}</strong>
        </button>
      ))}
      <div className="pv-time-grid__hours pv-clock" aria-hidden="true">
        {hours.map((hour) => (
          <span key={hour}>{hour > 0 && !isCovered(hour) && `${twoDigits(hour)}:00`}</span>
        ))}
      </div>
      {columns.map(({ key, events }) => (
        <div key={key} className="pv-time-grid__column" data-day={key}>
          {events.map((event) => (
            <SessionEvent
              key={event.session.session_id}
              event={event}
              isOpen={event.session.session_id === peekedId}
              onPeek={onPeek}
              style={eventBox(event)}
            />
          ))}
        </div>
      ))}
      {showsToday && (
        <div
          className="pv-time-grid__now pv-clock"
          aria-hidden="true"
          style={{ top: (minuteOfDay(clock) / 60) * hourPixels }}
        >
          <span>{formatHourMinute(clock)}</span>
        </div>
      )}
    </div>
  );
}

/** Days with parallel sessions get more room than empty ones. */
function columnWidth({ events }: { events: PlacedEvent[] }): string {
  const lanes = Math.max(0, ...events.map((event) => event.lanes));
  return lanes > 0 ? `minmax(${lanes * 56}px, ${lanes + 1}fr)` : 'minmax(44px, 1fr)';
}

function eventBox({ from, to, lane, lanes }: PlacedEvent): CSSProperties {
  const height = ((to - from) / 60) * hourPixels;
  return {
    '--lines': Math.max(1, Math.floor(height / linePixels)),
    top: (from / 60) * hourPixels,
    height,
    left: `${(lane / lanes) * 100}%`,
    width: `${100 / lanes}%`,
  } as CSSProperties;
}
