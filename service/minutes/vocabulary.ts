// What is spoken about: the words and pairs of words that keep coming back, and the sentences that carry most of them.
import type { Reading, Word } from './language/language';
import type { Material, Sentence } from './material';
import type { Line } from './words';

export interface Phrase {
  key: string;
  shown: string;
  count: number;
  sentences: Sentence[];
  /** The keys of its words. */
  keys: readonly string[];
}

export interface Vocabulary {
  /** The most telling first. */
  phrases: Phrase[];
  counts: ReadonlyMap<string, number>;
}

/** Two words that come back together say more than one. */
const pairWeight = 1.8;

export function vocabularyOf(
  { language, nameOf, formulas }: Material,
  sentences: readonly Sentence[],
): Vocabulary {
  const found = new Map<string, Phrase & { forms: Map<string, number>; isThing: boolean }>();
  const counts = new Map<string, number>();
  const add = (words: readonly Word[], sentence: Sentence) => {
    const keys = words.map(({ key }) => key);
    const shown = words.map((word) => word.shown).join(language.wordSpace);
    const key = keys.join(' ');
    let phrase = found.get(key);
    if (!phrase) {
      phrase = { key, keys, shown, count: 0, sentences: [], forms: new Map(), isThing: false };
      found.set(key, phrase);
    }
    phrase.count += 1;
    phrase.isThing ||= words.some(({ isThing }) => isThing);
    phrase.forms.set(shown, (phrase.forms.get(shown) ?? 0) + 1);
    if (phrase.sentences.at(-1) !== sentence) phrase.sentences.push(sentence);
  };

  for (const sentence of sentences) {
    if (formulas.has(sentence.text)) continue;
    sentence.words.forEach((word, index) => {
      counts.set(word.key, (counts.get(word.key) ?? 0) + 1);
      if (nameOf(word.shown)) return;
      add([word], sentence);
      const before = sentence.words[index - 1];
      if (before && word.joined && !nameOf(before.shown)) add([before, word], sentence);
    });
  }

  const inPairs = new Map<string, number>();
  for (const { keys, count } of found.values())
    if (keys.length > 1 && count > 1)
      for (const key of keys) inPairs.set(key, Math.max(inPairs.get(key) ?? 0, count));

  const phrases = [...found.values()]
    .filter(
      ({ isThing, keys, key, count }) =>
        // A word that is mostly half of a pair is named by the pair.
        isThing && (keys.length > 1 ? count > 1 : count > 2.5 * (inPairs.get(key) ?? 0)),
    )
    .map((phrase) => ({ ...phrase, shown: usualForm(phrase.forms) }))
    .sort((one, other) => weightOf(other) - weightOf(one));
  return { phrases, counts };
}

function weightOf({ count, keys }: Phrase): number {
  return count * (keys.length > 1 ? pairWeight : 1);
}

/** The first phrases that say different things: not "permission" after "location permission". */
export function distinctPhrases(phrases: readonly Phrase[], count: number): Phrase[] {
  const chosen: Phrase[] = [];
  for (const phrase of phrases) {
    if (chosen.length === count) break;
    if (!chosen.some(({ keys }) => keys.some((key) => phrase.keys.includes(key)))) chosen.push(phrase);
  }
  return chosen;
}

/** The form heard most; "Maps" at the beginning of a sentence is no reason for a capital. */
function usualForm(forms: ReadonlyMap<string, number>): string {
  const [best = ''] = [...forms].reduce((one, other) => (other[1] > one[1] ? other : one));
  return forms.has(best.toLowerCase()) ? best.toLowerCase() : best;
}

/** Sentences that do these things stand elsewhere in the minutes, or nowhere. */
const notTelling = new Set<Reading['does']>(['chat', 'ask', 'open subject', 'state purpose', 'excuse']);

/** "We should buy soil" says something; "I'll buy it" stands among the to-dos, "can you buy it?" was answered or not. */
function isAgreedOrAsked(reading: Reading): boolean {
  if (reading.does !== 'task') return false;
  return reading.settled || reading.owner.who === 'person' || reading.owner.who === 'listener';
}

/** "A bus timetable for my village" answers somebody's question, and says little without it. */
export function questionBefore({ sentences }: Material, { index, line }: Sentence): Sentence | undefined {
  const before = sentences[index - 1];
  return before?.reading.does === 'ask' && before.line.voice !== line.voice ? before : undefined;
}

/** Below the first, most sentences have several wrong words in them; below the second, half of them. */
const [unsure, sure] = [0.55, 0.8];

export const mayBeWrong = ({ confidence = 1 }: Line) => confidence < sure;
export const isNonsense = ({ confidence = 1 }: Line) => confidence < unsure;

/** What was heard badly would stand in the minutes as nonsense. From 0 to 1. */
function howWellHeard({ confidence = 1 }: Line): number {
  return Math.min(1, Math.max(0, (confidence - unsure) / (sure - unsure)));
}

/** A row of a table or a signature, "Anna 10:04" over a message: letters that say nothing by themselves. */
const noSentence = /\s\|\s|^\|| \d\d?:\d\d(?: [ap]m)?$/i;

/** How much of what keeps coming back a sentence says, for its length. */
export function tellingness(material: Material, { counts }: Vocabulary, sentence: Sentence): number {
  const { language, formulas, nameOf } = material;
  const { text, words, reading } = sentence;
  if (formulas.has(text) || noSentence.test(text)) return 0;
  if (notTelling.has(reading.does) || isAgreedOrAsked(reading)) return 0;
  if (words.filter(({ shown }) => !nameOf(shown)).length < 2) return 0;
  let score = 0;
  for (const key of new Set(words.map((word) => word.key))) score += Math.log(counts.get(key) ?? 1) + 0.1;
  score /= Math.sqrt(words.length + 4);
  const leans = language.leansOnOthers(language.withoutLeadIn(text)) || questionBefore(material, sentence);
  if (leans) score *= 0.5;
  if (reading.does === 'decide' || reading.does === 'define') score *= 1.4;
  return score * howWellHeard(sentence.line);
}

/** What says less than this share of the best sentence is left out, even where there is room. */
const worthTelling = 0.35;

/** The best sentences, in the order in which they were said. */
export function mostTelling(
  material: Material,
  vocabulary: Vocabulary,
  sentences: readonly Sentence[],
  count: number,
): Sentence[] {
  // Said twice, it is told once.
  const different = new Map(sentences.toReversed().map((sentence) => [sentence.text, sentence]));
  const rated = [...different.values()]
    .map((sentence) => ({ sentence, score: tellingness(material, vocabulary, sentence) }))
    .sort((one, other) => other.score - one.score || one.sentence.index - other.sentence.index);
  const least = (rated[0]?.score ?? 0) * worthTelling;
  return rated
    .slice(0, count)
    .filter(({ score }) => score > 0 && score >= least)
    .map(({ sentence }) => sentence)
    .sort((one, other) => one.index - other.index);
}
