// What the client says on the realtime channel.
import { create, toBinary, type MessageInitShape } from '@bufbuild/protobuf';
import { currentLanguage } from '../../core/language/i18n';
import { RealtimeTranscriptionMode } from '../../schema/gen/common/v1/common_pb';
import {
  RealtimeTranscribeRequestType as RequestType,
  StreamRealtimeTranscribeRequestSchema,
} from '../../schema/gen/parlevo/v1/realtime_transcribe_pb';
import type { AudioFrame } from './frameBuffer';
import type { Session } from './session';

function encode(request: MessageInitShape<typeof StreamRealtimeTranscribeRequestSchema>) {
  return toBinary(
    StreamRealtimeTranscribeRequestSchema,
    create(StreamRealtimeTranscribeRequestSchema, request),
  );
}

/** Begins a session, or goes on with it on a new connection. */
export function startRequest(session: Session, title: string, sampleRate: number) {
  const liveSummary = { enabled: true, blocks: true, language: currentLanguage() };
  return encode({
    type: RequestType.START,
    sessionId: session.id,
    afterSequence: session.lastResponse,
    title,
    sampleRate: Math.round(sampleRate),
    channels: 1,
    encoding: 'pcm_s16le',
    transcriptionMode: RealtimeTranscriptionMode.DIARIZED,
    managedMoment: session.makesMoment,
    summary: session.makesMoment ? { liveSummary } : undefined,
  });
}

export function audioRequest(session: Session, { sequence, audio }: AudioFrame) {
  return encode({ type: RequestType.AUDIO, sessionId: session.id, sequence: BigInt(sequence), audio });
}

/** @param sequence the next one after the last frame */
export function stopRequest(session: Session, sequence: number) {
  return encode({ type: RequestType.STOP, sessionId: session.id, sequence: BigInt(sequence) });
}
