import { expect, test } from 'vitest';
import { codeDigits, isPhoneNumber, phoneDigits } from './digits';

/** A field is read again after every key. */
const typed = (text: string) => Array.from(text).reduce((field, key) => phoneDigits(field + key), '');

test.each([
  '138-0013 8001',
  '+86 138 0013 8001',
  '(+86) 138 0013 8001',
  '86 138 0013 8001',
  '008613800138001',
  '＋８６ １３８００１３８００１',
])('%s is one number, typed or pasted', (text) => {
  expect(phoneDigits(text)).toBe('13800138001');
  expect(typed(text)).toBe('13800138001');
});

test.each(['1380013', '86', '+1 650 555 1234', '001 650 555 1234', '021 6888 9999', '138001380019'])(
  'no code can go to %s',
  (text) => {
    expect(isPhoneNumber(phoneDigits(text))).toBe(false);
    expect(isPhoneNumber(typed(text))).toBe(false);
  },
);

test('a code is found in the message that brought it', () =>
  expect(codeDigits('Code: 012 345.')).toBe('012345'));
