// Compares what was said with what was understood. How a word is written makes no difference: "You're caller number four." and
// "you are caller number 4" are the same.

const numbers = ['zero', 'one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine'];

const longForms: Record<string, string> = {
  "n't": ' not',
  "'re": ' are',
  "'ll": ' will',
  "'ve": ' have',
  "'m": ' am',
};

export function wordsOf(text: string): string[] {
  return text
    .toLowerCase()
    .replaceAll('’', "'")
    .replaceAll('#', ' pound ')
    .replace(/n't\b|'(?:re|ll|ve|m)\b/g, (short) => longForms[short]!)
    .replaceAll("'", '')
    .replace(/\d/g, ' $& ')
    .split(/[^\p{L}\p{N}]+/u)
    .filter(Boolean)
    .map((word) => (numbers.includes(word) ? `${numbers.indexOf(word)}` : word));
}

export interface Comparison {
  /** Words that were left out, added or taken for others. */
  wrong: number;
  /** For each word that was said its place in what was understood, if it was understood. */
  places: (number | undefined)[];
}

/** How many words of what was said, and of what was understood, belong together: "voice mail" may have become "voicemail". */
const steps = [
  [1, 1],
  [1, 0],
  [0, 1],
  [2, 1],
  [1, 2],
] as const;

/** By the fewest changes that make one of the other. */
export function compareWords(said: readonly string[], understood: readonly string[]): Comparison {
  const [saidUntil, understoodUntil] = [lastWords(said), lastWords(understood)];
  const width = understood.length + 1;
  const changes = new Uint32Array((said.length + 1) * width);

  function changesAfter([saidWords, understoodWords]: (typeof steps)[number], row: number, column: number) {
    if (saidWords > row || understoodWords > column) return Infinity;
    const before = changes[(row - saidWords) * width + column - understoodWords]!;
    if (saidUntil[row]![saidWords] === understoodUntil[column]![understoodWords]) return before;
    return saidWords + understoodWords > 2 ? Infinity : before + 1;
  }

  for (let row = 0; row <= said.length; row++)
    for (let column = row === 0 ? 1 : 0; column <= understood.length; column++) {
      let fewest = Infinity;
      for (const step of steps) fewest = Math.min(fewest, changesAfter(step, row, column));
      changes[row * width + column] = fewest;
    }

  const places: Comparison['places'] = said.map(() => undefined);
  let [row, column] = [said.length, understood.length];
  while (row > 0 || column > 0) {
    const fewest = changes[row * width + column]!;
    const [saidWords, understoodWords] = steps.find((step) => changesAfter(step, row, column) === fewest)!;
    const isRight = changes[(row - saidWords) * width + column - understoodWords] === fewest;
    if (isRight) places.fill(column - 1, row - saidWords, row);
    row -= saidWords;
    column -= understoodWords;
  }
  return { wrong: changes.at(-1)!, places };
}

/** For each place none, one and two of the words before it. */
function lastWords(words: readonly string[]): string[][] {
  return [[''], ...words.map((word, index) => ['', word, `${words[index - 1] ?? ''}${word}`])];
}
