// Hears a session's sound as it comes. Nobody waits for the recogniser: what it has no time for yet lies here, in order.
import { setTimeout as wait } from 'node:timers/promises';
import { listen, type Listener, type Utterance } from '../speech/listener';
import type { Recogniser } from '../speech/recogniser';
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
/** What was listened to so long ago and brought no line has none. */
const silentMs = 30_000;
/** Kept to place a line that ends now. */
const keptMs = 60_000;
/** What fails again and again won't get better. */
const mostFailures = 3;

interface WrittenFrame extends Omit<Frame, 'pcm'> {
  /** Where the listener heard it. */
  listenerMs: number;
}

/** One listener from its first frame to its end. */
interface Listening {
  listener: Listener;
  startMs: number;
  /** Up to here, all words were told. */
  toldMs: number;
  isGivenUp: boolean;
}

export function createEar(recogniser: Recogniser, told: Told): Ear {
  /** A function among the frames wants to know when all before it was told. */
  let waiting: (Frame | (() => void))[] = [];
  let written: WrittenFrame[] = [];
  let listening: Listening | undefined;
  let isHearing = false;
  let isStopped = false;
  let failures = 0;

  const stretchOf = ({ startMs }: Listening, untilMs: number): HeardStretch | undefined => {
    const last = written.find(({ endMs }) => endMs >= untilMs) ?? written.at(-1);
    return last && { startMs, endMs: last.endMs, lastSequence: last.sequence };
  };

  function startListening({ startMs }: Stretch): Listening {
    const own: Listening = {
      startMs,
      toldMs: startMs,
      isGivenUp: false,
      listener: listen(recogniser, {
        heard(line, sound) {
          failures = 0;
          const lineStartMs = placeOf(line.startMs);
          own.toldMs = lineStartMs + line.durationMs;
          told.heard({ ...line, startMs: lineStartMs, voices: voicesOf(sound) }, stretchOf(own, own.toldMs)!);
        },
        hearing: (line) => told.hearing({ ...line, startMs: placeOf(line.startMs) }),
      }),
    };
    return own;
  }

  /** The listener counts the sound that it hears; the recording has a clock. */
  function placeOf(listenerMs: number): number {
    const frame = written.findLast((frame) => frame.listenerMs <= listenerMs) ?? written[0]!;
    return frame.startMs + listenerMs - frame.listenerMs;
  }

  async function write({ pcm, ...frame }: Frame): Promise<void> {
    if (listening && frame.sequence > written.at(-1)!.sequence + 1) await endListening();
    if (!listening) written = [];
    listening ??= startListening(frame);
    const before = written.at(-1);
    const listenerMs = before ? before.listenerMs + before.endMs - before.startMs : 0;
    written.push({ ...frame, listenerMs });
    while (written[0]!.endMs < frame.endMs - keptMs) written.shift();
    await listening.listener.write(pcm);
    if (frame.endMs - listening.toldMs < 2 * silentMs) return;
    listening.toldMs = frame.endMs - silentMs;
    told.reached(stretchOf(listening, listening.toldMs)!);
  }

  async function endListening(): Promise<void> {
    const ending = listening;
    if (!ending) return;
    await ending.listener.end();
    listening = undefined;
    told.reached(stretchOf(ending, Infinity)!);
  }

  async function hearWaiting(): Promise<void> {
    if (isHearing) return;
    isHearing = true;
    for (let next = waiting.shift(); next && !isStopped; next = waiting.shift()) {
      try {
        await (typeof next === 'function' ? endListening() : write(next));
      } catch (error) {
        const isGivenUp = listening?.isGivenUp;
        listening = undefined;
        if (!isGivenUp && ++failures >= mostFailures) {
          isStopped = true;
          told.failed(error);
        }
      }
      if (typeof next === 'function') next();
    }
    isHearing = false;
  }

  function giveUpListening(): void {
    if (!listening) return;
    listening.isGivenUp = true;
    listening.listener.stop();
  }

  return {
    take(frame) {
      if (isStopped) return;
      waiting.push(frame);
      const oldest = waiting.find((item) => typeof item !== 'function');
      if (oldest && frame.endMs - oldest.startMs > mostLateMs) {
        waiting = [...waiting.filter((item) => typeof item === 'function'), frame];
        giveUpListening();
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
      giveUpListening();
    },
  };
}
