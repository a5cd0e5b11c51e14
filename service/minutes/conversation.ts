// What the sentences come to together.
import { changesIn } from './changes';
import { decisionsOf, lastWords, type Decision } from './decisions';
import { leaderOf } from './exchange';
import type { Material, Sentence } from './material';
import { subjectsOf } from './subjects';
import { tasksOf, type Task } from './tasks';
import { isNonsense } from './vocabulary';

export interface Warning {
  of: 'risk' | 'blocker';
  sentence: Sentence;
}

export interface Findings {
  tasks: Task[];
  decisions: Decision[];
  warnings: Warning[];
  /** Sentences whose day, hour or amount was changed later. */
  changes: ReadonlyMap<Sentence, Sentence>;
}

/** More than a day of meetings has. A page that shows thousands of boxes to tick would not open. */
const mostOfAKind = 500;

/** What was heard badly would stand there like fact. */
const foundIn = <Found extends { sentence: Sentence }>(all: readonly Found[]): Found[] =>
  all.filter(({ sentence }) => !isNonsense(sentence.line)).slice(0, mostOfAKind);

export function findingsOf(material: Material): Findings {
  const warnings = material.sentences.flatMap((sentence): Warning[] =>
    sentence.reading.does === 'warn' ? [{ of: sentence.reading.of, sentence }] : [],
  );
  const leader = leaderOf(material);
  const subjects = subjectsOf(material, leader);
  const decisions = decisionsOf(material, leader, subjects);
  const changes = changesIn(
    material,
    decisions.map(({ sentence }) => sentence),
  );
  const tasks = tasksOf(material, subjects).map((task) =>
    changes.has(task.sentence) ? { ...task, action: task.errand, before: [], due: undefined } : task,
  );
  return {
    tasks: foundIn(tasks),
    decisions: foundIn(lastWords(material, decisions, changes)),
    warnings: foundIn(warnings),
    changes,
  };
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
