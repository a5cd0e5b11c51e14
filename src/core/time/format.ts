// Dates and times as the user reads them: in the device's time zone and the interface language.
import { currentLanguage, i18n } from '../language/i18n';
import { languages } from '../language/languages';
import { twoDigits } from '../util/numbers';
import { dateFormatter, userTimeZone, zonedDateParts } from './zones';

const secondMs = 1000;
const minuteMs = 60 * secondMs;
const hourMs = 60 * minuteMs;
const dayMs = 24 * hourMs;

/** "Mar 5", "3月5日". */
export function formatMonthDay(instant: Date): string {
  return formatFields(instant, { month: true, day: 'numeric' });
}

export function formatFullDate(instant: Date): string {
  return formatFields(instant, { year: 'numeric', month: true, day: 'numeric' });
}

export function formatMonthDayWeekday(instant: Date): string {
  return formatFields(instant, { month: true, day: 'numeric', weekday: 'short' });
}

/** "09:05" in every language. */
export function formatHourMinute(instant: Date): string {
  const { hour, minute } = zonedDateParts(instant);
  return `${twoDigits(hour)}:${twoDigits(minute)}`;
}

export function formatMonthDayTime(instant: Date): string {
  return `${formatMonthDay(instant)} ${formatHourMinute(instant)}`;
}

export function formatFullDateTime(instant: Date): string {
  return `${formatFullDate(instant)} ${formatHourMinute(instant)}`;
}

/** Today's times need no date. */
export function formatTimeOrDate(instant: Date, now = new Date()): string {
  return dayNumber(instant) === dayNumber(now) ? formatHourMinute(instant) : formatMonthDayTime(instant);
}

/** Over the entries of one day. */
export function formatDayHeading(instant: Date, now = new Date()): string {
  const daysAgo = dayNumber(now) - dayNumber(instant);
  if (daysAgo === 0) return i18n.t('datetime.today');
  if (daysAgo === 1) return i18n.t('datetime.yesterday');
  if (zonedDateParts(instant).year === zonedDateParts(now).year) return formatMonthDayWeekday(instant);
  return `${formatFullDate(instant)} ${formatFields(instant, { weekday: 'short' })}`;
}

/** Both in milliseconds since the Unix epoch. */
export function formatRelativeTime(time: number, now = Date.now()): string {
  const elapsed = now - time;
  if (elapsed < minuteMs) return i18n.t('datetime.justNow');
  if (elapsed < hourMs) return i18n.t('datetime.minutesAgo', { n: Math.floor(elapsed / minuteMs) });
  if (elapsed < dayMs) return i18n.t('datetime.hoursAgo', { n: Math.floor(elapsed / hourMs) });
  return formatMonthDay(new Date(time));
}

/** A duration: "00:59", "1:02:05". */
export function formatClock(seconds: number): string {
  const hours = Math.floor(seconds / 3600);
  const minutes = twoDigits(Math.floor((seconds % 3600) / 60));
  const rest = twoDigits(Math.floor(seconds % 60));
  return hours > 0 ? `${hours}:${minutes}:${rest}` : `${minutes}:${rest}`;
}

/** A duration in whole minutes: "45m", "3h 5m". */
export function formatHoursMinutes(minutes: number): string {
  if (minutes < 60) return i18n.t('record.activity.durationMinutes', { minutes });
  const hours = Math.floor(minutes / 60);
  return i18n.t('record.activity.durationHours', { hours, minutes: minutes % 60 });
}

/** `month: true` spells the month as the language prefers. */
function formatFields(
  instant: Date,
  { month, ...fields }: Pick<Intl.DateTimeFormatOptions, 'year' | 'day' | 'weekday'> & { month?: true },
): string {
  const language = languages[currentLanguage()];
  const options = { ...fields, ...(month && { month: language.month }), timeZone: userTimeZone() };
  return dateFormatter(language.locale, options).format(instant);
}

/** Equal for two instants on one day of the user's calendar. */
function dayNumber(instant: Date): number {
  const { year, month, day } = zonedDateParts(instant);
  return Date.UTC(year, month - 1, day) / dayMs;
}
