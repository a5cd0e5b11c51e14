// What somebody has to do: a promise counts, and a request when somebody takes it on.
import { endOfWork, instantOf, type FoundDate } from './dates';
import { contextOf, replyTo, sentencesInMind } from './exchange';
import { isMemo, nameOfSpeaker, type Material, type Sentence } from './material';
import { capitalised } from './wording';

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

export function tasksOf(material: Material, subjects: readonly string[]): Task[] {
  const tasks: Task[] = [];
  for (const sentence of material.sentences)
    addTask(tasks, taskOf(material, sentence, subjects[sentence.index] ?? ''));
  return tasks;
}

function taskOf(material: Material, sentence: Sentence, subject: string): Task | undefined {
  const { reading, line } = sentence;
  if (reading.does !== 'task') return undefined;
  const { owner, settled, action } = reading;
  const due = dueDateOf(material, sentence, action);
  const task = (name: string, accepted?: Sentence): Task => ({
    taskId: taskIdOf(sentence),
    owner: name,
    action: named(material, sentence, due ? withoutDate(material, action) : action, subject),
    due: due && instantOf(due.day, due.minutes ?? endOfWork, material.timeZone),
    done: line.mark === 'done',
    sentence,
    before: saysEnough(material, sentence, action) ? [] : contextOf(material, sentence),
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
  // Who is called by name and says anything but no means yes: "Tom, can you …? – Straight after this."
  const isAnswered =
    answer !== undefined &&
    (answer.reply !== 'other' ||
      (owner.who === 'person' && !material.language.isQuestion(answer.sentence.text)));
  const isTaken = promise !== undefined || isAnswered;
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

/** So far back stands what "him" and "them" are. */
const namedWithinTurns = 3;

/** "Ring Derek" for "ring him", and "Fetch it (cake)" where there is only a subject to go by. */
function named(
  { language, sentences }: Material,
  { index, turn, line }: Sentence,
  action: string,
  subject: string,
): string {
  if (!language.nameThings || line.mark) return action;
  const earlier = sentences
    .slice(Math.max(0, index - sentencesInMind), index)
    .filter((one) => one.turn >= turn - namedWithinTurns)
    .toReversed();
  const other = earlier.find((one) => one.turn !== turn);
  const present = [line, ...(other ? [other.line] : [])].map(nameOfSpeaker);
  const texts = earlier.map(({ text }) => text);
  const clear = language.nameThings(action, texts, present);
  const isClear =
    !subject || !language.pointsBack(clear) || clear.toLowerCase().includes(subject.toLowerCase());
  return isClear ? clear : `${clear} (${subject})`;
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
    if (task.action) tasks.push(task);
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
