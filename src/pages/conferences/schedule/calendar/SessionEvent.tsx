/*
 * Draws one calendar event as a button, for the month cells and the time grid alike. The button is
 * also the anchor of the session card: ScheduleCalendarView finds it by data-event-id, to place
 * the card and to give focus back.
 */
import type { CSSProperties } from 'react';
import { sessionStatusKind } from '../../../../core/conference/schedule';
import { formatHourMinute, formatMonthDayWeekday } from '../../../../core/time/format';
import { roomOf } from '../scheduleDays';
import type { CalendarEvent } from './calendarEvents';

interface SessionEventProps {
  event: CalendarEvent;
  isOpen: boolean;
  onPeek: (sessionId: number) => void;
  /**
   * The time grid passes position and size here; the month grid passes nothing.
   */
  style?: CSSProperties;
}

export function SessionEvent({ event: { session, start }, isOpen, onPeek, style }: SessionEventProps) {
  const { session_id, title } = session;
  // Without a room only the time is left, with no separator after it.
  const facts = [formatHourMinute(start), roomOf(session)].filter(Boolean).join(' · ');
  return (
    <button
      type="button"
      className={`pv-calendar-event pv-calendar-event--${sessionStatusKind(session)}`}
      style={style}
      title={title}
      // A short event has no room for its facts, and the day is to be seen only by its column.
      aria-description={`${formatMonthDayWeekday(start)} · ${facts}`}
      data-event-id={session_id}
      aria-haspopup="dialog"
      aria-expanded={isOpen}
      onClick={() => onPeek(session_id)}
    >
      <span className="pv-calendar-event__title">{title}</span>
      <span className="pv-calendar-event__facts pv-clock">{facts}</span>
    </button>
  );
}
