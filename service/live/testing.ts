// For tests: a recorder at the other end of the live channel.
import { randomBytes } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import {
  RealtimeTranscribeRequestType as FrameType,
  StreamRealtimeTranscribeRequestSchema as Request,
  StreamRealtimeTranscribeResponseSchema as Response,
  type StreamRealtimeTranscribeResponse,
} from '../../src/schema/gen/parlevo/v1/realtime_transcribe_pb';
import { openSound } from '../speech/sound';
import type { Channel, ServiceClient, SignedIn } from '../testing';

/** As the client cuts its sound. */
const frameBytes = 8192;
export const frameMs = 256;

/** 7.5 s: "He was not an ill disposed young man", a pause, and from 4.7 s on "He might even have been made amiable himself". */
export async function readingSound(): Promise<Buffer> {
  const blocks: Uint8Array[] = [];
  for await (const block of (await openSound('service/speech/fixtures/reading.webm')).blocks)
    blocks.push(new Uint8Array(block.slice().buffer));
  return Buffer.concat(blocks);
}

const newSessionId = () => `session-${randomBytes(8).toString('hex')}`;

interface Options {
  /** Else as fast as it can. */
  inRealTime?: boolean;
  /** Calls itself like another one. */
  like?: { traceId: string; sessionId: string };
}

export function createRecorder(sound: Buffer, { inRealTime, like }: Options = {}) {
  const traceId = like?.traceId ?? randomBytes(16).toString('hex');
  const received: StreamRealtimeTranscribeResponse[] = [];
  let sessionId = like?.sessionId ?? newSessionId();
  let channel: Channel<typeof Request, typeof Response> | undefined;
  let isManaged = true;
  let lastSequence = 0n;
  let read = 0;
  /** Where the sound of the session begins. */
  let firstFrame = 0;
  const beganAt = Date.now();

  const recorder = {
    traceId,
    get sessionId() {
      return sessionId;
    },
    /** All responses of all sessions, without those that came twice. */
    get received() {
      for (const response of channel?.received.slice(read) ?? []) {
        read += 1;
        if (response.sequence > 0n && response.sequence <= lastSequence) continue;
        if (response.sequence > 0n) lastSequence = response.sequence;
        received.push(response);
      }
      return received;
    },
    /** The kinds of what came; what is being said may change any time and is left out. */
    get events() {
      return recorder.received
        .map(({ event }) => (event.case === 'transcribe' ? event.value.payload.case : event.case))
        .filter((event) => event !== 'partial');
    },
    get words() {
      return recorder.received
        .flatMap(({ event }) =>
          event.case === 'transcribe' && event.value.payload.case === 'segment'
            ? event.value.payload.value.text
            : [],
        )
        .join(' ');
    },
    get momentId() {
      const created = recorder.received.find(({ event }) => event.case === 'momentCreated')?.event;
      return created?.case === 'momentCreated' ? Number(created.value.momentId) : 0;
    },
    async connect(service: ServiceClient, { accessToken }: Pick<SignedIn, 'accessToken'>) {
      const options = { subprotocol: 'parlevo.v1.realtime-transcribe', sends: Request, receives: Response };
      channel = await service.openChannel('/ws/realtime/transcribe', { ...options, accessToken, traceId });
      read = 0;
      channel.send({
        type: FrameType.START,
        sessionId,
        afterSequence: lastSequence,
        managedMoment: isManaged,
        sampleRate: 16_000,
        title: 'Recording · 14:05',
      });
    },
    /** The sound between two places; frames that were sent before have the same numbers again. */
    async send(fromMs: number, toMs: number) {
      for (let frame = Math.floor(fromMs / frameMs); frame < Math.ceil(toMs / frameMs); frame++) {
        // Recording goes on, whether anybody listens or not.
        if (inRealTime) await wait(beganAt + (frame + 1) * frameMs - Date.now());
        const audio = sound.subarray(frame * frameBytes, (frame + 1) * frameBytes);
        channel?.send({ type: FrameType.AUDIO, sessionId, sequence: BigInt(frame - firstFrame + 1), audio });
      }
    },
    /** At this place of the sound. */
    stop(atMs: number) {
      const sequence = BigInt(Math.ceil(atMs / frameMs) - firstFrame + 1);
      channel?.send({ type: FrameType.STOP, sessionId, sequence });
    },
    async disconnect() {
      void recorder.received;
      channel?.close();
      await channel?.closed;
    },
    /** Begins another session, whose sound starts with this frame of the one before. */
    startAnew(sequence: number) {
      sessionId = newSessionId();
      isManaged = recorder.momentId === 0;
      firstFrame += sequence - 1;
      lastSequence = 0n;
    },
  };
  return recorder;
}
