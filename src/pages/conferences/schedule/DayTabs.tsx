/*
 * Draws a row of buttons, one for each day, and keeps the active one scrolled into the middle. The
 * parent holds the choice: a press reports the day's key, and the new `active` comes back as a
 * prop and moves the row.
 */
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { ScheduleDay } from '../../../core/conference/schedule';
import { formatMonthDayWeekday } from '../../../core/time/format';

interface DayTabsProps {
  days: ScheduleDay[];
  /** What each day is about; a day without a theme goes by its number. */
  themes: (string | undefined)[];
  active: ScheduleDay;
  onSelect: (dayKey: string) => void;
}

/**
 * `themes` runs parallel to `days`, index by index. `active` has to be the very object out of
 * `days`, as the pressed tab is found by identity and not by key.
 */
export function DayTabs({ days, themes, active, onSelect }: DayTabsProps) {
  const { t } = useTranslation();
  const row = useRef<HTMLDivElement>(null);

  // On a phone the third day stands beyond the edge.
  useEffect(() => {
    // Finds the tab by the `data-day` that DayTab sets from the same key. An `active` that isn't
    // among `days` would make this null, and the next lines would throw.
    const tab = row.current!.querySelector<HTMLElement>(`[data-day="${active.key}"]`)!;
    const { clientWidth, offsetLeft } = row.current!;
    // Centres the tab. In a row 360 wide at offset 16, a tab 120 wide at offset 300 gives 300 - 16
    // - (360 - 120) / 2 = 164. The browser clamps what lies beyond either end, so the first day
    // simply scrolls to 0.
    row.current!.scrollTo({ left: tab.offsetLeft - offsetLeft - (clientWidth - tab.offsetWidth) / 2 });
  }, [active.key]);

  return (
    <div
      ref={row}
      className="pv-day-tabs pv-scroll-none"
      role="group"
      aria-label={t('conference.scheduleTitle')}
    >
      {days.map((day, index) => (
        <DayTab
          key={`${day.key} ${day.sessions[0]!.session_id}`}
          day={day}
          label={themes[index] || t('conference.dayIndex', { n: index + 1 })}
          active={day === active}
          onSelect={() => onSelect(day.key)}
        />
      ))}
    </div>
  );
}

interface DayTabProps {
  day: ScheduleDay;
  label: string;
  active: boolean;
  onSelect: () => void;
}

function DayTab({ day, label, active, onSelect }: DayTabProps) {
  const { t } = useTranslation();
  const isLive = day.sessions.some(({ live }) => live);
  return (
    <button type="button" className="pv-day-tab" data-day={day.key} aria-pressed={active} onClick={onSelect}>
      <span className="pv-day-tab__label">
        {isLive && <span className="pv-live-dot__dot" role="img" aria-label={t('conference.liveBadge')} />}
        {label}
      </span>
      <span className="pv-day-tab__date">{formatMonthDayWeekday(day.date)}</span>
    </button>
  );
}
