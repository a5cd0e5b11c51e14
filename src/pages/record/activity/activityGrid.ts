// The user's days as a grid: one column a week, Monday at the top.
import type { ActivityDayRecord } from '../../../api/records/activity';
import { addDays, mondayOf } from '../../../core/time/calendarDays';
import { sum } from '../../../core/util/numbers';

export const mostWeeks = 52;
/** A column and the gap after it; the stylesheet has the same. */
const columnPixels = 12.8;
const gapPixels = 4;

export interface HeatmapDay extends ActivityDayRecord {
  isToday: boolean;
  isFuture: boolean;
}

export interface HeatmapWeek {
  /** Its Monday. */
  key: string;
  /** 1 to 12 where a label stands. */
  month?: number;
  days: HeatmapDay[];
}

interface HeatmapModel {
  weeks: HeatmapWeek[];
  totalCount: number;
  totalRecordingSeconds: number;
  thisWeekCount: number;
  /** Days with moments in a row, ending today. */
  currentStreak: number;
}

export function visibleHeatmapWeeks(width: number): number {
  const fitting = Math.floor((Math.max(0, width) + gapPixels) / (columnPixels + gapPixels));
  return Math.max(1, Math.min(mostWeeks, fitting));
}

export function buildActivityHeatmap(
  records: readonly ActivityDayRecord[],
  today: string,
  weekCount: number,
): HeatmapModel {
  const byDay = new Map(records.map((record) => [record.day, safeDay(record)]));
  const dayOf = (day: string): HeatmapDay => ({
    ...(byDay.get(day) ?? { day, moment_count: 0, recording_seconds: 0, intensity: 0 }),
    isToday: day === today,
    isFuture: day > today,
  });
  const firstMonday = addDays(mondayOf(today), -7 * (weekCount - 1));
  const mondays = Array.from({ length: weekCount }, (_, week) => addDays(firstMonday, 7 * week));
  const weeks = mondays.map((key, week) => ({
    key,
    month: monthLabel(mondays, week),
    days: Array.from({ length: 7 }, (_, day) => dayOf(addDays(key, day))),
  }));

  const past = weeks.flatMap(({ days }) => days).filter(({ isFuture }) => !isFuture);
  const thisWeek = weeks.at(-1)!.days.filter(({ isFuture }) => !isFuture);
  const latestQuietDay = past.findLastIndex(({ moment_count: count }) => count === 0);
  return {
    weeks,
    totalCount: sum(past.map((day) => day.moment_count)),
    totalRecordingSeconds: sum(past.map((day) => day.recording_seconds)),
    thisWeekCount: sum(thisWeek.map((day) => day.moment_count)),
    currentStreak: past.length - 1 - latestQuietDay,
  };
}

/** The first column has room for its month's name only when the next two belong to it. */
function monthLabel(mondays: readonly string[], week: number): number | undefined {
  const month = monthOf(mondays[week]!);
  if (week > 0) return month === monthOf(mondays[week - 1]!) ? undefined : month;
  return month === monthOf(mondays[Math.min(2, mondays.length - 1)]!) ? month : undefined;
}

function safeDay(record: ActivityDayRecord): ActivityDayRecord {
  return {
    day: record.day,
    moment_count: Math.max(0, record.moment_count),
    recording_seconds: Math.max(0, record.recording_seconds),
    intensity: Math.min(4, Math.max(0, record.intensity)),
  };
}

function monthOf(day: string): number {
  return Number(day.slice(5, 7));
}
