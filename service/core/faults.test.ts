/*
 * Orders faults from a running service and checks what its callers then see. The tests share one
 * service and one signed-in user, and each order is used up or cleared before the next test
 * begins. Their order matters: the third lets the access token in `mei` expire and does not
 * replace it there, so `rename` and `name` are of no use after it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTestService, type SignedIn, type TestService } from '../testing';

let service: TestService;
let mei: SignedIn;
beforeAll(async () => {
  service = await startTestService();
  mei = await service.signIn();
});
afterAll(() => service.close());

const rename = (username: string) => service.call('PATCH /users/me', { username }, mei.accessToken);
const name = async () => (await service.call('GET /users/me', undefined, mei.accessToken)).body.user.username;

test('calls fail, wait or lose their answer as often as ordered', async () => {
  const path = '/api/v1/users/me';
  await service.orderFaults({ calls: [{ path, method: 'PATCH', times: 2, status: 503, code: 'AWAY' }] });
  // Each matching call takes one from `times`: 2, 1, 0, so the third reaches the handler.
  for (const status of [503, 503, 200]) expect((await rename('one')).status).toBe(status);

  await service.orderFaults({ calls: [{ path, method: 'PATCH', times: 1, lose: 'request' }] });
  await expect(rename('two')).rejects.toThrow();
  // Still the old name: the connection broke before the handler ran. With "answer" below, the
  // change is stored although the caller sees an error.
  expect(await name()).toBe('one');
  await service.orderFaults({ calls: [{ path, method: 'PATCH', times: 1, lose: 'answer' }] });
  await expect(rename('three')).rejects.toThrow();
  expect(await name()).toBe('three');

  // Without a `method` the fault meets the GET of `name` too.
  await service.orderFaults({ calls: [{ path, times: 1, delayMs: 200 }] });
  const before = performance.now();
  await name();
  // A little under the 200 ordered, as timers and clock may differ slightly.
  expect(performance.now() - before).toBeGreaterThan(190);
});

test('an area asks for a fault by its name', async () => {
  await service.orderFaults({ next: { 'run-fails': 1 } });
  expect([service.faults.take('run-fails'), service.faults.take('run-fails')]).toEqual([true, false]);
});

test('tokens expire and the object store goes away, until cleared', async () => {
  await service.objects.write('a', 'text/plain', Buffer.from('a'));
  const file = service.objects.address('a', { origin: service.origin });
  await service.orderFaults({ expireAccessTokens: true, loseObjectStore: true });
  expect((await rename('four')).body.code).toBe('AUTH_TOKEN_EXPIRED');
  // Only access tokens were ended, so the refresh token still gets a new one.
  const { tokens } = (await service.call('POST /auth/refresh', { refresh_token: mei.refreshToken })).body;
  expect((await service.call('GET /users/me', undefined, tokens.accessToken)).status).toBe(200);
  expect((await fetch(file)).status).toBe(503);
  // Brings back the object store, but not the expired tokens.
  await service.orderFaults({ clear: true });
  expect((await fetch(file)).status).toBe(200);
});

test('client errors can be looked at, and nobody else gets this far', async () => {
  await service.call('POST /client-errors', {
    level: 'error',
    message: 'It broke',
    page: '/settings?code=1',
  });
  const report = await fetch(`${service.origin}/faults`);
  expect(await report.json()).toMatchObject({ clientErrors: [{ message: 'It broke' }] });
  // With faults off the route is never registered, so the order meets the ordinary NOT_FOUND.
  const usual = await startTestService({ faults: false });
  await expect(usual.orderFaults({ clear: true })).rejects.toThrow('NOT_FOUND');
  await usual.close();
});
