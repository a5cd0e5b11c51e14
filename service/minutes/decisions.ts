// What was decided: seldom announced, mostly told by what a sentence does among its neighbours.
import { isConclusion } from './conclusions';
import {
  acceptanceOf,
  discussionTurns,
  haveCommon,
  isDiscussion,
  isOpenChoice,
  isWanted,
  replyTo,
  saidBefore,
  type Answer,
} from './exchange';
import type { Sort } from './language/language';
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
  if (before.length === 0 || namesIt || language.isQuestion(sentence.text)) return false;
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
    ? isConclusion(material, sentence, leader)
    : isAgreed(material, sentence, answer);
  if (!isSettled) return undefined;
  const decision = language.withoutLeadIn(text);
  const acceptance = countSigns ? acceptanceOf(material, sentence) : undefined;
  const reply = acceptance ?? (answer?.reply === 'other' ? undefined : answer?.sentence);
  // "What about nine euros?" names what was decided; "would ten pounds hurt anybody?" doesn't without its answer.
  const isAsked =
    acceptance && sentence.words.length > 0 && language.isQuestion(text) && language.gist(text) === decision;
  return {
    decision,
    said: isAsked ? [sentence, acceptance] : countSigns ? withItsMatter(material, sentence) : [sentence],
    reason: '',
    sentence,
    before,
    evidence: reply ? [sentence, reply] : [sentence],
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

/** The last word on each matter: "We deliver on the second … The ninth, then" is one decision, whose day was changed. */
export function lastWords(
  { language }: Material,
  decisions: readonly Decision[],
  changes: ReadonlyMap<Sentence, Sentence>,
): Decision[] {
  const lasts = new Set(decisions.map(({ sentence }) => changes.get(sentence) ?? sentence));
  return [...lasts]
    .filter((last) => !changes.has(last))
    .sort((one, other) => one.index - other.index)
    .map((last) => {
      const first = decisions.find(({ sentence }) => changes.get(sentence) === last);
      const settled = decisions.find(({ sentence }) => sentence === last);
      const said = settled?.said.filter((one) => !isOutdated(one, last)) ?? [last];
      if (!first) return { ...settled!, said };
      const decision = settled ?? {
        ...first,
        decision: last.text,
        sentence: last,
        before: [],
        evidence: [last],
      };
      const subject = decision.subject || first.subject;
      return { ...decision, subject, said: [...unsaidBy(last, first), ...said] };
    });

  /** "Lisbon is fine, fifty each. … Lisbon, then." Later: "Seventy each." */
  function isOutdated(one: Sentence, last: Sentence): boolean {
    const change = changes.get(one);
    return change !== undefined && (one.turn === last.turn || change.index > last.index);
  }
  /** What was settled first, as far as the last word leaves it out. */
  function unsaidBy(last: Sentence, { sentence, said }: Decision): Sentence[] {
    const sorts = [...choicesIn(last).values()];
    // "On the nineteenth, at seven." Later: "Half past seven."
    const isWhole = [...choicesIn(sentence).values()].every((sort) => sorts.includes(sort));
    if (isWhole && namesMatter(last)) return [];
    // "We take the pottery place. Thursday the fifteenth." Later: "The twenty-second."
    return !isWhole || namesMatter(sentence)
      ? [sentence]
      : said.filter((one) => !changes.has(one) && namesMatter(one) && soundsDecided(one));
  }
  function soundsDecided({ text }: Sentence): boolean {
    return (language.soundsDecided?.(text) ?? 0) > 0;
  }
  function namesMatter(sentence: Sentence): boolean {
    return sentence.words.some(({ key }) => !choicesIn(sentence).has(key));
  }
  function choicesIn({ text }: Sentence): ReadonlyMap<string, Sort> {
    return language.choicesIn?.(text) ?? new Map<string, Sort>();
  }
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
