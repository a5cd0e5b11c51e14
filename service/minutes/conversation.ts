// What the sentences come to together.
import { decisionsOf, type Decision } from './decisions';
import { leaderOf } from './exchange';
import { judge } from './outcomes/judge';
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
  /** Tasks and decisions were told by how meetings usually go: one in five is none. */
  areLikely: boolean;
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
  const judged = judge(material);
  const subjects = subjectsOf(material, leaderOf(material), { areOnlyNamed: !judged });
  return {
    tasks: foundIn(tasksOf(material, subjects, judged?.errands)),
    decisions: foundIn(decisionsOf(material, subjects, judged?.decisions)),
    warnings: foundIn(warnings),
    areLikely: judged !== undefined,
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
