import { ChartNoAxesColumn, Flame } from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import { memo, useMemo, useState, type KeyboardEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { currentLocale } from '../../../core/language/i18n';
import { addDays } from '../../../core/time/calendarDays';
import { formatHoursMinutes } from '../../../core/time/format';
import { Spinner } from '../../../core/ui/Spinner';
import { useElementWidth } from '../../../core/ui/useElementSize';
import { buildActivityHeatmap, visibleHeatmapWeeks, type HeatmapDay, type HeatmapWeek } from './activityGrid';
import type { ActivityDays } from './useActivityDays';
import './activityHeatmap.css';

interface ActivityHeatmapProps {
  activity: ActivityDays;
  /** As in 2026-03-14. */
  today: string;
}

export function ActivityHeatmap({ activity, today }: ActivityHeatmapProps) {
  const { t } = useTranslation();
  const [attach, width] = useElementWidth();
  const weekCount = visibleHeatmapWeeks(width);
  const days = activity.value;
  const model = useMemo(() => buildActivityHeatmap(days ?? [], today, weekCount), [days, today, weekCount]);
  const duration = formatHoursMinutes(Math.round(model.totalRecordingSeconds / 60));
  return (
    <section className={`pv-card pv-activity ${days ? '' : 'is-unknown'}`}>
      <header className="pv-activity__head">
        <div>
          <h2 className="pv-h3">{t('record.activity.title')}</h2>
          <p className="pv-activity__summary">
            {t('record.activity.summary', { weeks: weekCount, count: model.totalCount, duration })}
          </p>
        </div>
        <div className="pv-activity__metrics" role="group" aria-label={t('record.activity.metricsLabel')}>
          <span>
            <ChartNoAxesColumn size={14} aria-hidden="true" />
            {t('record.activity.thisWeek', { count: model.thisWeekCount })}
          </span>
          <span>
            <Flame size={14} aria-hidden="true" />
            {t('record.activity.currentStreak', { count: model.currentStreak })}
          </span>
        </div>
      </header>
      <div
        className="pv-activity__chart"
        role="group"
        aria-label={t('record.activity.aria', { weeks: weekCount })}
      >
        <div className="pv-activity__weekdays" aria-hidden="true">
          <span>{t('record.activity.weekdayShort.0')}</span>
          <span>{t('record.activity.weekdayShort.2')}</span>
          <span>{t('record.activity.weekdayShort.4')}</span>
        </div>
        <div ref={attach} className="pv-activity__grid">
          {days ? <Weeks weeks={model.weeks} today={today} /> : <WithoutDays {...activity} />}
        </div>
      </div>
    </section>
  );
}

function WithoutDays({ error, reload }: ActivityDays) {
  const { t } = useTranslation();
  if (!error)
    return (
      <p className="pv-activity__missing" role="status">
        <Spinner size={16} />
        {t('record.activity.loading')}
      </p>
    );
  return (
    <p className="pv-activity__missing">
      {t('record.activity.unavailable')}
      <button type="button" className="pv-text-action" onClick={reload}>
        {t('common.retry')}
      </button>
    </p>
  );
}

/** Names of months come in one after the other when the width or the data changes, not at first. */
const monthEntrance = (place: number) => ({
  initial: { opacity: 0, y: -5 },
  animate: { opacity: 1, y: 0 },
  exit: { opacity: 0, transition: { duration: 0.14 } },
  transition: { duration: 0.26, delay: 0.03 * place, ease: [0.22, 0.61, 0.36, 1] as const },
});

/** In days. */
const steps: Partial<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1, ArrowLeft: -7, ArrowRight: 7 };

function Weeks({ weeks, today }: { weeks: readonly HeatmapWeek[]; today: string }) {
  // One stop of the Tab key for all days; the arrow keys lead from there.
  const [reached, setReached] = useState(today);
  const stop = reached < weeks[0]!.key ? today : reached;
  const labelled = weeks.filter(({ month }) => month);

  function move(event: KeyboardEvent<HTMLElement>) {
    const step = steps[event.key];
    if (!step) return;
    event.preventDefault();
    event.currentTarget.querySelector<HTMLElement>(`[data-day="${addDays(stop, step)}"]`)?.focus();
  }

  const columns = weeks.map((week) => (
    <div key={week.key} className="pv-activity__week">
      <AnimatePresence initial={false}>
        {week.month && (
          <motion.span
            key={week.month}
            className="pv-activity__month"
            {...monthEntrance(labelled.indexOf(week))}
          >
            {monthName(week.month)}
          </motion.span>
        )}
      </AnimatePresence>
      {week.days.map((day) => (
        <DayCell key={day.day} day={day} isStop={day.day === stop} />
      ))}
    </div>
  ));
  return (
    <div
      className="pv-activity__weeks"
      onKeyDown={move}
      onFocus={({ target }) => setReached(target.dataset.day ?? today)}
    >
      {columns}
    </div>
  );
}

const DayCell = memo(function DayCell({ day, isStop }: { day: HeatmapDay; isStop: boolean }) {
  const { t } = useTranslation();
  if (day.isFuture) return <i className="pv-activity__day is-future" aria-hidden="true" />;
  const title = t('record.activity.dayTitle', {
    day: day.day,
    count: day.moment_count,
    minutes: Math.round(day.recording_seconds / 60),
  });
  return (
    <i
      className={`pv-activity__day ${day.isToday ? 'is-today' : ''}`}
      data-day={day.day}
      data-level={day.intensity}
      role="img"
      tabIndex={isStop ? 0 : -1}
      title={title}
      aria-label={title}
    />
  );
});

function monthName(month: number): string {
  return new Date(2024, month - 1).toLocaleString(currentLocale(), { month: 'short' });
}
