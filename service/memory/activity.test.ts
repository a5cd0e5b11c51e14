/*
 * Checks the figures of the profile, by day and by month, through calls to one running service.
 * Moments are added directly and then read back over HTTP, with expected values that depend on the
 * time zone asked for.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { productMeeting } from '../minutes/fixtures/productMeeting';
import type { SignedIn } from '../testing';
import { startMemoryTest, type MemoryTest } from './testing';

let service: MemoryTest;
let user: SignedIn;
beforeAll(async () => {
  service = await startMemoryTest();
  user = await service.signIn();
});
afterAll(() => service.close());

type Operation = Parameters<MemoryTest['call']>[0];
/**
 * The cast is needed because a path put together at run time isn't one of the typed operations. It
 * reads `user`, so it works only after `beforeAll`.
 */
const get = async (path: `/${string}`) =>
  service.call(`GET ${path}` as Operation, undefined, user.accessToken);

test('days are those of the zone in which the user lives', async () => {
  // A user of its own, so that the meeting added for the shared one can't change these counts.
  const owner = await service.signIn();
  const heatmap = async (zone: string) => {
    const path: Operation = `GET /profile/activity?timeZone=${zone}&startDay=2026-03-01&endDay=2026-03-31`;
    return (await service.call(path, undefined, owner.accessToken)).body;
  };
  // Around the night in which European clocks jump, and one moment outside of the range.
  for (const [startedAt, minutes] of [
    ['2026-02-28T22:30:00Z', 10],
    ['2026-03-28T22:30:00Z', 60],
    ['2026-03-28T23:30:00Z', 150],
    ['2026-03-29T21:30:00Z', 0],
    ['2026-03-30T12:00:00Z', 300],
  ] as const)
    service.add(owner, { text: 'x', startedAt: new Date(startedAt), durationMs: minutes * 60_000 });

  // In Berlin 22:30 UTC on 28 March is 23:30 that day, and 23:30 UTC is 00:30 on the 29th. After
  // the clocks jump, 21:30 UTC is 23:30, still the 29th: two moments, 150 + 0 minutes, 9000
  // seconds. A moment without length counts too, and days without moments are left out.
  expect(await heatmap('Europe/Berlin')).toEqual({
    timeZone: 'Europe/Berlin',
    days: [
      { day: '2026-03-28', momentCount: 1, recordingSeconds: 3600, intensity: 2 },
      { day: '2026-03-29', momentCount: 2, recordingSeconds: 9000, intensity: 3 },
      { day: '2026-03-30', momentCount: 1, recordingSeconds: 18_000, intensity: 4 },
    ],
    activeDays: 3,
    totalRecordingSeconds: '30600',
    longestStreak: 3,
  });
  // In Nepal, five and three quarter hours ahead, the first is a moment of March.
  const nepal = await heatmap('Asia/Kathmandu');
  // 22:30 UTC on 28 February is 04:15 on 1 March there. Both moments of the evening of 28 March
  // fall on the 29th, so the 28th is missing.
  expect(nepal.days.map(({ day }: { day: string }) => day)).toEqual([
    '2026-03-01',
    '2026-03-29',
    '2026-03-30',
  ]);
});

test('a range that is none is refused', async () => {
  // A day that doesn't exist, a range of more than two thousand years, and no days at all.
  for (const range of ['startDay=2026-02-30&endDay=2026-03-01', 'startDay=0001-01-01&endDay=2026-03-01', ''])
    expect((await get(`/profile/activity?${range}`)).status).toBe(400);
  expect((await get('/profile/conversation-composition?month=2026-13')).status).toBe(400);
});

test('the months of the user are divided by what speaking served', async () => {
  service.add(user, productMeeting);
  const of = async (month: string) =>
    (await get(`/profile/conversation-composition?month=${month}&time_zone=Europe%2FBerlin`)).body;
  // The meeting is in March, so February has no composition at all, rather than one with zeros.
  expect(await of('2026-02')).toEqual({});
  const { composition } = await of('2026-03');
  // Midnight of 1 March in Berlin, still an hour ahead of UTC in winter.
  expect(composition.windowStartedAt).toBe('2026-02-28T23:00:00Z');
  const shares: { percent: number; durationMs: string; function: string }[] = composition.functionShares;
  // The percentages must add up to exactly 100, even where single shares are rounded.
  expect(shares.reduce((sum, { percent }) => sum + percent, 0)).toBe(100);
  const total = shares.reduce((sum, { durationMs }) => sum + Number(durationMs), 0);
  expect(String(total)).toBe(composition.expressionDurationMs);
  // Only the user's own words count, about a third of the meeting.
  const own = productMeeting.segments.filter(({ speaker }) => speaker?.displayName === 'Maya Lindqvist');
  // With one digit the ratio may differ from 1 by less than 0.05. Durations are bigints here,
  // which `Number` converts before they are added to a number.
  expect(total / own.reduce((sum, { durationMs = 0n }) => sum + Number(durationMs), 0)).toBeCloseTo(1, 1);
});
