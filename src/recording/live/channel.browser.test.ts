import { create, fromBinary, toBinary, type MessageInitShape } from '@bufbuild/protobuf';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { startLanguage } from '../../core/language/i18n';
import { openApiWebSocket } from '../../core/live/openApiWebSocket';
import { newTraceId } from '../../core/live/traceContext';
import {
  RealtimeTranscribeRequestType as RequestType,
  StreamRealtimeTranscribeRequestSchema as Request,
  StreamRealtimeTranscribeResponseSchema as Response,
  type StreamRealtimeTranscribeRequest,
} from '../../schema/gen/parlevo/v1/realtime_transcribe_pb';
import { RunStatus } from '../../schema/gen/summary/v1/run_pb';
import { openBlockSource, type BlockSource } from '../audio/blockSource';
import { speechSampleRate } from '../audio/pcm';
import { createOwnerScope, type OwnerScope } from '../base/ownerScope';
import { startRealtimeChannel, type LiveView, type RealtimeChannel } from './channel';

type Event = MessageInitShape<typeof Response>['event'];

/** The service's end of a connection. */
class ServiceSocket extends EventTarget {
  readyState: number = WebSocket.CONNECTING;
  bufferedAmount = 0;
  readonly requests: StreamRealtimeTranscribeRequest[] = [];

  send(message: Uint8Array): void {
    this.requests.push(fromBinary(Request, message));
  }

  close(): void {
    this.readyState = WebSocket.CLOSED;
  }

  accept(): void {
    this.readyState = WebSocket.OPEN;
    this.dispatchEvent(new Event('open'));
  }

  say(sequence: number, event: Event): void {
    const message = toBinary(Response, create(Response, { sequence: BigInt(sequence), event }));
    this.dispatchEvent(new MessageEvent('message', { data: message.slice().buffer }));
  }

  break(code: number): void {
    this.readyState = WebSocket.CLOSED;
    this.dispatchEvent(new CloseEvent('close', { code }));
  }

  get start() {
    return this.requests.find(({ type }) => type === RequestType.START);
  }

  get frames(): number[] {
    return this.requests
      .filter(({ type }) => type === RequestType.AUDIO)
      .map(({ sequence }) => Number(sequence));
  }
}

vi.mock('../../core/live/openApiWebSocket', async (original) => ({
  ...(await original<typeof import('../../core/live/openApiWebSocket')>()),
  openApiWebSocket: vi.fn(async () => {
    const socket = new ServiceSocket();
    sockets.push(socket);
    return socket;
  }),
}));

let sockets: ServiceSocket[];
let sound: AudioContext;
let source: BlockSource;
let blockCount: number;
let scope: OwnerScope;
let channel: RealtimeChannel;
let view: LiveView;
const moments: number[] = [];
/** What the user was told. */
const errors: (string | null)[] = [];

beforeAll(() => startLanguage('en'));

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  // No waiting before the next try.
  vi.spyOn(Math, 'random').mockReturnValue(0);
  sockets = [];
  moments.length = 0;
  errors.length = 0;
  blockCount = 0;
  sound = new AudioContext();
  const tone = sound.createOscillator();
  const microphone = sound.createMediaStreamDestination();
  tone.connect(microphone);
  tone.start();
  scope = createOwnerScope(1);
  source = openBlockSource(microphone.stream, {
    sampleRate: speechSampleRate,
    onBlock(...block) {
      channel.hear(...block);
      blockCount++;
    },
  });
  channel = startRealtimeChannel({
    sampleRate: source.sampleRate,
    title: 'Recording',
    traceId: newTraceId(),
    scope,
    onChange: (change) => (view = { ...view, ...change }),
    onMoment: (momentId) => moments.push(momentId),
    onError: (text) => errors.push(text),
    onRunFailed: (text) => errors.push(`run: ${text}`),
  });
  expect(view).toMatchObject({ transcribeStatus: 'connecting', segments: [], partialSegment: null });
});

afterEach(async () => {
  channel.close();
  source.close();
  await sound.close();
  vi.restoreAllMocks();
});

/** The recording's first connection, its second, … */
async function connection(number: number): Promise<ServiceSocket> {
  await expect.poll(() => sockets.length).toBe(number);
  return sockets.at(-1)!;
}

async function accepted(number: number): Promise<ServiceSocket> {
  const socket = await connection(number);
  socket.accept();
  return socket;
}

const segment = (segmentId: string, text: string): Event => ({
  case: 'transcribe',
  value: { payload: { case: 'segment', value: { segmentId, text } } },
});
const completed: Event = { case: 'transcribe', value: { payload: { case: 'completed', value: {} } } };
const momentCreated: Event = { case: 'momentCreated', value: { momentId: 7n } };
const run = (status: RunStatus): Event => ({ case: 'summaryRun', value: { runId: 'run', status } });
const notResumable = (expected_sequence = ''): Event => ({
  case: 'error',
  value: { code: 'MOMENT_REALTIME_SESSION_NOT_RESUMABLE', metadata: { expected_sequence } },
});

const textsOf = ({ segments }: LiveView) => segments.map(({ text }) => text);

test('sound of before the connection is sent first, and after a break all of it again', async () => {
  const first = await connection(1);
  await expect.poll(() => blockCount).toBeGreaterThan(1);
  first.accept();
  expect(first.requests[0]).toMatchObject({
    type: RequestType.START,
    sequence: 0n,
    afterSequence: 0n,
    title: 'Recording',
    managedMoment: true,
    summary: { liveSummary: { enabled: true, blocks: true, language: 'en' } },
  });
  expect(first.frames.slice(0, 2)).toEqual([1, 2]);
  await expect.poll(() => first.frames.slice(0, 5)).toEqual([1, 2, 3, 4, 5]);
  expect(first.requests.at(-1)!.audio.some((byte) => byte !== 0)).toBe(true);
  expect(view.transcribeStatus).toBe('live');

  first.say(5, segment('a', 'Hello'));
  first.say(5, segment('b', 'twice'));
  first.break(1006);
  expect(view).toMatchObject({ transcribeStatus: 'reconnecting', transcribeReconnecting: true });
  const second = await accepted(2);
  expect(second.start).toMatchObject({ sessionId: first.start!.sessionId, afterSequence: 5n });
  expect(second.frames.slice(0, 5)).toEqual([1, 2, 3, 4, 5]);
  expect(view).toMatchObject({ transcribeStatus: 'live', transcribeReconnecting: false });
  expect(textsOf(view)).toEqual(['Hello']);
});

test('a lost session is replaced: same moment, only the sound that is missing', async () => {
  const first = await accepted(1);
  first.say(1, momentCreated);
  await expect.poll(() => first.frames.length).toBeGreaterThan(3);
  first.say(2, segment('a', 'Hello'));
  first.break(1012);
  const second = await accepted(2);
  second.say(3, notResumable('3'));
  const third = await accepted(3);
  expect(third.start).toMatchObject({ afterSequence: 0n, managedMoment: false });
  expect(third.start!.summary).toBeUndefined();
  expect(third.start!.sessionId).not.toBe(first.start!.sessionId);
  expect(third.requests[1]!.audio).toEqual(first.requests[3]!.audio);
  expect(third.frames[0]).toBe(1);
  third.say(1, segment('a', 'world'));
  expect(textsOf(view)).toEqual(['Hello', 'world']);
  expect(moments).toEqual([7]);
  const traces = vi.mocked(openApiWebSocket).mock.calls.map(([, , traceId]) => traceId);
  expect(new Set(traces.slice(-3)).size).toBe(1);
});

test('a service that ends each session at once is asked less and less often', async () => {
  vi.mocked(Math.random).mockReturnValue(0.5);
  (await accepted(1)).say(1, completed);
  expect(view.transcribeStatus).toBe('connecting');
  (await accepted(2)).say(1, completed);
  expect(view.transcribeStatus).toBe('reconnecting');
  const third = await accepted(3);
  third.say(1, segment('a', 'Hello'));
  third.say(2, completed);
  expect(view.transcribeStatus).toBe('connecting');
  expect((await accepted(4)).start!.managedMoment).toBe(true);
});

test('a slow line is left alone, a dead one is replaced', async () => {
  let later = 0;
  const now = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => now() + later);
  const first = await accepted(1);
  await expect.poll(() => first.frames.length).toBeGreaterThan(1);
  first.bufferedAmount = 200_000;
  for (let step = 0; step < 3; step++) {
    const before = sound.currentTime;
    // oxlint-disable-next-line no-await-in-loop
    await expect.poll(() => sound.currentTime).toBeGreaterThan(before + 0.6);
    first.bufferedAmount -= 10_000;
    later += 19_000;
  }
  expect(sockets).toHaveLength(1);
  const before = sound.currentTime;
  await expect.poll(() => sound.currentTime).toBeGreaterThan(before + 0.6);
  later += 21_000;
  const second = await accepted(2);
  expect(second.start!.sessionId).toBe(first.start!.sessionId);
});

test('a page that stood still leaves out the frames that it would have had', async () => {
  const socket = await accepted(1);
  await expect.poll(() => socket.frames.length).toBeGreaterThan(1);
  const now = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => now() + 20_000);
  const before = socket.frames.at(-1)!;
  await expect.poll(() => socket.frames.at(-1)).toBeGreaterThan(before + 1);
  const next = socket.frames.find((sequence) => sequence > before)!;
  expect((next - before - 1) * 0.064).toBeCloseTo(20, 0);
  await expect.poll(() => socket.frames).toContain(next + 1);
});

test('a lost network ends the connection at once, and one that is back makes a new one', async () => {
  vi.mocked(Math.random).mockReturnValue(0.99);
  const first = await accepted(1);
  window.dispatchEvent(new Event('offline'));
  expect(first.readyState).toBe(WebSocket.CLOSED);
  expect(view.transcribeStatus).toBe('reconnecting');
  window.dispatchEvent(new Event('online'));
  expect(view).toMatchObject({ transcribeStatus: 'connecting', transcribeReconnecting: true });
  await accepted(2);
  expect(view.transcribeStatus).toBe('live');
});

test('refused for good, or failed: the recording goes on without, and nobody asks again', async () => {
  const first = await accepted(1);
  first.say(1, { case: 'transcribe', value: { payload: { case: 'partial', value: { text: 'Hel' } } } });
  first.say(2, { case: 'error', value: { code: 'QUOTA', message: 'The quota is used up.' } });
  expect(view).toMatchObject({
    transcribeStatus: 'degraded',
    transcribeDegradedRetrying: false,
    partialSegment: null,
  });
  expect(errors).toEqual(['The quota is used up.']);
  // The moment can still come.
  first.say(3, momentCreated);
  expect(channel.momentId).toBe(7);
  first.break(1006);
  window.dispatchEvent(new Event('online'));
  const handshake = channel.finish();
  await handshake.wait();
  expect(handshake.momentId).toBe(7);
  expect(sockets).toHaveLength(1);
});

test('after the stop the last words, the moment and the run still come', async () => {
  const socket = await accepted(1);
  await expect.poll(() => socket.frames.length).toBeGreaterThan(1);
  socket.say(1, run(RunStatus.RUNNING));
  socket.say(2, segment('a', 'Hello'));
  channel.markStopping();
  const handshake = channel.finish();
  expect(view.transcribeStatus).toBe('idle');
  expect(socket.requests.at(-1)).toMatchObject({
    type: RequestType.STOP,
    sequence: BigInt(socket.frames.at(-1)! + 1),
  });
  socket.say(2, segment('a', 'twice'));
  socket.say(3, segment('b', ', world'));
  socket.say(4, momentCreated);
  socket.say(5, completed);
  socket.say(6, run(RunStatus.FAILED));
  await handshake.wait();
  expect(handshake.transcriptPreview).toBe('Hello, world');
  expect(moments).toEqual([7]);
  expect(errors).toEqual(['run: Summarization failed']);
  expect(socket.readyState).toBe(WebSocket.CLOSED);
});

test('a stop while the connection is lost waits for nothing', async () => {
  (await accepted(1)).say(1, momentCreated);
  sockets[0]!.break(1006);
  await connection(2);
  const handshake = channel.finish();
  await handshake.wait();
  expect(handshake.momentId).toBe(7);
  expect(sockets[1]!.requests).toEqual([]);
});

test('nobody who signs in later hears it', async () => {
  const first = await accepted(1);
  scope.end();
  await expect.poll(() => first.readyState).toBe(WebSocket.CLOSED);
  first.say(1, momentCreated);
  expect(moments).toEqual([]);
  expect(sockets).toHaveLength(1);
});
