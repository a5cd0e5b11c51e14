// Instants as clocks show them: in the user's time zone, which is the device's, or in that of an event.
import { currentLocale } from '../language/i18n';

const minuteMs = 60_000;

interface ClockReading {
  year: number;
  /** 1 to 12. */
  month: number;
  day: number;
  /** 0 to 23. */
  hour: number;
  minute: number;
  second: number;
}

let known = { clock: '', timeZone: 'UTC' };

/**
 * Read anew whenever the device's clock names another zone: a laptop travels. Asking the platform costs as much as making a
 * formatter, and long lists ask for every line.
 */
export function userTimeZone(): string {
  const clock = new Date().toTimeString().slice('00:00:00 '.length);
  if (clock !== known.clock) known = { clock, timeZone: deviceTimeZone() };
  return known.timeZone;
}

function deviceTimeZone(): string {
  try {
    return Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC';
  } catch {
    return 'UTC';
  }
}

const formatters = new Map<string, Intl.DateTimeFormat>();

/** Making a formatter costs a hundred times as much as using it, and long lists format every line. */
export function dateFormatter(locale: string, options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  const key = JSON.stringify([locale, options]);
  let formatter = formatters.get(key);
  if (!formatter) {
    formatter = new Intl.DateTimeFormat(locale, options);
    formatters.set(key, formatter);
  }
  return formatter;
}

/** By the clock of the user, or of another zone. */
export function zonedDateParts(instant: Date, timeZone = userTimeZone()): ClockReading {
  return readClock(instant, clockOf(timeZone) ?? clockOf(userTimeZone())!);
}

/** By zone; none for a name that the platform does not know. */
const clocks = new Map<string, Intl.DateTimeFormat | undefined>();

function clockOf(timeZone: string): Intl.DateTimeFormat | undefined {
  if (!clocks.has(timeZone)) clocks.set(timeZone, makeClock(timeZone));
  return clocks.get(timeZone);
}

function makeClock(timeZone: string): Intl.DateTimeFormat | undefined {
  const fields = ['year', 'month', 'day', 'hour', 'minute', 'second'].map((field) => [field, 'numeric']);
  try {
    // Midnight is 0, never 24.
    return new Intl.DateTimeFormat('en-US', { timeZone, hourCycle: 'h23', ...Object.fromEntries(fields) });
  } catch {
    return undefined;
  }
}

function readClock(instant: Date, clock: Intl.DateTimeFormat): ClockReading {
  const parts = Object.fromEntries(
    clock.formatToParts(instant).map(({ type, value }) => [type, Number(value)]),
  );
  const { year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0 } = parts;
  return { year, month, day, hour, minute, second };
}

/**
 * A local date-time that shows what the clock of the zone shows at the instant, to place and group an event by its own
 * time. Without a known zone, the instant itself.
 */
export function zonedWallClock(instant: Date, timeZone?: string): Date {
  const clock = timeZone && !Number.isNaN(instant.getTime()) ? clockOf(timeZone) : undefined;
  if (!clock) return instant;
  const { year, month, day, hour, minute, second } = readClock(instant, clock);
  return new Date(year, month - 1, day, hour, minute, second);
}

/**
 * When the clock of the zone shows this time. An hour that it leaves out in spring becomes a neighbouring one.
 * @param reading of the clock, written as if it showed UTC
 */
export function instantOnClock(reading: Date, timeZone: string): Date {
  const time = reading.getTime();
  // Near a change of the clock, the first try is an hour off.
  const nearly = new Date(time - aheadOfUtc(reading, timeZone));
  return new Date(time - aheadOfUtc(nearly, timeZone));
}

/** How many milliseconds the clock of the zone is ahead at this instant. */
function aheadOfUtc(instant: Date, timeZone: string): number {
  const { year, month, day, hour, minute, second } = zonedDateParts(instant, timeZone);
  const shown = new Date(instant);
  shown.setUTCFullYear(year, month - 1, day);
  shown.setUTCHours(hour, minute, second);
  return shown.getTime() - instant.getTime();
}

/** The zone's short name, if its clock differs from the user's. */
export function foreignTimeZoneLabel(timeZone: string | undefined, now = new Date()): string | undefined {
  if (!timeZone || Math.abs(zonedWallClock(now, timeZone).getTime() - now.getTime()) < minuteMs)
    return undefined;
  return dateFormatter(currentLocale(), { timeZone, timeZoneName: 'short' })
    .formatToParts(now)
    .find(({ type }) => type === 'timeZoneName')?.value;
}
