/*
 * Checks, with worked numbers, the date steps of the calendar, the placing of sessions on a day,
 * and the place of a session's card in the window. Sessions take the same path as on the calendar:
 * calendarEvent turns each record into wall-clock times, then placeOnDay cuts it at midnight and
 * gives it a lane. The card is tested without a browser, as its functions take plain boxes and
 * sizes.
 */
import { expect, test } from 'vitest';
import type { ConferenceSessionRecord } from '../../../api/records/conference';
import { moveByPeriod, monthGridDays, weekDays } from './calendar/calendarDates';
import { calendarEvent, placeOnDay } from './calendar/calendarEvents';
import { peekSide, placePeek } from './peekPlacement';

/**
 * Months count from 1 here, though Date counts them from 0: day(3, 5) is local midnight on 5 March
 * 2026.
 */
const day = (month: number, date: number) => new Date(2026, month - 1, date);

test('months are moved by to a day that they have, weeks run from Monday to Sunday', () => {
  expect(moveByPeriod(day(1, 31), 'month', 1)).toEqual(day(2, 28));
  expect(moveByPeriod(day(3, 31), 'month', -1)).toEqual(day(2, 28));
  expect(moveByPeriod(day(12, 31), 'month', 1)).toEqual(new Date(2027, 0, 31));
  expect(moveByPeriod(day(3, 1), 'week', -1)).toEqual(day(2, 22));
  const sunday = day(3, 8);
  expect([weekDays(sunday)[0], weekDays(sunday)[6]]).toEqual([day(3, 2), sunday]);
  // June 2026 begins on a Monday.
  expect([monthGridDays(day(6, 17))[0], monthGridDays(day(6, 17))[41]]).toEqual([day(6, 1), day(7, 12)]);
});

test('sessions share the width while they overlap, and are cut at midnight', () => {
  const sessions = [
    ['23:30', '+1 00:30'],
    ['+1 09:00', '+1 10:00'],
    ['+1 09:30', '+1 10:30'],
    ['+1 10:00', '+1 11:00'],
    // Impossible, and without an end: 45 minutes.
    ['+1 14:00', '+1 13:00'],
    ['+1 15:00', ''],
  ].map(([start, end], index) => {
    // '+1' stands for 6 March, no prefix for 5 March: '+1 09:00' gives 2026-03-06T09:00:00Z. An
    // empty text stays empty and so becomes an undefined end.
    const instant = (text = '') =>
      text && `2026-03-0${text.startsWith('+1') ? 6 : 5}T${text.replace('+1 ', '')}:00Z`;
    return {
      session_id: index,
      starts_at: instant(start),
      ends_at: instant(end) || undefined,
    } as ConferenceSessionRecord;
  });
  const events = sessions.map((session) => calendarEvent(session, 'UTC'));
  // Lanes are written from 1: lane 0 of 2 reads '1/2'.
  const boxes = (date: Date) =>
    placeOnDay(events, date).map(({ from, to, lane, lanes }) => [from, to, `${lane + 1}/${lanes}`]);

  expect(boxes(day(3, 5))).toEqual([[1410, 1440, '1/1']]);
  // The session at 570 overlaps the first and takes the second lane. The one at 600 gets the first
  // lane back, free at that very minute, yet shares the width, because the second lane is taken
  // until 630.
  expect(boxes(day(3, 6))).toEqual([
    [0, 30, '1/1'],
    [540, 600, '1/2'],
    [570, 630, '2/2'],
    [600, 660, '1/2'],
    [840, 885, '1/1'],
    [900, 945, '1/1'],
  ]);
});

test('the card of a session opens where there is room, and stays inside the window', () => {
  const view = { width: 1000, height: 800 };
  const card = { width: 380, height: 300 };
  const anchor = (top: number, left = 200) => ({ top, bottom: top + 60, left });
  expect(peekSide(anchor(300), card.height, view.height)).toBe('below');
  // Below are 800 - 660 - 8 - 12 = 120 pixels, above 600 - 8 - 12 = 580, and the card needs 300.
  expect(peekSide(anchor(600), card.height, view.height)).toBe('above');
  expect(placePeek(anchor(300), 'below', card, view)).toEqual({ top: 368, left: 200 });
  // The top is 600 - 8 - 300 = 292; the left edge is held at 1000 - 12 - 380 = 608.
  expect(placePeek(anchor(600, 900), 'above', card, view)).toEqual({ top: 292, left: 608 });
  // Scrolled out of the window, it stays at the edge.
  expect(placePeek(anchor(-900), 'below', card, view).top).toBe(12);
});
