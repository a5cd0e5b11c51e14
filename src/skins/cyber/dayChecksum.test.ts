import { expect, test } from 'vitest';
import { dayChecksum } from './dayChecksum';

test('a day has one checksum, from morning to night', () => {
  expect(dayChecksum(new Date(2026, 11, 19))).toBe('0x6F82903F');
  expect(dayChecksum(new Date(2026, 11, 19, 23, 59))).toBe('0x6F82903F');
  expect(dayChecksum(new Date(2026, 2, 1))).toBe('0x95DF7D1F');
});
