import type { MomentRecord } from '../../api/records/moment';
import { hasRecoveryForMoment } from '../assets/recovery';

/** Whether a failed moment may do better next time: a PDF without words never will. */
export function canRetryMoment({
  id,
  processing_error,
}: Pick<MomentRecord, 'id' | 'processing_error'>): boolean {
  return processing_error?.retryable !== false || hasRecoveryForMoment(id);
}
