// What the sentences come to together: a request counts when somebody takes it on, a proposal when somebody agrees, a question is
// answered by the next to speak.
import { endOfWork, instantOf, type FoundDate } from './dates';
import type { Reply } from './language/language';
import { nameOfSpeaker, type Material, type Sentence } from './material';
import { isRealName } from './people';

export interface Task {
  /** The same after the minutes are made anew, so that a to-do finds the task it came from. */
  taskId: string;
  owner: string;
  action: string;
  due?: Date;
  /** Done already, as a ticked box in a note says. */
  done: boolean;
  sentence: Sentence;
  evidence: Sentence[];
}

export interface Decision {
  decision: string;
  reason: string;
  evidence: Sentence[];
}

export interface Question {
  question: string;
  answer?: string;
  evidence: Sentence[];
}

export interface Warning {
  of: 'risk' | 'issue' | 'blocker';
  sentence: Sentence;
  /** What the same speaker said about it in the same breath. */
  details: Sentence[];
}

export interface Disagreement {
  claim: Sentence[];
  objection: Sentence[];
  settledBy?: Decision;
}

export interface Findings {
  tasks: Task[];
  decisions: Decision[];
  questions: Question[];
  warnings: Warning[];
  disagreements: Disagreement[];
}

/** More than a day of meetings has. A page that shows thousands of boxes to tick would not open. */
const mostOfAKind = 500;
/** After so many lines a reply answers something else. */
const replyWithinLines = 2;
const answerWithinLines = 3;
const settledWithinLines = 8;

export function findingsOf(material: Material): Findings {
  const findings: Findings = { tasks: [], decisions: [], questions: [], warnings: [], disagreements: [] };
  const { sentences } = material;
  for (const sentence of sentences) {
    const { reading } = sentence;
    if (reading.does === 'task') addTask(findings.tasks, taskOf(material, sentence));
    if (reading.does === 'decide' || reading.does === 'propose') {
      const decision = decisionOf(material, sentence);
      const isNew = !findings.decisions.some((earlier) => earlier.decision === decision?.decision);
      if (decision && isNew) findings.decisions.push(decision);
    }
    // A second question in the same breath belongs to the first.
    const follows =
      isQuestion(sentences[sentence.index - 1]) && sentences[sentence.index - 1]?.line === sentence.line;
    if (isQuestion(sentence) && !follows) {
      const question = questionOf(material, sentence);
      const isNew = !findings.questions.some((earlier) => earlier.question === question?.question);
      if (question && isNew) findings.questions.push(question);
    }
    if (reading.does === 'warn')
      findings.warnings.push({ of: reading.of, sentence, details: restOfLine(material, sentence) });
    if (reading.does === 'object') {
      const claim = claimBefore(material, sentence);
      if (claim)
        findings.disagreements.push({ claim, objection: [sentence, ...restOfLine(material, sentence)] });
    }
  }
  for (const found of Object.values(findings)) found.splice(mostOfAKind);
  for (const disagreement of findings.disagreements) {
    const at = disagreement.objection[0]?.lineIndex ?? 0;
    disagreement.settledBy = findings.decisions.find(({ evidence: [first] }) => {
      const lines = (first?.lineIndex ?? 0) - at;
      return lines > 0 && lines <= settledWithinLines;
    });
  }
  return findings;
}

function taskOf(material: Material, sentence: Sentence): Task | undefined {
  const { reading, line } = sentence;
  if (reading.does !== 'task') return undefined;
  const due = dueDateOf(material, sentence, reading.action);
  const task = (owner: string, evidence: Sentence[] = []): Task => ({
    taskId: taskIdOf(sentence),
    owner,
    action: due ? withoutDate(material, reading.action) : reading.action,
    due: due && instantOf(due.day, due.minutes ?? endOfWork, material.timeZone),
    done: line.mark === 'done',
    sentence,
    evidence: [sentence, ...evidence],
  });

  const { owner, settled } = reading;
  if (owner.who === 'nobody' || owner.who === 'speaker') {
    const counts = settled || due !== undefined || replyTo(material, sentence)?.reply === 'agrees';
    return counts ? task(owner.who === 'speaker' ? nameOfSpeaker(line) : '') : undefined;
  }
  const answer = replyTo(material, sentence, owner.who === 'person' ? owner.name : undefined);
  if (answer?.reply === 'refuses') return undefined;
  const isAccepted = answer?.reply === 'agrees' || answer?.sentence.reading.does === 'task';
  const accepted = answer && isAccepted ? [answer.sentence] : [];
  if (owner.who === 'person')
    return settled || accepted.length > 0 || due ? task(owner.name, accepted) : undefined;
  if (accepted[0]) return task(nameOfSpeaker(accepted[0].line), accepted);
  // "Please send me your addresses by the 20th" goes to everybody and waits for no answer.
  return due && !material.language.isQuestion(sentence.text) ? task('') : undefined;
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
  const words = new Set(task.sentence.words.map(({ key }) => key));
  const earlier = tasks.slice(-tasksInMind).findLast(({ owner, sentence, evidence }) => {
    if (owner && task.owner && owner !== task.owner) return false;
    const shared = sentence.words.filter(({ key }) => words.has(key)).length;
    // "I'll send them tonight" takes on what was asked for just before; "and I'll call Anna" is one thing more.
    if (evidence.includes(task.sentence))
      return shared > 0 || !/\b(?:and|also)\b|还|也/i.test(task.sentence.text);
    return shared > 1 && shared >= 0.7 * Math.max(words.size, sentence.words.length);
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
  return rest.charAt(0).toUpperCase() + rest.slice(1);
}

function decisionOf(material: Material, sentence: Sentence): Decision | undefined {
  const { reading } = sentence;
  if (reading.does === 'decide')
    return { decision: reading.decision, reason: reading.reason, evidence: [sentence] };
  const answer = replyTo(material, sentence);
  if (answer?.reply !== 'agrees') return undefined;
  return {
    decision: material.language.withoutLeadIn(sentence.text),
    reason: '',
    evidence: [sentence, answer.sentence],
  };
}

/** How the next to speak took it; with a name, how that person did. */
function replyTo(
  { sentences, language }: Material,
  sentence: Sentence,
  by?: string,
): { reply: Reply; sentence: Sentence } | undefined {
  // The next line of a text is no reply.
  if (sentence.line.place.in === 'text') return undefined;
  for (let index = sentence.index + 1; index < sentences.length; index += 1) {
    const next = sentences[index];
    if (!next || next.lineIndex > sentence.lineIndex + replyWithinLines) return undefined;
    if (next.lineIndex === sentence.lineIndex || (next.line.voice && next.line.voice === sentence.line.voice))
      continue;
    if (by && isRealName(nameOfSpeaker(next.line)) && nameOfSpeaker(next.line) !== by) continue;
    return { reply: language.reply(next.text), sentence: next };
  }
  return undefined;
}

function isQuestion(sentence: Sentence | undefined): boolean {
  return sentence?.reading.does === 'ask';
}

function questionOf(material: Material, first: Sentence): Question | undefined {
  const { sentences, language } = material;
  const asked = [first];
  let next = sentences[first.index + 1];
  while (next && next.line === first.line && isQuestion(next)) {
    asked.push(next);
    next = sentences[next.index + 1];
  }
  const question = language.withoutLeadIn(asked.map(({ text }) => text).join(language.wordSpace));
  const open = { question, evidence: asked };

  for (; next && next.lineIndex <= first.lineIndex + answerWithinLines; next = sentences[next.index + 1]) {
    const isReply = next.line.voice !== '' && next.line.voice !== first.line.voice;
    if (isQuestion(next)) {
      // Somebody asks back; the first to say something has the answer.
      if (isReply || next.line === first.line) continue;
      return undefined;
    }
    if (isReply) {
      const rest = restOfLine(material, next);
      const asksBack = rest.findIndex(({ text }) => language.isQuestion(text));
      const said = [next, ...rest.slice(0, asksBack < 0 ? undefined : asksBack)];
      // Who doesn't know says so at once, perhaps after a "good question".
      if (said.slice(0, 2).some(({ text }) => language.reply(text) === 'does not know')) return open;
      return { question, answer: joined(material, said), evidence: [...asked, next] };
    }
    // Nobody else speaks: the words must fit the question, or it was only a way of speaking.
    if (next.lineIndex > first.lineIndex + 1) return undefined;
    if (asked.some(({ text }) => language.answers(text, next?.text ?? '')))
      return { question, answer: joined(material, [next]), evidence: [...asked, next] };
  }
  return undefined;
}

const answerLength = 240;

/** As many whole sentences as an answer needs. */
export function joined(
  { language }: Material,
  sentences: readonly Pick<Sentence, 'text'>[],
  length = answerLength,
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

function restOfLine({ sentences }: Material, sentence: Sentence): Sentence[] {
  const rest: Sentence[] = [];
  for (
    let next = sentences[sentence.index + 1];
    next?.line === sentence.line;
    next = sentences[next.index + 1]
  )
    rest.push(next);
  return rest;
}

/** What somebody else had just said, which the objection is about. */
function claimBefore({ sentences, language }: Material, objection: Sentence): Sentence[] | undefined {
  for (let index = objection.index - 1; index >= 0; index -= 1) {
    const before = sentences[index];
    if (!before || before.lineIndex < objection.lineIndex - replyWithinLines) return undefined;
    const { line } = before;
    if (!line.voice || line.voice === objection.line.voice) continue;
    const claim = sentences.filter(
      (sentence, at) => at <= index && sentence.line === line && !language.isQuestion(sentence.text),
    );
    if (claim.length > 0) return claim;
  }
  return undefined;
}
