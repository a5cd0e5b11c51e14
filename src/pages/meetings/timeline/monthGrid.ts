// The days of a month as a calendar lays them out.
import { dateFormatter } from '../../../core/time/zones';

const monday = 1;
/** The 7th was a Sunday. */
const sundayInJanuary2024 = 7;

interface WeekInfo {
  /** 1 Monday to 7 Sunday. */
  firstDay: number;
}

type LocaleWithWeeks = Intl.Locale & { getWeekInfo?: () => WeekInfo; weekInfo?: WeekInfo };

/** 1 Monday to 7 Sunday; Monday where the platform doesn't say. */
function localeFirstWeekday(locale: string): number {
  try {
    const weeks = new Intl.Locale(locale) as LocaleWithWeeks;
    return (weeks.getWeekInfo?.() ?? weeks.weekInfo)?.firstDay ?? monday;
  } catch {
    return monday;
  }
}

interface MonthGrid {
  /** From the first day of the week on. */
  weekdays: { narrow: string; long: string }[];
  /** Empty cells before the first day. */
  offset: number;
  days: Date[];
}

export function monthGrid(month: Date, locale: string): MonthGrid {
  const first = localeFirstWeekday(locale) % 7;
  const [year, index] = [month.getFullYear(), month.getMonth()];
  const dayCount = new Date(year, index + 1, 0).getDate();
  const weekdays = Array.from({ length: 7 }, (_, place) => {
    const day = new Date(2024, 0, sundayInJanuary2024 + first + place);
    const nameOf = (weekday: 'narrow' | 'long') => dateFormatter(locale, { weekday }).format(day);
    return { narrow: nameOf('narrow'), long: nameOf('long') };
  });
  return {
    weekdays,
    offset: (new Date(year, index, 1).getDay() - first + 7) % 7,
    days: Array.from({ length: dayCount }, (_, place) => new Date(year, index, place + 1)),
  };
}

export function startOfMonth(date: Date): Date {
  return addMonths(date, 0);
}

export function addMonths(month: Date, months: number): Date {
  return new Date(month.getFullYear(), month.getMonth() + months, 1);
}
