// Conferences: what their organisers plan, and what visitors see of it without an account.
import type { Moments } from '../moments/moment';
import type { RunStore } from '../runs/runs';
import type { Service } from '../pieces';
import { addAdministratorCalls } from './administrators';
import { createBroadcast, type RecordingEvent } from './broadcast';
import { createConferenceStore } from './conferenceStore';
import { createMinutesReader } from './minutes';
import { addOrganiserCalls } from './organisers';
import { createSessionStore } from './sessionStore';
import { addVisitorCalls } from './visitors';

/** What other areas need of the conferences. */
export interface Conferences {
  /**
   * Something happened in a recording that is being made: text, a revision, the live summary. Call it for every recording,
   * in the transaction that stores the same thing: a conference session may take the moment over at any time, and its
   * visitors then see everything from the beginning. The recording is live from `sessionStarted` (again after a break,
   * if you like) until `sessionCompleted`, `sessionFailed` or `sessionCancelled`. Whoever starts it must end it, after a
   * restart too, or its conference session stays live for ever.
   */
  relay(momentId: number, event: RecordingEvent): void;
  /** Nobody records it any more, at least until the next `sessionStarted`. */
  recorderLeft(momentId: number): void;
}

interface OtherAreas {
  moments: Pick<Moments, 'find' | 'require' | 'onDeleted' | 'onSessionAsked'>;
  runs: Pick<RunStore, 'documentOf' | 'transcripts'>;
}

export function addConferences(service: Service, { moments, runs }: OtherAreas): Conferences {
  const { database, routes } = service;
  database.tables('conferences', [
    `CREATE TABLE conferences (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       slug TEXT NOT NULL UNIQUE,
       organizer_id INTEGER NOT NULL REFERENCES users (id),
       status INTEGER NOT NULL,
       first_day INTEGER NOT NULL,
       last_day INTEGER NOT NULL,
       etag TEXT NOT NULL,
       created_at INTEGER NOT NULL,
       updated_at INTEGER NOT NULL,
       details BLOB NOT NULL
     ) STRICT;
     CREATE TABLE conference_sessions (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       conference_id INTEGER NOT NULL REFERENCES conferences (id),
       starts_at INTEGER NOT NULL,
       cancelled INTEGER NOT NULL,
       published INTEGER NOT NULL DEFAULT 0,
       public INTEGER AS (published AND NOT cancelled),
       moment_id INTEGER,
       etag TEXT NOT NULL,
       details BLOB NOT NULL
     ) STRICT;
     CREATE INDEX conference_sessions_in_order ON conference_sessions (conference_id, starts_at, id);
     CREATE INDEX conference_sessions_of_moment ON conference_sessions (moment_id);
     CREATE TABLE running_recordings (moment_id INTEGER PRIMARY KEY) STRICT`,
    // Talks that were over kept all their words for whoever followed them late. What tells of their end stays.
    `DELETE FROM events WHERE topic IN (
       SELECT 'conference-session/' || id FROM conference_sessions
       WHERE moment_id IS NULL OR moment_id NOT IN (SELECT moment_id FROM running_recordings)
     ) AND sequence < (SELECT latest FROM topics WHERE name = topic)`,
    `CREATE TABLE earlier_recordings (
       session_id INTEGER NOT NULL REFERENCES conference_sessions (id) ON DELETE CASCADE,
       moment_id INTEGER NOT NULL REFERENCES moments (id) ON DELETE CASCADE,
       PRIMARY KEY (session_id, moment_id)
     ) STRICT, WITHOUT ROWID;
     CREATE INDEX earlier_recordings_by_moment ON earlier_recordings (moment_id)`,
  ]);
  const conferences = createConferenceStore(database);
  const sessions = createSessionStore(database);
  const broadcast = createBroadcast(service, sessions);

  addVisitorCalls(service, { conferences, sessions, minutes: createMinutesReader(moments, runs) });
  addOrganiserCalls(routes, { conferences, sessions, broadcast, moments });
  addAdministratorCalls(service, { conferences, broadcast });

  moments.onSessionAsked(sessions.titleShowing);
  moments.onDeleted(({ id }) => {
    broadcast.relay(id, { case: 'sessionCancelled', value: {} });
    for (const session of sessions.ofMoment(id)) {
      const earlier = sessions.recordingsOf(session).slice(0, -1);
      const ended = broadcast.end(session);
      const last = earlier.pop();
      if (last) sessions.setMoment(ended, last, earlier);
    }
  });

  return {
    relay: broadcast.relay,
    recorderLeft: (momentId) => void sessions.abandoned.set(momentId, Date.now()),
  };
}
