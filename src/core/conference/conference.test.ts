/*
 * Pins down how the conference pages order, shorten and label sessions and speakers, and how they
 * read addresses, edit conflicts and the way a visitor came in. Session records come from two
 * small builders, so a test spells out just the fields it is about. Before each test the time zone
 * is set to Madrid and the language to English, because expected days and date texts depend on
 * both. Where the result hangs on the present moment, the test passes that moment in, so the
 * outcome doesn't change with the day it runs.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type {
  ConferenceRecord,
  ConferenceSessionDetailRecord,
  ConferenceSessionRecord,
} from '../../api/records/conference';
import { ServiceError } from '../errors/apiError';
import { startLanguage } from '../language/i18n';
import { isConferenceEtagConflict, parseSessionIdParam, type SessionIdParam } from './editing';
import { conferenceShellMode } from './frame';
import {
  collapseSessionList,
  conferenceDateRange,
  conferenceFocus,
  groupSessionsByDay,
  mostCommonTrack,
  prevNextSession,
  sessionBadges,
  sessionCounts,
  withoutRepeated,
} from './schedule';
import { sessionSpeakerLabel, speakerInitials, speakerRoleCategory, uniqueSpeakers } from './speakers';

beforeEach(async () => {
  // Madrid is one hour ahead of UTC on the dates used here, so a start late in the UTC evening can
  // fall on the next local day.
  vi.stubEnv('TZ', 'Europe/Madrid');
  await startLanguage('en');
});
afterEach(() => vi.unstubAllEnvs());

/**
 * The changes are spread last and win over the defaults. There is no ends_at unless a test adds
 * one.
 */
const session = (changes: Partial<ConferenceSessionRecord> = {}): ConferenceSessionRecord => ({
  session_id: 1,
  conference_id: 1,
  title: 'Tides',
  description: '',
  speakers: [],
  starts_at: '2026-03-05T09:00:00Z',
  status: 'scheduled',
  published: true,
  live: false,
  has_minutes: false,
  etag: 'a',
  ...changes,
});
/**
 * Ids count from 1 in list order, so id 4 is the session at index 3, unless the changes set
 * another id.
 */
const sessions = (count: number, changes: (index: number) => Partial<ConferenceSessionRecord>) =>
  Array.from({ length: count }, (_, index) => session({ session_id: index + 1, ...changes(index) }));

describe('the schedule', () => {
  test('days are runs of sessions, by the clock of the viewer or of the session', () => {
    // In Madrid these are 23:30 on the 5th, 00:30 on the 6th and 22:00 on the 5th. The third opens
    // a new group although its day was seen before: only neighbours are joined, so a key can occur
    // twice. Months in keys count from 0.
    const starts = ['2026-03-05T22:30:00Z', '2026-03-05T23:30:00Z', '2026-03-05T21:00:00Z'];
    const list = sessions(3, (index) => ({ starts_at: starts[index], time_zone: 'America/New_York' }));
    const days = groupSessionsByDay(list, 'Europe/Madrid');
    expect(days.map(({ key, sessions }) => [key, sessions.length])).toEqual([
      ['2026-2-5', 1],
      ['2026-2-6', 1],
      ['2026-2-5', 1],
    ]);
    expect(days[0]?.date).toEqual(new Date('2026-03-05T23:30'));
    // Without a viewer's zone each session's own one counts: in New York the three start at 17:30,
    // 18:30 and 16:00 on the same day.
    expect(groupSessionsByDay(list)).toHaveLength(1);
  });

  test('a live session with minutes counts as live', () => {
    // The first session has minutes too but is counted once, as live, which leaves one for
    // withMinutes.
    const list = [session({ live: true, has_minutes: true }), session({ has_minutes: true }), session()];
    expect(sessionCounts(list)).toEqual({ total: 3, withMinutes: 1, live: 1 });
    expect(sessionBadges(list[0]!)).toEqual(['published', 'live']);
    expect(sessionBadges(session({ published: false, has_minutes: true }))).toEqual(['draft', 'minutes']);
  });

  test('the focus is what is on in any room, then what comes, then what can be read', () => {
    const now = new Date('2026-03-05T09:00:00Z');
    // Ends exactly at the moment asked about, which already counts as over; a start at that very
    // moment counts as on. The live flag outweighs the end time.
    const over = session({ starts_at: '2026-03-05T08:00:00Z', ends_at: '2026-03-05T09:00:00Z' });
    const overrunning = { ...over, live: true };
    const startsNow = session();
    const [later, besideIt] = sessions(2, () => ({ starts_at: '2026-03-05T10:00:00Z' }));
    const latest = session({ starts_at: '2026-03-05T11:00:00Z' });
    expect(conferenceFocus([over, overrunning, startsNow, later!], now)).toEqual({
      kind: 'now',
      sessions: [overrunning, startsNow],
    });
    // Everything that shares the earliest coming start is next, so both at 10:00 are named and the
    // one at 11:00 isn't.
    expect(conferenceFocus([over, later!, besideIt!, latest], now)).toEqual({
      kind: 'next',
      sessions: [later, besideIt],
    });
    expect(conferenceFocus([{ ...over, has_minutes: true }], now)).toEqual({ kind: 'browse' });
    expect(conferenceFocus([over], now)).toEqual({ kind: 'none' });
  });

  test('a long day is shortened from its past, but not by what is on', () => {
    /** A talk an hour from 9 to 17, from 12 on in two rooms. The first one doesn't end. */
    const day = sessions(14, (index) => {
      // Ids 1 to 3 start at 9, 10 and 11, ids 4 and 5 at 12, then two each hour up to id 13 at 16,
      // and id 14 alone at 17.
      const hour = index < 4 ? 9 + index : 12 + Math.floor((index - 3) / 2);
      const at = (hour: number) => `2026-03-05T${String(hour).padStart(2, '0')}:00:00Z`;
      return { starts_at: at(hour), ends_at: at(hour + 1), live: index === 0 };
    });
    const shownAt = (hour: string, list = day, expanded = false) =>
      collapseSessionList(list, expanded, new Date(`2026-03-05T${hour}:30:00Z`)).map(
        ({ session_id: id }) => id,
      );
    const quiet = day.map((one) => ({ ...one, live: false }));
    expect(shownAt('08', quiet)).toEqual([1, 2, 3, 4, 5, 6]);
    // At 12:30 ids 4 and 5 are on, so the six shown begin with 4.
    expect(shownAt('12', quiet)).toEqual([4, 5, 6, 7, 8, 9]);
    // Just id 14 is still on, but the window moves back to stay six long.
    expect(shownAt('17', quiet)).toEqual([9, 10, 11, 12, 13, 14]);
    // Once all are over there is nothing to start from, and the day shows its beginning again.
    expect(shownAt('20', quiet)).toEqual([1, 2, 3, 4, 5, 6]);
    // The live first session comes on top of the six that start with id 8, which makes seven.
    expect(shownAt('14')).toEqual([1, 8, 9, 10, 11, 12, 13]);
    expect(shownAt('12', quiet, true)).toHaveLength(14);
    // Eight sessions are shown whole, though three of them are past.
    expect(shownAt('12', quiet.slice(0, 8))).toHaveLength(8);
  });

  test('the track of most sessions names the day; of equals the first', () => {
    // With its spaces trimmed, B has two sessions like A, and A comes first.
    const tracks = ['A', ' B ', 'B', 'A', ' '];
    expect(mostCommonTrack({ sessions: sessions(5, (index) => ({ track: tracks[index] })) })).toBe('A');
    expect(mostCommonTrack({ sessions: [session()] })).toBeUndefined();
  });

  test.each<[Partial<ConferenceRecord>, string]>([
    [{}, ''],
    [{ starts_on: 'soon' }, ''],
    [{ starts_on: '2026-03-05' }, 'Mar 5, 2026'],
    [{ starts_on: '2026-03-05T08:00:00Z', ends_on: '2026-03-05T18:00:00Z' }, 'Mar 5, 2026'],
    [{ starts_on: '2026-03-05', ends_on: '2026-03-07T10:00:00Z' }, 'Mar 5, 2026 – Mar 7, 2026'],
  ])('%j reads “%s”', (conference, text) => expect(conferenceDateRange(conference)).toBe(text));

  test('a session that was moved while the schedule was read stands in its new place', () => {
    // The moved record keeps id 1, so it replaces the opening, and the later of the two positions
    // counts.
    const [opening, tides] = sessions(2, () => ({}));
    const moved = { ...opening!, starts_at: '2026-03-05T11:00:00Z' };
    expect(withoutRepeated([opening!, tides!, moved])).toEqual([tides, moved]);
  });

  test('neighbours end at the ends of the list', () => {
    const list = sessions(2, () => ({}));
    expect(prevNextSession(list, 1)).toEqual({ prev: undefined, next: list[1] });
    // toEqual ignores undefined properties, so an unknown id may also yield both neighbours as
    // undefined.
    expect(prevNextSession(list, 7)).toEqual({});
  });
});

describe('speakers', () => {
  // A name with Chinese or Korean characters gives its last two characters, spaces left out, hence
  // “o李”; others give the first letters of their first two words. An emoji must stay whole, not be
  // cut into half a surrogate pair.
  test.each([
    ['王小明', '小明'],
    ['司马 小雨', '小雨'],
    ['김민수', '민수'],
    ['ana lima', 'AL'],
    [' Kai Tom Reed ', 'KT'],
    ['Bo 李', 'o李'],
    ['😀 smile', '😀S'],
    ['\u3000', ''],
  ])('the initials of “%s” are “%s”', (name, initials) => expect(speakerInitials(name)).toBe(initials));

  // Many titles fit two categories, so these rows fix which wins: a professor of design goes to
  // design, a chief technology officer to technology, not leadership. “Hosting” must not be taken
  // for a host.
  test.each([
    ['Product Designer', 'product'],
    ['Professor of Design', 'design'],
    ['Chief Technology Officer', 'technology'],
    ['Head of Research', 'research'],
    ['Solutions Architect', 'solution'],
    ['Dean, School of Engineering', 'academia'],
    ['Hosting Engineer', 'technology'],
    ['Co-host', 'host'],
    ['联合创始人', 'leadership'],
    ['Poet', 'default'],
    [undefined, 'default'],
  ])('%s is in the category %s', (title, category) => expect(speakerRoleCategory(title)).toBe(category));

  test('only an id tells that two are the same', () => {
    const ana = { name: 'Ana', speaker_id: 'a' };
    const bo = { name: 'Bo' };
    // Ana's second entry is dropped along with its title, since the first one stays. Bo has no id,
    // so both entries remain: two people may share a name.
    const list = [session({ speakers: [ana, bo] }), session({ speakers: [{ ...ana, title: 'Host' }, bo] })];
    expect(uniqueSpeakers(list)).toEqual([ana, bo, bo]);
  });

  // A voiceprint match needs a confidence of at least 0.75 to be shown as certain, and a missing
  // one counts as too low. A manual match needs none.
  test.each([
    ['manual', undefined, { text: 'Ana · Tide Lab' }],
    ['voiceprint', 0.75, { text: 'Ana · Tide Lab' }],
    ['voiceprint', 0.74, { text: 'Ana · Tide Lab', tentative: true, hint: 'unconfirmed' }],
    ['voiceprint', undefined, { text: 'Ana · Tide Lab', tentative: true, hint: 'unconfirmed' }],
  ] as const)('a %s match with confidence %s is labelled %j', (origin, confidence, label) => {
    const detail = {
      session: session({ speakers: [{ name: 'Ana', affiliation: 'Tide Lab', speaker_id: 'a' }] }),
      speaker_bindings: [{ transcript_speaker_id: 's1', speaker_id: 'a', origin, confidence }],
    } as unknown as ConferenceSessionDetailRecord;
    expect(sessionSpeakerLabel({ speaker_id: 's1' }, detail, 'unconfirmed')).toEqual(label);
    // No binding exists for s2, so the name in the transcript itself is used; with neither id nor
    // name there is no label.
    const other = { speaker_id: 's2', speaker_display_name: 'Speaker 2' };
    expect(sessionSpeakerLabel(other, detail, 'unconfirmed')).toEqual({ text: 'Speaker 2' });
    expect(sessionSpeakerLabel({}, detail, 'unconfirmed')).toBeUndefined();
  });
});

// Number() would accept “1e3”, “7\n” and the empty string, so the text itself has to be checked.
// The last id allowed is the largest integer a number holds exactly; one more is refused.
test.each<[string, SessionIdParam]>([
  ['new', { kind: 'new' }],
  ['007', { kind: 'existing', sessionId: 7 }],
  ['9007199254740991', { kind: 'existing', sessionId: Number.MAX_SAFE_INTEGER }],
  ...['New', '', '0', '-3', '1e3', '12.5', '7\n', '9007199254740992'].map(
    (text): [string, SessionIdParam] => [text, { kind: 'invalid' }],
  ),
])('the address part “%s” means %j', (text, param) => expect(parseSessionIdParam(text)).toEqual(param));

test('only a stale etag is an edit conflict', () => {
  // Both service failures carry status 409, so the code has to decide, not the status.
  const failure = (code: string) => new ServiceError('', { status: 409, data: { code } });
  expect(isConferenceEtagConflict(failure('CONFERENCE_SESSION_ETAG_MISMATCH'))).toBe(true);
  expect(isConferenceEtagConflict(failure('CONFERENCE_NOT_FOUND'))).toBe(false);
  expect(isConferenceEtagConflict(new Error('offline'))).toBe(false);
});

test('a conference page stays in the app only for signed-in users who came from there', () => {
  expect(conferenceShellMode({ inApp: true }, true)).toBe('app');
  expect(conferenceShellMode({ inApp: true }, false)).toBe('public');
  // The state must hold the boolean true; a string that reads the same doesn't count.
  expect(conferenceShellMode({ inApp: 'true' }, true)).toBe('public');
  expect(conferenceShellMode(null, true)).toBe('public');
});
