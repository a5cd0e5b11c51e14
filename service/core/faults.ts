// Makes the service fail on purpose, for tests. Closed unless PARLEVO_FAULTS is 1, and to other machines always.
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { setTimeout as wait } from 'node:timers/promises';
import { Failure } from './errors';
import { onlyThisMachine } from './thisMachine';

/** What POST /faults takes; several at once if need be. README.md has an example of each. */
export interface FaultOrder {
  /** The next `times` calls whose address begins with `path`. */
  calls?: CallFault[];
  /** At once, or each after so many more frames of its client. */
  dropSockets?: { path: string; code: number; afterFrames?: number };
  expireAccessTokens?: boolean;
  loseObjectStore?: boolean;
  /** Faults that an area knows by name, and how often each shall happen. */
  next?: Record<string, number>;
  /** Ends all faults that are still waiting. */
  clear?: boolean;
}

interface CallFault {
  path: string;
  times: number;
  method?: string;
  delayMs?: number;
  /** Answered instead of being handled; `code` goes into the error body. */
  status?: 400 | 401 | 403 | 404 | 409 | 429 | 500 | 503;
  code?: string;
  /** "request": the connection breaks before the call is handled; "answer": after it. */
  lose?: 'request' | 'answer';
}

export interface Faults {
  /** Whether a fault that an area offers by this name shall happen now. */
  take(name: string): boolean;
  /** Adds something to GET /faults that a test wants to look at. */
  showInReport(name: string, read: () => unknown): void;
}

interface Switches {
  dropSockets(path: string, code: number, afterFrames?: number): void;
  expireAccessTokens(): void;
  setObjectStoreLost(lost: boolean): void;
}

const kindOfStatus = {
  400: 'invalid',
  401: 'unauthenticated',
  403: 'forbidden',
  404: 'notFound',
  409: 'conflict',
  429: 'rateLimited',
  500: 'internal',
  503: 'unavailable',
} as const;

export function createFaults(server: FastifyInstance, enabled: boolean, switches: Switches): Faults {
  const waiting = new Map<string, number>();
  let calls: CallFault[] = [];
  const unanswered = new WeakSet<FastifyRequest>();
  const reports: Record<string, () => unknown> = {};
  if (!enabled) return { take: () => false, showInReport: () => {} };

  server.addHook('onRequest', async (request) => {
    const fault = calls.find(
      ({ path, method }) => request.url.startsWith(path) && (method ?? request.method) === request.method,
    );
    if (!fault) return;
    fault.times -= 1;
    calls = calls.filter(({ times }) => times > 0);
    if (fault.delayMs) await wait(fault.delayMs);
    if (fault.lose) unanswered.add(request);
    if (fault.status || fault.lose === 'request')
      throw new Failure(
        kindOfStatus[fault.status ?? 503],
        fault.code ?? 'FAULT',
        'This failure was ordered.',
      );
  });

  server.addHook('onSend', async (request) => {
    if (unanswered.has(request)) request.socket.destroy();
  });

  server.get('/faults', { onRequest: onlyThisMachine }, () =>
    Object.fromEntries(Object.entries(reports).map(([name, read]) => [name, read()])),
  );
  server.post('/faults', { onRequest: onlyThisMachine }, (request) => {
    const order = request.body as FaultOrder;
    if (order.clear) {
      calls = [];
      waiting.clear();
      switches.setObjectStoreLost(false);
    }
    calls.push(...(order.calls ?? []));
    for (const [name, times] of Object.entries(order.next ?? {})) waiting.set(name, times);
    if (order.dropSockets) {
      const { path, code, afterFrames } = order.dropSockets;
      switches.dropSockets(path, code, afterFrames);
    }
    if (order.expireAccessTokens) switches.expireAccessTokens();
    if (order.loseObjectStore !== undefined) switches.setObjectStoreLost(order.loseObjectStore);
    return {};
  });

  return {
    take(name) {
      const times = waiting.get(name) ?? 0;
      if (times > 0) waiting.set(name, times - 1);
      return times > 0;
    },
    showInReport: (name, read) => void (reports[name] = read),
  };
}
