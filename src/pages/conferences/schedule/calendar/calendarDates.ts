// The days that a calendar shows, and how one gets from some to others. Weeks begin on Monday.
import { dateFormatter } from '../../../../core/time/zones';

export type CalendarPeriod = 'day' | 'week' | 'month';

export function addDays(date: Date, days: number): Date {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + days);
}

export function weekDays(date: Date): Date[] {
  const sinceMonday = (date.getDay() + 6) % 7;
  return Array.from({ length: 7 }, (_, index) => addDays(date, index - sinceMonday));
}

/** Six whole weeks, so that every month takes the same room. */
export function monthGridDays(date: Date): Date[] {
  const [monday] = weekDays(startOfMonth(date));
  return Array.from({ length: 42 }, (_, index) => addDays(monday!, index));
}

export function startOfMonth(date: Date, months = 0): Date {
  return new Date(date.getFullYear(), date.getMonth() + months, 1);
}

/** The period before or after. A month that is too short for the day has it on its last one. */
export function moveByPeriod(date: Date, period: CalendarPeriod, step: 1 | -1): Date {
  if (period === 'day') return addDays(date, step);
  if (period === 'week') return addDays(date, 7 * step);
  const lastDay = addDays(startOfMonth(date, step + 1), -1).getDate();
  return addDays(startOfMonth(date, step), Math.min(date.getDate(), lastDay) - 1);
}

export function periodTitle(date: Date, period: CalendarPeriod, locale: string): string {
  const month = { year: 'numeric', month: 'long' } as const;
  if (period === 'month') return dateFormatter(locale, month).format(date);
  const { format } = dateFormatter(locale, { ...month, day: 'numeric' });
  if (period === 'day') return format(date);
  const days = weekDays(date);
  return `${format(days[0])} – ${format(days[6])}`;
}
