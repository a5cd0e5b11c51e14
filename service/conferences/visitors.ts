// What everyone may see of conferences, signed in or not.
import type { CursorPageRequest } from '../../src/schema/gen/common/v1/common_pb';
import {
  GetConferenceRequestSchema,
  GetConferenceResponseSchema,
  GetConferenceSessionRequestSchema,
  GetConferenceSessionResponseSchema,
  ListConferencesRequestSchema,
  ListConferencesResponseSchema,
  ListConferenceSessionsRequestSchema,
  ListConferenceSessionsResponseSchema,
  StreamConferenceSessionEventsRequestSchema,
} from '../../src/schema/gen/parlevo/v1/conference_pb';
import { RealtimeEventSchema } from '../../src/schema/gen/summary/v1/realtime_pb';
import { followOnRequest } from '../core/sockets';
import type { Service } from '../pieces';
import { sessionTopic } from './broadcast';
import type { ConferenceStore } from './conferenceStore';
import type { MinutesReader } from './minutes';
import type { SessionStore } from './sessionStore';

interface Parts {
  conferences: ConferenceStore;
  sessions: SessionStore;
  minutes: MinutesReader;
}

/** The client doesn't come back by itself after this code. */
const withdrawn = 1008;
/** After this one it comes back at once, and reads the session again. */
const recordedAnew = 1012;

/**
 * Everything under a slug, the socket included, starts from `conferences.published(slug)` and asks
 * for sessions as 'visitor'. A new call here needs both, since they pick what someone without a
 * sign-in is shown.
 */
export function addVisitorCalls(
  { routes: { route }, sockets, events }: Service,
  { conferences, sessions, minutes }: Parts,
): void {
  route(
    'GET /conferences',
    { request: ListConferencesRequestSchema, response: ListConferencesResponseSchema, for: 'anyone' },
    ({ request }) => {
      const { rows, pageInfo } = conferences.publishedPage(request.page);
      return { conferences: rows.map((row) => conferences.toMessage(row, 'visitor')), pageInfo };
    },
  );

  /** Every open page of a conference reads it again and again, over the network of a full hall. */
  function versionOfSchedule(slug: string, page?: CursorPageRequest): string {
    // Limit and token belong to the version, or two pages of one schedule would share it. With
    // etag `a`, limit 20, token `t` and public version 5 it is `a 20 t 5`. Without a page the two
    // middle places stay empty, so the whole schedule has a version of its own.
    const { id, etag } = conferences.published(slug);
    return [etag, page?.limit, page?.pageToken, sessions.publicVersion(id)].join(' ');
  }

  route(
    'GET /conferences/{slug}',
    {
      request: GetConferenceRequestSchema,
      response: GetConferenceResponseSchema,
      for: 'anyone',
      isPublic: true,
      // Passes no page, because the answer below is read without one too.
      versionOf: ({ request: { slug } }) => versionOfSchedule(slug),
    },
    ({ request }) => {
      const conference = conferences.published(request.slug);
      return {
        conference: conferences.toMessage(conference, 'visitor'),
        sessions: sessions.page(conference.id, 'visitor'),
      };
    },
  );

  route(
    'GET /conferences/{slug}/sessions',
    {
      request: ListConferenceSessionsRequestSchema,
      response: ListConferenceSessionsResponseSchema,
      for: 'anyone',
      isPublic: true,
      // The same page goes into the version and into the answer; if they differed, a version would
      // stand for rows that it wasn't made from.
      versionOf: ({ request: { slug, page } }) => versionOfSchedule(slug, page),
    },
    ({ request: { slug, page } }) => ({
      sessions: sessions.page(conferences.published(slug).id, 'visitor', page),
    }),
  );

  route(
    'GET /conferences/{slug}/sessions/{session_id}',
    {
      request: GetConferenceSessionRequestSchema,
      response: GetConferenceSessionResponseSchema,
      for: 'anyone',
      isPublic: true,
      versionOf({ request: { slug, sessionId } }) {
        // The answer also holds the conference, so its etag and session count stand beside what
        // belongs to the session: its etag, whether it is live, and the minutes of its recordings.
        // Whatever else the answer starts to show needs a place in this list, or the version stays
        // the same while the answer changes.
        const { id, etag, publicSessionCount: sessionCount } = conferences.published(slug);
        const session = sessions.get(id, sessionId, 'visitor');
        return [
          etag,
          sessionCount,
          session.etag,
          session.live,
          minutes.versionOf(sessions.recordingsOf(session)),
        ].join(' ');
      },
    },
    ({ request: { slug, sessionId } }) => {
      // Looks up again what the version was made from, since `versionOf` hands on nothing but a
      // string.
      const conference = conferences.published(slug);
      const session = sessions.get(conference.id, sessionId, 'visitor');
      return {
        conference: conferences.toMessage(conference, 'visitor'),
        detail: {
          // Whoever follows it waits for what comes next.
          session: sessions.toMessage(session, Infinity),
          ...minutes.read(sessions.recordingsOf(session), sessions.detailsOf(session)),
        },
      };
    },
  );

  sockets.add(
    '/ws/conferences/{slug}/sessions/{session_id}/events',
    {
      subprotocol: 'parlevo.v1.conference-session-events',
      receives: StreamConferenceSessionEventsRequestSchema,
      sends: RealtimeEventSchema,
      for: 'anyone',
    },
    ({ path: { slug = '', session_id: sessionId = '' }, sendWritten, close }) => {
      // Slug and session are looked up once, when the socket opens. `followed` keeps the moment of
      // that time for as long as the connection lasts, and later messages are measured against it.
      const { id, momentId: followed } = sessions.get(conferences.published(slug).id, sessionId, 'visitor');
      return followOnRequest((afterSequence) =>
        events.followMany(sessionTopic(id), afterSequence, (messages) => {
          // Asked anew for each batch, since the session can change while the socket is open. A
          // batch that leads to a close isn't sent. With `followed` 7, a shown 7 sends the
          // messages and a shown 9 closes with 1012. A socket opened before the session had a
          // moment has nothing to compare, so it stays open when the first one appears.
          const shown = sessions.publicMoment(id);
          if (shown === undefined) close(withdrawn);
          // The talk goes on in another recording, whose notes have nothing to do with those before.
          else if (followed && shown && shown !== followed) close(recordedAnew);
          else sendWritten(messages);
        }),
      );
    },
  );
}
