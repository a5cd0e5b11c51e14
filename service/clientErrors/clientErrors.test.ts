/*
 * Sends reports to a running service and reads its fault page to see what was kept of them, then
 * sends more than a minute allows.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTestService, type TestService } from '../testing';

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

test('reports keep neither secrets nor more than they need, and a flood of them ends', async () => {
  const report = { level: 'error', stack: 'x'.repeat(10_000), app_version: '0.1.8' };
  await service.call('POST /client-errors', {
    ...report,
    message: `GET /api/v1/shares/key-1 failed\n${'y'.repeat(10_000)}`,
    page: '/share/key-2?code=key-3',
  });
  const kept = async () => (await fetch(`${service.origin}/faults`)).text();
  expect(await kept()).toContain('/share/…');
  expect(await kept()).not.toContain('key-');
  // Message and stack have 10,000 characters each, so this holds only if the message is cut and
  // the stack dropped.
  expect((await kept()).length).toBeLessThan(1000);

  const flood = Array.from({ length: 150 }, () =>
    service.call('POST /client-errors', { ...report, message: 'It broke' }),
  );
  const statuses = (await Promise.all(flood)).map(({ status }) => status);
  // The first report counts too: of 150 more within the minute, 99 fit under the limit of 100 and
  // 51 are turned away.
  expect(new Set(statuses)).toEqual(new Set([200, 429]));
});
