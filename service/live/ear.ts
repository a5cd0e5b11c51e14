// Hears a session's sound as it comes. Nobody waits for the recogniser: what it has no time for yet lies here, in order.
import { setTimeout as wait } from 'node:timers/promises';
import { listenLive } from '../speech/liveLines';
import { bytesPerSecond, toSamples } from '../speech/pcm';
import type { Listener, Recogniser, Utterance } from '../speech/recogniser';
import type { HeardLine, Stretch } from '../speech/transcribe';
import { voicesOf } from '../speech/voiceTraits';

/** A piece of sound in its place; all times here are those of the session. */
export interface Frame extends Stretch {
  sequence: number;
  /** Mono, 16 kHz, 16 bit. */
  pcm: Uint8Array;
}

/** A stretch without a gap, of which all words were told, up to the end of the frame with this number. */
export interface HeardStretch extends Stretch {
  lastSequence: number;
}

export interface Ear {
  /** Frames come in their order, some may be missing. */
  take(frame: Frame): void;
  /** Tells the words of all that came so far, but takes no longer than this. What comes later is a stretch of its own. */
  finish(withinMs: number): Promise<void>;
  /** Tells nothing more. */
  stop(): void;
}

interface Told {
  /** A line has ended. */
  heard(line: HeardLine, stretch: HeardStretch): void;
  /** What is being said; it may still change. */
  hearing(openLine: Utterance): void;
  /** There are no more words up to here. */
  reached(stretch: HeardStretch): void;
  /** It can't go on. */
  failed(error: unknown): void;
}

/** A client that comes back brings two minutes of sound at once. What is later than that is better heard after the recording. */
const mostLateMs = 150_000;
/** What a program was told so long ago and brought no line has none. */
const silentMs = 30_000;
/** Kept to tell the voices of a line that ends now. */
const keptMs = 60_000;
/** A program that fails again and again won't get better. */
const mostFailures = 3;

interface WrittenFrame extends Frame {
  /** Where the program heard it. */
  programMs: number;
}

interface Program {
  listener: Listener;
  startMs: number;
  /** Up to here, its words were told. */
  toldMs: number;
  isGivenUp: boolean;
}

export function createEar(recogniser: Recogniser, told: Told): Ear {
  /** A function among the frames wants to know when all before it was told. */
  let waiting: (Frame | (() => void))[] = [];
  let written: WrittenFrame[] = [];
  let program: Program | undefined;
  let isHearing = false;
  let isStopped = false;
  let failures = 0;

  const stretchOf = ({ startMs }: Program, untilMs: number): HeardStretch | undefined => {
    const last = written.find(({ endMs }) => endMs >= untilMs) ?? written.at(-1);
    return last && { startMs, endMs: last.endMs, lastSequence: last.sequence };
  };

  function startProgram({ startMs }: Frame): Program {
    const own: Program = {
      startMs,
      toldMs: startMs,
      isGivenUp: false,
      listener: listenLive(
        recogniser,
        (line) => {
          failures = 0;
          const lineStartMs = placeOf(line.startMs);
          own.toldMs = lineStartMs + line.durationMs;
          const voices = voicesOf(soundBetween(lineStartMs, own.toldMs));
          told.heard({ ...line, startMs: lineStartMs, voices }, stretchOf(own, own.toldMs)!);
        },
        (line) => told.hearing({ ...line, startMs: placeOf(line.startMs) }),
      ),
    };
    return own;
  }

  /** The program counts the sound that it hears; the recording has a clock. */
  function placeOf(programMs: number): number {
    const frame = written.findLast((frame) => frame.programMs <= programMs) ?? written[0]!;
    return frame.startMs + programMs - frame.programMs;
  }

  function soundBetween(startMs: number, endMs: number): Int16Array {
    const frames = written.filter((frame) => frame.endMs > startMs && frame.startMs < endMs);
    const pcm = toSamples(Buffer.concat(frames.map((frame) => frame.pcm)));
    const sampleAt = (ms: number) => Math.round(((ms - (frames[0]?.startMs ?? 0)) * bytesPerSecond) / 2000);
    return pcm.subarray(Math.max(0, sampleAt(startMs)), Math.max(0, sampleAt(endMs)));
  }

  async function write(frame: Frame): Promise<void> {
    if (program && frame.sequence > written.at(-1)!.sequence + 1) await endProgram();
    if (!program) written = [];
    program ??= startProgram(frame);
    const before = written.at(-1);
    const programMs = before ? before.programMs + before.endMs - before.startMs : 0;
    written.push({ ...frame, programMs });
    while (written[0]!.endMs < frame.endMs - keptMs) written.shift();
    await program.listener.write(frame.pcm);
    if (frame.endMs - program.toldMs < 2 * silentMs) return;
    program.toldMs = frame.endMs - silentMs;
    told.reached(stretchOf(program, program.toldMs)!);
  }

  async function endProgram(): Promise<void> {
    const ending = program;
    if (!ending) return;
    await ending.listener.end();
    program = undefined;
    told.reached(stretchOf(ending, Infinity)!);
  }

  async function hearWaiting(): Promise<void> {
    if (isHearing) return;
    isHearing = true;
    for (let next = waiting.shift(); next && !isStopped; next = waiting.shift()) {
      try {
        await (typeof next === 'function' ? endProgram() : write(next));
      } catch (error) {
        const isGivenUp = program?.isGivenUp;
        program = undefined;
        if (!isGivenUp && ++failures >= mostFailures) {
          isStopped = true;
          told.failed(error);
        }
      }
      if (typeof next === 'function') next();
    }
    isHearing = false;
  }

  function giveUpProgram(): void {
    if (!program) return;
    program.isGivenUp = true;
    program.listener.stop();
  }

  return {
    take(frame) {
      if (isStopped) return;
      waiting.push(frame);
      const oldest = waiting.find((item) => typeof item !== 'function');
      if (oldest && frame.endMs - oldest.startMs > mostLateMs) {
        waiting = [...waiting.filter((item) => typeof item === 'function'), frame];
        giveUpProgram();
      }
      void hearWaiting();
    },
    async finish(withinMs) {
      const finished = new Promise<void>((resolve) => waiting.push(resolve));
      void hearWaiting();
      await Promise.race([finished, wait(withinMs, undefined, { ref: false })]);
    },
    stop() {
      isStopped = true;
      giveUpProgram();
    },
  };
}
