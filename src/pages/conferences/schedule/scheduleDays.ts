// Which day of a schedule is open, what its days are called, and what is on in one room.
import type { ConferenceSessionRecord } from '../../../api/records/conference';
import { mostCommonTrack, type ScheduleDay } from '../../../core/conference/schedule';
import { localDateKey } from '../../../core/time/dayKeys';
import { zonedWallClock } from '../../../core/time/zones';

/** The chosen day, else the one with a live session, else today, else the first. */
export function activeDay(
  days: ScheduleDay[],
  chosenKey: string | undefined,
  now: Date,
  timeZone: string,
): ScheduleDay {
  const today = localDateKey(zonedWallClock(now, timeZone));
  return (
    days.find(({ key }) => key === chosenKey) ??
    days.find(({ sessions }) => sessions.some(({ live }) => live)) ??
    days.find(({ key }) => key === today) ??
    days[0]!
  );
}

/** The track that each day is about; none where two days would have the same name. */
export function dayThemes(days: ScheduleDay[]): (string | undefined)[] {
  const tracks = days.map(mostCommonTrack);
  return new Set(tracks).size === days.length ? tracks : [];
}

export function roomsOf(sessions: ConferenceSessionRecord[]): string[] {
  return [...new Set(sessions.map(roomOf).filter(Boolean))];
}

export function inRoom(sessions: ConferenceSessionRecord[], room?: string): ConferenceSessionRecord[] {
  return room ? sessions.filter((session) => roomOf(session) === room) : sessions;
}

/** Empty when the room isn't known yet. */
export function roomOf({ room }: Pick<ConferenceSessionRecord, 'room'>): string {
  return room?.trim() ?? '';
}
