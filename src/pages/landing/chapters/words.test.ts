import { expect, test } from 'vitest';
import { wordsOf } from './Words';

test.each([
  ['ja', '会議が終わったら、議事録もできている', '会議が|終わったら、|議事録もできている'],
  ['ja', '会議のメモは、もういらない', '会議の|メモは、|もういらない'],
  ['fr', 'La réunion, sans la prise', 'La| |réunion,| |sans| |la| |prise'],
])('a title in %s breaks between phrases: %s', (language, title, words) => {
  expect(wordsOf(title, language)).toEqual(words.split('|'));
});
