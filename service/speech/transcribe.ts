// Transcribes a stored recording.
import { listen, type Utterance } from './listener';
import { sampleRate } from './pcm';
import type { Recogniser } from './recogniser';
import { openSound } from './sound';
import { voicesOf, type Voice } from './voiceTraits';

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

export interface Transcription {
  signal: AbortSignal;
  /** No words but those of these stretches, such as those that a live transcript lacks. */
  only?: readonly Stretch[];
  /** Gets the lines in their order. */
  heard(lines: HeardLine[]): void;
  progress(progress: TranscriptionProgress): void;
}

/** Raises `SoundUnreadable`, and the signal's reason once it aborts. */
export async function transcribe(
  recogniser: Recogniser,
  file: string,
  { signal, only = [{ startMs: 0, endMs: Infinity }], heard, progress }: Transcription,
): Promise<void> {
  const { durationMs, blocks } = await openSound(file);
  let nowMs = 0;
  const tellProgress = () => progress({ processedMs: nowMs, totalMs: Math.max(durationMs, nowMs) });
  const listener = listen(recogniser, {
    heard(line, sound) {
      heard([{ ...line, voices: voicesOf(sound) }]);
      tellProgress();
    },
  });
  signal.addEventListener('abort', listener.stop);
  try {
    for await (const block of blocks) {
      signal.throwIfAborted();
      const endMs = nowMs + (block.length / sampleRate) * 1000;
      const isWanted = only.some((stretch) => stretch.startMs < endMs && nowMs < stretch.endMs);
      if (!isWanted) block.fill(0);
      nowMs = endMs;
      await listener.write(new Uint8Array(block.buffer, block.byteOffset, block.byteLength));
    }
    await listener.end();
    nowMs = Math.max(nowMs, durationMs);
    tellProgress();
  } finally {
    signal.removeEventListener('abort', listener.stop);
    listener.stop();
  }
}
