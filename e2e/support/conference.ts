// A conference with an organiser, made as an administrator would.
import { clientOf, type ServiceClient } from '../../service/testing';
import type { RunningService } from '../../service/service';
import { accessTokenOf, administrator, type Account } from './service';
import { userIdOf } from './talks';

interface PlannedSession {
  title: string;
  startsAt: string;
  room?: string;
}

export interface OrganisedConference {
  id: string;
  /** As the organiser. */
  call: ServiceClient['call'];
  /** A draft. Answers its number. */
  addSession(session: PlannedSession): Promise<string>;
  /** Everything that the organiser has planned, as the service writes it. */
  sessions(): Promise<Record<string, unknown>[]>;
  /** Everybody may see the conference, and all sessions that are planned by now. */
  publish(changes?: { name?: string; timeZone?: string }): Promise<void>;
}

/** A draft. */
export async function organise(
  service: RunningService,
  account: Account,
  slug: string,
): Promise<OrganisedConference> {
  const { call } = clientOf(service.origin);
  const own = await accessTokenOf(service, account);
  const { body } = await call(
    'POST /admin/conferences',
    { slug, name: 'Atlantic Paths', organizerUserId: String(userIdOf(service, account)) },
    await accessTokenOf(service, administrator),
  );
  const id: string = body.conference.conference.conferenceId;
  const path = `/organizer/conferences/${id}` as const;
  const sessions = async () =>
    (await call(`GET ${path}/sessions?page.limit=100`, undefined, own)).body.sessions.sessions ?? [];
  return {
    id,
    call: (operation, content) => call(operation, content, own),
    addSession: async (session) => (await call(`POST ${path}/sessions`, { session }, own)).body.sessionId,
    sessions,
    async publish(changes) {
      const { conference } = (await call(`GET ${path}`, undefined, own)).body;
      const published = { ...conference, ...changes, status: 'CONFERENCE_STATUS_PUBLISHED' };
      await call(`PUT ${path}`, { ...published, expectedEtag: conference.etag }, own);
      for (const { sessionId, etag, published: isPublic } of await sessions())
        if (!isPublic)
          await call(
            `POST ${path}/sessions/${sessionId}:publish`,
            { published: true, expectedEtag: etag },
            own,
          );
    },
  };
}
