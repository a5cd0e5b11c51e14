import type { ParseKeys } from 'i18next';

/** The greeting of each part of the day, with the hour at which it ends. */
const greetings: readonly (readonly [untilHour: number, key: ParseKeys])[] = [
  [5, 'record.greeting.night'],
  [11, 'record.greeting.morning'],
  [13, 'record.greeting.noon'],
  [18, 'record.greeting.afternoon'],
  [24, 'record.greeting.evening'],
];

export function greetingKey(hour: number): ParseKeys {
  return greetings.find(([until]) => hour < until)![1];
}
