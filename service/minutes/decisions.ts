// What was decided: seldom announced, mostly told by what a sentence does among its neighbours.
import { isConclusion } from './conclusions';
import {
  discussionTurns,
  haveCommon,
  isDiscussion,
  isOpenChoice,
  isWanted,
  replyTo,
  saidBefore,
  type Answer,
} from './exchange';
import type { Word } from './language/language';
import type { Material, Sentence } from './material';
import { contextOf, withItsMatter } from './quotes';
import { newNameIn } from './subjects';

export interface Decision {
  /** What was being talked about, where the words of the decision don't tell. */
  subject: string;
  decision: string;
  /** The sentence, after those that it takes to understand it. */
  said: Sentence[];
  reason: string;
  sentence: Sentence;
  /** What was said right before, where "then we take both" needs it. */
  before: Sentence[];
  evidence: Sentence[];
}

/** Who says more explains something. */
const longestDecision = 110;

export function decisionsOf(material: Material, leader: string, subjects: readonly string[]): Decision[] {
  const decisions: Decision[] = [];
  const countSigns = material.language.soundsDecided !== undefined && isDiscussion(material);
  for (const sentence of material.sentences) {
    const subject = subjects[sentence.index] ?? '';
    const decision = isHeading(material, sentence, subject)
      ? undefined
      : decisionOf(material, sentence, leader, countSigns);
    if (decision)
      addDecision(material, decisions, {
        ...decision,
        subject: needsSubject(material, decision, subject) ? subject : '',
      });
  }
  return decisions;
}

/** "The leftovers. How is it with the app?" */
function isHeading(material: Material, sentence: Sentence, subject: string): boolean {
  const named = newNameIn(material, sentence);
  const next = material.sentences[sentence.index + 1];
  const asksAboutIt = next?.turn === sentence.turn && material.language.isQuestion(next.text);
  return named !== '' && (named === subject || asksAboutIt);
}

/** "The seventeenth, then" does; "no dogs in the kitchen" may already be about something else. */
function needsSubject(material: Material, decision: Omit<Decision, 'subject'>, subject: string): boolean {
  const { sentence, before } = decision;
  const { language } = material;
  const namesIt = language.contentWords(subject).some(({ key }) => sentence.values.has(key));
  if (before.length === 0 || namesIt) return false;
  return (
    language.pointsBack(sentence.text) ||
    saidBefore(material, sentence).some((earlier) => haveCommon(earlier, sentence))
  );
}

function decisionOf(
  material: Material,
  sentence: Sentence,
  leader: string,
  countSigns: boolean,
): Omit<Decision, 'subject'> | undefined {
  const { reading, text } = sentence;
  const { language } = material;
  if (reading.does !== 'decide' && reading.does !== 'propose' && reading.does !== 'tell') return undefined;
  const namesEnough =
    reading.does === 'decide'
      ? sentence.words.length > 1 || sentence.values.size > 3
      : sentence.words.length > 3;
  const isClear = namesEnough && !language.pointsBack(text);
  const before = isClear ? [] : contextOf(material, sentence);
  if (reading.does === 'decide') {
    const { decision, reason } = reading;
    return { decision, said: [sentence], reason, sentence, before, evidence: [sentence] };
  }
  if (text.length > longestDecision || isGuess(material, sentence)) return undefined;
  const answer = replyTo(material, sentence);
  const isSettled = countSigns
    ? isConclusion(material, sentence, answer, leader)
    : isAgreed(material, sentence, answer);
  if (!isSettled) return undefined;
  return {
    decision: language.withoutLeadIn(text),
    said: countSigns ? withItsMatter(material, sentence) : [sentence],
    reason: '',
    sentence,
    before,
    evidence: [sentence, ...(answer && answer.reply !== 'other' ? [answer.sentence] : [])],
  };
}

/** "What do you get? – A hundred?" */
function isGuess(material: Material, sentence: Sentence): boolean {
  if (!material.language.isQuestion(sentence.text)) return false;
  const asked = [saidBefore(material, sentence).at(-1), material.sentences[sentence.index - 1]];
  return asked.some((one) => one?.reading.does === 'ask' && !one.reading.isChoice);
}

/** Where proposals are known by their form: the more one sounds like a conclusion, the less others have to say to it. */
function isAgreed(material: Material, sentence: Sentence, answer: Answer | undefined): boolean {
  const { reading, text } = sentence;
  if (reading.does !== 'propose' || answer?.reply === 'refuses') return false;
  if (isWanted(answer) && reading.as !== 'choice') return true;

  const before = saidBefore(material, sentence);
  if (reading.as === 'conclusion') return before.length > 0;
  // "What do you get? – A hundred?" is an answer.
  const last = before.at(-1)?.reading;
  const opened = before.findIndex(isOpenChoice);
  if (opened < 0 || (last?.does === 'ask' && !last.isChoice)) return false;
  if (isWanted(answer)) return true;
  if (reading.as === 'choice') {
    const isTakenUp = before.slice(opened).some((one) => haveCommon(one, sentence));
    return !material.language.isQuestion(text) && (isTakenUp || material.language.pointsBack(text));
  }
  // "I think we leave it. – Yeah, leave it."
  return answer?.reply === 'nods' && haveCommon(answer.sentence, sentence);
}

function addDecision(material: Material, decisions: Decision[], decision: Decision): void {
  const { words, values } = decision.sentence;
  const same = decisions.find(({ sentence }) => [...values].every((value) => sentence.values.has(value)));
  if (same && words.length > 0) {
    same.evidence.push(...decision.evidence);
    return;
  }
  const last = decisions.at(-1);
  const replaced = decisions.slice(0, -1).findIndex((earlier) => isReplaced(material, earlier, decision));
  if (replaced >= 0) decisions.splice(replaced, 1);
  const isNear = last && decision.sentence.turn - last.sentence.turn <= discussionTurns / 2;
  // Settled a moment ago, it is said again, or somebody could not live with it: the last word counts.
  if (
    isNear &&
    (isSameMatter(material, last, decision) ||
      (decision.sentence.words.length === 0 && wasRefused(material, last, decision)))
  ) {
    decisions[decisions.length - 1] = { ...decision, evidence: [...decision.evidence, ...last.evidence] };
    return;
  }
  if (last && isReplaced(material, last, decision)) decisions.pop();
  if (!decisions.some((earlier) => earlier.decision === decision.decision)) decisions.push(decision);
}

/** "Friday the 26th" takes the place of "Thursday the 25th", however long ago that was settled. */
function isReplaced(
  material: Material,
  { sentence: earlier }: Decision,
  { sentence: later }: Decision,
): boolean {
  const { sentences, language } = material;
  if (!language.choicesIn) return false;
  const [old, now] = [language.choicesIn(earlier.text), language.choicesIn(later.text)];
  const gone = [...old.keys()].filter((value) => !now.has(value));
  const added = [...now.keys()].filter((value) => !old.has(value));
  // "Ten euros, from the first" still holds when only the day is another.
  const isCovered = [...old.values()].every((sort) => [...now.values()].includes(sort));
  if (gone.length === 0 || added.length === 0 || !isCovered) return false;

  const areNamed = (values: readonly string[], some: readonly Sentence[]) =>
    some.some(({ text }) => values.some((value) => language.choicesIn?.(text).has(value)));
  const since = sentences
    .slice(earlier.index + 1, later.index + 1)
    .filter(({ turn }) => turn >= later.turn - discussionTurns);
  const before = saidBefore(material, earlier);
  const isSaidSince = ({ key }: Word) => since.some(({ values }) => values.has(key));
  const own = earlier.words.filter(({ key }) => !old.has(key));
  const isTakenUp =
    own.length > 0
      ? own.filter(isSaidSince).length >= own.length / 2
      : before.some(({ words }) => words.some(isSaidSince));
  if (isTakenUp && areNamed(gone, since)) return true;

  // "I would take the nineteenth. – No, the twelfth." Later: "We go on the nineteenth."
  const newDays = added.filter((value) => now.get(value) === 'day');
  const said = language.gist(later.text);
  if (language.contentWords(said).length === 0) return areNamed(newDays, before);
  // "It moves on the first." Later: "It moves on the second."
  const upTo = (text: string, [first = '']: Iterable<string>) =>
    text.slice(0, text.toLowerCase().indexOf(first));
  const start = upTo(said, now.keys());
  return language.contentWords(start).length > 0 && start === upTo(language.gist(earlier.text), old.keys());
}

/** What was only offered is settled by whatever takes it up; a conclusion stands, unless most of it is said again. */
function isSameMatter({ language }: Material, { sentence }: Decision, later: Decision): boolean {
  const values = language.valuesIn(sentence.line.text);
  const others = language.valuesIn(later.sentence.line.text);
  const shared = values.filter((value) => others.includes(value)).length;
  const { reading } = sentence;
  const isSettled = reading.does === 'decide' || (reading.does === 'propose' && reading.as !== 'offer');
  return shared > (isSettled ? Math.min(values.length, others.length) / 2 : 0);
}

function wasRefused({ sentences, language }: Material, { sentence }: Decision, later: Decision): boolean {
  return sentences
    .slice(sentence.index + 1, later.sentence.index)
    .some(({ turn, text }) => turn !== sentence.turn && language.reply(text) === 'refuses');
}
