// The ear of a running recording: hands on what is recorded, block by block, tells how loud it is, and notices when nothing comes.
import { openBlockSource, type BlockSource } from './blockSource';
import { isNothing, levelOf } from './loudness';
import { speechSampleRate } from './pcm';
import type { Capture } from './sources';

/** People pause, but a room is never without any sound. */
const silentAfterMs = 10_000;
/** Blocks come far more often. */
const standstillMs = 1000;
const keptLevels = 16;

/** Nothing comes from there, not even noise. */
export interface Silence {
  from: 'microphone' | 'computer';
  /** As the system calls it; may be empty. */
  name: string;
}

interface EarOptions {
  /** As a block source tells it. */
  onBlock(samples: Float32Array, pauseMs: number): void;
  /** How loud the last second was, from 0 to 1, the newest first. */
  onLevels(levels: readonly number[]): void;
  /** Null when there is sound again. */
  onSilence(silence: Silence | null): void;
}

export interface Ear {
  /** Of the blocks. */
  readonly sampleRate: number;
  close(): void;
}

/** Where the browser lets no page hear, it gives no blocks. The recording may have its sound all the same. */
export function openEar({ stream, microphone }: Capture, { onBlock, onLevels, onSilence }: EarOptions): Ear {
  // What the computer plays must not pass for the user's own voice.
  const watched = microphone ?? stream;
  const name = watched.getAudioTracks()[0]?.label ?? '';
  const silence = watchSilence(watched, (isSilent) =>
    onSilence(isSilent ? { from: microphone ? 'microphone' : 'computer', name } : null),
  );
  let levels: readonly number[] = [];

  const source = listen(stream, (samples, pauseMs) => {
    levels = [levelOf(samples), ...levels].slice(0, keptLevels);
    onLevels(levels);
    if (watched === stream) silence.hear(samples);
    onBlock(samples, pauseMs);
  });
  const beside = watched === stream ? undefined : listen(watched, silence.hear);

  return {
    sampleRate: source?.sampleRate ?? speechSampleRate,
    close() {
      source?.close();
      beside?.close();
      silence.end();
      onLevels([]);
      onSilence(null);
    },
  };
}

function listen(stream: MediaStream, onBlock: EarOptions['onBlock']): BlockSource | undefined {
  try {
    return openBlockSource(stream, { sampleRate: speechSampleRate, onBlock });
  } catch {
    return undefined;
  }
}

function watchSilence(stream: MediaStream, tell: (isSilent: boolean) => void) {
  const [track] = stream.getAudioTracks();
  let lastBlockAt = -Infinity;
  let isSilent = false;
  let timer: ReturnType<typeof setTimeout>;

  function note(silent: boolean): void {
    if (silent !== isSilent) tell((isSilent = silent));
  }
  function wait(): void {
    clearTimeout(timer);
    timer = setTimeout(() => {
      const isDeaf = performance.now() - lastBlockAt > standstillMs;
      // Without blocks, only a microphone that the system has taken away is known to be silent.
      if (isDeaf && !track?.muted) wait();
      else note(true);
    }, silentAfterMs);
  }

  wait();
  return {
    hear(samples: Float32Array): void {
      lastBlockAt = performance.now();
      if (isNothing(samples)) return;
      note(false);
      wait();
    },
    end: () => clearTimeout(timer),
  };
}
