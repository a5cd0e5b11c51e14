// What organisers do with their own conferences. Nobody else's are found here.
import * as schema from '../../src/schema/gen/parlevo/v1/conference_pb';
import { Failure } from '../core/errors';
import type { Routes } from '../core/routes';
import type { Moments } from '../moments/moment';
import type { Broadcast } from './broadcast';
import type { ConferenceStore } from './conferenceStore';
import type { SessionRow, SessionStore } from './sessionStore';

interface Parts {
  conferences: ConferenceStore;
  sessions: SessionStore;
  broadcast: Broadcast;
  moments: Pick<Moments, 'find' | 'require'>;
}

export function addOrganiserCalls(
  { route }: Routes,
  { conferences, sessions, broadcast, moments }: Parts,
): void {
  // Goes through the conference first, so another organiser's session isn't found, nor is one
  // whose id belongs to a different conference. Read as an organiser, it also finds sessions that
  // aren't public.
  function ownSession(
    userId: number,
    { conferenceId, sessionId }: { conferenceId: bigint; sessionId: bigint },
  ): SessionRow {
    return sessions.get(conferences.organisedBy(userId, conferenceId).id, sessionId, 'organiser');
  }

  route(
    'GET /organizer/conferences',
    { request: schema.ListMyConferencesRequestSchema, response: schema.ListMyConferencesResponseSchema },
    ({ request, caller }) => {
      const { rows, pageInfo } = conferences.page(request.page, caller.userId);
      return { conferences: rows.map((row) => conferences.toMessage(row, 'organiser')), pageInfo };
    },
  );

  route(
    'GET /organizer/conferences/{conference_id}',
    {
      request: schema.GetOrganizerConferenceRequestSchema,
      response: schema.GetOrganizerConferenceResponseSchema,
    },
    ({ request, caller }) => {
      const conference = conferences.organisedBy(caller.userId, request.conferenceId);
      // No page is passed on, so the sessions start at the beginning of the schedule. The call
      // below reads further ones.
      return {
        conference: conferences.toMessage(conference, 'organiser'),
        sessions: sessions.page(conference.id, 'organiser'),
      };
    },
  );

  route(
    'GET /organizer/conferences/{conference_id}/sessions',
    {
      request: schema.ListOrganizerConferenceSessionsRequestSchema,
      response: schema.ListOrganizerConferenceSessionsResponseSchema,
    },
    ({ request: { conferenceId, page }, caller }) => ({
      sessions: sessions.page(conferences.organisedBy(caller.userId, conferenceId).id, 'organiser', page),
    }),
  );

  route(
    'PUT /organizer/conferences/{conference_id}',
    { request: schema.UpdateConferenceRequestSchema, response: schema.ConferenceSchema },
    ({ request, caller }) => {
      const conference = conferences.organisedBy(caller.userId, request.conferenceId);
      // Slug and organiser come after the request's own fields and so replace them: this call can
      // change neither.
      const change = { ...request, slug: conference.slug, organizerUserId: BigInt(caller.userId) };
      // Has to come before the change. Hidden sessions are told by what is stored, and once the
      // conference is published, its published sessions with somebody else's recording would no
      // longer count as hidden.
      broadcast.endHiddenOfOthers(conference.id, caller.userId);
      return conferences.toMessage(conferences.change(conference, change, request.expectedEtag), 'organiser');
    },
  );

  route(
    'POST /organizer/conferences/{conference_id}/sessions',
    {
      request: schema.CreateConferenceSessionRequestSchema,
      response: schema.ConferenceSessionSchema,
      idempotent: 'same-body-only',
    },
    ({ request, caller }) => {
      const { id } = conferences.organisedBy(caller.userId, request.conferenceId);
      // A new session is stored unpublished, so visitors don't see it until it is published by a
      // call of its own.
      return sessions.toMessage(sessions.add(id, request.session));
    },
  );

  route(
    'PUT /organizer/conferences/{conference_id}/sessions/{session_id}',
    { request: schema.UpdateConferenceSessionRequestSchema, response: schema.ConferenceSessionSchema },
    ({ request, caller }) => {
      const session = ownSession(caller.userId, request);
      // Checked before anything is ended or stored, so an outdated request leaves the session as
      // it is. Publishing, attaching and replacing each give a new etag, which the next change
      // must send.
      sessions.checkEtag(request.expectedEtag, session);
      broadcast.endHiddenOfOthers(session.conferenceId, caller.userId);
      return sessions.toMessage(sessions.replace(session, request.session));
    },
  );

  route(
    'DELETE /organizer/conferences/{conference_id}/sessions/{session_id}',
    {
      request: schema.DeleteConferenceSessionRequestSchema,
      response: schema.DeleteConferenceSessionResponseSchema,
    },
    ({ request, caller }) => {
      const session = ownSession(caller.userId, request);
      sessions.checkEtag(request.expectedEtag, session);
      // Comes before the removal, as it works on a session that is still stored. Removing it takes
      // its list of earlier recordings along, but not the moments themselves.
      broadcast.end(session);
      sessions.remove(session);
      return {};
    },
  );

  route(
    'POST /organizer/conferences/{conference_id}/sessions/{session_id}:publish',
    { request: schema.PublishConferenceSessionRequestSchema, response: schema.ConferenceSessionSchema },
    ({ request, caller }) => {
      const session = ownSession(caller.userId, request);
      sessions.checkEtag(request.expectedEtag, session);
      broadcast.endHiddenOfOthers(session.conferenceId, caller.userId);
      // The same call hides a session again when published is false. A cancelled session stays out
      // of the visitors' sight even when it is published.
      return sessions.toMessage(sessions.setPublished(session, request.published));
    },
  );

  route(
    'POST /organizer/conferences/{conference_id}/sessions/{session_id}:attach-moment',
    { request: schema.AttachSessionMomentRequestSchema, response: schema.ConferenceSessionSchema },
    ({ request, caller }) => {
      const session = ownSession(caller.userId, request);
      const { id, occurredAt } = moments.require(request.momentId, caller.userId);
      // Holds the earlier recordings in the order of the talk and the current one last, so the
      // check below also recognises a repeated request for an earlier part.
      const recordings = sessions.recordingsOf(session);
      // A recorder that got no answer asks again.
      if (recordings.includes(id)) return sessions.toMessage(session);
      const last = session.momentId === null ? undefined : moments.find(session.momentId);
      // Being recorded means running and not left by its recorder. Once recorderLeft was called
      // for it, the organiser can go on at once in another recording, though the visitors'
      // schedule still shows the session as live for up to a minute.
      const isRecorded = last !== undefined && sessions.isRecorded(last.id);
      // Whoever detached it for a second recorder would cut the hall off.
      if (isRecorded && (!request.goesOn || sessions.isRecorded(id)))
        throw new Failure(
          'conflict',
          'CONFERENCE_SESSION_LIVE',
          'This session is already live from another device.',
        );
      // Going on is only possible after a recording of the caller's own. Somebody else's is never
      // joined with it and has to be detached first.
      if (last && (!request.goesOn || last.userId !== caller.userId))
        throw new Failure(
          'conflict',
          'CONFERENCE_SESSION_HAS_MINUTES',
          'This session already has minutes. Detach them first.',
        );
      // The beginning of a talk may arrive when its rest is being recorded already.
      if (last && (isRecorded || occurredAt < last.occurredAt))
        return sessions.toMessage(sessions.setMoment(session, last.id, [...recordings.slice(0, -1), id]));
      // All recordings so far become earlier ones, and the new one is the current. If Two is
      // attached and Three follows, Three is current and Two is earlier. If One from before them
      // comes last, the return above keeps Three as the current one and stores Two and One, which
      // are read back by time as One, Two, Three.
      const attached = sessions.setMoment(session, id, recordings);
      // Needs the row that setMoment gave back, since the old one still names the former
      // recording. An earlier part that arrives late doesn't get here, as the current recording
      // stays the same.
      broadcast.begin(attached);
      return sessions.toMessage(attached);
    },
  );

  route(
    'POST /organizer/conferences/{conference_id}/sessions/{session_id}:detach-moment',
    { request: schema.DetachSessionMomentRequestSchema, response: schema.ConferenceSessionSchema },
    ({ request, caller }) => {
      const session = ownSession(caller.userId, request);
      // With nothing attached the session is returned with its old etag, so asking twice changes
      // nothing more.
      return sessions.toMessage(session.momentId === null ? session : broadcast.end(session));
    },
  );
}
