// Listens to sound as it comes: finds where somebody speaks, and tells line by line what.
import { setMaxListeners } from 'node:events';
import sherpa from 'sherpa-onnx-node';
import { voiceDetector } from './models';
import { sampleRate, toSamples } from './pcm';
import { steadiness, type Recogniser } from './recogniser';

/** Words between two pauses. */
export interface Utterance {
  /** Empty when a voice said nothing that could be written down. */
  text: string;
  /** From the first sample that was written. */
  startMs: number;
  durationMs: number;
  /** From 0 to 1. */
  confidence: number;
}

export interface Told {
  /** Each line once, in their order, with its sound. */
  heard(line: Utterance, sound: Int16Array): void;
  /** What is being said; it may still change. Its confidence tells how little it does. */
  hearing?(openLine: Utterance): void;
  /** How long a pause ends a line. */
  pauseMs?: number;
}

/** One stretch of sound that is being listened to. */
export interface Listener {
  /** Takes the next piece, cut anywhere. Resolves when there is room for more. */
  write(pcm: Uint8Array): Promise<void>;
  /** After the last piece. Resolves when all lines were told. */
  end(): Promise<void>;
  /** Ends it at once, whatever it still had to tell. */
  stop(): void;
}

/** The detector judges windows of this many samples. All positions below count windows. */
const windowSamples = 512;
const windowMs = (windowSamples / sampleRate) * 1000;
const windowsIn = (ms: number) => Math.round(ms / windowMs);

/** The detector notices a pause 0.2 s late: people pause that long between sentences, and less inside of them. */
const usualPauseMs = 200;
/** Whoever speaks on gets a new line at the next short pause. */
const longLineMs = 8000;
const shortPauseMs = 100;
/** Perhaps the line ends there: its words are written down before that is certain. */
const breathMs = 60;
/** The models leave words out of longer pieces. */
const longestLine = windowsIn(13_000);
/** Whoever makes no pause at all is cut at the quietest moment of the last seconds. */
const cutWithin = windowsIn(4000);
/** The detector notices a voice a little after it began. */
const beforeVoice = windowsIn(350);
/** The end of a word is quiet. */
const afterVoice = windowsIn(100);
/** What is left of a voice after a cut may be no word at all, and the models take nothing shorter. */
const shortestLine = windowsIn(300);

/** What is being said is written down anew this often. */
const askEvery = windowsIn(500);
/** Lines that are being written down; whoever brings more sound waits with them. */
const mostAtOnce = 16;

type Understanding = ReturnType<Recogniser['understand']>;

/** Raises an error where no speech model is installed. */
export function listen(recogniser: Recogniser, told: Told): Listener {
  if (recogniser.languages().length === 0) throw new Error('No speech model is installed.');
  const { pauseMs = usualPauseMs } = told;
  const detector = startDetector(pauseMs);
  const breaths = told.hearing && startDetector(breathMs);
  const stopping = new AbortController();
  const { signal } = stopping;
  // Everything that waits for its turn listens to it.
  setMaxListeners(0, signal);
  /** The last windows, back to the beginning of the open line. */
  let windows: Float32Array[] = [];
  let now = 0;
  let openFrom: number | undefined;
  /** The open line up to the last breath. */
  let early: { end: number; understanding: Understanding } | undefined;
  let rest = new Float32Array(0);
  let language = recogniser.languages()[0] ?? 'en';
  let askedAt = 0;
  let lastAnswer = { start: -1, text: '' };
  let isAsking = false;
  let untold = 0;
  let allTold = Promise.resolve();
  recogniser.prepare();

  const soundBetween = (from: number, to: number) =>
    joined(windows.slice(from - (now - windows.length), to - (now - windows.length)));

  function hear(window: Float32Array): void {
    windows.push(window);
    now += 1;
    const isVoice = hears(detector, window);
    const isBreath = breaths && !hears(breaths, window);
    if (isVoice) {
      openFrom ??= now - Math.min(windows.length, beforeVoice);
      const isTooLong = now - openFrom >= longestLine;
      if (!isBreath || isTooLong) early = undefined;
      else if (now - openFrom >= shortestLine)
        early ??= { end: now, understanding: understand(soundBetween(openFrom, now)) };
      if (isTooLong) endLine(quietestMoment());
    } else if (openFrom !== undefined) {
      const pause = windowsIn((now - openFrom) * windowMs > longLineMs ? shortPauseMs : pauseMs);
      endLine(now - Math.max(0, pause - afterVoice));
    }
    if (openFrom === undefined) windows = windows.slice(-beforeVoice);
  }

  function endLine(end: number): void {
    const start = openFrom!;
    const sound = soundBetween(start, end);
    const isCut = end < now && detector.isDetected();
    windows = end < now ? windows.slice(end - now) : [];
    openFrom = isCut ? end : undefined;
    if (isCut) detector.flush();
    // After a breath, a short last word may have followed.
    const isWhole = early !== undefined && end <= early.end + afterVoice;
    const understanding = isWhole ? early?.understanding : undefined;
    early = undefined;
    if (end - start >= shortestLine) tell(understanding ?? understand(sound), start, sound);
  }

  function understand(sound: Float32Array): Understanding {
    const understanding = recogniser.understand(sound, language, signal);
    // Whoever writes or waits for the end hears of a failure there.
    understanding.catch(() => {});
    return understanding;
  }

  /** Lines are written down side by side, but told in their order. */
  function tell(understanding: Understanding, start: number, sound: Float32Array): void {
    untold += 1;
    allTold = allTold.then(async () => {
      const { text, confidence, language: spoken } = await understanding;
      signal.throwIfAborted();
      untold -= 1;
      language = spoken;
      const durationMs = (sound.length / sampleRate) * 1000;
      told.heard({ text, confidence, startMs: start * windowMs, durationMs }, toInt16(sound));
    });
    // Whoever writes or waits for the end hears of a failure there.
    allTold.catch((error) => stopping.abort(error));
  }

  function quietestMoment(): number {
    const loudness = windows
      .slice(-cutWithin)
      .map((window) => window.reduce((sum, value) => sum + value ** 2, 0));
    return now - loudness.length + loudness.indexOf(Math.min(...loudness));
  }

  async function tellOpenLine(): Promise<void> {
    if (!told.hearing || isAsking || openFrom === undefined || now - askedAt < askEvery) return;
    const start = openFrom;
    const sound = soundBetween(start, now);
    isAsking = true;
    askedAt = now;
    const text = await recogniser.write(sound, language, signal).catch(() => '');
    isAsking = false;
    const confidence = lastAnswer.start === start ? steadiness(lastAnswer.text, text) : 0;
    lastAnswer = { start, text };
    if (!text || openFrom !== start || signal.aborted) return;
    told.hearing({
      text,
      startMs: start * windowMs,
      durationMs: (sound.length / sampleRate) * 1000,
      confidence,
    });
  }

  return {
    async write(pcm) {
      signal.throwIfAborted();
      const sound = joined([rest, new Float32Array(toSamples(pcm)).map((value) => value / 32_768)]);
      let at = 0;
      for (; at + windowSamples <= sound.length; at += windowSamples)
        hear(sound.slice(at, at + windowSamples));
      rest = sound.slice(at);
      void tellOpenLine();
      if (untold > mostAtOnce) await allTold;
    },
    async end() {
      if (openFrom !== undefined) endLine(now);
      await allTold;
      signal.throwIfAborted();
    },
    stop: () => stopping.abort(new Error('The recognition was stopped.')),
  };
}

/** Whether somebody speaks, or has just paused. */
function hears(detector: sherpa.Vad, window: Float32Array): boolean {
  detector.acceptWaveform(window);
  // Its own lines aren't needed.
  while (!detector.isEmpty()) detector.pop();
  return detector.isDetected();
}

function startDetector(pauseMs: number) {
  const config = {
    sampleRate,
    sileroVad: {
      model: voiceDetector(),
      minSilenceDuration: pauseMs / 1000,
      minSpeechDuration: 0.2,
      maxSpeechDuration: longLineMs / 1000,
      windowSize: windowSamples,
    },
  };
  return new sherpa.Vad(config, 60);
}

function joined(parts: readonly Float32Array[]): Float32Array<ArrayBuffer> {
  const whole = new Float32Array(parts.reduce((sum, { length }) => sum + length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}

const toInt16 = (sound: Float32Array) => new Int16Array(sound.map((value) => value * 32_767));
