/*
 * Checks how instants become text, day keys and input values, and how they come back, under a time
 * zone that the tests choose through `TZ`. Every test starts in Madrid and in English; some switch
 * zone or language midway, which also shows that the cached zone is renewed. Expected values lie
 * close to midnight, to unit limits and to clock changes, where a slip of an hour or a millisecond
 * shows.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { setLanguage, startLanguage } from '../language/i18n';
import { localDateKey, parseLocalDateKey } from './dayKeys';
import {
  formatClock,
  formatDayHeading,
  formatFullDateTime,
  formatHourMinute,
  formatMonthDay,
  formatRelativeTime,
  formatTimeOrDate,
} from './format';
import { fromDateTimeLocalInput, toDateTimeLocalInput } from './inputFields';
import { foreignTimeZoneLabel, userTimeZone, zonedWallClock } from './zones';

beforeEach(async () => {
  vi.stubEnv('TZ', 'Europe/Madrid');
  await startLanguage('en');
});
// Also undoes a zone that a test has set for itself.
afterEach(() => vi.unstubAllEnvs());

/** By the clock in Madrid. */
const at = (local: string) => new Date(local);

test('dates follow the user’s zone and language', async () => {
  // Madrid is an hour ahead of UTC in March, so this is already 5 March there; New York, five
  // hours behind, still has 4 March.
  const midnight = new Date('2026-03-04T23:05:00Z');
  expect(formatFullDateTime(midnight)).toBe('Mar 5, 2026 00:05');
  await setLanguage('zh');
  expect(formatMonthDay(midnight)).toBe('3月5日');
  vi.stubEnv('TZ', 'America/New_York');
  expect(formatFullDateTime(midnight)).toBe('2026年3月4日 18:05');
});

test('headings and times tell today, yesterday, this year and before', () => {
  const now = at('2026-03-05T00:30');
  // Only 40 minutes before `now`, yet "Yesterday": the headings count calendar days, not spans of
  // 24 hours.
  const lastNight = at('2026-03-04T23:50');
  expect(formatDayHeading(now, now)).toBe('Today');
  expect(formatDayHeading(lastNight, now)).toBe('Yesterday');
  expect(formatDayHeading(at('2026-01-12T10:00'), now)).toBe('Mon, Jan 12');
  expect(formatDayHeading(at('2025-12-31T10:00'), now)).toBe('Dec 31, 2025 Wed');
  expect(formatTimeOrDate(at('2026-03-05T00:05'), now)).toBe('00:05');
  expect(formatTimeOrDate(lastNight, now)).toBe('Mar 4 23:50');
});

// A time slightly in the future counts as "just now". The other rows stand on both sides of a
// limit: 86,399,999 ms is still 23 whole hours, one more gives the date.
test.each([
  [-5, 'just now'],
  [59_999, 'just now'],
  [60_000, '1 min ago'],
  [86_399_999, '23 h ago'],
  [86_400_000, 'Mar 4'],
])('%d ms ago reads “%s”', (elapsed, text) => {
  const now = at('2026-03-05T12:00').getTime();
  expect(formatRelativeTime(now - elapsed, now)).toBe(text);
});

// Fractions are cut off, not rounded, so 59.9 does not become a minute. Hours appear only from
// 3600 s on: 3725 is 3600 + 2 × 60 + 5.
test.each([
  [59.9, '00:59'],
  [600, '10:00'],
  [3599, '59:59'],
  [3725, '1:02:05'],
])('%d s last %s', (seconds, text) => expect(formatClock(seconds)).toBe(text));

test('a date field gives back the minute that it was given', () => {
  // The field has no seconds, so the 30 are lost and the way back gives 08:15:00.
  expect(toDateTimeLocalInput('2026-07-01T08:15:30Z')).toBe('2026-07-01T10:15');
  expect(fromDateTimeLocalInput('2026-07-01T10:15')).toBe('2026-07-01T08:15:00.000Z');
  expect([toDateTimeLocalInput(), toDateTimeLocalInput('soon')]).toEqual(['', '']);
  expect([fromDateTimeLocalInput(''), fromDateTimeLocalInput('Room 5')]).toEqual([undefined, undefined]);
});

describe('another zone', () => {
  const instant = new Date('2026-07-01T20:30:15Z');

  // 03:30 in New York needs the second try of `instantOnClock`. Read as UTC, it falls before the
  // change, where the zone is 5 hours behind, which gives 08:30Z; there it is 4 hours behind, and
  // 03:30 + 4 is 07:30Z.
  test.each([
    ['Asia/Shanghai', '2026-12-25T16:00', '2026-12-25T08:00:00.000Z'],
    // Clocks changed there at 1:00 and at 7:00 UTC.
    ['Europe/Lisbon', '2026-03-29T09:00', '2026-03-29T08:00:00.000Z'],
    ['America/New_York', '2026-03-08T03:30', '2026-03-08T07:30:00.000Z'],
    ['America/New_York', '2026-03-08T01:30', '2026-03-08T06:30:00.000Z'],
  ])('has its own date fields: in %s %s is %s', (zone, field, instant) => {
    expect(fromDateTimeLocalInput(field, zone)).toBe(instant);
    expect(toDateTimeLocalInput(instant, zone)).toBe(field);
  });

  test('shows its own clock', () => {
    // The result carries Shanghai's reading in its local fields, so formatting it in the user's
    // zone shows 04:30, on the next day.
    expect(formatHourMinute(zonedWallClock(instant, 'Asia/Shanghai'))).toBe('04:30');
    expect(zonedWallClock(instant, 'Asia/Shanghai').getDate()).toBe(2);
    // `toBe` asks for the same object: without a usable zone the instant is handed back, not
    // copied.
    expect(zonedWallClock(instant, 'Mars/Olympus')).toBe(instant);
    expect(zonedWallClock(instant)).toBe(instant);
  });

  test('is named only when its clock differs', () => {
    expect(foreignTimeZoneLabel('Europe/Paris', instant)).toBeUndefined();
    expect(foreignTimeZoneLabel('Asia/Shanghai', instant)).toBe('GMT+8');
    expect(foreignTimeZoneLabel(undefined, instant)).toBeUndefined();
  });
});

test('without a zone from the platform, times are in UTC', () => {
  // Another zone changes the clock's text, which makes `userTimeZone` ask the platform again;
  // otherwise it could answer with the Madrid it remembers. Tokyo's own clock would show 17:15
  // below.
  vi.stubEnv('TZ', 'Asia/Tokyo');
  vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockReturnValue({} as never);
  expect(userTimeZone()).toBe('UTC');
  expect(formatHourMinute(new Date('2026-07-01T08:15:00Z'))).toBe('08:15');
  // The spy sits on the shared prototype and would otherwise reach the tests that follow.
  vi.restoreAllMocks();
});

test('day keys parse back to their day', () => {
  // The month counts from 0, so the 2 is March. The key drops the hour, hence midnight on the way
  // back.
  expect(localDateKey(at('2025-03-01T15:00'))).toBe('2025-2-1');
  expect(parseLocalDateKey('2025-2-1')).toEqual(at('2025-03-01T00:00'));
  expect([parseLocalDateKey('2025-2'), parseLocalDateKey('2025-2-x')]).toEqual([undefined, undefined]);
});
