/*
 * Runs `followSuggestionEvents` against a real WebSocket server on a free local port; only the
 * cursor request and the opening of the socket are replaced. The server answers a request with
 * those of the sequences 6 and 7 that lie behind the one asked for, so the client's own request
 * decides what it is sent. The third handled event aborts the signal, which ends the run with an
 * `AbortError`.
 */
import type { AddressInfo } from 'node:net';
import { create, fromBinary, toBinary } from '@bufbuild/protobuf';
import { expect, test, vi } from 'vitest';
import { WebSocket as NodeWebSocket, WebSocketServer } from 'ws';
import { api } from '../../core/http/api';
import { openApiWebSocket } from '../../core/live/openApiWebSocket';
import {
  StreamSuggestionEventsRequestSchema,
  SuggestionEventSchema,
} from '../../schema/gen/parlevo/v1/suggestion_pb';
import { followSuggestionEvents } from './suggestionEvents';

vi.mock('../../core/http/api', () => ({ api: { getSuggestionEventCursor: vi.fn() } }));
// The rest of the module stays real, because the stream also reads its subprotocols from there.
vi.mock('../../core/live/openApiWebSocket', async (original) => ({
  ...(await original<object>()),
  openApiWebSocket: vi.fn(),
}));

test('begins with what is new, outlasts a missing network, and asks again for what could not be read', async () => {
  vi.spyOn(Math, 'random').mockReturnValue(0.001);
  const asked: bigint[] = [];
  const server = new WebSocketServer({ port: 0 });
  server.on('connection', (socket) =>
    socket.on('message', (data: Buffer) => {
      const { afterSequence } = fromBinary(StreamSuggestionEventsRequestSchema, data);
      asked.push(afterSequence);
      for (const sequence of [6n, 7n])
        if (sequence > afterSequence)
          socket.send(toBinary(SuggestionEventSchema, create(SuggestionEventSchema, { sequence })));
    }),
  );
  vi.mocked(openApiWebSocket).mockImplementation(async () => {
    const socket = new NodeWebSocket(`ws://localhost:${(server.address() as AddressInfo).port}`);
    socket.binaryType = 'arraybuffer';
    return socket as unknown as WebSocket;
  });
  // The first attempt fails before a socket is opened and so leaves nothing in `asked`.
  vi.mocked(api.getSuggestionEventCursor)
    .mockRejectedValueOnce(new TypeError('Failed to fetch'))
    .mockResolvedValue(5n);

  const handled: bigint[] = [];
  const stop = new AbortController();
  const following = followSuggestionEvents(stop.signal, async ({ sequence }) => {
    handled.push(sequence);
    // Failing on 7 leaves 6 as the last one handled: the next request asks for what follows 6, and
    // 7 comes a second time.
    if (handled.length === 2) throw new Error('away');
    if (handled.length === 3) stop.abort();
  });
  await expect(following).rejects.toMatchObject({ name: 'AbortError' });
  expect(asked).toEqual([5n, 6n]);
  expect(handled).toEqual([6n, 7n, 7n]);
  server.close();
});
