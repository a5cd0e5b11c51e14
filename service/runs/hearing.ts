// From the sound of a moment to the lines of its transcript.
import { create } from '@bufbuild/protobuf';
import { SpeakerSchema } from '../../src/schema/gen/common/v1/common_pb';
import { SourceType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import {
  TranscriptSegmentOrigin,
  TranscriptSegmentSchema,
  type TranscriptSegment,
} from '../../src/schema/gen/summary/v1/transcript_pb';
import { ServiceError } from '../core/errors';
import type { ObjectStore } from '../core/objects';
import type { Moment, Moments } from '../moments/moments';
import type { Recogniser, Utterance } from '../speech/recogniser';
import { SoundUnreadable } from '../speech/sound';
import { transcribe, type TranscriptionProgress } from '../speech/transcribe';
import type { Turns } from '../speech/turns';
import { createJudge } from '../speech/understood';
import { tellApart } from '../speech/voices';
import type { Voice } from '../speech/voiceTraits';
import { newSegmentId } from './transcripts';

interface Hearing {
  recogniser: Recogniser;
  /** Recordings that are read at the same time. */
  turns: Turns;
  moments: Moments;
  objects: ObjectStore;
  signal: AbortSignal;
  heard(segments: TranscriptSegment[]): void;
  progress(progress: TranscriptionProgress): void;
}

/** Answers nothing for a moment without sound. Raises what the user reads when its words can't be had. */
export async function hearMoment(
  moment: Moment,
  { recogniser, turns, moments, objects, signal, heard, progress }: Hearing,
): Promise<TranscriptSegment[] | undefined> {
  const recording = moments.recordingOf(moment.id);
  if (!recording) return undefined;
  const segments: TranscriptSegment[] = [];
  const voices: Voice[][] = [];
  const take = (more: TranscriptSegment[]) => {
    segments.push(...more);
    heard(more);
  };
  const isUnderstood = createJudge();
  const endTurn = await turns.take('stored', signal);
  try {
    if (!recogniser.isAvailable()) throw notInstalled();
    await transcribe(recogniser, objects.fileOf(recording.objectKey), {
      signal,
      progress,
      heard(lines) {
        const understood = lines.filter(isUnderstood);
        voices.push(...understood.map((line) => line.voices));
        take(understood.map(toSegment));
      },
    });
    // Who is who shows only at the end, when all have spoken.
    const speakers = await tellApart(voices);
    speakers.forEach((speaker, index) => {
      if (speaker === undefined) return;
      const speakerId = String(speaker + 1);
      segments[index]!.speaker = create(SpeakerSchema, { speakerId, displayName: `Speaker ${speakerId}` });
    });
    if (segments.length === 0) throw nothingSaid();
  } catch (error) {
    signal.throwIfAborted();
    // The desktop client sends along what it heard itself while it recorded.
    const known = moments
      .sourcesOf(moment.id)
      .find(({ type, text }) => type === SourceType.AUDIO && text.trim());
    if (!known) throw error instanceof SoundUnreadable ? unreadable(error) : error;
    segments.length = 0;
    take(sentencesOf(known.text));
  } finally {
    endTurn();
  }
  return segments;
}

function toSegment({ text, startMs, durationMs, confidence }: Utterance): TranscriptSegment {
  return create(TranscriptSegmentSchema, {
    segmentId: newSegmentId(),
    text,
    startMs: BigInt(Math.round(startMs)),
    durationMs: BigInt(Math.round(durationMs)),
    confidence,
    origin: TranscriptSegmentOrigin.GENERATED,
  });
}

function sentencesOf(text: string): TranscriptSegment[] {
  return text
    .split(/(?<=[.!?])\s+|(?<=[。！？])/)
    .filter((sentence) => sentence.trim())
    .map((sentence) =>
      create(TranscriptSegmentSchema, {
        segmentId: newSegmentId(),
        text: sentence.trim(),
        origin: TranscriptSegmentOrigin.GENERATED,
      }),
    );
}

function notInstalled(): ServiceError {
  return new ServiceError(
    'unavailable',
    'SPEECH_RECOGNITION_UNAVAILABLE',
    'No transcript is available: this machine has no speech recognition. The recording is kept.',
  );
}

function nothingSaid(): ServiceError {
  return new ServiceError(
    'invalid',
    'SPEECH_NOT_FOUND',
    'No transcript is available: no words were recognised. The recording is kept.',
  );
}

/** What exactly is wrong with it goes along for those who look after the service. */
function unreadable({ message }: SoundUnreadable): ServiceError {
  return new ServiceError(
    'invalid',
    'RECORDING_UNREADABLE',
    'No transcript is available: this machine can not read the recording. It is kept.',
    { reason: message },
  );
}
