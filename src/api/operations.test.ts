/*
 * Holds the client's table of calls against a running test service, in both directions: the two
 * must know the same calls and channels, and must agree on which calls work without a token. One
 * service is started for the file and closed after the last test.
 */
import { afterAll, expect, test } from 'vitest';
import { startTestService } from '../../service/testing';
import { channels, operations, otherCalls, type CallLine, type Operation } from './operations';

const service = await startTestService();
afterAll(() => service.close());

const calls: Operation[] = [...Object.values(operations), ...Object.values(otherCalls)];

/** Without the names of the ids: each side may read them into another field. */
const shapes = (list: readonly string[]) =>
  [...new Set(list.map((call) => call.replaceAll(/\{\w+\}/g, '{}')))].sort();

test('the service answers every call of the client, and offers no call that nobody makes', () => {
  expect(shapes(service.routes.list)).toEqual(shapes(calls.map(({ call }) => call)));
  expect(shapes(service.sockets.list)).toEqual(shapes(Object.values(channels).map(({ path }) => path)));
});

test('without a token, the public calls get through and no others', async () => {
  const open: string[] = [];
  for (const { call } of calls) {
    // Any answer but 401 counts as open, even an error about the made-up id 1 or the missing body.
    // Calling in table order lets the two lists be compared directly.
    const answer = await service.call(call.replaceAll(/\{\w+\}/g, '1') as CallLine);
    if (answer.status !== 401) open.push(call);
  }
  expect(open).toEqual(calls.filter((row) => row.public).map(({ call }) => call));
});
