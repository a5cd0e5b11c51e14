/*
 * Draws one month as a grid of day buttons, with marks for days in the given set. It keeps neither
 * the month nor the selection: clicks go out through the callbacks, and the result comes back as
 * new props. `monthGrid` lays out the weeks for the locale, and days are matched by their
 * `localDateKey`, so the keys passed in must be made the same way.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { currentLocale } from '../../../core/language/i18n';
import { localDateKey } from '../../../core/time/dayKeys';
import { formatFullDate } from '../../../core/time/format';
import { dateFormatter } from '../../../core/time/zones';
import { IconButton } from '../../../core/ui/IconButton';
import { useNow } from '../../../core/ui/useNow';
import { addMonths, monthGrid } from './monthGrid';
import './monthCalendar.css';

interface MonthCalendarProps {
  /** By `localDateKey`, like the selected one. */
  markedDays: ReadonlySet<string>;
  /**
   * Null when no day is chosen, which also hides the button that clears the date.
   */
  selectedKey: string | null;
  /** Any day of the month shown. */
  viewMonth: Date;
  /**
   * Receives the first day of the neighbouring month. From 31 January, going on gives 1 February;
   * keeping the 31st would overflow into March.
   */
  onViewMonthChange: (month: Date) => void;
  /**
   * Receives local midnight at the start of the day.
   */
  onSelect: (day: Date) => void;
  /**
   * Called by the button in the head, and by a click on the day that is already selected.
   */
  onClear: () => void;
}

export function MonthCalendar({
  markedDays,
  selectedKey,
  viewMonth,
  onViewMonthChange,
  onSelect,
  onClear,
}: MonthCalendarProps) {
  const { t } = useTranslation();
  const locale = currentLocale();
  // `offset` moves just the first day, and the rest follow it. March 2026 with weeks from Monday
  // has offset 6, so the 1st starts in column 7.
  const { weekdays, offset, days } = monthGrid(viewMonth, locale);
  const today = localDateKey(useNow());
  return (
    <section className="pv-cal pv-card" aria-label={t('timeline.calendar')}>
      <header className="pv-cal__head">
        <h3 className="pv-h3" aria-live="polite">
          {dateFormatter(locale, { year: 'numeric', month: 'long' }).format(viewMonth)}
        </h3>
        {selectedKey !== null && (
          <button type="button" className="pv-text-action" onClick={onClear}>
            {t('timeline.clearDate')}
          </button>
        )}
        <IconButton
          label={t('timeline.prevMonth')}
          onClick={() => onViewMonthChange(addMonths(viewMonth, -1))}
        >
          <ChevronLeft size={18} aria-hidden="true" />
        </IconButton>
        <IconButton
          label={t('timeline.nextMonth')}
          onClick={() => onViewMonthChange(addMonths(viewMonth, 1))}
        >
          <ChevronRight size={18} aria-hidden="true" />
        </IconButton>
      </header>
      <div className="pv-cal__grid">
        {weekdays.map(({ narrow, long }) => (
          <abbr key={long} className="pv-cal__weekday" title={long}>
            {narrow}
          </abbr>
        ))}
        {days.map((day, index) => {
          const key = localDateKey(day);
          const isSelected = key === selectedKey;
          const isMarked = markedDays.has(key);
          // Conditions that don't hold leave `false` here, which `filter(Boolean)` removes before
          // the class names are joined.
          const marks = [isSelected && 'is-selected', key === today && 'is-today', isMarked && 'is-marked'];
          return (
            <button
              key={key}
              type="button"
              className="pv-cal__cell"
              style={index === 0 ? { gridColumnStart: offset + 1 } : undefined}
              aria-pressed={isSelected}
              aria-label={formatFullDate(day)}
              aria-current={key === today ? 'date' : undefined}
              onClick={() => (isSelected ? onClear() : onSelect(day))}
            >
              <span className={`pv-cal-day ${marks.filter(Boolean).join(' ')}`}>{day.getDate()}</span>
              <span className={`pv-cal-dot ${isMarked ? 'is-on' : ''}`} />
            </button>
          );
        })}
      </div>
    </section>
  );
}
