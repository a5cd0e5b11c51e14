/*
 * Draws the month of date as whole weeks of day cells, each with its first few sessions and a
 * button that counts the rest. Each cell picks its events by the day they start on, so a session
 * that runs past midnight stands only in the first of its days. Nothing is kept here: presses go
 * out through onSelectDay, onOpenDay and onPeek.
 */
import { currentLocale } from '../../../../core/language/i18n';
import { localDateKey } from '../../../../core/time/dayKeys';
import { formatFullDate } from '../../../../core/time/format';
import { dateFormatter } from '../../../../core/time/zones';
import { monthGridDays, weekDays } from './calendarDates';
import { SessionEvent } from './SessionEvent';
import type { GridProps } from './TimeGrid';

const mostEvents = 4;

interface MonthGridProps extends GridProps {
  /** To see all of its sessions. */
  onOpenDay: (day: Date) => void;
}

export function MonthGrid(props: MonthGridProps) {
  const { date, events, clock, peekedId, onPeek, onSelectDay, onOpenDay } = props;
  // The heads come from weekDays and the cells from monthGridDays, which is built on it, so both
  // begin on Monday and the columns agree.
  const weekday = dateFormatter(currentLocale(), { weekday: 'short' });
  const today = localDateKey(clock);
  return (
    <div className="pv-month-grid">
      {weekDays(date).map((day) => (
        <span key={day.getDay()} className="pv-month-grid__weekday">
          {weekday.format(day)}
        </span>
      ))}
      {monthGridDays(date).map((day) => {
        const key = localDateKey(day);
        // The incoming order is kept, and it decides which sessions are shown and which are only
        // counted.
        const own = events.filter(({ start }) => localDateKey(start) === key);
        // Six sessions give 2, shown as +2; with four or fewer it is zero or negative and the
        // button is left out.
        const more = own.length - mostEvents;
        const marks = [day.getMonth() !== date.getMonth() && 'is-outside', key === today && 'is-today'];
        return (
          <div key={key} className={`pv-month-grid__day ${marks.filter(Boolean).join(' ')}`}>
            <button
              type="button"
              className="pv-month-grid__date"
              aria-label={formatFullDate(day)}
              aria-current={key === today ? 'date' : undefined}
              onClick={() => onSelectDay(day)}
            >
              {day.getDate()}
            </button>
            {own.slice(0, mostEvents).map((event) => (
              <SessionEvent
                key={event.session.session_id}
                event={event}
                isOpen={event.session.session_id === peekedId}
                onPeek={onPeek}
              />
            ))}
            {more > 0 && (
              <button
                type="button"
                className="pv-month-grid__more"
                aria-label={`+${more}, ${formatFullDate(day)}`}
                onClick={() => onOpenDay(day)}
              >
                +{more}
              </button>
            )}
          </div>
        );
      })}
    </div>
  );
}
