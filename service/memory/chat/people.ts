// The people whom a question names.
import { nameKey } from '../names';
import type { Recollections } from '../recollections';
import type { Question } from './question';

/** Whom one met longer ago is not "recent". */
export const momentsForPeople = 40;

/** Also of a beginning that is searched for: "민수*". */
export function isNameOf(word: string, speaker: string): boolean {
  const name = nameKey(word).replace(/\*$/, '');
  return nameKey(speaker) === name || nameKey(speaker).split(' ').includes(name);
}

/** Those whom the user spoke with lately. */
export function knownSpeakers(recollections: Recollections, userId: number): string[] {
  return recollections.speakers(userId, momentsForPeople).map(({ speaker }) => speaker);
}

/** "Professor" names nobody where there are three of them. */
export function speakerNamed(
  { text, words }: Pick<Question, 'text' | 'words'>,
  speakers: readonly string[],
): string | undefined {
  const inFull = speakers.find((name) => {
    const letters = nameKey(name).replace(/[^\p{L}\p{N}]/gu, '.');
    return new RegExp(`(?<![a-z])${letters}(?![a-z])`, 'u').test(nameKey(text));
  });
  if (inFull) return inFull;
  for (const word of words) {
    const [speaker, ...others] = speakers.filter((name) => isNameOf(word, name));
    if (speaker && others.length === 0) return speaker;
  }
  return undefined;
}
