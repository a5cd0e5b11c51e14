// Dictated words as one would write them: without what people say while they think. Every other word stays as it was said.

const hesitation = /,?\s*(?<![\p{L}'’-])(?:um+|uh+|erm?|hm+|mhm)(?![\p{L}'’-])[,.…]*\s*/giu;

/** Said twice, these were looked for. "That that" and "very very" may be meant. */
const saidTwice =
  /(?<![\p{L}'’-])(a|an|and|are|at|but|for|from|he|i|in|is|it|my|of|on|or|our|she|so|the|they|this|to|was|we|with|you)(?:[,.…]*\s+\1(?![\p{L}'’-]))+/giu;

export function refined(text: string): string {
  const said = text.replace(hesitation, ' ').replace(saidTwice, '$1').trim();
  // What followed a hesitation may now begin a sentence.
  return said.replace(
    /(^|[.!?]\s+)(\p{Ll})/gu,
    (_match, before: string, letter: string) => before + letter.toUpperCase(),
  );
}
