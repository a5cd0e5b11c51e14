/*
 * Turns an index that starts at 0 into the number shown.
 */
import { twoDigits } from '../../../core/util/numbers';

/** 01, 02, … */
export function DemoNumber({ index }: { index: number }) {
  return <span className="memory-demo-number">{twoDigits(index + 1)}</span>;
}
