// What the session editor needs before it can show its form.
import type { ConferenceSessionRecord, ConferenceSpeakerRecord } from '../../../api/records/conference';
import { findUnsavedForm } from '../../../core/unsaved/useUnsavedForm';
import type { SessionIdParam } from '../../../core/conference/editing';
import { uniqueSpeakers } from '../../../core/conference/speakers';
import type { UnsavedForm } from '../../../core/unsaved/unsavedForm';
import { findOwnConference, loadAllSessions } from './ownConferences';
import { emptySessionForm, fromSessionForm, holds, type SessionForm } from './sessionForm';

export interface OpenedSession {
  conferenceId: number;
  /** None while it is new. */
  session?: ConferenceSessionRecord;
  /** Of all sessions of the conference. */
  knownSpeakers: ConferenceSpeakerRecord[];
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
  return {
    conferenceId,
    session,
    knownSpeakers: uniqueSpeakers(sessions),
    draftSubject,
    draft: session ? draft : draft && draftOfNew(draft, sessions),
  };
}

/** All of it, though only a part may have been typed: the rest is nowhere else any more. */
function draftOfNew({ form }: UnsavedForm<SessionForm>, sessions: ConferenceSessionRecord[]) {
  const input = fromSessionForm(form, undefined);
  const hasArrived = input && sessions.some((session) => holds(session, input));
  return hasArrived ? undefined : { loaded: emptySessionForm, form };
}
