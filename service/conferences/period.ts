/*
 * Refuses a period that ends before it starts; equal times pass, and so does a missing one.
 */
import { timestampMs, type Timestamp } from '@bufbuild/protobuf/wkt';
import { Failure } from '../core/errors';

export function checkPeriod(start: Timestamp | undefined, end: Timestamp | undefined): void {
  if (start && end && timestampMs(end) < timestampMs(start))
    throw new Failure('invalid', 'PERIOD_INVALID', 'The end is before the start.');
}
