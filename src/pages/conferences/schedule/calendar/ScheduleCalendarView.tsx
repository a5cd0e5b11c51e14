// The schedule as a calendar: by day, week or month, narrowed to some rooms or to what is on now.
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { sessionStatusKind, type ScheduleDay } from '../../../../core/conference/schedule';
import { currentLocale } from '../../../../core/language/i18n';
import { localDateKey } from '../../../../core/time/dayKeys';
import { zonedWallClock } from '../../../../core/time/zones';
import { IconButton } from '../../../../core/ui/IconButton';
import { SegmentedTabs } from '../../../../core/ui/SegmentedTabs';
import { roomOf } from '../scheduleDays';
import { SessionPeekPopover } from '../SessionPeekPopover';
import { moveByPeriod, periodTitle, weekDays, type CalendarPeriod } from './calendarDates';
import { calendarEvent } from './calendarEvents';
import { MiniMonth } from './MiniMonth';
import { MonthGrid } from './MonthGrid';
import { ScheduleFilterGroup } from './ScheduleFilterGroup';
import { TimeGrid } from './TimeGrid';
import './calendar.css';

interface ScheduleCalendarViewProps {
  slug: string;
  days: ScheduleDay[];
  /**
   * Sets where the calendar opens, and its date is also handed to the time grid as firstStart.
   */
  activeDay: ScheduleDay;
  now: Date;
  timeZone: string;
  /**
   * Called only with the key of a day in days, not for the empty days one can also move to.
   */
  onSelectDay: (dayKey: string) => void;
}

/**
 * The order of the checkboxes. The literal types let the label lookup below be checked for a
 * missing kind.
 */
const kinds = ['done', 'live', 'upcoming'] as const;

/**
 * Holds the state that the grids, the small month, the filters and the card share. Sessions flow
 * from days through the filters into calendar events, which go to MonthGrid or TimeGrid along with
 * the date and the clock. Presses come back through goTo, showPeriod and peek, and a change of
 * date or period made that way also closes the card.
 */
export function ScheduleCalendarView(props: ScheduleCalendarViewProps) {
  const { slug, days, activeDay, now, timeZone, onSelectDay } = props;
  const { t } = useTranslation();
  const locale = currentLocale();
  const area = useRef<HTMLDivElement>(null);
  // Taken from activeDay at mount only. After that the calendar moves on its own, and a new
  // activeDay does not pull it along.
  const [date, setDate] = useState(activeDay.date);
  // The width is asked once, for the first view; resizing the window later does not change the
  // period.
  const [period, setPeriod] = useState<CalendarPeriod>(() =>
    matchMedia('(min-width: 768px)').matches ? 'week' : 'day',
  );
  // Only the id is kept. The session is looked up in sessions at each render, so the card shows
  // the newest record, and closes if the session is no longer there.
  const [peekedId, setPeekedId] = useState<number>();
  // What is switched off, so that a room which turns up later is shown.
  const [hiddenRooms, setHiddenRooms] = useState<ReadonlySet<string>>(new Set());
  const [hiddenKinds, setHiddenKinds] = useState<ReadonlySet<string>>(new Set());

  const sessions = useMemo(() => days.flatMap((day) => day.sessions), [days]);
  // The Set drops repeated rooms and keeps the order in which they first appear. Sessions whose
  // room is an empty string share one entry, which gets the label for unassigned rooms.
  const rooms = useMemo(() => [...new Set(sessions.map(roomOf))], [sessions]);
  const dayKeys = useMemo(() => new Set(days.map(({ key }) => key)), [days]);
  // A session has to pass both filters. Memoised, because TimeGrid works out its columns anew
  // whenever this array changes.
  const events = useMemo(
    () =>
      sessions
        .filter(
          (session) => !hiddenRooms.has(roomOf(session)) && !hiddenKinds.has(sessionStatusKind(session)),
        )
        .map((session) => calendarEvent(session, timeZone)),
    [sessions, hiddenRooms, hiddenKinds, timeZone],
  );
  // The current time on the conference's clock, so that today is the day there and not the
  // viewer's.
  const clock = zonedWallClock(now, timeZone);

  function goTo(target: Date) {
    setDate(target);
    setPeekedId(undefined);
    const key = localDateKey(target);
    // With sessions on the 3rd and the 5th, a step from the 3rd to the 4th moves the calendar but
    // leaves the parent at the 3rd; the next step reports the 5th.
    if (dayKeys.has(key)) onSelectDay(key);
  }
  function showPeriod(next: CalendarPeriod) {
    setPeriod(next);
    // The event that anchors the card is drawn anew in another grid, or may not be drawn there at
    // all.
    setPeekedId(undefined);
  }
  // A second press on the same event closes its card; a press on another one swaps the session.
  const peek = (id: number) => setPeekedId(id === peekedId ? undefined : id);
  // What both grids take alike, as GridProps without onSelectDay.
  const grid = { date, events, clock, peekedId, onPeek: peek };

  return (
    <div ref={area} className="pv-calendar" role="region" aria-label={t('conference.viewCalendar')}>
      <div className="pv-calendar__main">
        <div className="pv-calendar__toolbar">
          <button
            type="button"
            className="pv-button pv-button--secondary pv-button--sm"
            onClick={() => goTo(clock)}
          >
            {t('datetime.today')}
          </button>
          <IconButton label={t('conference.prevDay')} onClick={() => goTo(moveByPeriod(date, period, -1))}>
            <ChevronLeft size={18} aria-hidden="true" />
          </IconButton>
          <IconButton label={t('conference.nextDay')} onClick={() => goTo(moveByPeriod(date, period, 1))}>
            <ChevronRight size={18} aria-hidden="true" />
          </IconButton>
          <h3 className="pv-h3" aria-live="polite">
            {periodTitle(date, period, locale)}
          </h3>
          <SegmentedTabs
            value={period}
            onChange={showPeriod}
            ariaLabel={t('conference.viewCalendar')}
            tabs={[
              { value: 'day', label: t('conference.calendarView.day') },
              { value: 'week', label: t('conference.calendarView.week') },
              { value: 'month', label: t('conference.calendarView.month') },
            ]}
          />
        </div>
        {period === 'month' ? (
          <MonthGrid
            {...grid}
            onSelectDay={goTo}
            onOpenDay={(day) => {
              // React applies both updates in one render, so the day grid mounts with the pressed
              // day and not with the old date.
              goTo(day);
              showPeriod('day');
            }}
          />
        ) : (
          <TimeGrid
            key={`${period} ${localDateKey(period === 'day' ? date : weekDays(date)[0]!)}`}
            {...grid}
            period={period}
            firstStart={activeDay.date}
            onSelectDay={goTo}
          />
        )}
      </div>

      <aside className="pv-calendar__side">
        <MiniMonth key={localDateKey(date)} selected={date} markedKeys={dayKeys} onSelect={goTo} />
        <ScheduleFilterGroup
          title={t('conference.manage.room')}
          items={rooms}
          labelOf={(room) => room || t('conference.unassignedRoom')}
          hidden={hiddenRooms}
          onChange={setHiddenRooms}
        />
        <hr className="pv-divider" />
        <ScheduleFilterGroup
          title={t('conference.manage.statusLabel')}
          items={kinds}
          labelOf={(kind) =>
            t(
              (
                {
                  done: 'conference.minutesReady',
                  live: 'conference.liveBadge',
                  upcoming: 'conference.sessionUpcoming',
                } as const
              )[kind],
            )
          }
          dangerItem="live"
          hidden={hiddenKinds}
          onChange={setHiddenKinds}
        />
      </aside>

      <SessionPeekPopover
        slug={slug}
        session={sessions.find(({ session_id }) => session_id === peekedId)}
        timeZone={timeZone}
        findAnchor={(id) => area.current?.querySelector(`[data-event-id="${id}"]`)}
        onClose={() => setPeekedId(undefined)}
      />
    </div>
  );
}
