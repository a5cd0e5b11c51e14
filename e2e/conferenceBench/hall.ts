// A hall full of visitors who read along, in a process of their own: they follow with the client's own code, and note when
// each event reached them.
import { create, fromBinary, toBinary } from '@bufbuild/protobuf';
import { timestampMs } from '@bufbuild/protobuf/wkt';
import { setTimeout as wait } from 'node:timers/promises';
import { WebSocket as NodeWebSocket } from 'ws';
import { followStream, keepRetrying } from '../../src/core/live/follow';
import { StreamConferenceSessionEventsRequestSchema } from '../../src/schema/gen/parlevo/v1/conference_pb';
import { RealtimeEventSchema, type RealtimeEvent } from '../../src/schema/gen/summary/v1/realtime_pb';
import { clientOf } from '../../service/testing';

export interface Invitation {
  origin: string;
  slug: string;
  sessionId: string;
  visitors: number;
  /** They don't all come at once. */
  withinMs: number;
}

/** One line that was said while visitors were there. */
export interface HeardLine {
  sequence: number;
  saidAt: number;
  /** With so many visitors, the last of them so long after it was said. */
  visitors: number;
  slowestMs: number;
}

export interface HallReport {
  lines: HeardLine[];
  /** What is said now comes to a visitor after all that was said before: how late the first of it was. */
  firstNewsMs: number[];
  /** How many lines each visitor has, and how many came twice. */
  linesOf: number[];
  repeated: number;
  /** After the end of the talk. */
  minutesMs: number[];
}

const pollMs = 3000;

const lines = new Map<number, HeardLine>();
const report: HallReport = { lines: [], firstNewsMs: [], linesOf: [], repeated: 0, minutesMs: [] };

process.send!('open');
process.on('message', async (invitation: Invitation) => {
  const { visitors, withinMs } = invitation;
  await Promise.all(
    Array.from({ length: visitors }, (_, index) => visit(invitation, (index / visitors) * withinMs)),
  );
  process.send!({ ...report, lines: [...lines.values()] } satisfies HallReport);
  process.disconnect();
});

/** All get the same bytes. On their own phones each would read them; here that would keep the others waiting. */
const known = new Map<string, RealtimeEvent>();

function decode(message: Uint8Array): RealtimeEvent {
  const key = Buffer.from(message.buffer, message.byteOffset, message.length).toString('latin1');
  const event = known.get(key) ?? fromBinary(RealtimeEventSchema, message);
  known.set(key, event);
  return event;
}

async function visit({ origin, slug, sessionId }: Invitation, afterMs: number): Promise<void> {
  await wait(afterMs);
  const { call } = clientOf(origin);
  const path = `/conferences/${slug}/sessions/${sessionId}` as const;
  const cameAt = Date.now();
  await call(`GET ${path}`);
  const heard = new Set<bigint>();
  let hasNews = false;

  await followStream<RealtimeEvent, true>({
    name: 'session',
    open() {
      const address = `${origin.replace('http', 'ws')}/api/v1/ws${path}/events`;
      const socket = new NodeWebSocket(address, 'parlevo.v1.conference-session-events');
      socket.binaryType = 'arraybuffer';
      return socket as unknown as WebSocket;
    },
    request: (afterSequence) =>
      toBinary(
        StreamConferenceSessionEventsRequestSchema,
        create(StreamConferenceSessionEventsRequestSchema, { afterSequence }),
      ),
    decode,
    sequenceOf: ({ sequence }) => sequence,
    handle({ event, sequence, createdAt }) {
      const saidAt = createdAt ? timestampMs(createdAt) : 0;
      if (saidAt > cameAt && !hasNews) {
        hasNews = true;
        report.firstNewsMs.push(Date.now() - Math.max(cameAt, saidAt));
      }
      if (event.case === 'sessionCompleted') return true;
      if (event.case !== 'asrFinal') return undefined;
      if (heard.has(sequence)) report.repeated += 1;
      heard.add(sequence);
      if (saidAt > cameAt) note(Number(sequence), saidAt);
      return undefined;
    },
    reconnect: keepRetrying,
    signal: new AbortController().signal,
  });

  report.linesOf.push(heard.size);
  const endedAt = Date.now();
  // Nobody reads faster than the one before has answered.
  // oxlint-disable-next-line no-await-in-loop
  while (!(await call(`GET ${path}`)).body.detail.document) await wait(pollMs);
  report.minutesMs.push(Date.now() - endedAt);
}

function note(sequence: number, saidAt: number): void {
  const line = lines.get(sequence) ?? { sequence, saidAt, visitors: 0, slowestMs: 0 };
  lines.set(sequence, line);
  line.visitors += 1;
  line.slowestMs = Math.max(line.slowestMs, Date.now() - saidAt);
}
