/*
 * Draws a small month of day buttons, with arrows to leaf through the months. The month on view is
 * state of its own, while the selected day belongs to the caller and changes only through
 * onSelect. Days are matched by their localDateKey, as two Date objects for the same day are not
 * equal by themselves.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { currentLocale } from '../../../../core/language/i18n';
import { localDateKey } from '../../../../core/time/dayKeys';
import { formatFullDate } from '../../../../core/time/format';
import { dateFormatter } from '../../../../core/time/zones';
import { IconButton } from '../../../../core/ui/IconButton';
import { monthGridDays, periodTitle, startOfMonth } from './calendarDates';

interface MiniMonthProps {
  selected: Date;
  /** Days with sessions, by `localDateKey`. */
  markedKeys: ReadonlySet<string>;
  onSelect: (day: Date) => void;
}

/** Opens at the month of the selected day; looking at others selects nothing. */
export function MiniMonth({ selected, markedKeys, onSelect }: MiniMonthProps) {
  const { t } = useTranslation();
  const locale = currentLocale();
  // The initial value is taken at mount only, so a later change of selected would not turn the
  // page. ScheduleCalendarView therefore passes the date as key, which mounts a new MiniMonth at
  // the month of the new date.
  const [month, setMonth] = useState(() => startOfMonth(selected));
  // The grid begins on a Monday, so its first seven days also supply the weekday heads. For a
  // month that starts on a Wednesday, the first two cells belong to the month before and are
  // marked as outside.
  const days = monthGridDays(month);
  const selectedKey = localDateKey(selected);
  const weekday = dateFormatter(locale, { weekday: 'narrow' });

  return (
    <div className="pv-mini-month">
      <div className="pv-mini-month__head">
        <h3 className="pv-h3">{periodTitle(month, 'month', locale)}</h3>
        <IconButton label={t('timeline.prevMonth')} onClick={() => setMonth(startOfMonth(month, -1))}>
          <ChevronLeft size={16} aria-hidden="true" />
        </IconButton>
        <IconButton label={t('timeline.nextMonth')} onClick={() => setMonth(startOfMonth(month, 1))}>
          <ChevronRight size={16} aria-hidden="true" />
        </IconButton>
      </div>
      <div className="pv-mini-month__days">
        {days.slice(0, 7).map((day) => (
          <span key={day.getDay()} className="pv-mini-month__weekday" aria-hidden="true">
            {weekday.format(day)}
          </span>
        ))}
        {days.map((day) => {
          const key = localDateKey(day);
          // The marks are independent: one day can be outside, active and marked at once.
          const marks = [
            day.getMonth() !== month.getMonth() && 'is-outside',
            key === selectedKey && 'is-active',
            markedKeys.has(key) && 'is-marked',
          ];
          return (
            <button
              key={key}
              type="button"
              className={`pv-mini-month__day ${marks.filter(Boolean).join(' ')}`}
              aria-label={formatFullDate(day)}
              aria-current={key === selectedKey ? 'date' : undefined}
              onClick={() => onSelect(day)}
            >
              {day.getDate()}
            </button>
          );
        })}
      </div>
    </div>
  );
}
