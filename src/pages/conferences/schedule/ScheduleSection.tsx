// The schedule of a conference, day by day: as a list that can be narrowed to one room, or as a calendar.
import { useEffect, useEffectEvent, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConferenceRecord, ConferenceSessionRecord } from '../../../api/records/conference';
import {
  collapseSessionList,
  groupSessionsByDay,
  sessionCollapseThreshold,
  type ScheduleDay,
} from '../../../core/conference/schedule';
import { formatMonthDayWeekday } from '../../../core/time/format';
import { EmptyState } from '../../../core/ui/EmptyState';
import { InlineRetry } from '../../../core/ui/ErrorBanner';
import { SegmentedTabs } from '../../../core/ui/SegmentedTabs';
import type { ChangeView, ConferenceView } from '../conferenceView';
import type { RestOfSchedule } from '../useConference';
import { ClockSelect } from './ClockSelect';
import { DayTabs } from './DayTabs';
import { RoomFilter } from './RoomFilter';
import { ScheduleCalendarView } from './calendar/ScheduleCalendarView';
import { activeDay, dayThemes, inRoom, roomsOf } from './scheduleDays';
import { ScheduleSplitView } from './ScheduleSplitView';
import './schedule.css';

interface ScheduleSectionProps {
  slug: string;
  conference: ConferenceRecord;
  sessions: ConferenceSessionRecord[];
  /** What has not been read yet. */
  rest?: RestOfSchedule;
  now: Date;
  timeZone: string;
  view: ConferenceView;
  onChangeView: ChangeView;
}

/**
 * Draws the heading and its switches, and hands over to Schedule only when there is at least one
 * day. Clock, layout, day, room and expansion all live in `view`, and each control sends back just
 * the field it changes.
 */
export function ScheduleSection(props: ScheduleSectionProps) {
  const { conference, sessions, rest, timeZone, view, onChangeView } = props;
  const { t } = useTranslation();
  const title = t('conference.scheduleTitle');
  // The zone counts as well as the sessions: a talk late in the evening in the hall may belong to
  // the next day on the visitor's clock. The memo keeps the day objects the same between renders,
  // which the memos in Schedule and the tabs' comparison by identity rely on.
  const days = useMemo(() => groupSessionsByDay(sessions, timeZone), [sessions, timeZone]);

  return (
    <section id="schedule" className="pv-schedule" aria-labelledby="schedule-title">
      <header className="pv-schedule__head">
        <h2 id="schedule-title" className="pv-conf__section-title">
          {title}
        </h2>
        <ClockSelect
          conferenceZone={conference.time_zone}
          clock={view.clock}
          onChange={(clock) => onChangeView({ clock })}
        />
        {days.length > 0 && (
          <SegmentedTabs
            value={view.layout}
            onChange={(layout) => onChangeView({ layout })}
            ariaLabel={title}
            tabs={[
              { value: 'list', label: t('conference.viewList') },
              { value: 'calendar', label: t('conference.viewCalendar') },
            ]}
          />
        )}
      </header>
      {days.length > 0 ? (
        <Schedule {...props} days={days} />
      ) : (
        <EmptyState title={t('conference.noSessions')} hint={t('conference.noSessionsHint')} />
      )}
      {rest && <ShowAll rest={rest} count={conference.session_count} />}
    </section>
  );
}

/**
 * Needs at least one day with at least one session, as the last session is read without a check.
 * It works out day, room and visible sessions from `view` on each render, so it has no state of
 * its own that could drift from it.
 */
function Schedule({
  slug,
  days,
  rest,
  now,
  timeZone,
  view,
  onChangeView,
}: ScheduleSectionProps & { days: ScheduleDay[] }) {
  const day = activeDay(days, view.dayKey, now, timeZone);
  const themes = useMemo(() => dayThemes(days), [days]);
  const rooms = useMemo(() => roomsOf(day.sessions), [day]);
  // Another day may not know the room.
  const room = rooms.find((name) => name === view.room);
  // A room chosen on another day stays in `view` but counts here only if this day has it too. So
  // it applies again as soon as a day with that room is opened.
  const sessions = useMemo(() => inRoom(day.sessions, room), [day, room]);
  // `now` is among the dependencies, so what is shown of a long day is worked out anew as time
  // passes.
  const shown = useMemo(
    () => collapseSessionList(sessions, view.isExpanded, now),
    [sessions, view.isExpanded, now],
  );
  // The calendar always counts as showing the last day. In the list, of three days only the third
  // does, and a single day doesn't: otherwise the rest would be loaded as soon as the page opens.
  const showsLastDay = view.layout === 'calendar' || (days.length > 1 && day === days.at(-1));
  // What is on now, and what comes next, may stand in the part that hasn't been read.
  const hasBegun = Date.parse(days.at(-1)!.sessions.at(-1)!.starts_at) <= now.getTime();
  // If the last session read begins at 10:00, the rest is loaded from 10:00 on, whichever day is
  // open. Before that it waits for the last day, the calendar or a press on the button.
  const isCutShort = rest !== undefined && (showsLastDay || hasBegun);
  // Reads the `rest` of the latest render without being a dependency of the effect. Otherwise a
  // new `rest` object could start the loading again.
  const loadRest = useEffectEvent(() => void rest?.load());
  // Whoever sees the last day that has been read wants to see its afternoon, too.
  useEffect(() => {
    // Runs when the flag turns true, not on each render while it stays so. A failed loading is
    // therefore not repeated from here in a loop; ShowAll offers the retry.
    if (isCutShort) loadRest();
  }, [isCutShort]);
  // Each day starts collapsed again, even if the one before was expanded.
  const selectDay = (dayKey: string) => onChangeView({ dayKey, isExpanded: false });

  // This return has to stay below all the hooks, or switching the layout would change their number
  // between renders.
  if (view.layout === 'calendar')
    return (
      <ScheduleCalendarView
        slug={slug}
        days={days}
        activeDay={day}
        now={now}
        timeZone={timeZone}
        onSelectDay={selectDay}
      />
    );

  // With several days this becomes "date · theme", or the date alone where there is no theme. A
  // single day without a theme leaves an empty string, and ScheduleSplitView then draws no line
  // for it.
  const about = [days.length > 1 && formatMonthDayWeekday(day.date), themes[days.indexOf(day)]];
  return (
    <>
      {days.length > 1 && <DayTabs days={days} themes={themes} active={day} onSelect={selectDay} />}
      {rooms.length > 1 && (
        <RoomFilter rooms={rooms} value={room} onChange={(room) => onChangeView({ room })} />
      )}
      <ScheduleSplitView
        slug={slug}
        shown={shown}
        sessions={sessions}
        now={now}
        timeZone={timeZone}
        about={about.filter(Boolean).join(' · ')}
        onExpand={
          sessions.length > sessionCollapseThreshold && !view.isExpanded
            ? () => onChangeView({ isExpanded: true })
            : undefined
        }
      />
    </>
  );
}

/**
 * `count` is the number of all sessions of the conference, not of those still to be read.
 */
function ShowAll({ rest, count }: { rest: RestOfSchedule; count: number }) {
  const { t } = useTranslation();
  // An old error gives way while a new attempt is running, so that the disabled button shows the
  // loading instead.
  if (rest.error && !rest.loading)
    return <InlineRetry message={rest.error} onRetry={() => void rest.load()} />;
  return (
    <button
      type="button"
      className="pv-button pv-button--secondary pv-schedule__all"
      disabled={rest.loading}
      onClick={() => void rest.load()}
    >
      {rest.loading ? t('common.loading') : t('conference.showAllSessions', { n: count })}
    </button>
  );
}
