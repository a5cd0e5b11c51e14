// From the sound of a moment to the lines of its transcript.
import { create } from '@bufbuild/protobuf';
import { SourceType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import {
  TranscriptSegmentOrigin,
  TranscriptSegmentSchema,
  type TranscriptSegment,
} from '../../src/schema/gen/summary/v1/transcript_pb';
import { Failure } from '../core/errors';
import type { ObjectStore } from '../core/objects';
import type { ClientLanguage } from '../core/translations';
import type { Turns } from '../core/turns';
import type { Live } from '../live/live';
import { hearAgain, type HeardLive } from '../live/timeline';
import type { Memory } from '../memory/memory';
import type { SpeakerVoice } from '../memory/voiceprints';
import type { Asset } from '../moments/assets';
import type { Moment, Moments } from '../moments/moment';
import type { Recogniser, Utterance } from '../speech/recogniser';
import { SoundUnreadable } from '../speech/sound';
import { transcribe, type HeardLine, type TranscriptionProgress } from '../speech/transcribe';
import { createJudge } from '../speech/understood';
import { nameSpeakers, type SpokenLine } from './speakers';
import { newSegmentId } from './transcripts';

interface Hearing {
  recogniser: Recogniser;
  /** Recordings that are read at the same time. */
  turns: Turns;
  moments: Moments;
  objects: ObjectStore;
  live: Pick<Live, 'heardOf'>;
  memory: Pick<Memory, 'voices'>;
  /** Of the user, for speakers without a name. */
  language: ClientLanguage;
  signal: AbortSignal;
  heard(segments: TranscriptSegment[]): void;
  progress(progress: TranscriptionProgress): void;
}

export interface HeardMoment {
  segments: TranscriptSegment[];
  speakers: SpeakerVoice[];
  /** False while there is sound on its way that nobody has listened to. */
  isWhole: boolean;
}

/**
 * Answers nothing for a moment without sound. One that was followed live is ready once its recording is over. Raises what the user
 * reads when its words can't be had.
 */
export async function hearMoment(moment: Moment, hearing: Hearing): Promise<HeardMoment | undefined> {
  const { turns, moments, live, memory, language, signal, progress } = hearing;
  const heardLive = await live.heardOf(moment.id, signal);
  const recording = moments.recordingOf(moment.id);
  if (!recording && !heardLive) return undefined;
  const isWhole = recording !== undefined || heardLive?.missing.length === 0;
  const endTurn = await turns.take('stored', signal);
  try {
    let lines = spokenLinesOf(heardLive);
    if (heardLive) progress({ processedMs: heardLive.durationMs, totalMs: heardLive.durationMs });
    if (recording && heardLive?.missing.length !== 0)
      lines = await listenTo(recording, heardLive, hearing).catch((error: unknown) => {
        // A transcript with a gap is better than none.
        if (signal.aborted || lines.length === 0) throw error;
        return lines;
      });
    if (lines.length === 0) throw isWhole ? nothingSaid() : notArrived();
    const segments = lines.map(({ segment }) => segment);
    const speakers = await nameSpeakers(lines, memory.voices.knownTo(moment.userId), language);
    return { segments, speakers, isWhole };
  } catch (error) {
    signal.throwIfAborted();
    // The desktop client sends along what it heard itself while it recorded.
    const known = moments
      .sourcesOf(moment.id)
      .find(({ type, text }) => type === SourceType.AUDIO && text.trim());
    if (!known) throw error instanceof SoundUnreadable ? unreadable(error) : error;
    return { segments: sentencesOf(known.text), speakers: [], isWhole };
  } finally {
    endTurn();
  }
}

/** Of a recording that was followed live, only what was missed then is heard again. */
async function listenTo(
  { objectKey }: Asset,
  heardLive: HeardLive | undefined,
  { recogniser, objects, signal, progress, heard }: Hearing,
): Promise<SpokenLine[]> {
  if (!recogniser.isAvailable()) throw notInstalled();
  const again = heardLive && hearAgain(heardLive);
  const lines = spokenLinesOf(again);
  const isUnderstood = createJudge();
  await transcribe(recogniser, objects.fileOf(objectKey), {
    signal,
    progress,
    only: again?.stretches,
    heard(more) {
      const understood = more.filter(isUnderstood).map(toSpokenLine);
      lines.push(...understood);
      if (!heardLive) heard(understood.map(({ segment }) => segment));
    },
  });
  return lines.sort((one, other) => Number(one.segment.startMs - other.segment.startMs));
}

function spokenLinesOf(heard: Pick<HeardLive, 'lines'> | undefined): SpokenLine[] {
  return (heard?.lines ?? []).filter(({ isUnderstood }) => isUnderstood).map(toSpokenLine);
}

function toSpokenLine(line: HeardLine & { segmentId?: string }): SpokenLine {
  return { segment: segmentOf(line), voices: line.voices };
}

export function segmentOf({
  segmentId = newSegmentId(),
  text,
  startMs,
  durationMs,
  confidence,
}: Utterance & { segmentId?: string }): TranscriptSegment {
  return create(TranscriptSegmentSchema, {
    segmentId,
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

export function notInstalled(): Failure {
  return new Failure(
    'unavailable',
    'SPEECH_RECOGNITION_UNAVAILABLE',
    'There is no transcript because speech recognition is not installed on this computer. Your recording is saved.',
  );
}

function nothingSaid(): Failure {
  return new Failure(
    'invalid',
    'SPEECH_NOT_FOUND',
    'There is no transcript because no speech was recognized. Your recording is saved.',
  );
}

/** Its sound waits on the device, unless that is lost. With it, the words are heard after all. */
function notArrived(): Failure {
  return new Failure(
    'invalid',
    'RECORDING_NOT_ARRIVED',
    'The recording has not arrived yet. Open Parlevo on the device that made it, and it will be uploaded.',
  );
}

/** What exactly is wrong with it goes along for those who look after the service. */
function unreadable({ message }: SoundUnreadable): Failure {
  return new Failure(
    'invalid',
    'RECORDING_UNREADABLE',
    'There is no transcript because this computer can’t read the recording. Your recording is saved.',
    { reason: message },
  );
}
