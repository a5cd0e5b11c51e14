// What the session editor needs before it can show its form.
import type { ConferenceSessionRecord, ConferenceSpeakerRecord } from '../../../api/records/conference';
import { findUnsavedForm } from '../../../core/unsaved/useUnsavedForm';
import type { SessionIdParam } from '../../../core/conference/editing';
import { uniqueSpeakers } from '../../../core/conference/speakers';
import type { UnsavedForm } from '../../../core/unsaved/unsavedForm';
import { conferenceTimeZone } from './conferenceForm';
import { findOwnConference, loadAllSessions } from './ownConferences';
import { emptySessionForm, fromSessionForm, holds, nextSessionForm, type SessionForm } from './sessionForm';

export interface OpenedSession {
  conferenceId: number;
  /** None while it is new. */
  session?: ConferenceSessionRecord;
  /** What the form holds before anything is typed, without a session. */
  blank: SessionForm;
  /** Of the conference. */
  timeZone: string;
  /** The other sessions of the conference. */
  others: ConferenceSessionRecord[];
  /** Of all sessions of the conference. */
  known: { speakers: ConferenceSpeakerRecord[]; rooms: string[]; tracks: string[] };
  draftSubject: string;
  /** What was left unsaved the last time. */
  draft?: UnsavedForm<SessionForm>;
}

type Opening = OpenedSession | 'notOrganizer' | 'gone';

export async function openSession(
  slug: string,
  wanted: Exclude<SessionIdParam, { kind: 'invalid' }>,
): Promise<Opening> {
  const conference = await findOwnConference(slug);
  if (!conference) return 'notOrganizer';
  const conferenceId = conference.conference_id;
  const isNew = wanted.kind === 'new';
  const draftSubject = isNew ? `newSession.${conferenceId}` : `session.${wanted.sessionId}`;
  const [sessions, draft] = await Promise.all([
    loadAllSessions(conferenceId),
    findUnsavedForm(draftSubject, emptySessionForm),
  ]);
  const session = isNew ? undefined : sessions.find(({ session_id }) => session_id === wanted.sessionId);
  // Somebody else has deleted it: only what was typed here is left of it.
  if (!isNew && !session && !draft) return 'gone';
  const timeZone = conferenceTimeZone(conference);
  const blank = isNew ? nextSessionForm(sessions, timeZone) : emptySessionForm;
  const namesIn = (field: 'room' | 'track') => [
    ...new Set(sessions.flatMap((session) => session[field]?.trim() || [])),
  ];

  /** All of it, though only a part may have been typed: the rest is nowhere else any more. */
  function draftOfNew({ form }: UnsavedForm<SessionForm>): UnsavedForm<SessionForm> | undefined {
    const input = fromSessionForm(form, timeZone);
    const hasArrived = input && sessions.some((session) => holds(session, input));
    return hasArrived ? undefined : { loaded: blank, form };
  }
  return {
    conferenceId,
    session,
    blank,
    timeZone,
    others: sessions.filter((other) => other !== session),
    known: { speakers: uniqueSpeakers(sessions), rooms: namesIn('room'), tracks: namesIn('track') },
    draftSubject,
    draft: session ? draft : draft && draftOfNew(draft),
  };
}
