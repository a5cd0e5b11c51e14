export const minutesPerDay = 1440;

/** Of the local time. */
export function minuteOfDay(date = new Date()): number {
  return date.getHours() * 60 + date.getMinutes();
}
