// The people whom a question names.
import { nameKey } from '../names';
import type { Recollections } from '../recollections';

/** Whom one met longer ago is not "recent". */
export const momentsForPeople = 40;

export function isNameOf(word: string, speaker: string): boolean {
  return nameKey(speaker) === nameKey(word) || nameKey(speaker).split(' ').includes(nameKey(word));
}

/** Those whom the user spoke with lately. */
export function knownSpeakers(recollections: Recollections, userId: number): string[] {
  return recollections.speakers(userId, momentsForPeople).map(({ speaker }) => speaker);
}

export function speakerNamed(words: readonly string[], speakers: readonly string[]): string | undefined {
  for (const word of words) {
    const speaker = speakers.find((name) => isNameOf(word, name));
    if (speaker) return speaker;
  }
  return undefined;
}
