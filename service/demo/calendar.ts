// Days around the one on which the sample data is made, in the time of this machine or of another place.
import { instantOf, localDay, weekdayOf, type Day } from '../minutes/dates';

export interface Calendar {
  now: Date;
  today: Day;
  /** `at(-1, '09:30')` is yesterday morning. */
  at(days: number, time: string): Date;
  /** The same, on the Friday before where that is a weekend. */
  atWork(days: number, time: string): Date;
}

export function calendarAround(now: Date, timeZone?: string): Calendar {
  const today = localDay(now, timeZone);
  const onDay = (day: Day, time: string) => {
    const [hours = 0, minutes = 0] = time.split(':').map(Number);
    return instantOf(day, hours * 60 + minutes, timeZone);
  };
  return {
    now,
    today,
    at: (days, time) => onDay(today + days, time),
    atWork(days, time) {
      const day = today + days;
      const daysSinceFriday = { 6: 1, 0: 2 }[weekdayOf(day)] ?? 0;
      return onDay(day - daysSinceFriday, time);
    },
  };
}
