// What is put on another day or hour keeps its length: its end goes along with its start.
import { useRef } from 'react';

/** As the fields write them; empty without a time. */
interface Period {
  start: string;
  end: string;
}

/** For the field of the start. */
export function useMovingEnd(period: Period) {
  /** While another start is typed, its field holds half of it, or none. */
  const before = useRef(period);
  return {
    onFocus() {
      before.current = period;
    },
    alsoChanges: (start: string) => ({ end: movedEnd(before.current, start) ?? period.end }),
  };
}

/** None while a time is missing. By the clock on the wall, whatever happens to it in the night between. */
export function movedEnd({ start, end }: Period, newStart: string): string | undefined {
  const [from, to, newFrom] = [start, end, newStart].map((time) => Date.parse(`${time}Z`));
  const moved = new Date(to! + newFrom! - from!);
  return Number.isNaN(moved.getTime()) ? undefined : moved.toISOString().slice(0, 'yyyy-mm-ddThh:mm'.length);
}
