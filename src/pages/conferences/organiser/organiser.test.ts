/*
 * Checks the rules behind the organiser's pages: which sessions are current, what keeps one from
 * being recorded, and how forms turn into records and back. The functions are called directly with
 * small records, without rendering or requests. The machine's zone is set apart from the
 * conference's, so a conversion that used the wrong clock would give other hours.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { ConferenceRecord, ConferenceSessionRecord } from '../../../api/records/conference';
import { movedEnd } from './movingPeriod';
import { fromConferenceForm, toConferenceForm } from './conferenceForm';
import {
  emptySessionForm,
  fromSessionForm,
  holds,
  nextSessionForm,
  sessionInTheWay,
  toSessionForm,
} from './sessionForm';
import { currentSessions, lacksMinutes, recordingObstacle } from './sessionStanding';

// In May Madrid is two hours ahead of UTC and Shanghai eight, so mixing them up shifts a result by
// six hours.
beforeEach(() => vi.stubEnv('TZ', 'Europe/Madrid'));

/**
 * Half an hour after the default start in session(), so a session built without changes should be
 * running by now.
 */
const now = new Date('2026-05-04T10:30:00Z');
/** The organiser sits in Madrid. */
const hall = 'Asia/Shanghai';

/**
 * The defaults make a session that can be recorded: scheduled, published, not live and without
 * minutes or an end. A test names only what matters to it.
 */
function session(changes: Partial<ConferenceSessionRecord>): ConferenceSessionRecord {
  return {
    session_id: 1,
    conference_id: 1,
    title: 'White posts',
    description: '',
    speakers: [],
    starts_at: '2026-05-04T10:00:00Z',
    status: 'scheduled',
    published: true,
    live: false,
    has_minutes: false,
    etag: 'a',
    ...changes,
  };
}

// The first session ends exactly at now and already counts as over. One with minutes is still due
// while it isn't live, the cancelled one at 11:00 is passed over, and both sessions at 12:00 come
// next, as they share the earliest start left.
test('what is live, what should be, and what comes next', () => {
  const titles = (sessions: ConferenceSessionRecord[]) => sessions.map(({ title }) => title).join(', ');
  const sessions = [
    session({ title: 'over', starts_at: '2026-05-04T09:00:00Z', ends_at: '2026-05-04T10:30:00Z' }),
    session({ title: 'live', live: true, has_minutes: true }),
    session({ title: 'due' }),
    session({ title: 'held', has_minutes: true }),
    session({ title: 'cancelled', status: 'cancelled', starts_at: '2026-05-04T11:00:00Z' }),
    session({ title: 'next', starts_at: '2026-05-04T12:00:00Z' }),
    session({ title: 'beside it', starts_at: '2026-05-04T12:00:00Z' }),
    session({ title: 'later', starts_at: '2026-05-04T13:00:00Z' }),
  ];
  const { live, due, next } = currentSessions(sessions, now);
  expect([titles(live), titles(due), titles(next)]).toEqual(['live', 'due, held', 'next, beside it']);
  expect(titles(sessions.filter((one) => lacksMinutes(one, now)))).toBe('over');
});

// In the last row the conference and the session are unpublished too, yet the session's status is
// the obstacle named: publishing wouldn't help one that has ended.
test.each([
  ['published', 'scheduled', true, undefined],
  ['draft', 'scheduled', true, 'publishToStart'],
  ['published', 'scheduled', false, 'publishToStart'],
  ['draft', 'ended', false, 'sessionNotScheduled'],
] as const)(
  'a %s conference, a session that is %s, published: %s',
  (conference, status, published, obstacle) => {
    expect(recordingObstacle({ status: conference }, { status, published })).toBe(obstacle);
  },
);

// 10:00:59Z shows as 18:00 in Shanghai, without its seconds. They come back only because the saved
// session is passed along and its field is unchanged.
test('the form gives back what it was given, to the second, and leaves out nameless speakers', () => {
  const saved = session({ starts_at: '2026-05-04T10:00:59Z', speakers: [{ name: 'Rui', speaker_id: 's1' }] });
  const form = toSessionForm(saved, hall);
  expect(form.start).toBe('2026-05-04T18:00');
  const input = fromSessionForm({ ...form, speakers: [...form.speakers, { name: ' ' }] }, hall, saved)!;
  expect(input).toMatchObject({ starts_at: saved.starts_at, speakers: [{ name: 'Rui', speaker_id: 's1' }] });
  expect(fromSessionForm({ ...form, title: ' ' }, hall, saved)).toBeUndefined();
  expect(fromSessionForm({ ...form, start: '' }, hall, saved)).toBeUndefined();

  // The answer to a save was lost: the service has given the new speaker an id.
  const added = { ...input, speakers: [{ title: 'Host', name: 'Ana' }] };
  // The keys stand in another order and the id is new, and neither may count as a difference. The
  // next check has another speaker, which must.
  expect(holds({ ...saved, speakers: [{ name: 'Ana', title: 'Host', speaker_id: 's2' }] }, added)).toBe(true);
  expect(holds(saved, added)).toBe(false);
});

// In December Madrid is one hour ahead of UTC, so 08:00Z shows as 09:00. Read by Shanghai's clock,
// the same 09:00 is 01:00Z.
test('a conference in another zone keeps the hours that were typed when its zone is put right', () => {
  const conference = { name: 'Tides', time_zone: 'Europe/Madrid', starts_on: '2026-12-25T08:00:00Z' };
  const form = toConferenceForm(conference as ConferenceRecord);
  expect(form.start).toBe('2026-12-25T09:00');
  const changed = fromConferenceForm({ ...form, timeZone: hall }, conference as ConferenceRecord);
  expect(changed).toMatchObject({ time_zone: hall, starts_on: '2026-12-25T01:00:00.000Z' });
});

// Planned last means the highest session_id, not the latest start: number 7 is followed although
// number 2 takes place a day later.
test('a new session goes on where the last one that was planned ends', () => {
  const planned = { room: 'Harbour Hall', track: 'Tides', title: 'Ebb' };
  const sessions = [
    session({
      ...planned,
      session_id: 7,
      starts_at: '2026-05-04T01:00:00Z',
      ends_at: '2026-05-04T01:45:00Z',
    }),
    session({ session_id: 2, starts_at: '2026-05-05T01:00:00Z' }),
  ];
  // Number 7 runs from 09:00 to 09:45 in the hall, so the new one starts at 09:45 and gets the
  // same 45 minutes. The title isn't taken over.
  expect(nextSessionForm(sessions, hall)).toEqual({
    ...emptySessionForm,
    room: 'Harbour Hall',
    track: 'Tides',
    start: '2026-05-04T09:45',
    end: '2026-05-04T10:30',
  });
  // Without an end there is no length to copy, so the new session gets the same start and an empty
  // end.
  expect(nextSessionForm(sessions.slice(1), hall)).toMatchObject({ start: '2026-05-05T09:00', end: '' });
  expect(nextSessionForm([], hall)).toEqual(emptySessionForm);
});

test('two sessions in one room at the same time are noticed', () => {
  const opening = session({
    room: 'Harbour Hall',
    starts_at: '2026-05-04T01:00:00Z',
    ends_at: '2026-05-04T02:00:00Z',
  });
  // The space before the room's name is deliberate: rooms are compared trimmed.
  const inTheWay = (start: string, end = '', room = ' Harbour Hall') =>
    sessionInTheWay({ ...emptySessionForm, room, start, end }, hall, [opening]);
  // The opening lasts from 09:00 to 10:00 in the hall. A session without an end counts as a single
  // millisecond, enough to collide at 09:59, whereas one that starts at 10:00 only touches it.
  expect(inTheWay('2026-05-04T09:59')).toBe(opening);
  expect(inTheWay('2026-05-04T08:00', '2026-05-04T09:01')).toBe(opening);
  expect(inTheWay('2026-05-04T10:00', '2026-05-04T11:00')).toBeUndefined();
  expect(inTheWay('2026-05-04T09:30', '', 'Pier')).toBeUndefined();
  // A missing start parses to NaN, and comparisons with NaN are false, so nothing is in the way.
  expect(inTheWay('')).toBeUndefined();
});

// The length is 45 minutes, so 23:30 on the last day of 2026 ends at 00:15 in 2027. A year still
// being typed, such as 0002, is moved like any other.
test('a session that is moved keeps its length, over midnight and through half-typed years', () => {
  const before = { start: '2026-05-04T23:30', end: '2026-05-05T00:15' };
  expect(movedEnd(before, '2026-12-31T23:30')).toBe('2027-01-01T00:15');
  expect(movedEnd(before, '0002-05-04T23:30')).toBe('0002-05-05T00:15');
  // Neither text parses as a date. On undefined, useMovingEnd leaves the end as it stands.
  for (const start of ['', '20267-05-04T23:30']) expect(movedEnd(before, start)).toBeUndefined();
  expect(movedEnd({ ...before, end: '' }, '2026-05-06T10:00')).toBeUndefined();
});
