// Dictated words as one would write them: sentences, without what people say while they think. Every other word stays as it was said.
import type { Utterance } from './recogniser';

/** Shorter pauses are for breath. */
const sentencePauseMs = 400;

const hesitation = /^(um+|uh+|erm+|hm+|mhm)$/i;
/** Said twice, these were looked for. "That that" and "very very" may be meant. */
const saidTwice = new Set(
  'a an and are at but for from he i in is it my of on or our she so the they this to was we with you'.split(
    ' ',
  ),
);
/** A sentence goes on after these, however long the pause. */
const goesOn = new Set('a an and because but if my of or our the to your'.split(' '));
const helpers = 'am|are|can|could|did|do|does|has|have|is|may|must|shall|should|was|were|will|would';
const question = new RegExp(
  `^((what|when|where|who|why|how|which) (${helpers})|(${helpers}) (I|you|he|she|it|we|they|there|this|that)|how (many|much|long|often)|(what|who|how|where)'s) `,
  'i',
);
/** "May" and "march" are words as well. */
const written = new Map(
  (
    'Monday Tuesday Wednesday Thursday Friday Saturday Sunday January February April June July August September ' +
    'October November December English Mr Mrs'
  )
    .split(' ')
    .map((word) => [word.toLowerCase(), word]),
);

/** The sentences, in their order; none when nothing but hesitation was heard. */
export function sentencesOf(lines: readonly Utterance[]): string[] {
  const sentences: string[][] = [];
  let saidUntilMs = -Infinity;
  for (const { text, startMs, durationMs } of lines) {
    const words = text.split(' ').filter((word) => !hesitation.test(word));
    const last = sentences.at(-1);
    const isOver = !last || (startMs - saidUntilMs >= sentencePauseMs && !goesOn.has(lastOf(last)));
    saidUntilMs = startMs + durationMs;
    if (words.length === 0) continue;
    const sentence = isOver ? [] : last;
    if (isOver) sentences.push(sentence);
    for (const word of words) {
      const said = word.toLowerCase();
      if (!(saidTwice.has(said) && sentence.length > 0 && lastOf(sentence) === said))
        sentence.push(written.get(said) ?? (/^i(?=$|')/.test(said) ? word : said));
    }
  }
  return sentences.map((words) => {
    const text = words.join(' ');
    return text.charAt(0).toUpperCase() + text.slice(1) + (question.test(text) ? '?' : '.');
  });
}

const lastOf = (words: readonly string[]) => words.at(-1)!.toLowerCase();
