import { formatFullDateTime, formatMonthDayWeekday } from '../../core/time/format';

/** The day by which something is due. What is no date is shown as it came. */
export function dueDate(iso: string): string {
  return formatted(iso, formatMonthDayWeekday);
}

export function pointInTime(iso: string): string {
  return formatted(iso, formatFullDateTime);
}

function formatted(iso: string, format: (instant: Date) => string): string {
  const instant = new Date(iso);
  return Number.isNaN(instant.getTime()) ? iso : format(instant);
}

export function isPast(iso: string | undefined, now = Date.now()): boolean {
  return iso !== undefined && new Date(iso).getTime() < now;
}
