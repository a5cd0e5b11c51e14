/*
 * Pins down the edges of two onboarding rules: which names count as placeholders, and how long an
 * account is recent.
 */
import { expect, test } from 'vitest';
import { isPlaceholderName, isRecentAccount } from './rules';

test('a name made of a phone number is none', () => {
  for (const name of ['+1234567', '123456', ' 123456 ', '', ' ', undefined])
    expect(isPlaceholderName(name), String(name)).toBe(true);
  // Five digits are one too few, and a blank between digits breaks the run, whereas blanks around
  // it are trimmed.
  for (const name of ['12345', '+12345', 'abc123456', '123 456'])
    expect(isPlaceholderName(name), name).toBe(false);
});

test('an account is new for exactly seven days', () => {
  // A fixed `now` makes the last millisecond testable.
  const now = Date.parse('2026-03-08T08:00:00Z');
  const isRecent = (createdAt: string) => isRecentAccount(createdAt, now);
  expect(isRecent('2026-03-01T08:00:00Z')).toBe(true);
  expect(isRecent('2026-03-01T07:59:59.999Z')).toBe(false);
  expect(isRecent('2026-03-08T08:00:01Z')).toBe(false);
  expect(isRecent('yesterday')).toBe(false);
});
