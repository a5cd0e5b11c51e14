import { expect, test } from 'vitest';
import { refined } from './refined';

test.each([
  ['Um, the the plan is is good.', 'The plan is good.'],
  ['We meet, uh, on Monday. Um, I, I will bring it.', 'We meet on Monday. I will bring it.'],
  ['I think that that was very very good.', 'I think that that was very very good.'],
  ['Uh... Um.', ''],
  ['The umbrella is in his hut.', 'The umbrella is in his hut.'],
])('“%s” becomes “%s”', (said, written) => {
  expect(refined(said)).toBe(written);
});
