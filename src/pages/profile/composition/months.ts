// Months as the service names them, like 2026-03, on the device's calendar.
import { currentLocale } from '../../../core/language/i18n';
import { calendarDay } from '../../../core/time/calendarDays';
import { dateFormatter } from '../../../core/time/zones';

export function monthKey(date: Date): string {
  return calendarDay(date).slice(0, '2026-03'.length);
}

/** @param months negative leads back */
export function shiftMonth(month: string, months: number): string {
  const first = firstDayOf(month);
  return monthKey(new Date(first.getFullYear(), first.getMonth() + months, 1));
}

/** "March 2026", "2026年3月". */
export function monthLabel(month: string): string {
  return dateFormatter(currentLocale(), { year: 'numeric', month: 'long' }).format(firstDayOf(month));
}

function firstDayOf(month: string): Date {
  const [year, number] = month.split('-').map(Number);
  return new Date(year!, number! - 1, 1);
}
