// A conference's schedule as the pages show it: its days, and what deserves attention now. A session list stands in
// the order of the schedule, as the service sends it.
import type { ConferenceRecord, ConferenceSessionRecord } from '../../api/records/conference';
import { localDateKey } from '../time/dayKeys';
import { formatFullDate } from '../time/format';
import { zonedWallClock } from '../time/zones';

export interface ScheduleDay {
  /** Of `localDateKey`. */
  key: string;
  /** When the first session starts, by the clock of the day's zone. */
  date: Date;
  sessions: ConferenceSessionRecord[];
}

/**
 * Runs of sessions that start on one day, by the clock of the given zone or else of each session's own. A day that
 * comes back after another one opens a second group.
 */
export function groupSessionsByDay(sessions: ConferenceSessionRecord[], timeZone?: string): ScheduleDay[] {
  const days: ScheduleDay[] = [];
  for (const session of sessions) {
    const date = zonedWallClock(new Date(session.starts_at), timeZone || session.time_zone);
    const key = localDateKey(date);
    const latest = days.at(-1);
    if (latest?.key === key) latest.sessions.push(session);
    else days.push({ key, date, sessions: [session] });
  }
  return days;
}

/** Of a schedule that was read page after page: a session that was moved meanwhile stands on two, and the later one holds. */
export function withoutRepeated(sessions: ConferenceSessionRecord[]): ConferenceSessionRecord[] {
  const latest = new Map(sessions.map((session) => [session.session_id, session]));
  return sessions.filter((session) => latest.get(session.session_id) === session);
}

export function sessionCounts(sessions: ConferenceSessionRecord[]) {
  return {
    total: sessions.length,
    withMinutes: sessions.filter((session) => sessionStatusKind(session) === 'done').length,
    live: sessions.filter((session) => session.live).length,
  };
}

export type SessionStatusKind = 'live' | 'done' | 'upcoming';

export function sessionStatusKind(session: ConferenceSessionRecord): SessionStatusKind {
  if (session.live) return 'live';
  return session.has_minutes ? 'done' : 'upcoming';
}

export const sessionBadgeKeys = {
  draft: 'conference.badge.draft',
  published: 'conference.badge.published',
  live: 'conference.badge.live',
  minutes: 'conference.badge.minutes',
  'no-minutes': 'conference.badge.noMinutes',
} as const;

/** Shown with the style class `pv-badge--<badge>`. */
type SessionBadge = keyof typeof sessionBadgeKeys;

export function sessionBadges(session: ConferenceSessionRecord): [SessionBadge, SessionBadge] {
  const progress = { live: 'live', done: 'minutes', upcoming: 'no-minutes' } as const;
  return [session.published ? 'published' : 'draft', progress[sessionStatusKind(session)]];
}

/** A talk whose end isn't known is over by then. */
const longestTalkMs = 2 * 60 * 60_000;

/** By the clock: the organiser may be too busy to say that a talk has ended. */
export function sessionPhase(
  { status, starts_at, ends_at }: ConferenceSessionRecord,
  now = new Date(),
): 'upcoming' | 'ongoing' | 'ended' {
  const start = Date.parse(starts_at);
  const end = ends_at ? Date.parse(ends_at) : start + longestTalkMs;
  if (status === 'ended' || end <= now.getTime()) return 'ended';
  return start <= now.getTime() ? 'ongoing' : 'upcoming';
}

/** Recorded or not, and also when it takes longer than planned. With minutes too: its recorder may only have closed the page. */
function isOn(session: ConferenceSessionRecord, now: Date): boolean {
  return session.live || sessionPhase(session, now) === 'ongoing';
}

export type ConferenceFocus =
  /** In all rooms: what is on, or else what begins next. */
  | { kind: 'now' | 'next'; sessions: ConferenceSessionRecord[] }
  /** Nothing to come, but minutes to read. */
  | { kind: 'browse' }
  | { kind: 'none' };

export function conferenceFocus(sessions: ConferenceSessionRecord[], now: Date): ConferenceFocus {
  const current = sessions.filter((session) => isOn(session, now));
  if (current.length > 0) return { kind: 'now', sessions: current };
  const start = nextUpcomingSession(sessions, now)?.starts_at;
  if (start) return { kind: 'next', sessions: sessions.filter(({ starts_at }) => starts_at === start) };
  return { kind: sessions.some((session) => session.has_minutes) ? 'browse' : 'none' };
}

export function nextUpcomingSession(
  sessions: ConferenceSessionRecord[],
  now: Date,
): ConferenceSessionRecord | undefined {
  return sessions.find((session) => Date.parse(session.starts_at) > now.getTime());
}

/** A longer day is shortened until the user asks for all of it. */
export const sessionCollapseThreshold = 8;
/** Fewer than the threshold, so that shortening is worth a press. */
const sessionsKept = 6;

/** What is on stays in sight, and what comes then: first the day loses what is over. */
export function collapseSessionList(
  sessions: ConferenceSessionRecord[],
  expanded: boolean,
  now: Date,
): ConferenceSessionRecord[] {
  if (expanded || sessions.length <= sessionCollapseThreshold) return sessions;
  const nextUp = sessions.findIndex((session) => sessionPhase(session, now) !== 'ended');
  // Of a day that is over, the morning.
  const first = Math.min(Math.max(nextUp, 0), sessions.length - sessionsKept);
  return sessions.filter(
    (session, index) => (index >= first && index < first + sessionsKept) || isOn(session, now),
  );
}

export function prevNextSession(sessions: ConferenceSessionRecord[], sessionId: number) {
  const index = sessions.findIndex((session) => session.session_id === sessionId);
  return index < 0 ? {} : { prev: sessions[index - 1], next: sessions[index + 1] };
}

/** What most of the day's sessions belong to; of equals the one that comes first. */
export function mostCommonTrack({ sessions }: Pick<ScheduleDay, 'sessions'>): string | undefined {
  const counts = new Map<string, number>();
  for (const track of sessions.map((session) => session.track?.trim())) {
    if (track) counts.set(track, (counts.get(track) ?? 0) + 1);
  }
  const highest = Math.max(...counts.values());
  return [...counts.keys()].find((track) => counts.get(track) === highest);
}

/** By the clock of the given zone, else by the user's. Empty without a start. */
export function conferenceDateRange(
  { starts_on, ends_on }: Pick<ConferenceRecord, 'starts_on' | 'ends_on'>,
  timeZone?: string,
): string {
  const start = parseConferenceDate(starts_on, timeZone);
  const end = parseConferenceDate(ends_on, timeZone);
  if (!start) return '';
  if (!end || localDateKey(start) === localDateKey(end)) return formatFullDate(start);
  return `${formatFullDate(start)} – ${formatFullDate(end)}`;
}

/** A text without a time names a day of the calendar, which is the same everywhere. */
function parseConferenceDate(text?: string, timeZone?: string): Date | undefined {
  if (!text) return undefined;
  const isDay = /^\d{4}-\d\d-\d\d$/.test(text);
  const date = isDay ? new Date(`${text}T00:00`) : zonedWallClock(new Date(text), timeZone);
  return Number.isNaN(date.getTime()) ? undefined : date;
}
