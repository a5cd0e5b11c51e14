// Follows a numbered stream of the service across dropped connections: the moment stream, the suggestion events and a
// conference session's events. Each connection begins by asking for the events after the last one handled.
import { apiErrorResponse, isRetryableApiError, isUnanswered } from '../errors/apiError';
import { abortableDelay, abortReason } from '../util/abort';
import { isRetryableCloseCode, isTokenRefusal, wsBackoffDelay, wsMaxFastRetries } from './backoff';

export interface NumberedStream<Event, Result> {
  /** Names the stream when it breaks, for example "moment stream". */
  name: string;
  open(): WebSocket | Promise<WebSocket>;
  /** The first message of a connection: asks for the events after this sequence. */
  request(afterSequence: bigint): Uint8Array<ArrayBuffer>;
  decode(message: Uint8Array): Event;
  sequenceOf(event: Event): bigint;
  /**
   * Called for one event after the other; returns a result once the stream has served its purpose. What it raises ends
   * the follow, except `StreamDisconnected`: then the event comes again with the next connection.
   */
  handle(event: Event): Result | undefined | Promise<Result | undefined>;
  reconnect: ReconnectPolicy;
  /** Leave out events that were handled before. */
  skipRepeated?: boolean;
  /** Where to begin; 0, the default, asks for everything. */
  afterSequence?: bigint;
  signal: AbortSignal;
}

interface ReconnectPolicy {
  /** Milliseconds to wait after so many drops (0 for the first), or null to give up. */
  delay(drops: number): number | null;
  /** A handled event shows that the connection was good: the drops are counted anew. */
  countAnewAfterEvent: boolean;
}

/** For a stream that someone waits for: tells him soon when it can't be had. */
export const giveUpAfterQuickRetries: ReconnectPolicy = {
  delay: (drops) => (drops < wsMaxFastRetries ? wsBackoffDelay(drops) : null),
  countAnewAfterEvent: false,
};

const slowRetryMs = 30_000;

/** For a stream that runs in the background as long as the page. */
export const keepRetrying: ReconnectPolicy = {
  delay: (drops) => (drops < wsMaxFastRetries ? wsBackoffDelay(drops) : slowRetryMs),
  countAnewAfterEvent: true,
};

/** A connection that ended before its time. */
export class StreamDisconnected extends Error {
  override name = 'StreamDisconnected';
  readonly code: number;
  readonly retryable: boolean;

  constructor(streamName: string, code = 1006, reason = '') {
    super(`${streamName} disconnected`);
    this.code = code;
    this.retryable = isRetryableCloseCode(code) || isTokenRefusal(reason);
  }
}

/**
 * Completes with the first result of `handle`. Fails with the signal's reason when aborted, with `StreamDisconnected`
 * when the service closes for good or the policy gives up, and with whatever else goes wrong, unchanged.
 */
export async function followStream<Event, Result>(stream: NumberedStream<Event, Result>): Promise<Result> {
  let handledUpTo = stream.afterSequence ?? 0n;
  let drops = 0;

  const handle = async (event: Event) => {
    const sequence = stream.sequenceOf(event);
    if (stream.skipRepeated && sequence <= handledUpTo) return undefined;
    const result = await stream.handle(event);
    if (sequence > handledUpTo) handledUpTo = sequence;
    if (stream.reconnect.countAnewAfterEvent) drops = 0;
    return result;
  };

  for (;;) {
    try {
      return await followConnection(stream, () => handledUpTo, handle);
    } catch (failure) {
      if (stream.signal.aborted) throw abortReason(stream.signal);
      if (!(failure instanceof StreamDisconnected) || !failure.retryable) throw failure;
      const wait = stream.reconnect.delay(drops);
      if (wait === null) throw failure;
      drops += 1;
      await abortableDelay(wait, stream.signal);
    }
  }
}

/** Renewing the token needs the network too, which a laptop that wakes up may not have yet. */
async function openSocket(name: string, open: () => WebSocket | Promise<WebSocket>): Promise<WebSocket> {
  try {
    return await open();
  } catch (failure) {
    const passes = apiErrorResponse(failure) ? isRetryableApiError(failure) : isUnanswered(failure);
    throw passes ? new StreamDisconnected(name) : failure;
  }
}

async function followConnection<Event, Result>(
  { name, open, request, decode, signal }: NumberedStream<Event, Result>,
  handledUpTo: () => bigint,
  handle: (event: Event) => Promise<Result | undefined>,
): Promise<Result> {
  if (signal.aborted) throw abortReason(signal);
  const socket = await openSocket(name, open);
  const ended = new AbortController();
  try {
    return await new Promise<Result>((resolve, reject) => {
      // What is still queued when the connection ends must not be handled any more.
      const succeed = (result: Result) => {
        ended.abort();
        resolve(result);
      };
      const fail = (failure: unknown) => {
        ended.abort();
        reject(failure);
      };

      const listening = { signal: ended.signal };
      const stop = () => fail(abortReason(signal));
      if (signal.aborted) stop();
      signal.addEventListener('abort', stop, listening);

      // Events wait for each other, and the close for the events before it.
      let queue = Promise.resolve();
      const inTurn = (step: () => Promise<void>) => {
        queue = queue.then(() => (ended.signal.aborted ? undefined : step())).catch(fail);
      };

      const sendRequest = () => {
        try {
          socket.send(request(handledUpTo()));
        } catch {
          fail(new StreamDisconnected(name));
        }
      };
      if (socket.readyState === socket.OPEN) sendRequest();
      else socket.addEventListener('open', sendRequest, listening);

      socket.addEventListener(
        'message',
        ({ data }) => {
          if (!(data instanceof ArrayBuffer)) return;
          inTurn(async () => {
            const result = await handle(decode(new Uint8Array(data)));
            if (result !== undefined) succeed(result);
          });
        },
        listening,
      );
      socket.addEventListener(
        'close',
        ({ code, reason }) =>
          inTurn(() => Promise.reject(new StreamDisconnected(name, code || undefined, reason))),
        listening,
      );
    });
  } finally {
    ended.abort();
    socket.close();
  }
}
