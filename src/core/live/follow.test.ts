import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { WebSocket as NodeWebSocket, WebSocketServer, type WebSocket as ServerSocket } from 'ws';
import { ServiceError } from '../errors/apiError';
import { followStream, giveUpAfterQuickRetries, keepRetrying, StreamDisconnected } from './follow';
import type { NumberedStream } from './follow';

// A message is one byte here: the sequence of an event, or of the last one handled.

let server: WebSocketServer;
/** What each connection asked for. */
let requests: number[];
/** What the service does with each connection, in order; the last entry goes on for later ones. */
let script: ((socket: ServerSocket) => void)[];

beforeEach(async () => {
  vi.spyOn(Math, 'random').mockReturnValue(0.001);
  requests = [];
  script = [];
  server = new WebSocketServer({ port: 0 });
  server.on('connection', (socket) => {
    socket.on('message', (data: Buffer) => {
      requests.push(data[0]!);
      (script[requests.length - 1] ?? script.at(-1))?.(socket);
    });
  });
  await new Promise((resolve) => server.once('listening', resolve));
});

afterEach(() => {
  vi.restoreAllMocks();
  for (const socket of server.clients) socket.terminate();
  server.close();
});

const send = (socket: ServerSocket, ...sequences: number[]) =>
  sequences.forEach((sequence) => socket.send(Uint8Array.of(sequence)));

async function openConnection(): Promise<WebSocket> {
  const socket = new NodeWebSocket(`ws://localhost:${(server.address() as AddressInfo).port}`);
  socket.binaryType = 'arraybuffer';
  return socket as unknown as WebSocket;
}

function follow(stream: Partial<NumberedStream<number, string>>): Promise<string> {
  return followStream({
    name: 'test stream',
    open: openConnection,
    request: (after) => Uint8Array.of(Number(after)),
    decode: (message) => message[0]!,
    sequenceOf: BigInt,
    handle: () => undefined,
    reconnect: giveUpAfterQuickRetries,
    signal: new AbortController().signal,
    ...stream,
  });
}

it('resumes after the last event handled, and ends with the first result', async () => {
  const handled: number[] = [];
  script = [
    (socket) => {
      send(socket, 6, 7, 5);
      socket.close(1012);
    },
    (socket) => send(socket, 8, 9),
  ];
  const result = await follow({
    handle: async (event) => {
      // Slower than the close that follows the events.
      await new Promise((resolve) => setTimeout(resolve, 5));
      handled.push(event);
      return event === 8 ? 'done' : undefined;
    },
  });
  expect(result).toBe('done');
  expect(requests).toEqual([0, 7]);
  expect(handled).toEqual([6, 7, 5, 8]);
});

it('hands out an event again when its handling asks for that, and repeated ones only once', async () => {
  const handled: number[] = [];
  script = [(socket) => send(socket, 1, 2), (socket) => send(socket, 1, 2, 3)];
  await follow({
    skipRepeated: true,
    reconnect: keepRetrying,
    handle: (event) => {
      handled.push(event);
      if (handled.length === 2) throw new StreamDisconnected('test stream');
      return event === 3 ? 'done' : undefined;
    },
  });
  expect(requests).toEqual([0, 1]);
  expect(handled).toEqual([1, 2, 2, 3]);
});

it('gives up after six connections, or at once when the service closes for good', async () => {
  script = [(socket) => socket.terminate()];
  await expect(follow({})).rejects.toMatchObject({ code: 1006, message: 'test stream disconnected' });
  expect(requests).toHaveLength(6);

  requests = [];
  script = [(socket) => socket.close(1008)];
  await expect(follow({ reconnect: keepRetrying })).rejects.toMatchObject({ code: 1008 });
  expect(requests).toHaveLength(1);
});

it('waits for a network that is not back yet to renew the token, but not for a session that is over', async () => {
  script = [(socket) => send(socket, 1)];
  const open = vi.fn(openConnection).mockRejectedValueOnce(new TypeError('Failed to fetch'));
  expect(await follow({ open, handle: () => 'done' })).toBe('done');

  const over = new ServiceError('Refused', { status: 401 });
  await expect(follow({ open: () => Promise.reject(over) })).rejects.toBe(over);
});

it('counts the drops anew after an event', async () => {
  script = [
    (socket) => {
      send(socket, requests.length);
      setTimeout(() => socket.terminate(), 5);
    },
  ];
  const delays: number[] = [];
  const reconnect = {
    countAnewAfterEvent: true,
    delay: (drops: number) => {
      delays.push(drops);
      return 0;
    },
  };
  await follow({ reconnect, handle: (event) => (event === 4 ? 'done' : undefined) });
  expect(delays).toEqual([0, 0, 0]);
});

it('ends with a message that can not be read, and with an abort while connected or waiting', async () => {
  script = [(socket) => send(socket, 1)];
  const unreadable = () => {
    throw new RangeError('truncated');
  };
  await expect(follow({ decode: unreadable })).rejects.toThrow('truncated');

  const leaving = new AbortController();
  const left = new Error('left the page');
  const connected = follow({
    signal: leaving.signal,
    handle: () => {
      leaving.abort(left);
      return undefined;
    },
  });
  await expect(connected).rejects.toBe(left);

  script = [(socket) => socket.terminate()];
  const waiting = new AbortController();
  const delay = () => {
    setTimeout(() => waiting.abort(left), 5);
    return 60_000;
  };
  const reconnect = { countAnewAfterEvent: false, delay };
  await expect(follow({ signal: waiting.signal, reconnect })).rejects.toBe(left);
  await expect.poll(() => server.clients.size).toBe(0);
});
