// The door of the live channels: who may come in, binary frames of one message each, and an orderly end.
import websocket from '@fastify/websocket';
import {
  create,
  fromBinary,
  toBinary,
  type DescMessage,
  type MessageInitShape,
  type MessageShape,
} from '@bufbuild/protobuf';
import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { WebSocket } from 'ws';
import type { Access, Caller } from './access';
import { Failure } from './errors';
import { apiBasePath, originOf } from './routes';
import { fastifyPath, fieldNames, valuesOf } from './templates';

type Audience = 'anyone' | 'users';

interface SocketOptions<Received extends DescMessage, Sent extends DescMessage, For extends Audience> {
  subprotocol: string;
  receives: Received;
  sends: Sent;
  /** Signed-in users when left out. */
  for?: For;
}

export interface Connection<Sent extends DescMessage, For extends Audience = 'users'> {
  caller: For extends 'anyone' ? undefined : Caller;
  /** What stands in the path, by the names of its template. */
  path: Record<string, string>;
  origin: string;
  /** The client's own when it sent one: a recording that starts its channel anew keeps it. */
  traceId: string;
  send(message: MessageInitShape<Sent>): void;
  /** Messages that were written before, as `events.followMany` hands them over. */
  sendWritten(messages: Uint8Array[]): void;
  /** A client reconnects by itself only after 1006, 1012 and 1013. */
  close(code?: number): void;
}

/** What an area makes of a connection. */
export interface ConnectionHandler<Received> {
  received(message: Received): void | Promise<void>;
  /** Once, whoever ended the connection and however. */
  closed?(): void;
}

export interface Sockets {
  /** The path templates of all channels. */
  list: string[];
  add<Received extends DescMessage, Sent extends DescMessage, For extends Audience = 'users'>(
    path: `/ws/${string}`,
    options: SocketOptions<Received, Sent, For>,
    open: (connection: Connection<Sent, For>) => ConnectionHandler<MessageShape<Received>>,
  ): void;
  /**
   * Ends the channels whose address begins with `path`, at once or after some more frames; 1006 cuts them without a word. For tests.
   */
  drop(path: string, code: number, afterFrames?: number): void;
}

const closeCodes = {
  /** A frame that is no message of the channel. */
  notUnderstood: 1007,
  /** No token, or one that is no longer good. */
  refused: 1008,
  failed: 1011,
  restarting: 1012,
  tooSlow: 1013,
  /** Whoever changed the password has another one by now, and his recording goes on. */
  sessionEnded: 1013,
};

/** A second of recorded sound has 32 kB. */
const largestFrameBytes = 4 * 1024 * 1024;
/** A client that reads nothing any more would fill the memory. */
const mostUnsentBytes = 32 * 1024 * 1024;
const heartbeatMs = 30_000;
/** How long a client may take to answer a goodbye when the service stops. */
const goodbyeMs = 500;

export async function createSockets(server: FastifyInstance, access: Access): Promise<Sockets> {
  const open = new Map<WebSocket, { path: string; sessionId?: string }>();
  /** Not heard of since the last heartbeat. */
  const silent = new Set<WebSocket>();
  const list: string[] = [];

  await server.register(websocket, {
    options: { maxPayload: largestFrameBytes },
    // A broken connection ends by itself, with the code that fits what broke it.
    errorHandler: () => {},
    preClose(done) {
      const sockets = [...open.keys()];
      const goodbyes = sockets.map((socket) => new Promise((resolve) => socket.on('close', resolve)));
      for (const socket of sockets) socket.close(closeCodes.restarting);
      const timer = setTimeout(() => sockets.forEach((socket) => socket.terminate()), goodbyeMs);
      void Promise.all(goodbyes).then(() => {
        clearTimeout(timer);
        done();
      });
    },
  });

  const heartbeat = setInterval(() => {
    for (const socket of open.keys()) {
      if (silent.has(socket)) socket.terminate();
      silent.add(socket);
      socket.ping();
    }
  }, heartbeatMs);
  server.addHook('onClose', () => clearInterval(heartbeat));

  access.onSessionEnd((ended) => {
    for (const [socket, { sessionId }] of open)
      if (sessionId === ended) socket.close(closeCodes.sessionEnded, 'AUTH_TOKEN_INVALID');
  });

  function keepTrack(socket: WebSocket, request: FastifyRequest): void {
    open.set(socket, { path: pathOf(request) });
    for (const sign of ['pong', 'message']) socket.on(sign, () => silent.delete(socket));
    socket.on('close', () => {
      open.delete(socket);
      silent.delete(socket);
    });
  }

  // A refused handshake looks to a browser like a lost network, so it would try again for ever.
  server.get(`${apiBasePath}/ws/*`, { websocket: true }, (socket) =>
    socket.close(closeCodes.refused, 'NOT_FOUND'),
  );

  return {
    list,
    add(path, { subprotocol, receives, sends, for: audience }, openConnection) {
      list.push(path);
      const names = fieldNames(path);

      function connectionOf(socket: WebSocket, request: FastifyRequest) {
        const query = request.query as Record<string, string | undefined>;
        if (socket.protocol !== subprotocol)
          throw new Failure('invalid', 'SUBPROTOCOL_INVALID', `This channel speaks ${subprotocol}.`);
        const caller = audience === 'anyone' ? undefined : access.callerWith(query.access_token);
        open.get(socket)!.sessionId = caller?.sessionId;

        function sendWritten(messages: Uint8Array[]): void {
          if (socket.readyState !== socket.OPEN) return;
          if (socket.bufferedAmount > mostUnsentBytes) return socket.close(closeCodes.tooSlow);
          // On their way together: one by one, thousands take twenty times as long.
          request.raw.socket.cork();
          for (const message of messages) socket.send(message);
          request.raw.socket.uncork();
        }

        return {
          caller,
          path: valuesOf(names, request),
          origin: originOf(request),
          traceId: /^00-([\da-f]{32})-/.exec(query.traceparent ?? '')?.[1] ?? request.id,
          send: (message: MessageInitShape<typeof sends>) =>
            sendWritten([toBinary(sends, create(sends, message))]),
          sendWritten,
          close: (code = 1000) => end(socket, code),
        } as Parameters<typeof openConnection>[0];
      }

      server.get(apiBasePath + fastifyPath(path), { websocket: true }, (socket, request) => {
        keepTrack(socket, request);
        const fail = (error: unknown) => {
          if (error instanceof Failure) return socket.close(closeCodes.refused, error.code);
          console.error(`${path} failed, trace ${request.id}:`, error);
          socket.close(closeCodes.failed);
        };
        try {
          const handler = openConnection(connectionOf(socket, request));
          socket.on('close', () => handler.closed?.());
          socket.on('message', async (data, isBinary) => {
            if (socket.readyState !== socket.OPEN) return;
            const message = isBinary && read(receives, data as Buffer);
            if (!message) return socket.close(closeCodes.notUnderstood);
            try {
              await handler.received(message);
            } catch (error) {
              fail(error);
            }
          });
        } catch (error) {
          fail(error);
        }
      });
    },
    drop(path, code, afterFrames = 0) {
      for (const [socket, channel] of open) {
        if (!channel.path.startsWith(path)) continue;
        let left = afterFrames;
        if (left === 0) end(socket, code);
        else socket.on('message', () => --left === 0 && end(socket, code));
      }
    },
  };
}

/** For a channel whose client says from which event on it follows, and may say so again. */
export function followOnRequest(
  follow: (afterSequence: bigint) => () => void,
): ConnectionHandler<{ afterSequence: bigint }> {
  let unfollow = () => {};
  return {
    received({ afterSequence }) {
      unfollow();
      unfollow = follow(afterSequence);
    },
    closed: () => unfollow(),
  };
}

/** 1006 can't be sent: it is what the other side sees when a connection breaks. */
function end(socket: WebSocket, code: number): void {
  if (code === 1006) socket.terminate();
  else socket.close(code);
}

function read<Desc extends DescMessage>(schema: Desc, frame: Uint8Array): MessageShape<Desc> | undefined {
  try {
    return fromBinary(schema, frame);
  } catch {
    return undefined;
  }
}

/** Without the query, which holds the token. */
function pathOf(request: FastifyRequest): string {
  return request.url.split('?')[0] ?? '';
}
