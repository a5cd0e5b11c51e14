// Keeps what was heard of recordings while they are being made, until their transcripts have all of it.
import type { Database } from '../core/database';
import type { Stretch } from '../speech/transcribe';
import { packVoices, unpackVoices } from '../speech/voiceTraits';
import type { HeardStretch } from './ear';
import { joinSessions, type HeardLive, type LiveLine } from './timeline';

/**
 * One per moment, and one per user and trace, which is how a recorder with a new session finds its
 * recording again.
 */
export interface LiveRecording {
  momentId: number;
  userId: number;
  /** What all sessions of a recorder have in common. */
  traceId: string;
  /** The name of the first session: lines keep theirs when the recorder begins another one. */
  scope: string;
  /** Of the live summary. */
  revision: number;
}

/** The recorder begins a new one when it can't go on with the one before. */
export interface LiveSession {
  id: number;
  momentId: number;
  /** When its first sound was recorded, once that has come. */
  beganAt: number | null;
  /** The last frame whose words are stored, and where it ends. */
  lastSequence: number;
  endMs: number;
}

/**
 * What heard needs of a session. beganAt can't be null here, because the query leaves out sessions
 * without sound; endMs is null until the recorder has stopped.
 */
interface SessionRow {
  id: number;
  beganAt: number;
  endMs: number | null;
}

/**
 * A line as SQLite returns it: the flag is 0 or 1, and voices are missing since they are kept in
 * memory.
 */
interface LineRow extends Omit<LiveLine, 'isUnderstood' | 'voices'> {
  isUnderstood: number;
}

export type HeardLiveStore = ReturnType<typeof createHeardLiveStore>;

export function createHeardLiveStore(database: Database) {
  // The entries build on each other: the first creates live_lines with voices, the second drops
  // that column. The statements below fit the tables as they are after both.
  database.tables('live', [
    `CREATE TABLE live_recordings (
       moment_id INTEGER PRIMARY KEY,
       user_id INTEGER NOT NULL REFERENCES users (id),
       trace_id TEXT NOT NULL,
       scope TEXT NOT NULL,
       revision INTEGER NOT NULL DEFAULT 0,
       UNIQUE (user_id, trace_id)
     ) STRICT;
     CREATE TABLE live_sessions (
       id INTEGER PRIMARY KEY,
       user_id INTEGER NOT NULL,
       moment_id INTEGER NOT NULL REFERENCES live_recordings (moment_id) ON DELETE CASCADE,
       -- Chosen by the recorder.
       name TEXT NOT NULL,
       -- When its first sound was recorded; unknown before it has come.
       began_at INTEGER,
       -- Known once the recorder has stopped.
       end_ms INTEGER,
       UNIQUE (user_id, name)
     ) STRICT;
     CREATE INDEX live_sessions_of_recording ON live_sessions (moment_id);
     CREATE TABLE live_stretches (
       session_id INTEGER NOT NULL REFERENCES live_sessions (id) ON DELETE CASCADE,
       start_ms REAL NOT NULL,
       end_ms REAL NOT NULL,
       last_sequence INTEGER NOT NULL,
       PRIMARY KEY (session_id, start_ms)
     ) STRICT, WITHOUT ROWID;
     CREATE TABLE live_lines (
       session_id INTEGER NOT NULL REFERENCES live_sessions (id) ON DELETE CASCADE,
       segment_id TEXT NOT NULL,
       text TEXT NOT NULL,
       start_ms REAL NOT NULL,
       duration_ms REAL NOT NULL,
       confidence REAL NOT NULL,
       is_understood INTEGER NOT NULL,
       voices BLOB NOT NULL
     ) STRICT;
     CREATE INDEX live_lines_of_session ON live_lines (session_id, start_ms)`,
    'ALTER TABLE live_lines DROP COLUMN voices',
  ]);
  /** By the ids of sessions and of their lines. They are nowhere stored, since nobody has agreed to that. */
  const voices = new Map<number, Map<string, Uint8Array>>();
  const recording = database.prepare<[number], LiveRecording>(
    'SELECT * FROM live_recordings WHERE moment_id = ?',
  );
  const withTrace = database.prepare<[number, string], LiveRecording>(
    'SELECT * FROM live_recordings WHERE user_id = ? AND trace_id = ?',
  );
  // Leaves out revision, which starts at its default of 0.
  const addRecording = database.prepare(
    `INSERT INTO live_recordings (moment_id, user_id, trace_id, scope)
     VALUES (@momentId, @userId, @traceId, @scope)`,
  );
  const setRevision = database.prepare('UPDATE live_recordings SET revision = ? WHERE moment_id = ?');
  // Sessions go with the recording, and their stretches and lines with them, by ON DELETE CASCADE.
  const removeRecording = database.prepare('DELETE FROM live_recordings WHERE moment_id = ?');
  // The LEFT JOIN keeps a session that has no stretch yet, with 0 for both values. GROUP BY makes
  // an unknown name give no row, where the aggregates alone would give one full of nulls.
  // Stretches that end with frames 40 and 95 give lastSequence 95, so the recorder goes on with
  // 96.
  const session = database.prepare<[number, string], LiveSession>(
    `SELECT id, moment_id, began_at, coalesce(max(last_sequence), 0) AS lastSequence,
       coalesce(max(live_stretches.end_ms), 0) AS endMs
     FROM live_sessions LEFT JOIN live_stretches ON session_id = id
     WHERE user_id = ? AND name = ? GROUP BY id`,
  );
  const sessionNames = database
    .prepare<[number], string>('SELECT name FROM live_sessions WHERE moment_id = ? ORDER BY id')
    .pluck();
  // A session without a first sound has no place in time and is left out. The order by id is that
  // in which the sessions were begun.
  const sessions = database.prepare<[number], SessionRow>(
    `SELECT id, began_at, end_ms FROM live_sessions
     WHERE moment_id = ? AND began_at IS NOT NULL ORDER BY id`,
  );
  const addSession = database.prepare(
    'INSERT INTO live_sessions (user_id, moment_id, name) VALUES (@userId, @momentId, @name)',
  );
  const setBeginning = database.prepare('UPDATE live_sessions SET began_at = ? WHERE id = ?');
  const setEnd = database.prepare('UPDATE live_sessions SET end_ms = ? WHERE id = ?');
  const stretches = database.prepare<[number], Stretch>(
    'SELECT start_ms, end_ms FROM live_stretches WHERE session_id = ? ORDER BY start_ms',
  );
  // The key is the session and the start, so a stretch that grows replaces itself: 0 to 30,000 and
  // then 0 to 45,000 leave one row. This needs a startMs that stays the same while the stretch
  // goes on.
  const putStretch = database.prepare(
    'INSERT OR REPLACE INTO live_stretches VALUES (@sessionId, @startMs, @endMs, @lastSequence)',
  );
  const lines = database.prepare<[number], LineRow>(
    `SELECT segment_id, text, start_ms, duration_ms, confidence, is_understood
     FROM live_lines WHERE session_id = ? ORDER BY start_ms`,
  );
  // Values go in by position, so their order has to be that of the seven columns left without
  // voices.
  const addLine = database.prepare(
    `INSERT INTO live_lines VALUES (@sessionId, @segmentId, @text, @startMs, @durationMs, @confidence,
       @isUnderstood)`,
  );

  // Finds the sessions through the database, so it has to run while their rows are still there.
  function forgetVoices(momentId: number): void {
    for (const { id } of sessions.all(momentId)) voices.delete(id);
  }

  return {
    recording: (momentId: number) => recording.get(momentId),
    recordingWith: (userId: number, traceId: string) => withTrace.get(userId, traceId),
    addRecording: (given: Omit<LiveRecording, 'revision'>) => void addRecording.run(given),
    setRevision: (momentId: number, revision: bigint) => void setRevision.run(revision, momentId),
    forgetVoices,
    remove(momentId: number) {
      // Before the rows are deleted: afterwards no session would be found, and the voices would
      // stay in memory.
      forgetVoices(momentId);
      removeRecording.run(momentId);
    },
    session: (userId: number, name: string) => session.get(userId, name),
    sessionNames: (momentId: number) => sessionNames.all(momentId),
    addSession(userId: number, momentId: number, name: string): LiveSession {
      const { lastInsertRowid } = addSession.run({ userId, momentId, name });
      // The same values that session would read for a row without stretches, which spares a query.
      // The row id may be a bigint, hence the conversion.
      return { id: Number(lastInsertRowid), momentId, beganAt: null, lastSequence: 0, endMs: 0 };
    },
    // The column is an INTEGER in a STRICT table, which refuses fractions. The same goes for the
    // end below.
    setBeginning: (sessionId: number, beganAt: number) =>
      void setBeginning.run(Math.round(beganAt), sessionId),
    /** Undefined when the recorder goes on after all. */
    setEnd: (sessionId: number, endMs?: number) =>
      void setEnd.run(endMs === undefined ? null : Math.round(endMs), sessionId),
    keepStretch: (sessionId: number, stretch: HeardStretch) => void putStretch.run({ ...stretch, sessionId }),
    addLine(sessionId: number, line: LiveLine) {
      // SQLite has no booleans, so the flag is stored as 0 or 1, and heard turns it back.
      addLine.run({ ...line, sessionId, isUnderstood: line.isUnderstood ? 1 : 0 });
      const ofSession = voices.get(sessionId) ?? new Map<string, Uint8Array>();
      // Map.set returns the map itself, so this adds the voices and stores the map of a new
      // session in one step.
      voices.set(sessionId, ofSession.set(line.segmentId, packVoices(line.voices)));
    },
    // Places sessions by how long after the first one with sound they began: beginnings at
    // 1,000,000 and 1,090,000 give 0 and 90,000. Without such a session the list is empty and
    // rows[0] is never read. Lines stored before a restart have no voices in memory any more and
    // get an empty array instead.
    heard(momentId: number): HeardLive {
      const rows = sessions.all(momentId);
      return joinSessions(
        rows.map(({ id, beganAt, endMs }) => ({
          startMs: beganAt - rows[0]!.beganAt,
          endMs,
          stretches: stretches.all(id),
          lines: lines.all(id).map((line) => ({
            ...line,
            isUnderstood: line.isUnderstood === 1,
            voices: unpackVoices(voices.get(id)?.get(line.segmentId) ?? new Uint8Array()),
          })),
        })),
      );
    },
  };
}
