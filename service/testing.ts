// For tests: a client of a running service, and a whole service in this process, on a free port, with its own data.
import {
  create,
  fromBinary,
  toBinary,
  type DescMessage,
  type MessageInitShape,
  type MessageShape,
} from '@bufbuild/protobuf';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { WebSocket } from 'ws';
import type { FaultOrder } from './core/faults';
import { apiBasePath, type Operation } from './core/routes';
import type { Service } from './pieces';
import { startService, type RunningService } from './service';
import { readSettings, type Settings } from './settings';

export interface Answer {
  status: number;
  headers: Headers;
  // A test looks into whatever came; a wrong guess fails there.
  // oxlint-disable-next-line typescript/no-explicit-any
  body: any;
}

export interface SignedIn {
  userId: number;
  accessToken: string;
  refreshToken: string;
}

/** A client's end of a live channel. */
export interface Channel<Sent extends DescMessage, Received extends DescMessage> {
  /** Everything that came so far. */
  received: MessageShape<Received>[];
  send(message: MessageInitShape<Sent>): void;
  sendRaw(frame: string | Uint8Array): void;
  /** The code with which the channel ended. */
  closed: Promise<number>;
  close(): void;
}

export type ServiceClient = ReturnType<typeof clientOf>;

let phones = 13_800_000_000;

export function clientOf(origin: string) {
  /** For example `call('PATCH /users/me', { username: 'Mei' }, accessToken)`. */
  async function call(operation: Operation, body?: unknown, accessToken?: string): Promise<Answer> {
    const [method, target] = operation.split(' ');
    const response = await fetch(origin + apiBasePath + target, {
      method,
      headers: {
        ...(body !== undefined && { 'content-type': 'application/json' }),
        ...(accessToken && { authorization: `Bearer ${accessToken}` }),
      },
      body: body === undefined ? undefined : JSON.stringify(body),
    });
    const text = await response.text();
    return { status: response.status, headers: response.headers, body: text && JSON.parse(text) };
  }

  /** The code that was sent to an address last. */
  async function codeSentTo(address: string): Promise<string> {
    const response = await fetch(`${origin}/outbox`, { headers: { accept: 'application/json' } });
    const messages = (await response.json()) as { to: string; code?: string }[];
    const code = messages.find(({ to }) => to === address)?.code;
    if (!code) throw new Error(`No code was sent to ${address}`);
    return code;
  }

  /** A new account, or the one that has this phone number. The first one of a service administers. */
  async function signIn(phone = String(phones++)): Promise<SignedIn> {
    const sent = await call('POST /auth/sms-code', { phone });
    if (sent.status !== 200) throw new Error(`No code for ${phone}: ${sent.body.message}`);
    const { body } = await call('POST /auth/sms-login', { phone, code: await codeSentTo(phone) });
    const me = await call('GET /users/me', undefined, body.tokens.accessToken);
    return { ...body.tokens, userId: Number(me.body.user.id) };
  }

  /** Answers once the channel is open. */
  async function openChannel<Sent extends DescMessage, Received extends DescMessage>(
    address: `/ws/${string}`,
    options: { subprotocol: string; sends: Sent; receives: Received; accessToken?: string; traceId?: string },
  ): Promise<Channel<Sent, Received>> {
    const { subprotocol, sends, receives, accessToken = '', traceId } = options;
    const query = new URLSearchParams({
      access_token: accessToken,
      ...(traceId && { traceparent: `00-${traceId}-0123456789abcdef-01` }),
    });
    const url = `${origin.replace('http', 'ws')}${apiBasePath}${address}?${query}`;
    const socket = new WebSocket(url, subprotocol);
    const received: MessageShape<Received>[] = [];
    socket.on('message', (frame: Buffer) => received.push(fromBinary(receives, frame)));
    const closed = new Promise<number>((resolve) => socket.on('close', resolve));
    await new Promise((resolve, reject) => socket.on('open', resolve).on('error', reject));
    return {
      received,
      send: (message) => socket.send(toBinary(sends, create(sends, message))),
      sendRaw: (frame) => socket.send(frame),
      closed,
      close: () => socket.close(),
    };
  }

  /** Makes the service fail on purpose; it has to run with PARLEVO_FAULTS=1. */
  async function orderFaults(order: FaultOrder): Promise<void> {
    const answer = await fetch(`${origin}/faults`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(order),
    });
    if (!answer.ok) throw new Error(`No faults: ${await answer.text()}`);
  }

  return { call, codeSentTo, signIn, openChannel, orderFaults };
}

export interface TestService extends RunningService, ServiceClient {
  /** Ends the service and starts it again on the same data. */
  restart(): Promise<TestService>;
}

/** Whoever starts it closes it; that deletes its data too. `addMore` adds routes and channels of the test's own. */
export async function startTestService(
  changes: Partial<Settings> = {},
  addMore?: (service: Service) => void,
): Promise<TestService> {
  const settings: Settings = {
    ...readSettings({}),
    dataFolder: fs.mkdtempSync(path.join(os.tmpdir(), 'parlevo-service-')),
    port: 0,
    faults: true,
    ...changes,
  };
  const service = await startService(settings, { print: () => {}, addMore });
  return {
    ...service,
    ...clientOf(service.origin),
    async restart() {
      await service.close();
      return startTestService(settings, addMore);
    },
    async close() {
      await service.close();
      fs.rmSync(settings.dataFolder, { recursive: true, force: true });
    },
  };
}
