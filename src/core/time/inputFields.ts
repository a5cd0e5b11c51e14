// Between instants and the values of `<input type="datetime-local">`, which show the clock of the user or of another zone.
import { twoDigits } from '../util/numbers';
import { instantOnClock, userTimeZone, zonedDateParts } from './zones';

const fieldValue = /^\d{4,6}-\d\d-\d\dT\d\d:\d\d(:\d\d(\.\d+)?)?$/;

/** Empty without a readable instant. */
export function toDateTimeLocalInput(instant?: string, timeZone = userTimeZone()): string {
  const time = instant ? new Date(instant) : undefined;
  if (!time || Number.isNaN(time.getTime())) return '';
  const { year, month, day, hour, minute } = zonedDateParts(time, timeZone);
  return `${year}-${twoDigits(month)}-${twoDigits(day)}T${twoDigits(hour)}:${twoDigits(minute)}`;
}

/** As ISO 8601 in UTC. */
export function fromDateTimeLocalInput(value?: string, timeZone = userTimeZone()): string | undefined {
  if (!value || !fieldValue.test(value)) return undefined;
  const reading = new Date(`${value}Z`);
  return Number.isNaN(reading.getTime()) ? undefined : instantOnClock(reading, timeZone).toISOString();
}
