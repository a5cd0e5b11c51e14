import { expect, test } from 'vitest';
import { sentencesOf } from './refined';

/** Lines with the pause before each, in milliseconds. */
function said(...lines: (string | number)[]): string[] {
  let nowMs = 0;
  const utterances = lines.flatMap((line) => {
    if (typeof line === 'number') {
      nowMs += line;
      return [];
    }
    const utterance = { text: line, startMs: nowMs, durationMs: 1000, confidence: 1 };
    nowMs += 1000;
    return utterance;
  });
  return sentencesOf(utterances);
}

test.each([
  [
    'sentences end with a pause',
    ['We meet on monday', 900, "I'll bring the plan"],
    ['We meet on Monday.', "I'll bring the plan."],
  ],
  ['not with a breath', ['The garden needs', 350, 'Two more people'], ['The garden needs two more people.']],
  ['nor in the middle of a thought', ['Write to the', 1500, 'Uh', 200, 'Office'], ['Write to the office.']],
  ['a word that was looked for', ['Um the the plan is is good'], ['The plan is good.']],
  [
    'what may be meant stays',
    ['I think that that was very very good'],
    ['I think that that was very very good.'],
  ],
  [
    'questions',
    ['When does the bus leave', 800, 'Can you call me', 800, 'What we need is time'],
    ['When does the bus leave?', 'Can you call me?', 'What we need is time.'],
  ],
  ['nothing but hesitation', ['Um', 800, 'Uh'], []],
])('%s', (_, lines, sentences) => {
  expect(said(...lines)).toEqual(sentences);
});
