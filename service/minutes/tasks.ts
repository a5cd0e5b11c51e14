// What somebody has to do: a promise counts, and a request when somebody takes it on.
import { endOfWork, instantOf, type FoundDate } from './dates';
import { isPromise, isWanted, replyTo, replyWithinTurns, sentencesInMind } from './exchange';
import { asDialogue, contextOf, explained } from './quotes';
import { isMemo, nameOfSpeaker, type Material, type Sentence } from './material';
import { capitalised, withoutStop } from './wording';

export interface Task {
  /** The same after the minutes are made anew, so that a to-do finds the task it came from. */
  taskId: string;
  owner: string;
  /** What is to be done; as it was said, where a few words of it would say something else. */
  action: string;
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

export function tasksOf(material: Material, subjects: readonly string[]): Task[] {
  const tasks: Task[] = [];
  for (const sentence of material.sentences)
    addTask(material, tasks, taskOf(material, sentence, subjects[sentence.index] ?? ''));
  return tasks;
}

function taskOf(material: Material, sentence: Sentence, subject: string): Task | undefined {
  const { reading, line } = sentence;
  if (reading.does !== 'task') return undefined;
  const { owner, settled, action } = reading;
  const due = dueDateOf(material, sentence, action);
  const words = wordsOf(material, sentence, due ? withoutDate(material, action) : action, subject);
  const task = (name: string, accepted?: Sentence): Task => ({
    taskId: taskIdOf(sentence),
    owner: name,
    ...words,
    keys: new Set(keysOf(material, sentence, words.action)),
    due: due && instantOf(due.day, due.minutes ?? endOfWork, material.timeZone),
    done: line.mark === 'done',
    sentence,
    evidence: accepted ? [sentence, accepted] : [sentence],
  });

  const answer = replyTo(material, sentence, owner.who === 'person' ? owner.name : undefined);
  if (owner.who === 'speaker') {
    // "I'll write to them. – No, let me."
    const reply = answer ? turnOf(material, answer.sentence) : [];
    if (answer?.reply === 'refuses' && reply[0] === answer.sentence && reply.some(isPromise))
      return undefined;
    // "Can you come on Sunday? – I have to work on Sunday."
    const isExcuse =
      material.language.reply(sentence.text) === 'refuses' && !material.language.pointsBack(action);
    if (!settled && !isMemo(material) && isExcuse) return undefined;
    return settled || due || isWanted(answer) || isMemo(material) || asksBefore(material, sentence)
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
  const said = explained(material, sentence);
  const quote = withoutStop(asDialogue(material, said));
  if (said.length > 1) return { action: quote, before: [] };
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
  const says =
    reading.does === 'task' ? keysOf(material, task.sentence, withoutDate(material, reading.action)) : [];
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

function dueDateOf(
  material: Material,
  { text, index, turn }: Sentence,
  action: string,
): FoundDate | undefined {
  const find = (words: string) => {
    const dates = material.language
      .findDates(words, material.spokenOn)
      .filter(({ day, precision }) => day >= material.spokenOn && precision !== 'year');
    return dates.find(({ deadline }) => deadline) ?? dates[0];
  };
  const start = text.toLowerCase().indexOf(action.toLowerCase());
  const next = material.sentences[index + 1];
  // "I'll put it up on the board. Tomorrow, when I'm in."
  const after = next?.turn === turn && next.words.length === 0 ? next.text : '';
  return find(action) ?? (start > 0 ? find(text.slice(0, start)) : undefined) ?? find(after);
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
