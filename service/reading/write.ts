// What a language model makes of the words of a moment, on top of what the rules have read in them.
import type { Mind } from '../mind/mind';
import { notesOf } from '../minutes/model/liveNotes';
import { writeMinutes } from '../minutes/model/write';
import type { AboutMaterial } from '../minutes/minutes';
import type { Notes, Reading } from './read';

export type Written = Pick<Reading, 'minutes' | 'notes'>;

/** Calls `noted` with the notes so far, and which share of the work is done. Undefined when the model fails: the rules' minutes hold. */
export async function write(
  mind: Mind,
  { words, minutes: plain }: Reading,
  about: AboutMaterial,
  signal: AbortSignal,
  noted: (share: number, notes: Notes | undefined) => void,
): Promise<Written | undefined> {
  const isSaid = words.in === 'transcript';
  try {
    const { chapters, ...minutes } = await writeMinutes(
      mind,
      { words, about, plain },
      signal,
      (soFar, share) => noted(share, isSaid ? { blocks: notesOf(soFar), final: false } : undefined),
    );
    return { minutes, notes: isSaid ? { blocks: notesOf(chapters), final: true } : undefined };
  } catch (error) {
    signal.throwIfAborted();
    mind.doWithout(error);
    return undefined;
  }
}
