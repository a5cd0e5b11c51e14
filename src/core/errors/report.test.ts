/*
 * Runs the reporter against a mocked API on a fake clock. Its count and its times per message live
 * in module variables, so a test imports it only after the modules have been reset; otherwise one
 * test would use up the allowance of the next.
 */
import { beforeEach, expect, it, vi } from 'vitest';

const reportClientError = vi.hoisted(() => vi.fn(async (_report: { page: string }) => {}));
vi.mock('../http/api', () => ({ api: { reportClientError } }));

beforeEach(() => {
  vi.resetModules();
  vi.useFakeTimers();
  reportClientError.mockReset();
});

it('reports a failure that repeats once in ten seconds', async () => {
  const { reportRuntimeError } = await import('./report');
  // The clock stands still: the first goes out, the other 49 come 0 ms after it.
  for (let count = 0; count < 50; count++) reportRuntimeError(new Error('loop'));
  expect(reportClientError).toHaveBeenCalledTimes(1);
  // Exactly the pause: the reporter holds back only what comes sooner.
  vi.advanceTimersByTime(10_000);
  reportRuntimeError(new Error('loop'));
  expect(reportClientError).toHaveBeenCalledTimes(2);
});

it('stops after twenty reports a page load', async () => {
  const { reportRuntimeError } = await import('./report');
  // No message repeats, so only the page's limit applies: 0 to 19 go out, 20 to 24 are dropped.
  for (let count = 0; count < 25; count++) reportRuntimeError(`failure ${count}`);
  expect(reportClientError).toHaveBeenCalledTimes(20);
  expect(reportClientError).toHaveBeenLastCalledWith(
    expect.objectContaining({ level: 'error', message: 'failure 19', stack: '' }),
  );
});

it('names the page without the code of a sign-in under way', async () => {
  const { reportRuntimeError } = await import('./report');
  vi.stubGlobal('location', { pathname: '/moments/7', search: '?tab=summary' });
  reportRuntimeError(new Error('first'), 'fatal');
  vi.stubGlobal('location', { pathname: '/auth/callback', search: '?code=secret' });
  reportRuntimeError(new Error('second'));
  vi.unstubAllGlobals();
  expect(reportClientError.mock.calls.map(([report]) => report.page)).toEqual([
    '/moments/7?tab=summary',
    '/auth/callback',
  ]);
});
