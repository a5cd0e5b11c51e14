// What to do about a broken connection.
import { isRetryableCloseCode, wsBackoffDelay, wsMaxFastRetries } from '../../core/live/backoff';

export type ReconnectPlan =
  { action: 'give_up' } | { action: 'retry' | 'wait_online' | 'slow_retry'; delayMs: number };

const onlineCheckMs = 2000;
const slowRetryMs = 30_000;

/** @param failures how often it broke since the service last said something */
export function planReconnect(closeCode: number, failures: number, isOnline: boolean): ReconnectPlan {
  if (!isRetryableCloseCode(closeCode)) return { action: 'give_up' };
  if (!isOnline) return { action: 'wait_online', delayMs: onlineCheckMs };
  if (failures < wsMaxFastRetries) return { action: 'retry', delayMs: wsBackoffDelay(failures) };
  return { action: 'slow_retry', delayMs: slowRetryMs };
}
