/*
 * Checks which digits are kept from text that was typed or pasted.
 */
import { expect, test } from 'vitest';
import { codeDigits, phoneDigits } from './digits';

// Without `+` or `00` in front, 86 counts as part of the number.
test.each([
  ['138-0013 8000', '13800138000'],
  ['+86 138 0013 8000', '13800138000'],
  ['008613800138000', '13800138000'],
  ['１３８００１３８０００', '13800138000'],
  ['138001380009', '13800138000'],
  ['86138', '86138'],
])('the phone number in %s', (text, digits) => expect(phoneDigits(text)).toBe(digits));

test('a code is found in the message that brought it', () =>
  expect(codeDigits('Code: 012 345.')).toBe('012345'));
