import { beforeEach, expect, test, vi } from 'vitest';
import type { ConferenceSessionRecord } from '../../../api/records/conference';
import { movedEnd } from './movingPeriod';
import { fromSessionForm, holds, toSessionForm } from './sessionForm';
import { currentSessions, lacksMinutes, recordingObstacle } from './sessionStanding';

beforeEach(() => vi.stubEnv('TZ', 'Europe/Madrid'));

const now = new Date('2026-05-04T10:30:00Z');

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
  expect([titles(live), titles(due), titles(next)]).toEqual(['live', 'due', 'next, beside it']);
  expect(titles(sessions.filter((one) => lacksMinutes(one, now)))).toBe('over');
});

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

test('the form gives back what it was given, to the second, and leaves out nameless speakers', () => {
  const saved = session({ starts_at: '2026-05-04T10:00:59Z', speakers: [{ name: 'Rui', speaker_id: 's1' }] });
  const form = toSessionForm(saved);
  expect(form.start).toBe('2026-05-04T12:00');
  const input = fromSessionForm({ ...form, speakers: [...form.speakers, { name: ' ' }] }, saved)!;
  expect(input).toMatchObject({ starts_at: saved.starts_at, speakers: [{ name: 'Rui', speaker_id: 's1' }] });
  expect(fromSessionForm({ ...form, title: ' ' }, saved)).toBeUndefined();
  expect(fromSessionForm({ ...form, start: '' }, saved)).toBeUndefined();

  // The answer to a save was lost: the service has given the new speaker an id.
  const added = { ...input, speakers: [{ title: 'Host', name: 'Ana' }] };
  expect(holds({ ...saved, speakers: [{ name: 'Ana', title: 'Host', speaker_id: 's2' }] }, added)).toBe(true);
  expect(holds(saved, added)).toBe(false);
});

test('a session that is moved keeps its length, over midnight and through half-typed years', () => {
  const before = { start: '2026-05-04T23:30', end: '2026-05-05T00:15' };
  expect(movedEnd(before, '2026-12-31T23:30')).toBe('2027-01-01T00:15');
  expect(movedEnd(before, '0002-05-04T23:30')).toBe('0002-05-05T00:15');
  for (const start of ['', '20267-05-04T23:30']) expect(movedEnd(before, start)).toBeUndefined();
  expect(movedEnd({ ...before, end: '' }, '2026-05-06T10:00')).toBeUndefined();
});
