// Follows a session while it is being given. The channel is public: whoever opens a link in the hall has no account.
import { create, fromBinary, toBinary } from '@bufbuild/protobuf';
import { followStream, giveUpAfterQuickRetries, StreamDisconnected } from '../../../core/live/follow';
import { webSocketUrl } from '../../../core/live/openApiWebSocket';
import { isServiceInReach } from '../../../core/live/serviceInReach';
import { StreamConferenceSessionEventsRequestSchema } from '../../../schema/gen/parlevo/v1/conference_pb';
import { RealtimeEventSchema, type RealtimeEvent } from '../../../schema/gen/summary/v1/realtime_pb';

const subprotocol = 'parlevo.v1.conference-session-events';
/** A phone isn't told when its connection is lost on the way. Where somebody speaks, something comes sooner. */
const longestSilenceMs = 30_000;

/** How the session ended; "exhausted" when it goes on, perhaps, but can't be had. */
export type SessionStreamEnd = 'completed' | 'failed' | 'cancelled' | 'exhausted';

interface SessionFollower {
  slug: string;
  sessionId: number;
  /** Called for everything that happened since the session began, then for whatever comes. */
  onEvent: (event: RealtimeEvent) => void;
  /** Called with the first event after a break. */
  onReturn: () => void;
  /** Called whenever the connection stands, and whenever it is lost. */
  onConnection: (stands: boolean) => void;
  signal: AbortSignal;
}

export async function followConferenceSessionEvents({
  slug,
  sessionId,
  onEvent,
  onReturn,
  onConnection,
  signal,
}: SessionFollower): Promise<SessionStreamEnd> {
  const path = `/ws/conferences/${encodeURIComponent(slug)}/sessions/${sessionId}/events`;
  const request = { slug, sessionId: BigInt(sessionId) };
  let isReturning = false;
  let isSilent = false;
  /** In a row: over hours, the network of a full hall breaks more often. */
  let drops = 0;
  try {
    return await followStream<RealtimeEvent, SessionStreamEnd>({
      name: 'conference session stream',
      open() {
        const socket = new WebSocket(webSocketUrl(path), subprotocol);
        socket.binaryType = 'arraybuffer';
        closeWhenLost(socket, () => {
          isSilent = true;
        });
        socket.addEventListener('open', () => onConnection(true));
        // Once: given up, it may close when the next one stands already.
        socket.addEventListener('close', () => onConnection(false), { once: true });
        return socket;
      },
      request(afterSequence) {
        isReturning = afterSequence > 0n;
        return toBinary(
          StreamConferenceSessionEventsRequestSchema,
          create(StreamConferenceSessionEventsRequestSchema, { ...request, afterSequence }),
        );
      },
      decode: (message) => fromBinary(RealtimeEventSchema, message),
      sequenceOf: ({ sequence }) => sequence,
      handle(event) {
        if (isReturning) onReturn();
        isReturning = false;
        drops = 0;
        onEvent(event);
        return endOf(event);
      },
      reconnect: {
        ...giveUpAfterQuickRetries,
        delay() {
          const wasSilent = isSilent;
          isSilent = false;
          // Perhaps there is only a break in the talk.
          return wasSilent ? 0 : giveUpAfterQuickRetries.delay(drops++);
        },
      },
      signal,
    });
  } catch (failure) {
    if (failure instanceof StreamDisconnected) return 'exhausted';
    throw failure;
  }
}

function closeWhenLost(socket: WebSocket, onSilence: () => void): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  // Its own event would come only when the other end has answered.
  const close = () => socket.dispatchEvent(new CloseEvent('close', { code: 1006 }));
  const closeOffline = () => {
    if (!isServiceInReach()) close();
  };
  const wait = () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      onSilence();
      close();
    }, longestSilenceMs);
  };
  addEventListener('offline', closeOffline);
  socket.addEventListener('open', wait);
  socket.addEventListener('message', wait);
  socket.addEventListener('close', () => {
    clearTimeout(timer);
    removeEventListener('offline', closeOffline);
  });
}

function endOf({ event }: RealtimeEvent): SessionStreamEnd | undefined {
  switch (event.case) {
    case 'sessionCompleted':
      return 'completed';
    case 'sessionFailed':
      return 'failed';
    case 'sessionCancelled':
      return 'cancelled';
    default:
      return undefined;
  }
}
