// What the sentences come to together: a request counts when somebody takes it on, a proposal when somebody agrees.
import { endOfWork, instantOf, type FoundDate } from './dates';
import type { Reading, Reply } from './language/language';
import { isMemo, nameOfSpeaker, type Material, type Sentence } from './material';
import { isRealName } from './people';
import { capitalised, lengthOf } from './wording';

export interface Task {
  /** The same after the minutes are made anew, so that a to-do finds the task it came from. */
  taskId: string;
  owner: string;
  action: string;
  due?: Date;
  /** Done already, as a ticked box in a note says. */
  done: boolean;
  sentence: Sentence;
  /** What was said right before, where "it" or "him" needs it. */
  before: Sentence[];
  evidence: Sentence[];
}

export interface Decision {
  decision: string;
  reason: string;
  sentence: Sentence;
  /** What was said right before, where "then we take both" needs it. */
  before: Sentence[];
  evidence: Sentence[];
}

export interface Warning {
  of: 'risk' | 'blocker';
  sentence: Sentence;
}

export interface Findings {
  tasks: Task[];
  decisions: Decision[];
  warnings: Warning[];
}

/** More than a day of meetings has. A page that shows thousands of boxes to tick would not open. */
const mostOfAKind = 500;
/** After so many others have spoken, a reply answers something else. */
const replyWithinTurns = 2;
/** So far back stands what a conclusion ends. */
const discussionTurns = 8;
const contextLength = 100;
/** Whoever speaks for long has left behind what was asked before. */
const sentencesInMind = 30;
/** Who says more explains something. */
const longestDecision = 160;

const mayDecide = new Set<Reading['does']>(['decide', 'propose', 'tell']);

export function findingsOf(material: Material): Findings {
  const findings: Findings = { tasks: [], decisions: [], warnings: [] };
  for (const sentence of material.sentences) {
    const { reading } = sentence;
    if (reading.does === 'task') addTask(findings.tasks, taskOf(material, sentence));
    if (mayDecide.has(reading.does))
      addDecision(material, findings.decisions, decisionOf(material, sentence));
    if (reading.does === 'warn') findings.warnings.push({ of: reading.of, sentence });
  }
  for (const found of Object.values(findings)) found.splice(mostOfAKind);
  return findings;
}

function taskOf(material: Material, sentence: Sentence): Task | undefined {
  const { reading, line } = sentence;
  if (reading.does !== 'task') return undefined;
  const { owner, settled, action } = reading;
  const due = dueDateOf(material, sentence, action);
  const task = (name: string, accepted?: Sentence): Task => ({
    taskId: taskIdOf(sentence),
    owner: name,
    action: due ? withoutDate(material, action) : action,
    due: due && instantOf(due.day, due.minutes ?? endOfWork, material.timeZone),
    done: line.mark === 'done',
    sentence,
    before: material.language.pointsBack(action) ? contextOf(material, sentence) : [],
    evidence: accepted ? [sentence, accepted] : [sentence],
  });

  const answer = replyTo(material, sentence, owner.who === 'person' ? owner.name : undefined);
  if (owner.who === 'speaker') {
    const isWanted = answer?.reply === 'agrees' || answer?.reply === 'consents';
    return settled || due || isWanted || isMemo(material) || asksBefore(material, sentence)
      ? task(nameOfSpeaker(line))
      : undefined;
  }
  if (answer?.reply === 'refuses') return undefined;
  const promise =
    answer && restOfTurn(material, answer.sentence).find((one) => takesOn(material, one, sentence));
  const isTaken = promise !== undefined || (answer !== undefined && answer.reply !== 'other');
  // "Yes, and I'll also write the agenda" is a task of its own.
  const accepted = promise ?? (answer?.sentence.reading.does === 'task' ? undefined : answer?.sentence);
  // "Buy stamps" in a memo, and "please send me your addresses by the 20th" to everybody, wait for no answer.
  const isForAll =
    settled || ((due !== undefined || isMemo(material)) && !material.language.isQuestion(sentence.text));
  if (owner.who === 'person') return isTaken || isForAll ? task(owner.name, accepted) : undefined;
  const isTakenOn = owner.who === 'listener' ? isTaken : promise !== undefined;
  if (isTakenOn) return task(nameOfSpeaker(answer!.sentence.line), accepted);
  return isForAll ? task('') : undefined;
}

function restOfTurn({ sentences }: Material, { index, turn }: Sentence): Sentence[] {
  const rest: Sentence[] = [];
  for (let at = index; sentences[at]?.turn === turn; at += 1) rest.push(sentences[at]!);
  return rest;
}

/** "I'll do it", or the same in other words; "and I'll call Anna" is one thing more. */
function takesOn({ language }: Material, promise: Sentence, task: Sentence): boolean {
  const { reading } = promise;
  if (reading.does !== 'task' || reading.owner.who !== 'speaker') return false;
  return language.pointsBack(reading.action) || isMostlySaidBy(task, promise);
}

/** Whether half of the words of the first are in the second. */
function isMostlySaidBy(one: Sentence, other: Sentence): boolean {
  const words = new Set(other.words.map(({ key }) => key));
  const shared = one.words.filter(({ key }) => words.has(key)).length;
  return shared > one.words.length / 2;
}

/** Somebody else has just asked, or said that it has to be done. */
function asksBefore({ sentences }: Material, { index, line, turn }: Sentence): boolean {
  const before = sentences
    .slice(Math.max(0, index - sentencesInMind), index)
    .findLast((one) => one.turn !== turn);
  if (!before || before.turn < turn - 1 || before.line.voice === line.voice) return false;
  return before.reading.does === 'ask' || before.reading.does === 'task';
}

function taskIdOf({ line: { place }, offset }: Sentence): string {
  const where = place.in === 'transcript' ? place.segmentId : String(place.offset);
  return offset > 0 ? `task-${where}-${offset}` : `task-${where}`;
}

/** Who says a task again has not named a hundred others since. */
const tasksInMind = 100;

/** The same task said again adds its evidence, and its date when the first had none. */
function addTask(tasks: Task[], task: Task | undefined): void {
  if (!task) return;
  const earlier = tasks.slice(-tasksInMind).findLast(({ owner, sentence, evidence }) => {
    if (owner && task.owner && owner !== task.owner) return false;
    if (evidence.includes(task.sentence)) return true;
    return (
      task.sentence.words.length > 1 &&
      isMostlySaidBy(sentence, task.sentence) &&
      isMostlySaidBy(task.sentence, sentence)
    );
  });
  if (!earlier) {
    tasks.push(task);
    return;
  }
  earlier.owner ||= task.owner;
  earlier.due = task.due ?? earlier.due;
  earlier.evidence.push(...task.evidence);
}

function dueDateOf(material: Material, { text }: Sentence, action: string): FoundDate | undefined {
  const find = (words: string) => {
    const dates = material.language
      .findDates(words, material.spokenOn)
      .filter(({ day, precision }) => day >= material.spokenOn && precision !== 'year');
    return dates.find(({ deadline }) => deadline) ?? dates[0];
  };
  const start = text.toLowerCase().indexOf(action.toLowerCase());
  return find(action) ?? (start > 0 ? find(text.slice(0, start)) : undefined);
}

/** The date has a field of its own; in the middle of the words it stays, since they would not hold together. */
function withoutDate({ language, spokenOn }: Material, action: string): string {
  const date = language
    .findDates(action, spokenOn)
    .find(({ start, end }) => start === 0 || end === action.length);
  if (!date) return action;
  const rest = (action.slice(0, date.start) + action.slice(date.end)).replace(/^[\s,，、]+|[\s,，、]+$/g, '');
  return capitalised(rest);
}

function decisionOf(material: Material, sentence: Sentence): Decision | undefined {
  const { reading, text } = sentence;
  const { language } = material;
  const namesEnough = sentence.words.length > 1 || language.valuesIn(text).length > 3;
  const isClear = namesEnough && !language.pointsBack(text);
  const before = isClear ? [] : contextOf(material, sentence);
  if (reading.does === 'decide')
    return { decision: reading.decision, reason: reading.reason, sentence, before, evidence: [sentence] };
  const answer = replyTo(material, sentence);
  if (answer?.reply === 'refuses' || !isSettled(material, sentence, answer)) return undefined;
  return {
    decision: language.withoutLeadIn(text),
    reason: '',
    sentence,
    before,
    evidence: [sentence, ...(answer && answer.reply !== 'other' ? [answer.sentence] : [])],
  };
}

/** The more a sentence sounds like the end of a discussion, the less others have to say to it. */
function isSettled(material: Material, sentence: Sentence, answer: Answer | undefined): boolean {
  const { reading, text } = sentence;
  const isWanted = answer?.reply === 'consents' || answer?.reply === 'agrees';
  if (text.length > longestDecision || (reading.does !== 'propose' && answer?.reply !== 'consents'))
    return false;
  const isSentence = reading.does === 'propose' && reading.as !== 'choice';
  if (isSentence && isWanted) return true;

  const before = saidBefore(material, sentence);
  const opened = before.findIndex(isOpenChoice);
  if (reading.does !== 'propose') return opened >= 0 && isLastOfTurn(material, sentence);
  const isTakenUp = (earlier: readonly Sentence[]) =>
    earlier.some((one) => haveCommon(material, one, sentence)) || material.language.pointsBack(text);
  if (reading.as === 'conclusion') return answer?.reply === 'nods' || isTakenUp(before);
  // "What do you get? – A hundred?" is an answer.
  const last = before.at(-1)?.reading;
  if (opened < 0 || (last?.does === 'ask' && !last.isChoice)) return false;
  if (isWanted) return true;
  if (reading.as === 'choice') return !material.language.isQuestion(text) && isTakenUp(before.slice(opened));
  // "I think we leave it. – Yeah, leave it."
  return answer?.reply === 'nods' && haveCommon(material, answer.sentence, sentence);
}

/** "I don't mind. Blue. – Deal." is a deal about the last word. */
function isLastOfTurn({ sentences, language }: Material, { index, turn, text }: Sentence): boolean {
  return sentences[index + 1]?.turn !== turn && language.reply(text) === 'other';
}

function isOpenChoice({ reading }: Sentence): boolean {
  return reading.does === 'propose' || (reading.does === 'ask' && reading.isChoice);
}

/** By others, in the last minute. */
function saidBefore({ sentences }: Material, { index, turn }: Sentence): Sentence[] {
  return sentences
    .slice(Math.max(0, index - sentencesInMind), index)
    .filter((one) => one.turn >= turn - discussionTurns && one.turn !== turn);
}

function haveCommon({ language }: Material, one: Sentence, other: Sentence): boolean {
  const values = new Set(language.valuesIn(one.text));
  return language.valuesIn(other.text).some((value) => values.has(value));
}

/** As much of what was said before as one reads to know what "it" is. */
function contextOf({ sentences }: Material, { index, turn }: Sentence): Sentence[] {
  const context: Sentence[] = [];
  let length = 0;
  for (let at = index - 1; at >= 0 && length < contextLength; at -= 1) {
    const before = sentences[at]!;
    if (before.turn < turn - discussionTurns) break;
    context.unshift(before);
    length += lengthOf(before.text);
  }
  return context;
}

function addDecision(material: Material, decisions: Decision[], decision: Decision | undefined): void {
  if (!decision) return;
  const last = decisions.at(-1);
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
  if (!decisions.some((earlier) => earlier.decision === decision.decision)) decisions.push(decision);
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

interface Answer {
  reply: Reply;
  sentence: Sentence;
}

/** How the next to speak took it; with a name, how that person did. */
function replyTo({ sentences, language }: Material, sentence: Sentence, by?: string): Answer | undefined {
  // The next line of a text is no reply.
  if (sentence.line.place.in === 'text' && !sentence.line.voice) return undefined;
  for (let index = sentence.index + 1; index < sentences.length; index += 1) {
    const next = sentences[index];
    if (!next || next.turn > sentence.turn + replyWithinTurns) return undefined;
    if (next.turn === sentence.turn || (next.line.voice && next.line.voice === sentence.line.voice)) continue;
    if (by && isRealName(nameOfSpeaker(next.line)) && nameOfSpeaker(next.line) !== by) continue;
    const reply = language.reply(next.text);
    // "Ugh. Fine."
    const second = sentences[index + 1];
    if (reply === 'other' && second?.turn === next.turn)
      return { reply: language.reply(second.text), sentence: second };
    return { reply, sentence: next };
  }
  return undefined;
}

/** As many whole sentences as there is room for. */
export function joined(
  { language }: Pick<Material, 'language'>,
  sentences: readonly Pick<Sentence, 'text'>[],
  length: number,
): string {
  let text = '';
  for (const sentence of sentences) {
    // Recognisers leave out the full stops, without which two sentences read as one.
    const ends = /[.!?。！？…:：;；]["'”’」』)]*$/.test(text);
    const stop = language.wordSpace ? '. ' : '。';
    const longer = text ? text + (ends ? language.wordSpace : stop) + sentence.text : sentence.text;
    if (text && longer.length > length) break;
    text = longer;
  }
  return text;
}
