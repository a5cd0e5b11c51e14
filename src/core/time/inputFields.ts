// Between instants and the values of `<input type="datetime-local">`, which show the user's clock.
import { twoDigits } from '../util/numbers';
import { zonedDateParts } from './zones';

const fieldValue = /^\d{4,6}-\d\d-\d\dT\d\d:\d\d(:\d\d(\.\d+)?)?$/;

/** Empty without a readable instant. */
export function toDateTimeLocalInput(instant?: string): string {
  const time = instant ? new Date(instant) : undefined;
  if (!time || Number.isNaN(time.getTime())) return '';
  const { year, month, day, hour, minute } = zonedDateParts(time);
  return `${year}-${twoDigits(month)}-${twoDigits(day)}T${twoDigits(hour)}:${twoDigits(minute)}`;
}

/** As ISO 8601 in UTC. */
export function fromDateTimeLocalInput(value?: string): string | undefined {
  if (!value || !fieldValue.test(value)) return undefined;
  // A date-time without a zone is read by the device's clock.
  const time = new Date(value);
  return Number.isNaN(time.getTime()) ? undefined : time.toISOString();
}
