// What was decided: seldom announced, mostly told by what is said around it.
import {
  discussionTurns,
  haveCommon,
  isOpenChoice,
  isWanted,
  replyTo,
  saidBefore,
  sentencesInMind,
  type Answer,
} from './exchange';
import type { Material, Sentence } from './material';
import type { Judgement } from './outcomes/judge';
import { contextOf, toldWith } from './quotes';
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

/** Sentences before one that says nothing by itself. */
const mostExplaining = 2;

/** @param judged which turns settle something; without it, only what is announced or agreed to does */
export function decisionsOf(
  material: Material,
  subjects: readonly string[],
  judged: Judgement | undefined,
): Decision[] {
  const decisions: Decision[] = [];
  for (const sentence of material.sentences) {
    const subject = subjects[sentence.index] ?? '';
    const decision = isHeading(material, sentence, subject)
      ? undefined
      : decisionOf(material, sentence, judged);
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
  const { sentence, before, said } = decision;
  const { language } = material;
  // "Move it to the first walk. – Let's do that."
  if (said.length > 1 && sentence.values.size === 0) return false;
  const namesIt = language.contentWords(subject).some(({ key }) => sentence.values.has(key));
  if (before.length === 0 || namesIt || language.isQuestion(sentence.text)) return false;
  return (
    language.pointsBack(sentence.text) ||
    saidBefore(material, sentence).some((earlier) => haveCommon(earlier, sentence))
  );
}

function decisionOf(
  material: Material,
  sentence: Sentence,
  judged: Judgement | undefined,
): Omit<Decision, 'subject'> | undefined {
  const { reading, text } = sentence;
  const { language } = material;
  const namesEnough =
    reading.does === 'decide'
      ? sentence.words.length > 1 || sentence.values.size > 3
      : sentence.words.length > 3;
  const isClear = namesEnough && !language.pointsBack(text);
  const isAnnounced = reading.does === 'decide';
  const before = isClear && (isAnnounced || !judged) ? [] : contextOf(material, sentence);
  if (reading.does === 'decide') {
    const { decision, reason } = reading;
    return { decision, said: [sentence], reason, sentence, before, evidence: [sentence] };
  }
  const answer = replyTo(material, sentence);
  if (!(judged ? judged.telling.has(sentence) : isAgreed(material, sentence, answer))) return undefined;
  const decision = language.withoutLeadIn(text);
  const reply = answer?.reply === 'other' ? undefined : answer?.sentence;
  // "What about nine euros?" names what was decided; "would ten pounds hurt anybody?" doesn't without its answer.
  const isAsked = !judged && answer && language.isQuestion(text) && language.gist(text) === decision;
  const said = isAsked ? [sentence, answer.sentence] : judged ? toldWith(material, sentence) : [sentence];
  // "All right."
  if (said.every(({ words }) => words.length === 0)) said.unshift(...before.slice(-mostExplaining));
  return {
    decision,
    said,
    reason: '',
    sentence,
    before,
    evidence: [...new Set([sentence, ...said, ...(reply ? [reply] : [])])],
  };
}

/** "Let's freeze it on the 21st. – Sounds good. – No, I can't on the 21st." */
function isRefusedSoon({ sentences, language }: Material, { index, turn }: Sentence): boolean {
  return sentences
    .slice(index + 1, index + 1 + sentencesInMind)
    .some(
      (one) =>
        one.turn > turn && one.turn <= turn + discussionTurns / 2 && language.reply(one.text) === 'refuses',
    );
}

/** "What do you get? – A hundred?" */
function isGuess(material: Material, sentence: Sentence): boolean {
  if (!material.language.isQuestion(sentence.text)) return false;
  const asked = [saidBefore(material, sentence).at(-1), material.sentences[sentence.index - 1]];
  return asked.some((one) => one?.reading.does === 'ask' && !one.reading.isChoice);
}

/** Who says more explains something. */
const longestDecision = 110;

/** Where proposals are known by their form: the more one sounds like a conclusion, the less others have to say to it. */
function isAgreed(material: Material, sentence: Sentence, answer: Answer | undefined): boolean {
  const { reading, text } = sentence;
  if (reading.does !== 'propose' || answer?.reply === 'refuses' || text.length > longestDecision)
    return false;
  if (isGuess(material, sentence) || isRefusedSoon(material, sentence)) return false;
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
  const last = decisions.at(-1);
  const isNear = last && decision.sentence.turn - last.sentence.turn <= discussionTurns / 2;
  const isIn = (other: Decision) => [...values].every((value) => other.sentence.values.has(value));
  const same = decisions.find(isIn);
  if (same && words.length > 0) {
    same.evidence.push(...decision.evidence);
    return;
  }
  // "We've decided to go by train. – Then that's settled."
  const isOnlyAnnounced = decision.sentence.reading.does === 'decide' && values.size === 0;
  if (last && isOnlyAnnounced && decision.sentence.turn - last.sentence.turn <= 1) {
    last.evidence.push(...decision.evidence);
    return;
  }
  // Settled a moment ago, it is said again, or somebody could not live with it: the last word counts.
  if (
    isNear &&
    (isSameMatter(material, last, decision) ||
      (words.length === 0 && values.size > 0 && (isIn(last) || wasRefused(material, last, decision))))
  ) {
    // "We've decided to open on the sixth. – We can't. – The seventh, then."
    const whole =
      words.length === 0 && last.sentence.reading.does === 'decide'
        ? { subject: '', said: [...last.said, ...decision.said] }
        : {};
    const evidence = [...decision.evidence, ...last.evidence];
    decisions[decisions.length - 1] = { ...decision, ...whole, evidence };
    return;
  }
  if (!decisions.some((earlier) => earlier.decision === decision.decision)) decisions.push(decision);
}

/** What was only offered is settled by whatever takes it up; a conclusion stands, unless most of it is said again. */
function isSameMatter({ language }: Material, { sentence, decision }: Decision, later: Decision): boolean {
  const { reading } = sentence;
  const isAnnounced = reading.does === 'decide';
  const values = language.valuesIn(isAnnounced ? decision : sentence.line.text);
  const others = language.valuesIn(isAnnounced ? later.decision : later.sentence.line.text);
  const shared = values.filter((value) => others.includes(value)).length;
  // After "we've decided to paint the hall", "the hall is open on Friday" is another matter.
  if (isAnnounced) return shared > Math.max(values.length, others.length) / 2;
  const isSettled = reading.does !== 'propose' || reading.as !== 'offer';
  return shared > (isSettled ? Math.min(values.length, others.length) / 2 : 0);
}

function wasRefused({ sentences, language }: Material, { sentence }: Decision, later: Decision): boolean {
  return sentences
    .slice(sentence.index + 1, later.sentence.index)
    .some(({ turn, text }) => turn !== sentence.turn && language.reply(text) === 'refuses');
}
