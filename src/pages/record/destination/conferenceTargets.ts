// Which conference sessions the next recording can go to.
import type { ConferenceRecord, ConferenceSessionRecord } from '../../../api/records/conference';
import { api } from '../../../core/http/api';
import { i18n } from '../../../core/language/i18n';
import { formatHourMinute } from '../../../core/time/format';
import { foreignTimeZoneLabel, zonedWallClock } from '../../../core/time/zones';
import { fetchAllPages } from '../../../core/util/allPages';
import type { ConferenceRecordingTarget } from '../../../recording/recorder/recorderStore';

const pageSize = 100;
const mostPages = 10;
/** How long after its beginning a session without an end can still be recorded. */
const openEndMs = 4 * 60 * 60_000;

/** The session that the address names. */
interface RequestedSession {
  slug: string;
  sessionId: number;
}

export interface Candidate extends ConferenceRecordingTarget {
  /** "14:30 · Harbour Hall": with several rooms, titles alone leave one guessing. */
  slot: string;
}

export interface ConferenceTargets {
  candidates: Candidate[];
  requested?: Candidate;
  /** The requested session has a recording, perhaps the beginning of this talk. While that is being made, it takes no other. */
  recorded?: { session: ConferenceRecordingTarget; isLive: boolean };
}

function isRecordableSession(session: ConferenceSessionRecord, now: Date): boolean {
  const start = Date.parse(session.starts_at);
  const end = Date.parse(session.ends_at ?? '') || start + openEndMs;
  const isFree = session.published && !session.live && !session.has_minutes;
  return isFree && session.status === 'scheduled' && start <= now.getTime() && now.getTime() <= end;
}

/** Raises, in words for the user, when the requested session can't be recorded. */
export async function loadConferenceTargets(
  request: RequestedSession | undefined,
): Promise<ConferenceTargets> {
  const { items } = await fetchAllPages(
    (page_token) => api.listMyConferences({ limit: pageSize, page_token }),
    mostPages,
  );
  const relevant = items.filter(({ status, slug }) => status === 'published' || slug === request?.slug);
  const conferences = await Promise.all(relevant.map(withSessions));

  const now = new Date();
  const candidates = conferences
    .filter(({ conference }) => conference.status === 'published')
    .flatMap(({ conference, sessions }) =>
      sessions
        .filter((session) => isRecordableSession(session, now))
        .map((session) => target(conference, session)),
    )
    .toSorted((a, b) => a.session_id - b.session_id);
  if (!request) return { candidates };

  const { conference, session } = requestedSession(conferences, request);
  const requested = target(conference, session);
  if (session.live) return { candidates: [], recorded: { session: requested, isLive: true } };
  if (session.status !== 'scheduled') throw new Error(i18n.t('conference.record.targetUnavailable'));
  const others = candidates.filter((candidate) => !isSameTarget(candidate, requested));
  const isListed = others.length < candidates.length;
  return {
    candidates: isListed ? candidates : [requested, ...others],
    requested,
    recorded: session.has_minutes ? { session: requested, isLive: false } : undefined,
  };
}

interface Loaded {
  conference: ConferenceRecord;
  sessions: ConferenceSessionRecord[];
}

async function withSessions({ conference_id }: ConferenceRecord): Promise<Loaded> {
  const {
    conference,
    sessions,
    sessions_next_page_token: next,
  } = await api.getOrganizerConference(conference_id);
  if (!next) return { conference, sessions };
  const later = await fetchAllPages(
    (token) =>
      api.listOrganizerConferenceSessions(conference_id, { limit: pageSize, page_token: token || next }),
    mostPages,
  );
  return { conference, sessions: [...sessions, ...later.items] };
}

function requestedSession(conferences: readonly Loaded[], { slug, sessionId }: RequestedSession) {
  const found = conferences.find(({ conference }) => conference.slug === slug);
  if (!found) throw new Error(i18n.t('conference.manage.notOrganizer'));
  const session = found.sessions.find(({ session_id }) => session_id === sessionId);
  if (!session?.published || found.conference.status !== 'published')
    throw new Error(i18n.t('conference.record.publishFirst'));
  return { conference: found.conference, session };
}

function target(conference: ConferenceRecord, session: ConferenceSessionRecord): Candidate {
  return {
    conference_id: conference.conference_id,
    conference_slug: conference.slug,
    conference_name: conference.name,
    session_id: session.session_id,
    session_title: session.title,
    slot: [startOf(session, conference.time_zone), session.room?.trim()].filter(Boolean).join(' · '),
  };
}

/** By the clock of the conference, which is named where the user's shows another time. */
function startOf({ starts_at }: ConferenceSessionRecord, timeZone: string): string {
  const start = new Date(starts_at);
  const time = formatHourMinute(zonedWallClock(start, timeZone));
  return [time, foreignTimeZoneLabel(timeZone, start)].filter(Boolean).join(' ');
}

function isSameTarget(a: ConferenceRecordingTarget, b: ConferenceRecordingTarget): boolean {
  return a.conference_id === b.conference_id && a.session_id === b.session_id;
}
