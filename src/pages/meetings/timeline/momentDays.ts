// Which moments the timeline shows, and under which day.
import type { MomentRecord } from '../../../api/records/moment';
import { localDateKey } from '../../../core/time/dayKeys';
import { momentTime } from '../../../recording/moments/momentTime';
import { momentDisplayTitle } from '../../../recording/moments/timelineTitles';

export interface MomentDay {
  key: string;
  date: Date;
  moments: MomentRecord[];
}

export const dayKeyOf = (moment: MomentRecord) => localDateKey(momentTime(moment));

/** Days come in the order of their first moment, and moments in the order of the list. */
export function groupMomentsByDay(moments: readonly MomentRecord[]): MomentDay[] {
  const days = new Map<string, MomentDay>();
  for (const moment of moments) {
    const date = momentTime(moment);
    const key = localDateKey(date);
    const day = days.get(key);
    if (day) day.moments.push(moment);
    else days.set(key, { key, date, moments: [moment] });
  }
  return [...days.values()];
}

export function normalQuery(text: string): string {
  return text.trim().toLowerCase();
}

/** What can be told without the service, which also knows every word that was said. */
export function mentions(moment: MomentRecord, query: string, aiTitles: Record<number, string>): boolean {
  const texts = [momentDisplayTitle(moment, aiTitles), moment.title, moment.summary ?? ''];
  return texts.some((text) => text.toLowerCase().includes(query));
}

/** Two parts of the timeline as one, newest first, each moment once and as the first part has it. */
export function joinMoments(
  some: readonly MomentRecord[],
  others: readonly MomentRecord[],
): readonly MomentRecord[] {
  const known = new Set(some.map(({ id }) => id));
  const added = others.filter(({ id }) => !known.has(id));
  if (added.length === 0) return some;
  if (some.length === 0) return added;
  const times = new Map([...some, ...added].map((moment) => [moment, momentTime(moment).getTime()]));
  return [...times.keys()].toSorted((one, other) => times.get(other)! - times.get(one)! || other.id - one.id);
}
