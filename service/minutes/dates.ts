// Days and instants: "by Friday" becomes a time in the zone where it was said.

/** Days since 1970-01-01, so that adding and comparing is plain arithmetic. */
export type Day = number;

export interface FoundDate {
  day: Day;
  /** Minutes after midnight, when a time of day was named. */
  minutes?: number;
  /** Where the words stand, the "by" or "before" in front of them included. */
  start: number;
  end: number;
  /** Introduced by "by", "before", "until". */
  deadline: boolean;
  precision: Precision;
}

/** "March 12" is a date and "Friday" a day; "this week" is a span and stands for its last day, a year for its first. */
export type Precision = 'date' | 'day' | 'span' | 'year';

const dayMs = 24 * 60 * 60 * 1000;

/** Something due on a day is due when people stop working, not at midnight: in a neighbouring zone it is still the same day. */
export const endOfWork = 18 * 60;
export const midday = 12 * 60;
export const evening = 21 * 60;

export const friday = 5;
export const sunday = 0;

export function weekdayOf(day: Day): number {
  return (((day + 4) % 7) + 7) % 7;
}

export function dayOf(year: number, month: number, dayOfMonth: number): Day {
  return Math.round(Date.UTC(year, month - 1, dayOfMonth) / dayMs);
}

export function partsOf(day: Day): { year: number; month: number; dayOfMonth: number } {
  const date = new Date(day * dayMs);
  return { year: date.getUTCFullYear(), month: date.getUTCMonth() + 1, dayOfMonth: date.getUTCDate() };
}

/** "Friday": the next one to come; said on a Friday, it is the one in a week. */
export function comingWeekday(from: Day, weekday: number): Day {
  return from + ((weekday - weekdayOf(from) + 6) % 7) + 1;
}

/** "Friday next week"; weeks begin on Monday. */
export function weekdayInWeek(from: Day, weekday: number, weeksAhead: number): Day {
  const monday = from - ((weekdayOf(from) + 6) % 7);
  return monday + 7 * weeksAhead + ((weekday + 6) % 7);
}

export function endOfMonth(from: Day, monthsAhead: number): Day {
  const { year, month } = partsOf(from);
  return dayOf(year, month + monthsAhead + 1, 0);
}

/** A day and month without a year lie ahead, unless they are only just past. */
export function dayInComingYear(from: Day, month: number, dayOfMonth: number): Day | undefined {
  const justPast = 60;
  const { year } = partsOf(from);
  const thisYear = dayOf(year, month, dayOfMonth);
  if (partsOf(thisYear).month !== month) return undefined;
  return from - thisYear > justPast ? dayOf(year + 1, month, dayOfMonth) : thisYear;
}

/** "the 15th": of this month, or of the next when it is past. */
export function dayOfComingMonth(from: Day, dayOfMonth: number): Day | undefined {
  const { year, month, dayOfMonth: today } = partsOf(from);
  const day = dayOf(year, dayOfMonth < today ? month + 1 : month, dayOfMonth);
  return partsOf(day).dayOfMonth === dayOfMonth ? day : undefined;
}

const formatters = new Map<string, Intl.DateTimeFormat>();

function wallClock(instant: number, timeZone: string | undefined): number {
  const key = timeZone ?? '';
  let formatter = formatters.get(key);
  if (!formatter) {
    formatter = new Intl.DateTimeFormat('en-US', {
      timeZone: timeZone || undefined,
      hourCycle: 'h23',
      year: 'numeric',
      month: 'numeric',
      day: 'numeric',
      hour: 'numeric',
      minute: 'numeric',
      second: 'numeric',
    });
    formatters.set(key, formatter);
  }
  const parts = Object.fromEntries(
    formatter.formatToParts(instant).map(({ type, value }) => [type, Number(value)]),
  );
  return Date.UTC(parts.year ?? 0, (parts.month ?? 1) - 1, parts.day, parts.hour, parts.minute, parts.second);
}

/** The zone when this machine knows it; else none, which stands for the machine's own. */
export function knownTimeZone(name: string | undefined): string | undefined {
  try {
    return name ? new Intl.DateTimeFormat('en', { timeZone: name }).resolvedOptions().timeZone : undefined;
  } catch {
    return undefined;
  }
}

export function localDay(instant: Date, timeZone: string | undefined): Day {
  return Math.floor(wallClock(instant.getTime(), timeZone) / dayMs);
}

export function instantOf(day: Day, minutes: number, timeZone: string | undefined): Date {
  const wanted = day * dayMs + minutes * 60_000;
  // Twice, since the first guess can lie on the other side of a clock change.
  let instant = wanted;
  for (let round = 0; round < 2; round += 1) instant += wanted - wallClock(instant, timeZone);
  return new Date(instant);
}
