// What no longer holds at the end: people agree on another day or price, or hand an errand on, mostly without naming the matter again.
import { leastSound } from './conclusions';
import { discussionTurns, replyWithinTurns, saidBefore } from './exchange';
import type { Sort, Word } from './language/language';
import type { Material, Sentence } from './material';
import { lengthOf } from './wording';

/** Of a meeting: the last day that somebody names is the next meeting's. */
const goodbye = 0.05;

interface Choice {
  sentence: Sentence;
  values: ReadonlyMap<string, Sort>;
}

/** For each sentence whose day, hour or amount was changed, the one that changed it: "the Friday, then". */
export function changesIn(material: Material, settled: readonly Sentence[]): ReadonlyMap<Sentence, Sentence> {
  const { sentences, language } = material;
  const choices = sentences.flatMap((sentence): Choice[] => {
    const values = language.choicesIn?.(sentence.text);
    return values && values.size > 0 ? [{ sentence, values }] : [];
  });
  const changes = new Map<Sentence, Sentence>();
  for (const later of choices) {
    if (!settled.includes(later.sentence) && !isOnlyAChoice(material, later)) continue;
    const { turn } = later.sentence;
    const around = choices.filter(
      ({ sentence }) => sentence.turn >= turn - discussionTurns && sentence.turn <= turn + replyWithinTurns,
    );
    for (const earlier of choices) {
      if (earlier.sentence.turn >= turn) break;
      if (isChanged(material, earlier, later, around)) changes.set(earlier.sentence, later.sentence);
    }
  }
  return changes;
}

/** "Two o'clock, not one" has no more letters besides its hours. */
const littleMore = 15;

/** And not "forty", when somebody asked how old she is. */
function isOnlyAChoice({ sentences, language }: Material, { sentence, values }: Choice): boolean {
  const { index, text, turn } = sentence;
  const before = sentences[index - 1];
  const isGoodbye = index > sentences.length * (1 - goodbye) && [...values.values()].includes('day');
  if (isGoodbye || language.isQuestion(text)) return false;
  if ((language.soundsDecided?.(text) ?? 0) < leastSound) return false;
  // "All right. Two thousand, but not a penny more."
  const isAssent = before?.turn === turn && language.reply(before.text) !== 'other';
  const [first = ''] = values.keys();
  if (isAssent && text.toLowerCase().startsWith(first)) return true;
  const length = [...sentence.values].reduce((sum, value) => sum - lengthOf(value), lengthOf(text));
  if (matterOf({ sentence, values }).length > 0 || length > littleMore) return false;
  return before?.turn === turn || before?.reading.does !== 'ask' || before.reading.isChoice;
}

/** The words that tell what is chosen, and not when or how much. */
function matterOf({ sentence, values }: Choice): Word[] {
  return sentence.words.filter(({ key }) => !values.has(key));
}

/** Two sums so close are one price, which was changed; the others are two things. */
const [closeSums, farSums] = [0.75, 0.4];
/** Below, it may be an hour. */
const leastSum = 13;
/** "A hundred and eighty" is as telling as a day. */
const longNumber = 9;

function isChanged(material: Material, earlier: Choice, later: Choice, around: readonly Choice[]): boolean {
  const added = [...later.values].filter(([value]) => !earlier.values.has(value)).map(([, sort]) => sort);
  const gone = [...earlier.values].filter(
    ([value, sort]) => !later.values.has(value) && added.includes(sort),
  );
  if (gone.length === 0) return false;
  const isAnnounced = earlier.sentence.reading.does === 'decide';
  if (isAnnounced && !staysWith(earlier, later)) return false;
  const sums = [earlier, later].map(({ sentence }) => material.language.bareSumIn?.(sentence.text) ?? 0);
  const [less = 0, more = 0] = sums.sort((one, other) => one - other);
  // "A hundred and eighty it is." Much later: "One seventy, then." And not "two, then".
  if (less >= leastSum && less > more * closeSums) return true;
  if (less > 0 && less < more * farSums) return false;

  // There are many fives, but only one Friday.
  const isAmount = gone.every(([value, sort]) => sort === 'amount' && lengthOf(value) < longNumber);
  const from = later.sentence.turn - (isAmount ? discussionTurns / 2 : discussionTurns);
  const since = around.filter(({ sentence }) => sentence.turn >= Math.max(from, turnAfter(earlier)));
  const isNamed = since.some(({ values }) => gone.some(([value]) => values.has(value)));
  const isTakenUp = isAnnounced ? matterOf(later).length > 0 : takesUp(material, earlier, later);
  if (!isAmount) return isNamed || isTakenUp;
  // "Fifteen hundred" is one amount in two words.
  const isNamedInFull =
    gone.length > 1 && since.some(({ values }) => gone.every(([value]) => values.has(value)));
  return isNamedInFull || (isNamed && (isTakenUp || matterOf(earlier).length === 0));
}

/** Whether a sentence names nothing new besides a day or a price: "the party is on Saturday, then", "Saturday, then". */
function staysWith({ sentence }: Choice, later: Choice): boolean {
  const matter = matterOf(later);
  const shared = matter.filter(({ key }) => sentence.values.has(key));
  return matter.length === 0 || shared.length > matter.length / 2;
}

/** The first after the others have agreed. */
function turnAfter({ sentence }: Choice): number {
  return sentence.turn + replyWithinTurns + 1;
}

const longStem = 4;

/** Whether what led to the later one was about the same thing. */
function takesUp(material: Material, earlier: Choice, later: Choice): boolean {
  const { turn } = later.sentence;
  const from = Math.max(turn - discussionTurns, turnAfter(earlier));
  const discussion = material.sentences.filter((one) => one.turn >= from && one.turn <= turn);
  // "We open on the sixth." Later: "About the opening …"
  const isSaidAgain = ({ key }: Word) =>
    discussion.some(({ values }) =>
      [...values].some((value) => value === key || (key.length >= longStem && value.startsWith(key))),
    );
  const matter = matterOf(earlier);
  if (matter.length > 0) return matter.filter(isSaidAgain).length > matter.length / 2;

  // "When do we taste them? – Sunday, then." Later: "They aren't ready for the tasting. – Then the next Sunday."
  const first = earlier.sentence.turn;
  if (matterOf(later).length > 0 || turn - first > discussionTurns) return false;
  return saidBefore(material, earlier.sentence).some(
    (one) => one.turn >= first - replyWithinTurns * 2 && one.words.some(isSaidAgain),
  );
}
