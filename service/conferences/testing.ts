// For tests: an organiser with conferences, sessions and moments.
import type { TestService } from '../testing';

/** @param service a function, since a test may start it anew */
export async function createOrganiser(service: () => TestService) {
  const administrator = await service().signIn();
  const organiser = await service().signIn();
  // Counts up with each conference, so that slugs don't collide: `weekly-sync-1`, then
  // `weekly-sync-2`. A slug among the fields replaces the counted one.
  let conferences = 0;

  // The administrator creates the conference and names the organiser as its owner; publishing then
  // goes on with the organiser's token. `published` is taken out of the fields, so it steers this
  // function and isn't sent.
  async function addConference({ published = true, ...fields }: Record<string, unknown> = {}) {
    const slug = `weekly-sync-${++conferences}`;
    const { body } = await service().call(
      'POST /admin/conferences',
      { slug, name: 'Weekly sync', organizerUserId: String(organiser.userId), ...fields },
      administrator.accessToken,
    );
    const { conference } = body.conference;
    const id = Number(conference.conferenceId);
    return published ? publish(id, conference) : { ...conference, id };
  }

  // Sends the whole conference back with its status changed. The expected etag is that of the
  // `conference` passed in, so hand over the latest answer, not one from before another change.
  async function publish(id: number, conference: { name: string; etag: string }) {
    const { body } = await service().call(
      `PUT /organizer/conferences/${id}`,
      { ...conference, status: 'CONFERENCE_STATUS_PUBLISHED', expectedEtag: conference.etag },
      organiser.accessToken,
    );
    return { ...body, id };
  }

  /** Published, unless told otherwise. */
  async function addSession(
    conferenceId: number,
    { published = true, ...fields }: Record<string, unknown> = {},
  ) {
    // `as const` keeps the address a template literal type; without it `path` would be a plain
    // `string`.
    const path = `/organizer/conferences/${conferenceId}/sessions` as const;
    const session = { title: 'Tides', startsAt: '2026-03-01T09:00:00Z', ...fields };
    const { body } = await service().call(`POST ${path}`, { session }, organiser.accessToken);
    if (!published) return body;
    const change = { published: true, expectedEtag: body.etag };
    return (await service().call(`POST ${path}/${body.sessionId}:publish`, change, organiser.accessToken))
      .body;
  }

  async function addMoment(owner = organiser): Promise<string> {
    const moment = { title: 'Tides', type: 'MOMENT_TYPE_CONVERSATION' };
    return (await service().call('POST /moments', moment, owner.accessToken)).body.moment.id;
  }

  // Goes without a token, so a test sees what a visitor gets, not what the organiser gets.
  async function publicSession(slug: string, sessionId: string) {
    return (await service().call(`GET /conferences/${slug}/sessions/${sessionId}`)).body.detail;
  }

  return { administrator, organiser, addConference, publish, addSession, addMoment, publicSession };
}
