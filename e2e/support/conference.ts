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
  const sessions = `/organizer/conferences/${id}/sessions` as const;
  return {
    id,
    call: (operation, content) => call(operation, content, own),
    addSession: async (session) => (await call(`POST ${sessions}`, { session }, own)).body.sessionId,
    sessions: async () =>
      (await call(`GET ${sessions}?page.limit=100`, undefined, own)).body.sessions.sessions ?? [],
  };
}
