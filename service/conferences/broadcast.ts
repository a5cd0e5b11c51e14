// Recordings into conference sessions, event by event, as the sessions' visitors follow them.
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { timestampNow } from '@bufbuild/protobuf/wkt';
import { RealtimeEventSchema } from '../../src/schema/gen/summary/v1/realtime_pb';
import { forStrangers } from '../core/forStrangers';
import type { Service } from '../pieces';
import type { SessionRow, SessionStore } from './sessionStore';

/** One of the cases of `summary.v1.RealtimeEvent`; number and time come by themselves. */
export type RecordingEvent = NonNullable<MessageInitShape<typeof RealtimeEventSchema>['event']>;

export interface Broadcast {
  /** See `Conferences`. */
  relay(momentId: number, event: RecordingEvent): void;
  /** A session has taken a moment over: if it is still being recorded, visitors get what was said before, too. */
  begin(session: SessionRow): void;
  /** A session gives its moment up. Nothing of it stays public, and whoever follows learns that it is over. */
  end(session: SessionRow): SessionRow;
  /**
   * Only its owner can make a recording public that isn't. Call it before every change that may show something of a
   * conference, with whoever organises it from then on.
   */
  endHiddenOfOthers(conferenceId: number, organiserId: number): void;
}

const lastEvents: RecordingEvent['case'][] = ['sessionCompleted', 'sessionFailed', 'sessionCancelled'];

/** What the visitors of a session get. */
export const sessionTopic = (sessionId: number) => `conference-session/${sessionId}`;
/** All that happened in a running recording, for the session that takes it over. */
const recordingTopic = (momentId: number) => `recording/${momentId}`;

export function createBroadcast(
  { database, events }: Pick<Service, 'database' | 'events'>,
  sessions: SessionStore,
): Broadcast {
  const start = database.prepare('INSERT OR IGNORE INTO running_recordings VALUES (?)');
  const stop = database.prepare('DELETE FROM running_recordings WHERE moment_id = ?');

  function add(topic: string, event: RecordingEvent): void {
    events.add(
      topic,
      RealtimeEventSchema,
      (sequence) => ({ sequence, createdAt: timestampNow(), event }),
      // Each interim text replaces the one before.
      { passing: event.case === 'asrPartial' },
    );
  }

  function publish({ id }: SessionRow, event: RecordingEvent): void {
    add(sessionTopic(id), forStrangers(RealtimeEventSchema, create(RealtimeEventSchema, { event })).event);
  }

  function end(session: SessionRow): SessionRow {
    events.forget(sessionTopic(session.id));
    publish(session, { case: 'sessionCancelled', value: {} });
    return sessions.setMoment(session, null);
  }

  return {
    relay: database.transaction((momentId: number, event: RecordingEvent) => {
      const followed = sessions.ofMoment(momentId);
      if (event.case === 'sessionStarted' || lastEvents.includes(event.case))
        sessions.abandoned.delete(momentId);
      if (event.case === 'sessionStarted') {
        const isNew = start.run(momentId).changes > 0;
        if (isNew) for (const { id } of followed) events.forget(sessionTopic(id));
      }
      // What came after the end, or without a beginning, would leave the session live for ever.
      if (!sessions.isRunning(momentId)) return;
      if (lastEvents.includes(event.case)) {
        stop.run(momentId);
        events.forget(recordingTopic(momentId));
        // What was said is read in the minutes from now on, as its organiser corrects it.
        for (const { id } of followed) events.forget(sessionTopic(id));
      } else add(recordingTopic(momentId), event);
      for (const session of followed) publish(session, event);
    }),
    begin(session) {
      events.forget(sessionTopic(session.id));
      const unfollow = events.follow(
        recordingTopic(session.momentId ?? 0),
        RealtimeEventSchema,
        0n,
        ({ event }) => publish(session, event),
      );
      unfollow();
    },
    end,
    endHiddenOfOthers(conferenceId, organiserId) {
      for (const session of sessions.hiddenOfOthers(conferenceId, organiserId)) end(session);
    },
  };
}
