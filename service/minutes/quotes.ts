// What was said, with as much around it as whoever wasn't there needs to understand it.
import { discussionTurns, replyWithinTurns, sentencesInMind } from './exchange';
import { nameOfSpeaker, type Material, type Sentence } from './material';
import { lengthOf } from './wording';

/** Of a title. */
const longestQuote = 150;
const mostExplaining = 3;
/** Of what stands under a title. */
const contextLength = 160;
const longestContext = 320;

/** As a dialogue: "The lorry, Prue. – I'll shift it." With names, "I" and "you" are clear to others as well. */
export function asDialogue(
  { language }: Pick<Material, 'language'>,
  sentences: readonly Sentence[],
  { withNames = false } = {},
): string {
  return sentences.reduce((all, { text, turn, index, line }, at) => {
    const before = sentences[at - 1];
    const goesOn = turn === before?.turn;
    const name = withNames && !goesOn ? nameOfSpeaker(line) : '';
    const words = (name && `${name}: `) + (before ? text : language.withoutLeadIn(text));
    if (!before) return words;
    const isNext = index === before.index + 1;
    return all + (isNext ? (goesOn ? language.wordSpace : ' – ') : ' … ') + words;
  }, '');
}

function namesThing({ language, nameOf }: Material, { words, text }: Sentence): boolean {
  // The first word has a capital, whatever it is; Chinese has none.
  const isFirst = (word: string) => language.wordSpace !== '' && text.startsWith(word);
  return words.some(({ isThing, shown }) => isThing && !isFirst(shown) && !nameOf(shown));
}

/** The sentence itself, after those that it takes to know what its "it" is. */
export function explained(material: Material, sentence: Sentence): Sentence[] {
  const { sentences, language } = material;
  if (namesThing(material, sentence) && !language.pointsBack(sentence.text)) return [sentence];
  const all = [sentence];
  let length = sentence.text.length;
  for (let at = sentence.index - 1; at >= 0 && all.length <= mostExplaining; at -= 1) {
    const before = sentences[at]!;
    length += before.text.length;
    if (length > longestQuote || before.turn < sentence.turn - replyWithinTurns) break;
    all.unshift(before);
    if (namesThing(material, before)) return all;
  }
  // "Does somebody want to move that? – I'll move it."
  const last = sentences[sentence.index - 1];
  const isAnswer =
    last?.turn === sentence.turn - 1 && (last.reading.does === 'ask' || last.reading.does === 'task');
  return isAnswer &&
    language.pointsBack(sentence.text) &&
    last.text.length + sentence.text.length < longestQuote
    ? [last, sentence]
    : [sentence];
}

/** Of a title that is a quotation, and of one that is understood without what was said before. */
const [longestTold, enoughTold] = [130, 60];

/** All that somebody said in that turn, as far as there is room, and what it answers where that is little. */
export function toldWith({ sentences }: Material, { index, turn, text }: Sentence): Sentence[] {
  let [from, to, length] = [index, index, lengthOf(text)];
  for (const next of sentences.slice(index + 1, index + sentencesInMind)) {
    const longer = length + lengthOf(next.text);
    if (next.turn !== turn || longer > longestTold) break;
    [to, length] = [next.index, longer];
  }
  for (const last of sentences.slice(Math.max(0, index - sentencesInMind), index).toReversed()) {
    const longer = length + lengthOf(last.text);
    if ((last.turn !== turn && length >= enoughTold) || longer > longestTold) break;
    [from, length] = [last.index, longer];
  }
  return sentences.slice(from, to + 1);
}

/** As much of what was said before as one reads to know what "it" is, from where something is named. */
export function contextOf(material: Material, { index, turn }: Sentence): Sentence[] {
  const { sentences, language } = material;
  const isClear = (one: Sentence) => namesThing(material, one) && !language.pointsBack(one.text);
  const context: Sentence[] = [];
  let length = 0;
  for (let at = index - 1; at >= 0; at -= 1) {
    const before = sentences[at]!;
    if (before.turn < turn - discussionTurns) break;
    length += lengthOf(before.text);
    if (length > longestContext && context.length > 0) break;
    context.unshift(before);
    if (length >= contextLength && isClear(before)) break;
  }
  const start = context.findIndex(isClear);
  return context.slice(Math.max(0, start));
}
