// Transcribes a stored recording: cut at quiet moments into passages that are recognised side by side, an hour in a few minutes.
import { bytesPerSecond, sampleRate } from './pcm';
import { middleOf, utteranceOf, type Listener, type Recogniser, type Utterance } from './recogniser';
import { openSound } from './sound';
import { voicesOf, type Voice } from './voiceTraits';

/** Long enough that the recogniser gets used to the voices, short enough that all processors have something to do. */
const passageSeconds = 180;
/** The quietest moment is looked for in the end of a passage. */
const cutWithinSeconds = 20;
/** As long as a pause between two sentences. */
const pauseSeconds = 0.4;

export interface TranscriptionProgress {
  processedMs: number;
  totalMs: number;
}

export interface HeardLine extends Utterance {
  /** By which its speaker can be told from the others. */
  voices: Voice[];
}

/** A part of a recording. */
export interface Stretch {
  startMs: number;
  endMs: number;
}

interface Passage {
  startMs: number;
  durationMs: number;
  reachedMs: number;
  heard: HeardLine[];
  isDone: boolean;
}

/**
 * `heard` gets the lines in their order. With `only`, it gets no words but those of these stretches, such as those that a live
 * transcript lacks. Raises `SoundUnreadable`, and the signal's reason once it aborts.
 */
export async function transcribe(
  recogniser: Recogniser,
  file: string,
  options: {
    signal: AbortSignal;
    only?: readonly Stretch[];
    heard(lines: HeardLine[]): void;
    progress(progress: TranscriptionProgress): void;
  },
): Promise<void> {
  const { only = [{ startMs: 0, endMs: Infinity }] } = options;
  const { durationMs, blocks } = await openSound(file);
  const stopping = new AbortController();
  const signal = AbortSignal.any([options.signal, stopping.signal]);
  const unfinished: Passage[] = [];
  const tasks: Promise<void>[] = [];
  let finishedMs = 0;

  /** What comes first is handed over first, whichever passage is ready first. */
  function handOver(): void {
    for (let first = unfinished[0]; first; first = unfinished[0]) {
      if (first.heard.length > 0) options.heard(first.heard.splice(0));
      if (!first.isDone) break;
      unfinished.shift();
      finishedMs += first.durationMs;
    }
    const processedMs = unfinished.reduce((sum, { reachedMs }) => sum + reachedMs, finishedMs);
    options.progress({ processedMs, totalMs: Math.max(durationMs, processedMs) });
  }

  const listenTo = (passage: Passage, pcm: Int16Array) =>
    recogniser.listen('stored', (utterance, words) => {
      passage.reachedMs = utterance.startMs + utterance.durationMs;
      const wanted = words.filter((word) => {
        const ms = passage.startMs + middleOf(word);
        return only.some(({ startMs, endMs }) => startMs <= ms && ms < endMs);
      });
      if (wanted.length > 0) {
        const line = utteranceOf(wanted);
        const sound = pcm.subarray(samplesIn(line.startMs), samplesIn(line.startMs + line.durationMs));
        passage.heard.push({ ...line, startMs: passage.startMs + line.startMs, voices: voicesOf(sound) });
      }
      handOver();
    });

  async function recognise(passage: Passage, pcm: Int16Array, listener: Listener): Promise<void> {
    const stop = () => listener.stop();
    signal.addEventListener('abort', stop);
    try {
      signal.throwIfAborted();
      const bytes = new Uint8Array(pcm.buffer, pcm.byteOffset, pcm.byteLength);
      for (let at = 0; at < bytes.length; at += bytesPerSecond)
        await listener.write(bytes.subarray(at, at + bytesPerSecond));
      await listener.end();
    } finally {
      signal.removeEventListener('abort', stop);
    }
    passage.reachedMs = passage.durationMs;
    passage.isDone = true;
    handOver();
  }

  try {
    let startMs = 0;
    for await (const pcm of passagesOf(silencedOutside(only, blocks))) {
      signal.throwIfAborted();
      const passage = {
        startMs,
        durationMs: (pcm.length / sampleRate) * 1000,
        reachedMs: 0,
        heard: [],
        isDone: false,
      };
      startMs += passage.durationMs;
      unfinished.push(passage);
      // The program takes seconds to start, which perfect silence isn't worth.
      if (!pcm.some(Boolean)) {
        passage.isDone = true;
        handOver();
        continue;
      }
      const listener = listenTo(passage, pcm);
      const task = recognise(passage, pcm, listener);
      tasks.push(task);
      task.catch((error) => stopping.abort(error));
      // Decoded sound takes much room: there is no more of it than is being worked on.
      await listener.ready;
    }
    await Promise.all(tasks);
  } catch (error) {
    stopping.abort(error);
    await Promise.allSettled(tasks);
    throw error;
  }
}

function samplesIn(ms: number): number {
  return Math.round((ms / 1000) * sampleRate);
}

/** It hears a little more than it is to tell, to get used to the voices. */
const edgeMs = 5000;

async function* silencedOutside(only: readonly Stretch[], blocks: AsyncIterable<Int16Array>) {
  let fromMs = 0;
  for await (const block of blocks) {
    const toMs = fromMs + (block.length / sampleRate) * 1000;
    const isWanted = only.some(({ startMs, endMs }) => startMs - edgeMs < toMs && fromMs < endMs + edgeMs);
    yield isWanted ? block : block.fill(0);
    fromMs = toMs;
  }
}

export async function* passagesOf(blocks: AsyncIterable<Int16Array>): AsyncGenerator<Int16Array, void> {
  const passage = new Int16Array((passageSeconds + 1) * sampleRate);
  let length = 0;
  for await (const block of blocks) {
    for (let at = 0; at < block.length;) {
      const part = block.subarray(at, at + passage.length - length);
      passage.set(part, length);
      length += part.length;
      at += part.length;
      if (length < passage.length) continue;
      const cut = quietestPlace(passage);
      yield passage.slice(0, cut);
      passage.copyWithin(0, cut);
      length -= cut;
    }
  }
  if (length > 0) yield passage.slice(0, length);
}

/** The middle of the quietest pause near the end. */
function quietestPlace(pcm: Int16Array): number {
  const pause = pauseSeconds * sampleRate;
  const step = pause / 4;
  let quietest = { place: pcm.length, loudness: Infinity };
  for (let start = pcm.length - cutWithinSeconds * sampleRate; start + pause <= pcm.length; start += step) {
    const loudness = pcm.subarray(start, start + pause).reduce((sum, value) => sum + Math.abs(value), 0);
    if (loudness < quietest.loudness) quietest = { place: start + pause / 2, loudness };
  }
  return quietest.place;
}
