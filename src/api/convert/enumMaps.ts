// The five ways in which a number of the wire schema becomes a word of a record. They differ in what happens to a
// number that the map doesn't list: 0 of an answer that leaves the field out, or a value that a later schema adds.

type WordsByNumber<Word extends string> = Readonly<Record<number, Word>>;

/** Every number has a word: `fallback` stands for all that are not listed. */
export function defaultedNames<const Word extends string>(fallback: Word, words: WordsByNumber<Word>) {
  return (value: number): Word => words[value] ?? fallback;
}

/** A number that is not listed leaves the field out. */
export function listedNames<const Word extends string>(words: WordsByNumber<Word>) {
  return (value: number): Word | undefined => words[value];
}

/** For lists: elements that are not listed are dropped. */
export function filteredNames<const Word extends string>(words: WordsByNumber<Word>) {
  return (values: readonly number[]): Word[] =>
    values.map((value) => words[value]).filter((word) => word !== undefined);
}

/** A number that is not listed refuses the answer, with the text that `problem` gives. */
export function requiredNames<const Word extends string>(
  problem: (value: number) => string,
  words: WordsByNumber<Word>,
) {
  return (value: number): Word => {
    const word = words[value];
    if (word === undefined) throw new Error(problem(value));
    return word;
  };
}

/** One value has a word of its own, all others share the second. */
export function twoValuedNames<const Word extends string>(value: number, word: Word, otherwise: Word) {
  return (candidate: number): Word => (candidate === value ? word : otherwise);
}
