import { timestampMs, type Timestamp } from '@bufbuild/protobuf/wkt';
import { ServiceError } from '../core/errors';

export function checkPeriod(start: Timestamp | undefined, end: Timestamp | undefined): void {
  if (start && end && timestampMs(end) < timestampMs(start))
    throw new ServiceError('invalid', 'PERIOD_INVALID', 'The end is before the start.');
}
