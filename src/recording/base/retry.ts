import { abortableDelay } from '../../core/live/abort';

interface RetryPlan {
  /** All together, the first included. */
  tries: number;
  /** Before the second try, the third, … */
  delayMs(failures: number): number;
  isRetryable(failure: unknown): boolean;
  signal?: AbortSignal;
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
      await abortableDelay(delayMs(failures), signal);
    }
  }
}
