/*
 * Checks which typed progress goalInput accepts: whole numbers within its limit, and a current
 * value above the target only when that target is 0.
 */
import { expect, test } from 'vitest';
import { goalFields, goalInput } from './goalForm';

test.each([
  ['5', '3', false],
  ['5', '0', true],
  ['', '', true],
  ['2.5', '3', false],
  ['-1', '3', false],
  ['0', '9999999999', false],
])('a progress of "%s" of "%s" can be saved: %s', (current, target, isValid) => {
  const input = goalInput({ ...goalFields(), title: ' Sail ', current, target });
  expect(input !== undefined).toBe(isValid);
  if (input) expect(input).toMatchObject({ title: 'Sail', progress_current: Number(current) });
});
