// Sessions as a calendar draws them: by the clock of one time zone, side by side where they overlap.
import type { ConferenceSessionRecord } from '../../../../api/records/conference';
import { zonedWallClock } from '../../../../core/time/zones';
import { addDays } from './calendarDates';

/** Of a session whose end isn't known. */
const usualMs = 45 * 60_000;
const minuteMs = 60_000;
const dayMinutes = 24 * 60;

export interface CalendarEvent {
  session: ConferenceSessionRecord;
  start: Date;
  end: Date;
}

export function calendarEvent(session: ConferenceSessionRecord, timeZone: string): CalendarEvent {
  const start = new Date(session.starts_at);
  const end = new Date(session.ends_at ?? '');
  return {
    session,
    start: zonedWallClock(start, timeZone),
    end: zonedWallClock(end > start ? end : new Date(start.getTime() + usualMs), timeZone),
  };
}

export interface PlacedEvent extends CalendarEvent {
  /** Minutes since midnight; a session that began the day before, or ends the day after, is cut there. */
  from: number;
  to: number;
  lane: number;
  /** Side by side with it, itself included. */
  lanes: number;
}

/** In the order of their beginning. */
export function placeOnDay(events: CalendarEvent[], day: Date): PlacedEvent[] {
  const midnight = addDays(day, 0);
  const nextMidnight = addDays(day, 1);
  const placed = events
    .filter(({ start, end }) => start < nextMidnight && end > midnight)
    .map((event) => ({
      ...event,
      from: event.start < midnight ? 0 : minuteOfDay(event.start),
      to: event.end >= nextMidnight ? dayMinutes : minuteOfDay(event.end),
      lane: 0,
      lanes: 1,
    }));

  // Events that overlap, also by way of others, share the width.
  let group: PlacedEvent[] = [];
  /** When each lane is free again. */
  let freeAt: number[] = [];
  for (const event of placed) {
    if (event.from >= Math.max(...freeAt)) {
      group = [];
      freeAt = [];
    }
    const free = freeAt.findIndex((minute) => minute <= event.from);
    event.lane = free < 0 ? freeAt.length : free;
    freeAt[event.lane] = event.to;
    group.push(event);
    for (const other of group) other.lanes = freeAt.length;
  }
  return placed;
}

export function minuteOfDay(time: Date): number {
  return Math.floor((time.getTime() - addDays(time, 0).getTime()) / minuteMs);
}
