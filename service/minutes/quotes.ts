// What was said, with as much around it as whoever wasn't there needs to understand it.
import { discussionTurns, haveCommon, replyWithinTurns, saidBefore } from './exchange';
import { nameOfSpeaker, type Material, type Sentence } from './material';
import { lengthOf } from './wording';

/** Of a title. */
const longestQuote = 150;
const mostExplaining = 3;
const shortAnswer = 40;
const shortRemark = 70;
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

/** A decision in few words with others that it needs: "Can I say something about the piano? … No piano." */
export function withItsMatter(material: Material, sentence: Sentence): Sentence[] {
  const { language } = material;
  const { values, text, words, index } = sentence;
  if (text.length >= shortAnswer) return [sentence];
  const together = aroundInTurn(material, sentence);
  const said = saidBefore(material, sentence).filter((one) => one.text.length + text.length < longestQuote);
  const asked = said.filter((one) => isAboutThings(material, one) && language.isQuestion(one.text));
  const [value] = values;
  const first =
    (words.length < 2 ? asked.findLast((one) => haveCommon(one, sentence)) : undefined) ??
    (values.size === 1
      ? said.find((one) => one.values.has(value!) && one.words.some(({ key }) => key !== value))
      : undefined) ??
    // "What hours are we putting? … Noon till eight, then."
    (words.length < 2 && language.wordSpace
      ? asked.findLast(({ turn }) => turn >= sentence.turn - replyWithinTurns * (2 - words.length))
      : undefined);
  if (first) return [first, ...together.filter((one) => one.index >= index)];
  const isEmpty = words.length === 0 && language.pointsBack(text);
  return together.length === 1 && isEmpty ? explained(material, sentence) : together;
}

/** And not only "Rob?" */
function isAboutThings({ nameOf }: Material, { words }: Sentence): boolean {
  return words.some(({ shown }) => !nameOf(shown));
}

/** "Storm scenes only. As of tonight." */
function aroundInTurn({ sentences, language }: Material, sentence: Sentence): Sentence[] {
  const isPart = (one: Sentence | undefined) =>
    one?.turn === sentence.turn &&
    (one.reading.does === 'tell' || one.reading.does === 'propose') &&
    !language.isQuestion(one.text);
  let from = sentence.index;
  for (let length = sentence.text.length; isPart(sentences[from - 1]); from -= 1) {
    length += sentences[from - 1]!.text.length;
    if (length > longestQuote) break;
  }
  const next = sentences[sentence.index + 1];
  const goesOn = isPart(next) && next!.text.length < shortRemark;
  return sentences.slice(from, sentence.index + (goesOn ? 2 : 1));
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
