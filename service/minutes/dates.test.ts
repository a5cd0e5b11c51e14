/*
 * Hands short phrases to the English or Chinese date finder as if said on one fixed Tuesday, and
 * compares the first date found with the expected one. Two more tests check which year is chosen
 * for a date without one, and how days and instants convert between zones.
 */
import { expect, test } from 'vitest';
import { dayOf, instantOf, localDay, partsOf } from './dates';
import { findChineseDates } from './language/chineseDates';
import { findEnglishDates } from './language/englishDates';

/** A Tuesday. */
const spokenOn = dayOf(2026, 3, 10);

// An empty expectation means that no date may be found. "on Tuesday" is 3-17 and not 3-10, since a
// weekday named on that same day is the one in a week.
test.each([
  ['by Friday', '3-13'],
  ['on Tuesday', '3-17'],
  ['next Monday', '3-16'],
  ['Friday next week', '3-20'],
  ['tomorrow morning', '3-11 12:00'],
  ['the day after tomorrow', '3-12'],
  ['by 2026-04-02', '4-2'],
  ['by march twelfth', '3-12'],
  ['on the 3rd of April at 3 pm', '4-3 15:00'],
  ['by the twenty first', '3-21'],
  ['by the 5th', '4-5'],
  ['by Thursday, 2 April', '4-2'],
  ['by Monday the 23rd', '3-23'],
  ['in two weeks', '3-24'],
  ['by the end of the month', '3-31'],
  ['by the end of April', '4-30'],
  ['before the weekend', '3-13'],
  ['over the weekend', '3-15'],
  ['by 3rd of May', '5-3'],
  ['on the 15th', '3-15'],
  ['up in March 12%', ''],
  ['January 15', '1-15'],
  ["Monday's numbers", ''],
  ['last Friday', ''],
  ['the first of them', ''],
  ['we may march on', ''],
  ['周五之前', '3-13'],
  ['下周三', '3-18'],
  ['明天下午三点', '3-11 15:00'],
  ['三月二十五号', '3-25'],
  ['5号之前', '4-5'],
  ['两周内', '3-24'],
  ['月底', '3-31'],
  ['今天的课件', ''],
  ['上周五', ''],
  ['农历八月十八', ''],
  ['三号楼', ''],
])('"%s" is %s', (words, expected) => {
  const find = /\p{Script=Han}/u.test(words) ? findChineseDates : findEnglishDates;
  const [found] = find(words, spokenOn);
  // Day 0 only fills in when nothing was found; its parts are not compared then.
  const { month, dayOfMonth } = partsOf(found?.day ?? 0);
  const minutes = found?.minutes;
  const time =
    minutes === undefined ? '' : ` ${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}`;
  expect(found ? `${month}-${dayOfMonth}${time}` : '').toBe(expected);
});

// 26 June lies 181 days before 24 December, more than the 60 that count as just past, so it moves
// to 2027; 3 December lies 21 days back and stays.
test('a day without a year lies ahead, unless it is only just past', () => {
  const inDecember = dayOf(2026, 12, 24);
  const yearOf = (words: string) => partsOf(findEnglishDates(words, inDecember)[0]!.day).year;
  expect(yearOf('the party is on the 26th of June')).toBe(2027);
  expect(yearOf('it broke on the 3rd of December')).toBe(2026);
});

test('a day in another zone begins there, also on the day when the clocks change', () => {
  expect(partsOf(localDay(new Date('2026-03-10T23:30:00Z'), 'Asia/Shanghai')).dayOfMonth).toBe(11);
  // Clocks go forward that morning: 18:00 in Berlin is 16:00 UTC, but 17:00 UTC the day before.
  expect(instantOf(dayOf(2026, 3, 29), 18 * 60, 'Europe/Berlin').toISOString()).toBe(
    '2026-03-29T16:00:00.000Z',
  );
  expect(instantOf(dayOf(2026, 3, 28), 18 * 60, 'Europe/Berlin').toISOString()).toBe(
    '2026-03-28T17:00:00.000Z',
  );
});
