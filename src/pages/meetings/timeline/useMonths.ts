import { useEffect, useEffectEvent, useState } from 'react';
import type { MomentRecord } from '../../../api/records/moment';
import { useMomentsStore } from '../../../recording/moments/momentsStore';
import { momentTime } from '../../../recording/moments/momentTime';
import { addMonths, startOfMonth } from './monthGrid';
import { readPeriod } from './readPeriod';

interface Months {
  /** Undefined while they are on their way; the list's own moments may be left out. */
  idsOf: (month: Date) => readonly number[] | undefined;
  hasFailed: boolean;
  retry: () => void;
}

interface ReadMonth {
  ids?: readonly number[];
  hasFailed?: boolean;
}

/** The moments of whole months, or those among them that a search finds: the list itself need not reach so far back. */
export function useMonths(months: readonly Date[], query: string): Months {
  const [read, setRead] = useState<Readonly<Record<string, ReadMonth>>>({});
  const listStart = useMomentsStore(({ moments, hasMoreMoments }) =>
    hasMoreMoments ? startOfList(moments) : -Infinity,
  );

  const keyOf = (month: Date) => `${month.getFullYear()}-${month.getMonth()} ${query}`;
  const isInList = (month: Date) => query === '' && listStart < startOfMonth(month).getTime();

  async function readMonth(month: Date) {
    const key = keyOf(month);
    const keep = (result: ReadMonth) => setRead((present) => ({ ...present, [key]: result }));
    // One that could not be read stays so until there is an answer.
    if (!read[key]) keep({});
    try {
      const found = await readPeriod((range) => useMomentsStore.getState().findMoments({ query, ...range }), {
        from: startOfMonth(month),
        until: addMonths(month, 1),
      });
      keep({ ids: found.map(({ id }) => id) });
    } catch {
      keep({ hasFailed: true });
    }
  }
  /** By key: the chosen day and the calendar may be in the same month. */
  const missing = new Map(
    months
      .filter((month) => !isInList(month) && !(keyOf(month) in read))
      .map((month) => [keyOf(month), month]),
  );
  const readMissing = useEffectEvent(() => {
    for (const month of missing.values()) void readMonth(month);
  });
  const missingKeys = [...missing.keys()].join();
  useEffect(() => {
    if (missingKeys) readMissing();
  }, [missingKeys]);

  return {
    idsOf: (month) => (isInList(month) ? [] : read[keyOf(month)]?.ids),
    hasFailed: months.some((month) => read[keyOf(month)]?.hasFailed),
    retry() {
      const failed = months.filter((month) => read[keyOf(month)]?.hasFailed);
      const once = new Map(failed.map((month) => [keyOf(month), month]));
      for (const month of once.values()) void readMonth(month);
    },
  };
}

/** The time of the oldest moment that the list holds. */
function startOfList(moments: readonly MomentRecord[]): number {
  const oldest = moments.at(-1);
  return oldest ? momentTime(oldest).getTime() : Infinity;
}
