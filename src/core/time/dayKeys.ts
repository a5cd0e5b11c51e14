// Names for days of the local calendar, to group by. Sessions and calendar cells share them.

/** Year, month counted from 0, day: 1 March 2026 is "2026-2-1". */
export function localDateKey(date: Date): string {
  return `${date.getFullYear()}-${date.getMonth()}-${date.getDate()}`;
}

/** The day at midnight. */
export function parseLocalDateKey(key: string): Date | undefined {
  const match = /^(\d+)-(\d+)-(\d+)$/.exec(key);
  return match ? new Date(Number(match[1]), Number(match[2]), Number(match[3])) : undefined;
}
