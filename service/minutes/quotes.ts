// What was said, with as much around it as whoever wasn't there needs to understand it.
import { discussionTurns, replyWithinTurns, saidBefore } from './exchange';
import type { Material, Sentence } from './material';
import { lengthOf } from './wording';

/** Of a title. */
const longestQuote = 150;
const mostExplaining = 3;
const shortAnswer = 40;
const shortRemark = 70;
/** Of what stands under a title. */
const contextLength = 160;
const longestContext = 320;

/** As a dialogue: "The lorry, Prue. – I'll shift it." */
export function asDialogue({ language }: Pick<Material, 'language'>, sentences: readonly Sentence[]): string {
  return sentences.reduce((all, { text, turn, index }, at) => {
    const before = sentences[at - 1];
    if (!before) return language.withoutLeadIn(text);
    const isNext = index === before.index + 1;
    const space = turn === before.turn ? language.wordSpace : ' – ';
    return all + (isNext ? space : ' … ') + text;
  }, '');
}

/** The sentence itself, after those that it takes to know what its "it" is. */
export function explained({ sentences, language, nameOf }: Material, sentence: Sentence): Sentence[] {
  const namesThing = ({ words, text }: Sentence) =>
    words.some(({ isThing, shown }) => isThing && !text.startsWith(shown) && !nameOf(shown));
  if (namesThing(sentence) && !language.pointsBack(sentence.text)) return [sentence];
  const all = [sentence];
  let length = sentence.text.length;
  for (let at = sentence.index - 1; at >= 0 && all.length <= mostExplaining; at -= 1) {
    const before = sentences[at]!;
    length += before.text.length;
    if (length > longestQuote || before.turn < sentence.turn - replyWithinTurns) break;
    all.unshift(before);
    if (namesThing(before)) return all;
  }
  return [sentence];
}

/** A decision in few words with others that it needs: "Can I say something about the piano? … No piano." */
export function withItsMatter(material: Material, sentence: Sentence): Sentence[] {
  const { values, text } = sentence;
  if (text.length >= shortAnswer) return [sentence];
  const [value] = values;
  const first = saidBefore(material, sentence).find(
    (one) => one.values.has(value!) && one.words.some(({ key }) => key !== value),
  );
  if (values.size === 1 && first && first.text.length + text.length < longestQuote) return [first, sentence];
  const turn = aroundInTurn(material, sentence);
  const isEmpty = sentence.words.length === 0 && material.language.pointsBack(text);
  return turn.length === 1 && isEmpty ? explained(material, sentence) : turn;
}

/** "Storm scenes only. As of tonight." */
function aroundInTurn({ sentences }: Material, sentence: Sentence): Sentence[] {
  const isPart = (one: Sentence | undefined) =>
    one?.turn === sentence.turn && (one.reading.does === 'tell' || one.reading.does === 'propose');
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
export function contextOf({ sentences, language }: Material, { index, turn }: Sentence): Sentence[] {
  const context: Sentence[] = [];
  let length = 0;
  for (let at = index - 1; at >= 0; at -= 1) {
    const before = sentences[at]!;
    if (before.turn < turn - discussionTurns) break;
    length += lengthOf(before.text);
    if (length > longestContext && context.length > 0) break;
    context.unshift(before);
    if (length >= contextLength && namesThing(before)) break;
  }
  const start = context.findIndex(namesThing);
  return context.slice(Math.max(0, start));

  function namesThing({ text, words }: Sentence): boolean {
    // The first word is large, whatever it is.
    return (
      words.some(({ isThing, shown }) => isThing && !text.startsWith(shown)) && !language.pointsBack(text)
    );
  }
}
