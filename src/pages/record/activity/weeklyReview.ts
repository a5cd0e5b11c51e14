// This week beside the last one.
import type { ActivityDayRecord } from '../../../api/records/activity';
import type { MomentRecord } from '../../../api/records/moment';
import { formatNumber } from '../../../core/language/numbers';
import { addDays, calendarDay, mondayOf, startOfDay } from '../../../core/time/calendarDays';
import { sum } from '../../../core/util/numbers';
import { momentTime } from '../../../recording/moments/momentTime';

export interface WeeklyReview {
  /** Monday to Sunday; unknown are the days to come, and all while their hours could not be read. */
  points: { day: string; seconds: number; hours: number; unknown: boolean }[];
  /** 0 to 6. */
  todayIndex: number;
  startDay: string;
  endDay: string;
  seconds: number;
  previousSeconds: number;
  /** None without a week to compare with. */
  deltaPercent?: number;
  moments: number;
  recordings: number;
  summaries: number;
  activeDays: number;
}

export function buildWeeklyReview(
  days: readonly ActivityDayRecord[] | null,
  loadedMoments: readonly MomentRecord[],
  now: Date,
): WeeklyReview {
  const today = calendarDay(now);
  const startDay = mondayOf(today);
  const byDay = new Map(days?.map((record) => [record.day, record]));
  const week = (monday: string) => Array.from({ length: 7 }, (_, index) => addDays(monday, index));
  const secondsOf = (day: string) => Math.max(0, byDay.get(day)?.recording_seconds ?? 0);
  const countOf = (day: string) => Math.max(0, byDay.get(day)?.moment_count ?? 0);

  const thisWeek = week(startDay);
  const seconds = sum(thisWeek.map(secondsOf));
  const previousSeconds = sum(week(addDays(startDay, -7)).map(secondsOf));
  const ofThisWeek = momentsOfWeek(loadedMoments, startDay);
  return {
    points: thisWeek.map((day) => ({
      day,
      seconds: secondsOf(day),
      hours: secondsOf(day) / 3600,
      unknown: !days || day > today,
    })),
    todayIndex: thisWeek.indexOf(today),
    startDay,
    endDay: thisWeek[6]!,
    seconds,
    previousSeconds,
    deltaPercent:
      previousSeconds > 0 ? Math.round(((seconds - previousSeconds) / previousSeconds) * 100) : undefined,
    moments: days ? sum(thisWeek.map(countOf)) : ofThisWeek.length,
    recordings: ofThisWeek.filter(({ type }) => type === 'conversation').length,
    summaries: ofThisWeek.filter(({ summary_run_id: runId }) => runId).length,
    activeDays: thisWeek.filter((day) => secondsOf(day) > 0 || countOf(day) > 0).length,
  };
}

/** Up to the next Monday's midnight, which is not always seven times 24 hours away. */
function momentsOfWeek(moments: readonly MomentRecord[], monday: string): MomentRecord[] {
  const start = startOfDay(monday);
  const end = startOfDay(addDays(monday, 7));
  return moments.filter((moment) => {
    const time = momentTime(moment);
    return time >= start && time < end;
  });
}

/** As in "0", "2.6" and "13". */
export function formatHours(seconds: number): string {
  const hours = seconds / 3600;
  return formatNumber(hours, hours === 0 || hours >= 10 ? 0 : 1);
}
