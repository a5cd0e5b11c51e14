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
import { languageNames, type ClientLanguage } from '../core/translations';
import type { Turns } from '../core/turns';
import type { Live } from '../live/live';
import { hearAgain, type HeardLive } from '../live/timeline';
import type { Memory } from '../memory/memory';
import type { Asset } from '../moments/assets';
import type { Moment, Moments } from '../moments/moment';
import type { Utterance } from '../speech/listener';
import { SoundUnreadable } from '../speech/sound';
import type { HeardLine, TranscriptionProgress } from '../speech/transcribe';
import type { Transcriber } from '../speech/transcriber';
import { createJudge, understoodLines } from '../speech/understood';
import { findVoices, nameSpeakers, type SpokenLine } from './speakers';
import { newSegmentId } from './transcripts';

interface Hearing {
  transcriber: Transcriber;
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

interface NamedLine extends HeardLine {
  segmentId: string;
}

export interface HeardMoment {
  segments: TranscriptSegment[];
  /** False while there is sound on its way that has more to tell. */
  isWhole: boolean;
}

/**
 * Answers nothing for a moment without sound. One that was followed live is ready once its recording is over. Raises what the user
 * reads when its words can't be had.
 */
export async function hearMoment(moment: Moment, hearing: Hearing): Promise<HeardMoment | undefined> {
  const { transcriber, turns, moments, objects, live, memory, language, signal, progress } = hearing;
  const heardLive = await live.heardOf(moment.id, signal);
  const recording = moments.recordingOf(moment.id);
  if (!recording && !heardLive) return undefined;
  const isWhole = recording !== undefined || heardLive?.missing.length === 0;
  const endTurn = await turns.take('stored', signal);
  try {
    let heard: NamedLine[] = heardLive?.lines ?? [];
    if (heardLive) progress({ processedMs: heardLive.durationMs, totalMs: heardLive.durationMs });
    if (recording && heardLive?.missing.length !== 0)
      heard = await listenTo(recording, heardLive, hearing).catch((error: unknown) => {
        // A transcript with a gap is better than none.
        if (signal.aborted || heard.length === 0) throw error;
        return heard;
      });
    const lines = understoodLines(heard).map(toSpokenLine);
    if (lines.length === 0 && !isWhole) throw notArrived();
    if (lines.length === 0) throw heard.length > 0 ? notUnderstood(transcriber.languages()) : nothingSaid();
    const segments = lines.map(({ segment }) => segment);
    if (recording) await findVoices(lines, objects.fileOf(recording.objectKey), signal);
    await nameSpeakers(lines, await memory.voices.knownTo(moment.userId), language);
    const areVoicesKnown = recording !== undefined || lines.every(({ voices }) => voices.length > 0);
    return { segments, isWhole: isWhole && areVoicesKnown };
  } catch (error) {
    signal.throwIfAborted();
    // The desktop client sends along what it heard itself while it recorded.
    const known = moments
      .sourcesOf(moment.id)
      .find(({ type, text }) => type === SourceType.AUDIO && text.trim());
    if (!known) throw error instanceof SoundUnreadable ? unreadable(error) : error;
    return { segments: sentencesOf(known.text), isWhole };
  } finally {
    endTurn();
  }
}

/** Of a recording that was followed live, only what was missed then is heard again. */
async function listenTo(
  { objectKey }: Asset,
  heardLive: HeardLive | undefined,
  { transcriber, objects, signal, progress, heard }: Hearing,
): Promise<NamedLine[]> {
  if (transcriber.languages().length === 0) throw notInstalled();
  const again = heardLive && hearAgain(heardLive);
  const lines: NamedLine[] = again?.lines ?? [];
  const isUnderstood = createJudge();
  await transcriber.transcribe(objects.fileOf(objectKey), {
    signal,
    progress,
    only: again?.stretches,
    heard(more) {
      const named = more.map((line) => ({ ...line, segmentId: newSegmentId() }));
      lines.push(...named);
      if (!heardLive) heard(named.filter(isUnderstood).map(segmentOf));
    },
  });
  return lines.sort((one, other) => one.startMs - other.startMs);
}

function toSpokenLine(line: NamedLine): SpokenLine {
  return { segment: segmentOf(line), voices: line.voices };
}

export function segmentOf({
  segmentId,
  text,
  startMs,
  durationMs,
  confidence,
}: Utterance & { segmentId: string }): TranscriptSegment {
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

/** @param languages the codes of those that are installed */
function notUnderstood(languages: readonly string[]): Failure {
  return new Failure(
    'invalid',
    'SPEECH_NOT_UNDERSTOOD',
    `There is no transcript because no words were understood. Parlevo understands ${languageNames(languages)}. Your recording is saved.`,
    { spoken_languages: languages.join() },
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
