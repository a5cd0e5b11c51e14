/*
 * Holds factIn to both sides of its patterns, in English and Chinese: sentences that must give a
 * certain title, and near misses that must give nothing. Each row runs as its own test, named
 * after its sentence. Category, subject and denials are not checked here.
 */
import { expect, test } from 'vitest';
import { factIn } from './facts';

test.each([
  ["I'm a senior product manager at the town library.", 'Senior product manager at the town library'],
  ['So, I work for a small bakery in Leeds.', 'A small bakery in Leeds'],
  ["I've just moved to Lyon.", 'Lyon'],
  ['I now live in Lyon.', 'Lyon'],
  ["Please remember: I'm living in Lyon.", 'Lyon'],
  ["I'm now working for a small bakery.", 'A small bakery'],
  ["I'm now a teacher.", 'Teacher'],
  ["I'm allergic to peanuts", 'Allergic to peanuts'],
  ['I really love old bicycles.', 'Love old bicycles'],
  ['I have two kids.', 'Two kids'],
  ['我是一名图书管理员。', '图书管理员'],
  ['其实，我住在杭州。', '杭州'],
  ['我上个月搬到了杭州。', '杭州'],
  ['我搬家了，现在住在杭州。', '杭州'],
  ['我对花生过敏。', '对花生过敏'],
])('"%s" tells something about the speaker', (sentence, title) => {
  expect(factIn(sentence)?.title).toBe(title);
});

test.each([
  "I'm a bit late.",
  "I'm working at the texts now.",
  "I'm a big fan of that plan.",
  'I like that.',
  'I love the idea.',
  "I'd like a coffee.",
  'If I lived in Rome, I would cycle.',
  'I work on it tomorrow.',
  'Do I work at the right desk?',
  "I'm from the other team's meeting, am I?",
  '我喜欢这个方案。',
  '我是说我们可以明天再看。',
  '我是不是迟到了？',
])('"%s" tells nothing lasting', (sentence) => {
  expect(factIn(sentence)).toBeUndefined();
});
