// What somebody has to do: a promise counts, and a request when somebody takes it on.
import { endOfWork, instantOf, type FoundDate } from './dates';
import { haveCommon, isPromise, isWanted, replyTo, replyWithinTurns, sentencesInMind } from './exchange';
import { asDialogue, contextOf, explained, toldWith } from './quotes';
import type { Sort } from './language/language';
import { isMemo, nameOfSpeaker, type Material, type Sentence } from './material';
import type { Judgement } from './outcomes/judge';
import { capitalised, withoutStop } from './wording';

export interface Task {
  /** The same after the minutes are made anew, so that a to-do finds the task it came from. */
  taskId: string;
  owner: string;
  /** What is to be done; as it was said, where a few words of it would say something else. */
  action: string;
  /** The few words, which name no day or price that may have changed. */
  errand: string;
  /** The words of the action, to know them again. */
  keys: ReadonlySet<string>;
  due?: Date;
  /** Done already, as a ticked box in a note says. */
  done: boolean;
  sentence: Sentence;
  /** What was said right before, where the action alone doesn't tell what it is about. */
  before: Sentence[];
  evidence: Sentence[];
}

/** @param judged which turns hand out an errand; without it, the words of a sentence and the answer to it tell */
export function tasksOf(
  material: Material,
  subjects: readonly string[],
  judged: Judgement | undefined,
): Task[] {
  const tasks: Task[] = [];
  for (const sentence of material.sentences) {
    const subject = subjects[sentence.index] ?? '';
    const isSure = judged?.around.has(sentence) ?? false;
    const task = taskOf(material, sentence, subject, isSure);
    // "I'll cook it. I could do that in my sleep."
    const isAside = isSure && !isPromised(sentence) && tasks.at(-1)?.sentence.turn === sentence.turn;
    if (isAside) continue;
    const isMeant = task?.evidence.some((one) => judged?.around.has(one) || isReminder(one));
    if (!judged || isMeant) addTask(material, tasks, task);
    if (!task && judged?.telling.has(sentence) && !isToldAround(material, tasks, sentence, judged))
      addTask(material, tasks, asItWasSaid(material, sentence, subject));
  }
  const takenBack = material.sentences.filter(({ text }) => material.language.callsOff?.(text));
  return tasks
    .map((task) => corrected(material, task))
    .filter(
      (task, at) =>
        !takenBack.some((later) => isTakenBack(material, task, later)) &&
        !tasks.slice(at + 1, at + 1 + tasksInMind).some((later) => isTakenOver(task, later)),
    );
}

/** "I'll email it to her. – By post, she has no computer. – By post, then." */
function corrected(material: Material, task: Task): Task {
  const { sentence } = task;
  const { sentences, language } = material;
  const next = sentences.slice(sentence.index + 1, sentence.index + sentencesInMind);
  const objection = next.find(({ turn }) => turn === sentence.turn + 1);
  const correction = next.find(
    (one) => one.turn === sentence.turn + 2 && objection && firstWordsOf(one) === firstWordsOf(objection),
  );
  const isCorrected =
    isPromise(sentence) &&
    correction?.line.voice === sentence.line.voice &&
    objection !== undefined &&
    language.reply(objection.text) === 'other';
  if (!isCorrected) return task;
  const action = withoutStop(asDialogue(material, [...explained(material, sentence), correction]));
  return { ...task, action, errand: action, before: [] };
}

/** Up to the first pause. */
function firstWordsOf({ text }: Sentence): string {
  return text.toLowerCase().replace(/[,.!?，。！？].*$/s, '');
}

/** "I'll ring the plumber. – …" Later somebody else: "I'll ring the plumber, he's my cousin." */
function isTakenOver({ sentence, owner, evidence }: Task, later: Task): boolean {
  const isAnothers = owner !== '' && later.owner !== owner && later.sentence.turn > sentence.turn;
  // "Tam, can you drop it in? – I walk past there every morning."
  const isAnswered = evidence.some(({ line }) => nameOfSpeaker(line) === owner);
  const isNext = later.sentence.turn <= sentence.turn + replyWithinTurns;
  if (isAnothers && !isAnswered && isNext && haveCommon(sentence, later.sentence)) return true;
  return (
    isAnothers &&
    isPromise(later.sentence) &&
    ((sentence.words.length > 1 && isMostlySaidBy(sentence, later.sentence)) ||
      // "I'll ring him, Martin, you're away."
      (later.sentence.text.includes(`, ${owner.split(' ')[0]},`) && haveCommon(sentence, later.sentence)))
  );
}

/** "About the scouts, I can't do it after all." "Tom, don't write to them, I'll phone." */
function isTakenBack({ sentences, language, nameOf }: Material, task: Task, later: Sentence): boolean {
  if (later.turn <= task.sentence.turn || !task.owner) return false;
  const called = language.namesIn(later.text).map(nameOf);
  const isOwn = language.callsOff?.(later.text) === 'speaker';
  // "Don't order the cake, my mother bakes one."
  const isNamed = task.evidence.some(({ words }) => words.some(({ key }) => later.values.has(key)));
  const isTheirs = isOwn
    ? nameOfSpeaker(later.line) === task.owner
    : later.text.includes(task.owner) || called.includes(task.owner) || (called.length === 0 && isNamed);
  if (!isTheirs) return false;
  // "The prizes, Kiki. – I'll have a look." Later: "I can't get the prizes."
  const explaining = task.action === task.errand ? [] : language.contentWords(task.action);
  const words = [...task.evidence.flatMap((one) => one.words), ...explaining];
  const things = words.filter(({ isThing, shown }) => (isThing || !isOwn) && !nameOf(shown));
  const around = sentences
    .slice(Math.max(0, later.index - sentencesInMind), later.index + sentencesInMind)
    .filter(({ turn }) => Math.abs(turn - later.turn) <= 1);
  return things.some(({ key }) => around.some(({ values }) => values.has(key)));
}

function isPromised({ reading }: Sentence): boolean {
  return reading.does === 'task' && reading.settled;
}

/** "Don't forget to sign the form." "We have to submit it by Thursday." */
function isReminder({ reading }: Sentence): boolean {
  return reading.does === 'task' && reading.owner.who === 'nobody';
}

/** Another sentence of the same turn says what is to be done, this one only says yes to it, or the next to speak takes it on. */
function isToldAround(
  { sentences, language }: Material,
  tasks: readonly Task[],
  { index, turn, text }: Sentence,
  { around }: Judgement,
): boolean {
  const isNext = sentences
    .slice(index + 1, index + sentencesInMind)
    .some((one) =>
      one.turn === turn ? one.reading.does === 'task' : one.turn === turn + 1 && around.has(one),
    );
  const from = language.pointsBack(text) ? turn - 1 : turn;
  return isNext || tasks.some(({ evidence }) => evidence.some((one) => one.turn >= from));
}

/** An errand whose words nobody could foresee: "the cake's on me". */
function asItWasSaid(material: Material, sentence: Sentence, subject: string): Task {
  const { language, nameOf } = material;
  const task = taskWith(material, sentence, subject, sentence.text);
  if (!language.isQuestion(sentence.text)) return task(nameOfSpeaker(sentence.line));
  // "Marisol, could you sit with her on Monday?"
  const called = language.namesIn(sentence.text).flatMap((name) => nameOf(name) ?? [])[0];
  const answer = replyTo(material, sentence, called)?.sentence;
  return task(called ?? nameOfSpeaker(answer?.line ?? sentence.line), answer);
}

function taskWith(material: Material, sentence: Sentence, subject: string, action: string) {
  const due = dueDateOf(material, sentence, action);
  const errand = due ? withoutDate(material, action) : action;
  const words = wordsOf(material, sentence, errand, subject);
  return (owner: string, accepted?: Sentence): Task => ({
    taskId: taskIdOf(sentence),
    owner,
    ...words,
    errand,
    keys: new Set(keysOf(material, sentence, words.action)),
    due: due && instantOf(due.day, due.minutes ?? endOfWork, material.timeZone),
    done: sentence.line.mark === 'done',
    sentence,
    evidence: accepted ? [sentence, accepted] : [sentence],
  });
}

/** @param isSure that it is an errand, whatever the answer is */
function taskOf(material: Material, sentence: Sentence, subject: string, isSure: boolean): Task | undefined {
  const { reading, line } = sentence;
  if (reading.does !== 'task') return undefined;
  const { owner, settled, action } = reading;
  const task = taskWith(material, sentence, subject, action);
  const due = dueDateOf(material, sentence, action);

  const answer = replyTo(material, sentence, owner.who === 'person' ? owner.name : undefined);
  if (owner.who === 'speaker') {
    // "I'll write to them. – No, let me."
    const reply = answer ? turnOf(material, answer.sentence) : [];
    if (answer?.reply === 'refuses' && reply[0] === answer.sentence && reply.some(isPromise))
      return undefined;
    // "Can you come on Sunday? – I have to work on Sunday."
    const isExcuse =
      material.language.reply(sentence.text) === 'refuses' && !material.language.pointsBack(action);
    if (!isSure && !settled && !isMemo(material) && isExcuse) return undefined;
    // "I'm there on Sunday, I could fetch it."
    const isDated = material.language.findDates(sentence.text, material.spokenOn).length > 0;
    // "I could do the music. – No, Tom."
    const isAsked = answer?.reply !== 'refuses' && asksBefore(material, sentence);
    return isSure || settled || due || isDated || isWanted(answer) || isMemo(material) || isAsked
      ? task(nameOfSpeaker(line))
      : undefined;
  }
  if (answer?.reply === 'refuses') return undefined;
  const promise = answer && turnOf(material, answer.sentence).find((one) => takesOn(material, one, sentence));
  // Who is called by name and says anything but no means yes: "Tom, can you …? – Straight after this."
  const isAnswered =
    answer !== undefined &&
    (answer.reply !== 'other' ||
      (owner.who === 'person' && !material.language.isQuestion(answer.sentence.text)));
  const isTaken = promise !== undefined || isAnswered || (isSure && answer !== undefined);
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

/** A Chinese word is as much as two, and its little verbs don't count. */
const wordsThatSayEnough = { spaced: 4, dense: 2 };

/** "Bring the test back" is clear to those who were there; a memo or a list is one's own. */
function saysEnough(material: Material, { line }: Sentence, action: string): boolean {
  const { language } = material;
  if (language.pointsBack(action)) return false;
  const isTalk = line.voice !== '' && !line.mark && !isMemo(material);
  const enough = wordsThatSayEnough[language.wordSpace ? 'spaced' : 'dense'];
  return !isTalk || language.contentWords(action).length >= enough;
}

/** "Order the almonds"; where such a title would say too little, it is what was said: "The form is forty pages. I'll fill it in." */
function wordsOf(
  material: Material,
  sentence: Sentence,
  errand: string,
  subject: string,
): Pick<Task, 'action' | 'before'> {
  const isOnesOwn = sentence.line.mark !== undefined || isMemo(material);
  const context = saysEnough(material, sentence, errand) ? [] : contextOf(material, sentence);
  if (isOnesOwn || material.language.standsAlone?.(errand) !== false)
    return { action: errand, before: context };
  // "Yeah, no problem."
  const explaining = sentence.words.length > 1 ? explained(material, sentence) : toldWith(material, sentence);
  // What was announced is a decision, and no part of the errand that follows from it.
  const said = explaining.slice(explaining.findLastIndex(({ reading }) => reading.does === 'decide') + 1);
  const quote = withoutStop(asDialogue(material, said));
  if (said.length > 1)
    return { action: quote, before: context.every((one) => said.includes(one)) ? [] : context };
  // "Offline maps: I'll test that on the old phones"
  return { action: subject ? `${capitalised(subject)}: ${quote}` : quote, before: context };
}

function turnOf({ sentences }: Material, { index, turn }: Sentence): Sentence[] {
  let [start, end] = [index, index + 1];
  while (sentences[start - 1]?.turn === turn) start -= 1;
  while (sentences[end]?.turn === turn) end += 1;
  return sentences.slice(start, end);
}

/** "I'll do it", or the same in other words; "and I'll call Anna" is one thing more. */
function takesOn({ language }: Material, promise: Sentence, task: Sentence): boolean {
  const { reading } = promise;
  if (reading.does !== 'task' || !isPromise(promise)) return false;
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
function addTask(material: Material, tasks: Task[], task: Task | undefined): void {
  if (!task) return;
  const { reading } = task.sentence;
  const action = reading.does === 'task' ? reading.action : task.errand;
  const says = keysOf(material, task.sentence, withoutDate(material, action));
  const earlier = tasks.slice(-tasksInMind).findLast((one) => isSaidAgain(one, task, says));
  if (!earlier) {
    if (task.action) tasks.push(task);
    return;
  }
  earlier.owner ||= task.owner;
  earlier.due = task.due ?? earlier.due;
  earlier.evidence.push(...task.evidence);
}

/** Whether a task that says so much in words of its own was among the tasks before. */
function isSaidAgain(earlier: Task, { owner, sentence }: Task, says: readonly string[]): boolean {
  if (earlier.owner && owner && earlier.owner !== owner) return false;
  if (earlier.evidence.includes(sentence)) return true;
  if (sentence.words.length > 1 && isMostlySaidBy(earlier.sentence, sentence))
    if (isMostlySaidBy(sentence, earlier.sentence)) return true;
  // "I'll write it. You'll have it on Tuesday." "Ring the school back, please. – … – I still have to ring the school."
  const isNear = sentence.line.voice !== '' && sentence.turn - earlier.sentence.turn <= replyWithinTurns;
  return says.length > 1 ? says.every((key) => earlier.keys.has(key)) : isNear && says.length === 0;
}

/** In a list, things that sound alike are two all the same. */
function keysOf({ language }: Material, { line }: Sentence, text: string): string[] {
  return line.voice ? language.contentWords(text).map(({ key }) => key) : [];
}

/** "Can you do it on Monday the 18th? – Sure, I'll do it on Monday." */
function dueDateOf(material: Material, sentence: Sentence, action: string): FoundDate | undefined {
  const date = dateIn(material, sentence, action);
  if (date?.precision !== 'day') return date;
  const said = sentence.text.toLowerCase();
  const asked = material.sentences
    .slice(Math.max(0, sentence.index - sentencesInMind), sentence.index)
    .filter(({ turn }) => turn === sentence.turn - 1)
    .flatMap(({ text }) =>
      material.language.findDates(text, material.spokenOn).filter(({ start, end }) => {
        const words =
          text
            .slice(start, end)
            .toLowerCase()
            .match(/\p{L}{4,}/gu) ?? [];
        return words.some((word) => said.includes(word));
      }),
    );
  return asked.find(({ day }) => day > date.day && (day - date.day) % daysOfWeek === 0) ?? date;
}

const daysOfWeek = 7;

function dateIn(
  material: Material,
  { text, index, turn, reading }: Sentence,
  action: string,
): FoundDate | undefined {
  const find = (words: string) => {
    const dates = material.language
      .findDates(words, material.spokenOn)
      .filter(({ day, precision }) => day >= material.spokenOn && precision !== 'year')
      // "I'll tell them that it's the 26th" names no day for telling them.
      .filter(({ deadline, precision }) => reading.does === 'task' || deadline || precision === 'day');
    return dates.find(({ deadline }) => deadline) ?? dates[0];
  };
  const start = text.toLowerCase().indexOf(action.toLowerCase());
  const next = material.sentences[index + 1];
  // "I'll put it up on the board. Tomorrow, when I'm in."
  const after = next?.turn === turn && next.words.length === 0 ? next.text : '';
  const before = start > 0 ? text.slice(0, start) : '';
  const isPromised = reading.does === 'task' && reading.owner.who === 'speaker';
  if (!isPromised) return find(action) ?? find(before) ?? find(after);
  // "He isn't here today, I'll have it washed" names no day for it.
  const clause = before.split(/[,;，；]/).at(-1) ?? '';
  const dates = [find(action), find(clause), find(after)].filter((one) => one !== undefined);
  // "I'll ring her tomorrow, so that she comes this week."
  const date = dates.find(({ precision }) => precision !== 'span') ?? dates[0];
  return date && isOfEvent(material, text, date) ? undefined : date;
}

/** "On Saturday", when the feast is on Saturday the fourteenth. */
function isOfEvent(
  { sentences, language, spokenOn }: Material,
  said: string,
  { day, precision, deadline }: FoundDate,
): boolean {
  if (deadline || precision !== 'day') return false;
  const named = language.choicesIn?.(said) ?? new Map<string, Sort>();
  const isNamedIn = (text: string) =>
    [...(language.choicesIn?.(text) ?? [])].some(([value, sort]) => sort === 'day' && named.has(value));
  return sentences.some(
    ({ text }) =>
      isNamedIn(text) &&
      language.findDates(text, spokenOn).some((other) => other.precision === 'date' && other.day > day),
  );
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
