// The program knows English only and takes any sound for it: another language, music and noise become words that nobody said.
import type { Utterance } from './recogniser';

/** Chosen so that English in a room with some noise or echo passes, and other languages don't. */
const leastShareUnderstood = 0.36;

/** For a few words that stand alone. */
export const isUnderstoodAlone = ({ confidence }: Utterance) => confidence >= leastShareUnderstood;

/** One line alone can be understood badly, or well by chance. */
const judgedTogether = 10;

/** Answers a function that gets one line after the other and tells whether it can be shown. */
export function createJudge(): (line: Utterance) => boolean {
  const last: { words: number; understood: number }[] = [];
  return ({ text, confidence }) => {
    const words = text.split(' ').length;
    // Music becomes single words now and then: each line counts as if one more had not been understood.
    last.push({ words: words + 1, understood: words * confidence });
    if (last.length > judgedTogether) last.shift();
    const allWords = last.reduce((sum, line) => sum + line.words, 0);
    const understood = last.reduce((sum, line) => sum + line.understood, 0);
    return understood >= leastShareUnderstood * allWords;
  };
}
