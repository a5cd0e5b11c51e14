// Administrators create conferences and say who organises them.
import type { MessageInitShape } from '@bufbuild/protobuf';
import {
  AdminCreateConferenceRequestSchema,
  AdminCreateConferenceResponseSchema,
  AdminListConferencesRequestSchema,
  AdminListConferencesResponseSchema,
  AdminUpdateConferenceRequestSchema,
  AdminUpdateConferenceResponseSchema,
  type AdminConferenceSchema,
} from '../../src/schema/gen/parlevo/v1/conference_pb';
import type { Service } from '../pieces';
import type { Broadcast } from './broadcast';
import type { ConferenceRow, ConferenceStore } from './conferenceStore';

/**
 * Registers the calls with which administrators list, create and change conferences. They share
 * one form of answer, and the stores do the actual work; what is decided here is the order of
 * checks and side effects.
 */
export function addAdministratorCalls(
  { routes: { route }, users }: Service,
  { conferences, broadcast }: { conferences: ConferenceStore; broadcast: Broadcast },
): void {
  // Adds the organiser's contact details to the conference as its organiser sees it. They are
  // looked up for each answer, so a row needs to hold no more than the organiser's id.
  function toMessage(row: ConferenceRow): MessageInitShape<typeof AdminConferenceSchema> {
    const { email, phone } = users.contactOf(row.organizerId);
    return {
      conference: conferences.toMessage(row, 'organiser'),
      organizerUserId: BigInt(row.organizerId),
      organizerEmail: email,
      organizerPhone: phone,
    };
  }

  route(
    'GET /admin/conferences',
    {
      request: AdminListConferencesRequestSchema,
      response: AdminListConferencesResponseSchema,
      for: 'administrators',
    },
    ({ request }) => {
      const { rows, pageInfo } = conferences.page(request.page);
      return { conferences: rows.map(toMessage), pageInfo };
    },
  );

  route(
    'POST /admin/conferences',
    {
      request: AdminCreateConferenceRequestSchema,
      response: AdminCreateConferenceResponseSchema,
      for: 'administrators',
    },
    ({ request }) => {
      // The result isn't needed, but the look-up has to come before the conference is added: if it
      // fails, nothing has been created for an account that can't be found.
      users.get(Number(request.organizerUserId));
      return { conference: toMessage(conferences.add(request)) };
    },
  );

  route(
    'POST /admin/conferences/{conference_id}:update',
    {
      request: AdminUpdateConferenceRequestSchema,
      response: AdminUpdateConferenceResponseSchema,
      for: 'administrators',
    },
    ({ request }) => {
      // Both look-ups come before the first change, so that a failure in either ends no recording.
      const { id: organiserId } = users.get(Number(request.organizerUserId));
      const conference = conferences.get(request.conferenceId);
      // Has to run before the change and with the new organiser's id. Sessions whose recordings
      // are hidden and belong to somebody else give them up first; otherwise the change could make
      // public what its owner never released.
      broadcast.endHiddenOfOthers(conference.id, organiserId);
      return { conference: toMessage(conferences.change(conference, request, request.expectedEtag)) };
    },
  );
}
