import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { onServiceReturn, onTimeToRetry, watchForReturn } from './outage';

/** Whether the service answers when it is asked. */
let isThere: boolean;
/** The browser's own events tell of the network: raised here, one would reach everything that has waited for it. */
const raiseEvent = vi.fn();

beforeEach(() => {
  isThere = true;
  vi.useFakeTimers();
  vi.stubGlobal('dispatchEvent', raiseEvent);
  vi.stubGlobal('fetch', async () => {
    if (isThere) return Response.json({});
    throw new TypeError('Failed to fetch');
  });
});
afterEach(() => {
  expect(raiseEvent).not.toHaveBeenCalled();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('tells of the return of the service once for each outage, and leaves alone what still fails after it', async () => {
  const [returned, retry] = [vi.fn(), vi.fn()];
  const stop = onServiceReturn(returned);
  onTimeToRetry(retry);
  const keepFailing = async (seconds: number) => {
    for (let second = 0; second < seconds; second++) {
      watchForReturn();
      await vi.advanceTimersByTimeAsync(1000);
    }
    return [returned.mock.calls.length, retry.mock.calls.length];
  };

  // Only one of its calls fails.
  expect(await keepFailing(30)).toEqual([0, 1]);

  for (const outage of [1, 2]) {
    const [, retries] = await keepFailing(0);
    isThere = false;
    expect(await keepFailing(300)).toEqual([outage - 1, retries]);
    isThere = true;
    expect(await keepFailing(30)).toEqual([outage, retries! + 1]);
    // Part of it may take longer to come back.
    expect(await keepFailing(30)).toEqual([outage, retries! + 2]);
  }

  stop();
  isThere = false;
  await keepFailing(20);
  isThere = true;
  expect((await keepFailing(30))[0]).toBe(2);
});
