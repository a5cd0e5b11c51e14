// Keeps a recording connected to the service: opens a socket, and the next one when it breaks.
import { abortableDelay } from '../../core/util/abort';
import { onServiceReturn } from '../../core/http/outage';
import { openApiWebSocket, wsSubprotocols } from '../../core/live/openApiWebSocket';
import { isServiceInReach } from '../../core/live/serviceInReach';
import type { OwnerScope } from '../base/ownerScope';
import { planReconnect, type ReconnectPlan } from './reconnectPlan';

const path = '/ws/realtime/transcribe';
const openingLimitMs = 10_000;
/** More than this waits with us, where it can still be given up or numbered anew. */
const fullQueueBytes = 128 * 1024;
/**
 * A slow line empties a full queue slowly, a dead one not at all. Chromium takes 128 kB at a time out of it, which at
 * 20 kB/s is a step every 16 seconds.
 */
const deadAfterMs = 20_000;
const abnormalClosure = 1006;

export type ConnectionState =
  | 'connecting'
  /** The network or the service is back. */
  | 'returning'
  | 'live'
  | 'reconnecting'
  /** It failed so often that it is only tried now and then. */
  | 'retrying'
  /** The service doesn't want us back. */
  | 'refused';

const stateDuring: Record<ReconnectPlan['action'], ConnectionState> = {
  retry: 'reconnecting',
  wait_online: 'reconnecting',
  slow_retry: 'retrying',
  give_up: 'refused',
};

interface ConnectionOptions {
  scope: OwnerScope;
  traceId(): string;
  /** On each new socket, before anything else. */
  onOpen(): void;
  onMessage(message: Uint8Array): void;
  onState(state: ConnectionState): void;
  /** What was sent last may not have arrived. */
  onLoss(): void;
  log(event: string, details?: object): void;
}

export interface Connection {
  readonly isOpen: boolean;
  /**
   * Opens a socket for a new session.
   * @param inVain how many sessions in a row brought nothing: the more, the later
   */
  begin(inVain: number): void;
  /** False when there is no connection, or no room in it: the message is still the caller's. */
  send(message: Uint8Array<ArrayBuffer>): boolean;
  /** The service has answered: later failures are counted anew. */
  confirm(): void;
  /** What is open stays open, but nothing is opened any more. */
  settle(): void;
  /** Ends everything but the open socket, which is now the caller's. */
  handOver(): WebSocket | undefined;
}

export function createConnection(options: ConnectionOptions): Connection {
  const { scope, traceId, onOpen, onMessage, onState, onLoss, log } = options;
  const settled = new AbortController();
  let socket: WebSocket | undefined;
  /** Ends what is under way: a wait, an opening, the listening to a socket. */
  let attempt = new AbortController();
  let failures = 0;
  let sentBytes = 0;
  let drained = { bytes: -1, at: 0 };

  const isOpen = () => socket?.readyState === WebSocket.OPEN;

  function nextAttempt(): AbortSignal {
    attempt.abort();
    socket?.close();
    socket = undefined;
    attempt = new AbortController();
    return attempt.signal;
  }

  async function open(): Promise<void> {
    const signal = nextAttempt();
    // Whoever has signed in since then must not hear this.
    const isWanted = () => !signal.aborted && scope.alive();
    if (!isWanted()) return;
    try {
      const opening = await openApiWebSocket(path, wsSubprotocols.realtimeTranscribe, traceId());
      if (isWanted()) listen(opening, signal);
      else opening.close();
    } catch (failure) {
      if (!isWanted()) return;
      // A browser's own words may hold the socket's address, and that holds the token.
      log('connect_failed', { error: failure instanceof DOMException ? failure.name : String(failure) });
      lose(abnormalClosure);
    }
  }

  function listen(opening: WebSocket, signal: AbortSignal): void {
    socket = opening;
    sentBytes = 0;
    drained = { bytes: -1, at: 0 };
    const limit = setTimeout(() => {
      log('handshake_timeout');
      lose(abnormalClosure);
    }, openingLimitMs);
    signal.addEventListener('abort', () => clearTimeout(limit));
    const opened = () => {
      clearTimeout(limit);
      log('open');
      onOpen();
      onState('live');
    };
    const closed = ({ code, reason, wasClean }: CloseEvent) => {
      log('close', { code, reason, was_clean: wasClean });
      lose(code || abnormalClosure);
    };
    const received = ({ data }: MessageEvent) => {
      if (data instanceof ArrayBuffer) onMessage(new Uint8Array(data));
    };
    opening.addEventListener('open', opened, { signal });
    opening.addEventListener('close', closed, { signal });
    opening.addEventListener('message', received, { signal });
  }

  function lose(closeCode: number): void {
    nextAttempt();
    if (settled.signal.aborted) return;
    onLoss();
    const plan = planReconnect(closeCode, failures, navigator.onLine);
    log('plan', { close_code: closeCode, action: plan.action });
    if (plan.action === 'retry') failures++;
    void follow(plan);
  }

  async function follow(plan: ReconnectPlan): Promise<void> {
    const signal = nextAttempt();
    onState(stateDuring[plan.action]);
    if (plan.action === 'give_up') {
      settled.abort();
      return;
    }
    await abortableDelay(plan.delayMs, signal).catch(() => undefined);
    if (signal.aborted) return;
    if (plan.action === 'wait_online' && !isServiceInReach()) void follow(plan);
    else void open();
  }

  function dropIfDead(bufferedBytes: number): void {
    const bytes = sentBytes - bufferedBytes;
    const now = performance.now();
    if (bytes !== drained.bytes) {
      drained = { bytes, at: now };
    } else if (now - drained.at >= deadAfterMs) {
      log('backpressure_timeout', { buffered_amount: bufferedBytes });
      lose(abnormalClosure);
    }
  }

  const untilSettled = { signal: settled.signal };
  const goneOffline = () => {
    log('network_offline');
    lose(abnormalClosure);
  };
  const backOnline = () => {
    if (isOpen()) return;
    failures = 0;
    onState('returning');
    void open();
  };
  window.addEventListener('offline', goneOffline, untilSettled);
  window.addEventListener('online', backOnline, untilSettled);
  settled.signal.addEventListener('abort', onServiceReturn(backOnline));

  return {
    get isOpen() {
      return isOpen();
    },
    begin(inVain) {
      if (inVain > 0) {
        void follow(planReconnect(abnormalClosure, inVain - 1, navigator.onLine));
      } else {
        onState('connecting');
        void open();
      }
    },
    send(message) {
      if (!socket || !isOpen()) return false;
      if (socket.bufferedAmount > fullQueueBytes) {
        dropIfDead(socket.bufferedAmount);
        return false;
      }
      socket.send(message);
      sentBytes += message.length;
      return true;
    },
    confirm() {
      failures = 0;
    },
    settle() {
      settled.abort();
      if (!isOpen()) nextAttempt();
    },
    handOver() {
      const handed = isOpen() ? socket : undefined;
      if (handed) socket = undefined;
      settled.abort();
      nextAttempt();
      return handed;
    },
  };
}
