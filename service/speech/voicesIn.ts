// Listens to lines of a stored recording once more, for the voices that say them.
import { setImmediate as letOthersWork } from 'node:timers/promises';
import { sampleRate, toSamples } from './pcm';
import { openSound } from './sound';
import { voicesOf, type Voice } from './voiceTraits';

interface Line {
  startMs: number;
  durationMs: number;
}

/** Answers the voices of each line. The lines come in their order. Raises `SoundUnreadable`, and the signal's reason once it aborts. */
export async function voicesIn(
  file: string,
  lines: readonly Line[],
  signal: AbortSignal,
): Promise<Voice[][]> {
  const { blocks } = await openSound(file);
  const found: Voice[][] = [];
  /** What was read last, back to the beginning of the line. Positions count samples. */
  const held: Int16Array[] = [];
  let heldFrom = 0;
  let readTo = 0;
  try {
    for (const { startMs, durationMs } of lines) {
      const from = samplesIn(startMs);
      const to = samplesIn(startMs + durationMs);
      while (readTo < to) {
        signal.throwIfAborted();
        const { value: block } = await blocks.next();
        if (!block) break;
        held.push(block);
        readTo += block.length;
        while (held[0] && heldFrom + held[0].length <= from) heldFrom += held.shift()!.length;
      }
      const bytes = held.map((block) => new Uint8Array(block.buffer, block.byteOffset, block.byteLength));
      const sound = toSamples(Buffer.concat(bytes));
      found.push(voicesOf(sound.subarray(Math.max(0, from - heldFrom), Math.max(0, to - heldFrom))));
      await letOthersWork();
    }
    return found;
  } finally {
    await blocks.return();
  }
}

const samplesIn = (ms: number) => Math.round((ms / 1000) * sampleRate);
