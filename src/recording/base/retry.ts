import { onServiceReturn } from '../../core/http/outage';
import { abortableDelay } from '../../core/util/abort';

interface RetryPlan {
  /** All together, the first included. */
  tries: number;
  /** Before the second try, the third, … When the network or the service comes back, the next try is due at once. */
  delayMs(failures: number): number;
  isRetryable(failure: unknown): boolean;
  signal?: AbortSignal;
}

/** For what nobody waits for: 30 seconds, doubled up to five minutes. */
export function backgroundRetryDelay(failures: number): number {
  return Math.min(300_000, 30_000 * 2 ** (failures - 1));
}

/** The last failure is the caller's. */
export async function retry<Result>(
  work: () => Promise<Result>,
  { tries, delayMs, isRetryable, signal }: RetryPlan,
): Promise<Result> {
  for (let failures = 1; ; failures++) {
    signal?.throwIfAborted();
    try {
      return await work();
    } catch (failure) {
      if (failures >= tries || signal?.aborted || !isRetryable(failure)) throw failure;
      await untilServiceReturns(delayMs(failures), signal);
    }
  }
}

async function untilServiceReturns(longestMs: number, signal: AbortSignal | undefined): Promise<void> {
  const over = new AbortController();
  const back = new Promise<void>((resolve) => {
    // Outside a browser there is no such event.
    globalThis.addEventListener?.('online', () => resolve(), { signal: over.signal });
    over.signal.addEventListener('abort', onServiceReturn(resolve));
  });
  try {
    await Promise.race([back, abortableDelay(longestMs, signal)]);
  } finally {
    over.abort();
  }
}
