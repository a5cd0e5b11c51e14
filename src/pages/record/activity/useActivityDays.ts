import type { ActivityDayRecord } from '../../../api/records/activity';
import { api } from '../../../core/http/api';
import { addDays, calendarDay, mondayOf } from '../../../core/time/calendarDays';
import { userTimeZone } from '../../../core/time/zones';
import { useLoad, type Loaded } from '../../../core/ui/useLoad';

export type ActivityDays = Loaded<readonly ActivityDayRecord[]>;

/** This week and those before it, up to today. */
function activityRange(now: Date, weeks: number): { start_day: string; end_day: string } {
  const today = calendarDay(now);
  return { start_day: addDays(mondayOf(today), -7 * (weeks - 1)), end_day: today };
}

/** The user's days, read again whenever `refreshKey` changes. */
export function useActivityDays(weeks: number, refreshKey: string): ActivityDays {
  return useLoad(
    `${weeks} ${refreshKey}`,
    async () => {
      const range = activityRange(new Date(), weeks);
      return (await api.getActivityHeatmap({ time_zone: userTimeZone(), ...range })).days;
    },
    { keepLast: true },
  );
}
