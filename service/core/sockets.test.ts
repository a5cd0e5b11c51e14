/*
 * Opens live channels to a running test service and checks what arrives and with which code they
 * end. The probe channel ties a connection to the event log: the client's message says after which
 * number to begin, and the log then writes through the connection's `send`. Clients see failures
 * as close codes, so most tests wait for `closed`. The last test starts a service of its own
 * because it has to stop it.
 */
import { create, toBinary } from '@bufbuild/protobuf';
import { afterAll, beforeAll, expect, test } from 'vitest';
import {
  SuggestionEventSchema as Event,
  StreamSuggestionEventsRequestSchema as Follow,
} from '../../src/schema/gen/parlevo/v1/suggestion_pb';
import { startTestService, type SignedIn, type TestService } from '../testing';

// A channel as an area would make it: it replays numbered events and then goes on.
const subprotocol = 'parlevo.v1.test-events';

let service: TestService;
let mei: SignedIn;

beforeAll(async () => {
  service = await startTestService({}, ({ sockets, events }) => {
    sockets.add('/ws/test/{topic}', { subprotocol, receives: Follow, sends: Event }, ({ path, send }) => {
      // Does nothing until the first message, since a connection may close before it has sent one.
      let stop = () => {};
      return {
        received({ afterSequence }) {
          // A negative number is still a valid message, so it gets through decoding and fails only
          // here.
          if (afterSequence < 0n) throw new Error('A fault of the area');
          stop = events.follow(path.topic ?? '', Event, afterSequence, send);
        },
        // Looks `stop` up at closing time; passing `stop` itself would hand over the empty
        // function from above.
        closed: () => stop(),
      };
    });
  });
  mei = await service.signIn();
});
afterAll(() => service.close());

/**
 * The defaults are evaluated per call, when `mei` is already signed in. `sends` and `receives` are
 * the reverse of the service's, as this is the client's end.
 */
function connect({ topic = 'one', accessToken = mei.accessToken, protocol = subprotocol } = {}) {
  return service.openChannel(`/ws/test/${topic}`, {
    subprotocol: protocol,
    sends: Follow,
    receives: Event,
    accessToken,
  });
}

const addEvent = (topic: string) => service.events.add(topic, Event, (sequence) => ({ sequence }));

test('a follower gets what it missed and then what comes, each once', async () => {
  addEvent('seven');
  addEvent('seven');
  const channel = await connect({ topic: 'seven' });
  const sequences = () => channel.received.map(({ sequence }) => Number(sequence));
  // Events 1 and 2 exist; following after 1 brings only 2.
  channel.send({ afterSequence: 1n });
  await expect.poll(sequences).toEqual([2]);
  addEvent('seven');
  // The event added here is rolled back. It must not reach the follower or use up a number, so the
  // next event is 4 and not 5.
  const undone = service.database.transaction(() => {
    addEvent('seven');
    throw new Error('undone');
  });
  expect(undone).toThrow('undone');
  addEvent('seven');
  await expect.poll(sequences).toEqual([2, 3, 4]);
  // Forgetting the topic's events neither detaches the follower nor restarts the count: the next
  // one is 5.
  service.events.forget('seven');
  addEvent('seven');
  await expect.poll(sequences).toEqual([2, 3, 4, 5]);
  channel.close();
});

test('a wrong token or subprotocol is refused by a close code, after the handshake', async () => {
  // `connect` succeeds even here, because the refusal follows the handshake as a close code.
  expect(await (await connect({ accessToken: 'wrong' })).closed).toBe(1008);
  expect(await (await connect({ protocol: 'parlevo.v1.dictation' })).closed).toBe(1008);
  const options = { subprotocol, sends: Follow, receives: Event, accessToken: mei.accessToken };
  expect(await (await service.openChannel('/ws/nowhere', options)).closed).toBe(1008);
});

// A text frame and undecodable bytes are no message: 1007. 5 MiB exceeds the 4 MiB a frame may
// have: 1009. An error thrown by the handler gives 1011.
test.each([
  ['text', 'hello', 1007],
  ['rubbish', new Uint8Array([255, 255, 255, 255, 7]), 1007],
  ['a frame that is far too large', new Uint8Array(5 * 1024 * 1024), 1009],
  ['a message on which the area fails', toBinary(Follow, create(Follow, { afterSequence: -1n })), 1011],
])('%s ends the channel and nothing else', async (_name, frame, code) => {
  const channel = await connect();
  channel.sendRaw(frame);
  expect(await channel.closed).toBe(code);
  expect((await service.call('GET /users/me', undefined, mei.accessToken)).status).toBe(200);
});

test('a channel ends with its session, and with no other', async () => {
  const mine = await service.signIn();
  // `other` belongs to mei's session, which the logout below must leave alone.
  const [channel, other] = [await connect({ accessToken: mine.accessToken }), await connect()];
  await service.call('POST /auth/logout', { refresh_token: mine.refreshToken });
  // A code after which clients come back, if they have another token.
  expect(await channel.closed).toBe(1013);
  addEvent('ended');
  const goesOn = connect({ topic: 'ended' });
  (await goesOn).send({ afterSequence: 0n });
  await expect.poll(async () => (await goesOn).received.length).toBe(1);
  other.close();
  // 1005 means closed without a code, as the client just did. Had the logout reached this channel,
  // it would be 1013.
  expect(await other.closed).toBe(1005);
});

test('a service that stops asks its clients to come back', async () => {
  const other = await startTestService({}, ({ sockets }) =>
    sockets.add('/ws/test', { subprotocol, receives: Follow, sends: Event, for: 'anyone' }, () => ({
      received() {},
    })),
  );
  const channel = await other.openChannel('/ws/test', { subprotocol, sends: Follow, receives: Event });
  // Closing the service sends the goodbye to open channels first and waits briefly for their
  // answers.
  await other.close();
  expect(await channel.closed).toBe(1012);
});
