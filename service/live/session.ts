// One session of a recorder: numbered sound comes in, some of it twice, and lines come out, each once.
import { newSegmentId } from '../runs/transcripts';
import { bytesPerSecond } from '../speech/pcm';
import type { Utterance } from '../speech/listener';
import type { Recogniser } from '../speech/recogniser';
import { createJudge, isSteady } from '../speech/understood';
import { createSoundClock } from './clock';
import { createEar, type HeardStretch } from './ear';
import type { LiveSession } from './heardLive';
import type { LiveLine } from './timeline';

export interface SoundSession {
  /** A recorder that comes back may bring sound of another kind. */
  readWith(toPcm: (audio: Uint8Array) => Uint8Array): void;
  /** Frames that were here before are ignored, missing ones leave a gap. */
  hear(sequence: number, audio: Uint8Array): void;
  /** The last frame was the one before this number. Resolves when all words were told. */
  stop(sequence: number): Promise<void>;
  /** Nobody is speaking: tells what came so far and lets the recogniser go until more comes. */
  rest(): void;
  /** Tells nothing more. */
  end(): void;
}

interface Told {
  /** When the first sound of the session was recorded, as exactly as is known now. */
  began(at: number): void;
  heard(line: LiveLine, stretch: HeardStretch): void;
  hearing(openLine: Utterance): void;
  reached(stretch: HeardStretch): void;
  /** Somebody speaks, and nothing can be understood; or it can be again. */
  understands(isUnderstood: boolean): void;
  stopped(endMs: number): void;
  failed(error: unknown): void;
}

/** A recorder waits 15 s. What isn't told by then is heard again from the stored sound. */
const lastWordsWithinMs = 8000;
const restWithinMs = 60_000;
/** Whoever speaks that long and can't be understood is told so. */
const patienceMs = 15_000;

/** Milliseconds since the epoch that no correction of the machine's clock changes. */
const steadyNow = () => performance.timeOrigin + performance.now();

export function createSession(recogniser: Recogniser, from: LiveSession, told: Told): SoundSession {
  let last = { sequence: from.lastSequence, endMs: from.endMs, durationMs: 0 };
  const clock = createSoundClock(from);
  let toPcm = (audio: Uint8Array): Uint8Array => audio;
  const judge = createJudge();
  /** Unknown until the first line has ended. */
  let isUnderstood: boolean | undefined;
  let notUnderstoodMs = 0;
  let isTold = false;

  function tellIfNotUnderstood(line: Utterance): void {
    notUnderstoodMs = isUnderstood ? 0 : notUnderstoodMs + line.durationMs;
    if (isTold === notUnderstoodMs >= patienceMs) return;
    isTold = !isTold;
    told.understands(!isTold);
  }

  const ear = createEar(recogniser, {
    heard(line, stretch) {
      isUnderstood = judge(line);
      told.heard({ ...line, segmentId: newSegmentId(), isUnderstood }, stretch);
      tellIfNotUnderstood(line);
    },
    hearing: (openLine) => (isUnderstood ?? isSteady(openLine)) && told.hearing(openLine),
    reached: told.reached,
    failed: told.failed,
  });

  /** All frames of a recorder are of the same length. */
  const endOfMissing = (sequence: number, durationMs: number) =>
    last.endMs + (sequence - last.sequence - 1) * durationMs;

  return {
    readWith: (reader) => void (toPcm = reader),
    hear(sequence, audio) {
      if (sequence <= last.sequence) return;
      const pcm = toPcm(audio);
      const durationMs = (pcm.length / bytesPerSecond) * 1000;
      const endMs = endOfMissing(sequence, durationMs) + durationMs;
      last = { sequence, durationMs, endMs };
      const { beganAt } = clock;
      clock.arrived(endMs, steadyNow());
      if (clock.beganAt !== beganAt) told.began(clock.beganAt);
      const startMs = endMs - durationMs + clock.lateMs;
      ear.take({ sequence, startMs, endMs: startMs + durationMs, pcm });
    },
    async stop(sequence) {
      told.stopped(endOfMissing(sequence, last.durationMs) + clock.lateMs);
      await ear.finish(lastWordsWithinMs);
      ear.stop();
    },
    rest: () => void ear.finish(restWithinMs),
    end: () => ear.stop(),
  };
}
