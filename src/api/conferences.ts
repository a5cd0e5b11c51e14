// The operations for conferences: what everyone sees, what organisers edit, what administrators set up.
import type { AdminConferenceInput, SessionInput } from '../core/conference/editing';
import { i18n } from '../core/language/i18n';
import { isoToTimestamp } from '../schema/codec';
import {
  ConferenceSessionStatusSchema,
  ConferenceStatusSchema,
} from '../schema/gen/parlevo/v1/conference_pb';
import {
  parseAdminCreateConferenceResponse,
  parseAdminListConferencesResponse,
  parseAdminUpdateConferenceResponse,
  parseConference,
  parseConferenceSession,
  parseGetConferenceResponse,
  parseGetConferenceSessionResponse,
  parseGetOrganizerConferenceResponse,
  parseListConferenceSessionsResponse,
  parseListConferencesResponse,
  parseListMyConferencesResponse,
  parseListOrganizerConferenceSessionsResponse,
} from './convert/conference';
import { operations } from './operations';
import { cursorQuery, type CursorOptions } from './paging';
import type {
  AdminConferencePage,
  AdminConferenceRecord,
  ConferencePage,
  ConferenceRecord,
  ConferenceSessionDetailRecord,
  ConferenceSessionPage,
  ConferenceSessionRecord,
  ConferenceWithSessionsRecord,
} from './records/conference';
import { request, toInt64, toWireEnum } from './request';

export async function listConferences(page?: CursorOptions): Promise<ConferencePage> {
  return parseListConferencesResponse(
    await request(operations.listConferences, { query: cursorQuery(page) }),
  );
}

/** @param conference its slug or its id, as in the address of its page */
export async function getConference(conference: string): Promise<ConferenceWithSessionsRecord> {
  // The path field is called slug, yet the argument goes in unchanged, so an id given as text
  // travels under that name too.
  return parseGetConferenceResponse(await request(operations.getConference, { path: { slug: conference } }));
}

export async function listConferenceSessions(
  conference: string,
  page?: CursorOptions,
): Promise<ConferenceSessionPage> {
  return parseListConferenceSessionsResponse(
    await request(operations.listConferenceSessions, {
      path: { slug: conference },
      query: cursorQuery(page),
    }),
  );
}

export async function getConferenceSession(
  conference: string,
  sessionId: number,
): Promise<ConferenceSessionDetailRecord> {
  // Reading sends no message, so both identifiers travel in the path alone. The conference may be
  // a slug here, but the session is named by its number.
  const path = { slug: conference, session_id: sessionId };
  return parseGetConferenceSessionResponse(await request(operations.getConferenceSession, { path }));
}

/** Those that the signed-in user organises. */
export async function listMyConferences(page?: CursorOptions): Promise<ConferencePage> {
  return parseListMyConferencesResponse(
    await request(operations.listMyConferences, { query: cursorQuery(page) }),
  );
}

/**
 * Takes the numeric id only, unlike getConference. The answer has its own converter but ends in
 * the same record type, so a caller can handle both results alike.
 */
export async function getOrganizerConference(conferenceId: number): Promise<ConferenceWithSessionsRecord> {
  const path = { conference_id: conferenceId };
  return parseGetOrganizerConferenceResponse(await request(operations.getOrganizerConference, { path }));
}

export async function listOrganizerConferenceSessions(
  conferenceId: number,
  page?: CursorOptions,
): Promise<ConferenceSessionPage> {
  return parseListOrganizerConferenceSessionsResponse(
    await request(operations.listOrganizerConferenceSessions, {
      path: { conference_id: conferenceId },
      query: cursorQuery(page),
    }),
  );
}

/** What an organiser may change. An absent text empties the field. */
export type ConferenceInput = Omit<AdminConferenceInput, 'slug' | 'organizer_user_id'>;

/**
 * Sends the whole input, not just what changed, so the caller has to pass the fields he left alone
 * as well. An absent or empty etag rejects the promise while the message is being built, before
 * any request goes out.
 */
export async function updateConference(
  conferenceId: number,
  input: ConferenceInput,
  etag: string | undefined,
): Promise<ConferenceRecord> {
  // The id is needed twice, as a 64-bit integer in the message and as a plain number in the path.
  // Both come from the same argument and so can't disagree. The spread fields hold neither id,
  // status nor etag, so nothing here overwrites anything else.
  const message = {
    conferenceId: toInt64(conferenceId),
    ...conferenceFields(input),
    status: toWireEnum(ConferenceStatusSchema, input.status),
    expectedEtag: requireEtag(etag),
  };
  return parseConference(
    await request(operations.updateConference, { path: { conference_id: conferenceId }, message }),
  );
}

/**
 * Asks for no etag, because there is no earlier state of the session to compare with. No
 * idempotency key is made here: a caller who wants a repeated attempt recognised has to keep his
 * key and pass the same one again.
 */
export async function createConferenceSession(
  conferenceId: number,
  session: SessionInput,
  idempotencyKey?: string,
): Promise<ConferenceSessionRecord> {
  const message = {
    conferenceId: toInt64(conferenceId),
    session: toConferenceSessionInputMessage(session),
    idempotencyKey,
  };
  return parseConferenceSession(
    await request(operations.createConferenceSession, { path: { conference_id: conferenceId }, message }),
  );
}

export async function updateConferenceSession(
  conferenceId: number,
  sessionId: number,
  session: SessionInput,
  etag: string | undefined,
): Promise<ConferenceSessionRecord> {
  // The checks run in the order of these properties. If both the start time and the etag are
  // missing, the error speaks of the start time, and the etag is never looked at.
  const message = {
    ...sessionIds(conferenceId, sessionId),
    session: toConferenceSessionInputMessage(session),
    expectedEtag: requireEtag(etag),
  };
  return parseConferenceSession(
    await request(operations.updateConferenceSession, {
      path: sessionPath(conferenceId, sessionId),
      message,
    }),
  );
}

export async function deleteConferenceSession(
  conferenceId: number,
  sessionId: number,
  etag: string | undefined,
): Promise<void> {
  // This request has no message, so the etag goes into the query as expected_etag, where the other
  // changes put expectedEtag into the message. The answer is dropped: the promise resolving is all
  // the caller learns.
  await request(operations.deleteConferenceSession, {
    path: sessionPath(conferenceId, sessionId),
    query: { expected_etag: requireEtag(etag) },
  });
}

/**
 * The moment's minutes become those of the session, also while it is still being recorded.
 * @param goesOn they are added to those that the session has
 */
export async function attachSessionMoment(
  conferenceId: number,
  sessionId: number,
  momentId: number,
  { goesOn = false } = {},
): Promise<ConferenceSessionRecord> {
  // No etag is asked for here, unlike when the session is edited, published or deleted. Called
  // without options, goesOn is false and is still sent as such.
  const message = { ...sessionIds(conferenceId, sessionId), momentId: toInt64(momentId), goesOn };
  return parseConferenceSession(
    await request(operations.attachSessionMoment, { path: sessionPath(conferenceId, sessionId), message }),
  );
}

/**
 * Names the session but no moment, so the caller needn't know which one is attached.
 */
export async function detachSessionMoment(
  conferenceId: number,
  sessionId: number,
): Promise<ConferenceSessionRecord> {
  const message = sessionIds(conferenceId, sessionId);
  return parseConferenceSession(
    await request(operations.detachSessionMoment, { path: sessionPath(conferenceId, sessionId), message }),
  );
}

/** Shows the session to everyone, or hides it again. */
export async function publishConferenceSession(
  conferenceId: number,
  sessionId: number,
  published: boolean,
  etag: string | undefined,
): Promise<ConferenceSessionRecord> {
  // The published flag has its own operation and isn't part of SessionInput's message, so
  // updateConferenceSession sends nothing about it. Status and visibility are therefore changed by
  // separate calls.
  const message = {
    ...sessionIds(conferenceId, sessionId),
    published,
    expectedEtag: requireEtag(etag),
  };
  return parseConferenceSession(
    await request(operations.publishConferenceSession, {
      path: sessionPath(conferenceId, sessionId),
      message,
    }),
  );
}

export async function adminListConferences(page?: CursorOptions): Promise<AdminConferencePage> {
  return parseAdminListConferencesResponse(
    await request(operations.adminListConferences, { query: cursorQuery(page) }),
  );
}

/**
 * The input type leaves out the status, so a caller can't choose one at creation;
 * adminUpdateConference is where it gets set. There is no id yet, hence no path, and no etag
 * either.
 */
export async function adminCreateConference(
  input: Omit<AdminConferenceInput, 'status'>,
): Promise<AdminConferenceRecord> {
  const message = {
    slug: input.slug,
    organizerUserId: toInt64(input.organizer_user_id),
    ...conferenceFields(input),
  };
  return parseAdminCreateConferenceResponse(await request(operations.adminCreateConference, { message }));
}

export async function adminUpdateConference(
  conferenceId: number,
  input: AdminConferenceInput,
  etag: string | undefined,
): Promise<AdminConferenceRecord> {
  // Beyond what updateConference sends, this carries the slug and the organiser's user id, the two
  // fields that ConferenceInput takes away from organisers.
  const message = {
    conferenceId: toInt64(conferenceId),
    slug: input.slug,
    organizerUserId: toInt64(input.organizer_user_id),
    ...conferenceFields(input),
    status: toWireEnum(ConferenceStatusSchema, input.status),
    expectedEtag: requireEtag(etag),
  };
  return parseAdminUpdateConferenceResponse(
    await request(operations.adminUpdateConference, { path: { conference_id: conferenceId }, message }),
  );
}

/**
 * Shared by the organiser's update and the administrator's create and update, so a new field added
 * here reaches all three. The status stays out because creating sends none; the two updates add it
 * themselves.
 */
function conferenceFields(input: Omit<ConferenceInput, 'status'>) {
  // Renames the record's snake_case to the message's camelCase, as website_url to websiteUrl. The
  // dates aren't checked: whatever isoToTimestamp gives for a missing one is sent on, whereas a
  // session's start is required.
  return {
    name: input.name,
    description: input.description,
    coverImageUrl: input.cover_image_url,
    websiteUrl: input.website_url,
    location: input.location,
    timeZone: input.time_zone,
    startsOn: isoToTimestamp(input.starts_on),
    endsOn: isoToTimestamp(input.ends_on),
    organizerDisplayName: input.organizer_display_name,
  };
}

/**
 * Used for both creating and updating a session, so both refuse the same input in the same way.
 */
function toConferenceSessionInputMessage(session: SessionInput) {
  const startsAt = isoToTimestamp(session.starts_at);
  // Stops a session without a start before anything is sent. The text is looked up when the error
  // is thrown, so it comes in the language in use at that moment.
  if (!startsAt) throw new Error(i18n.t('conference.manage.startTimeRequired'));
  // Speakers are copied field by field, so only these four properties reach the message, in the
  // order of the input. An empty list stays an empty list. The end may be missing, unlike the
  // start.
  return {
    title: session.title,
    description: session.description,
    track: session.track,
    room: session.room,
    speakers: session.speakers.map((speaker) => ({
      speakerId: speaker.speaker_id,
      name: speaker.name,
      affiliation: speaker.affiliation,
      title: speaker.title,
    })),
    startsAt,
    endsAt: isoToTimestamp(session.ends_at),
    timeZone: session.time_zone,
    status: toWireEnum(ConferenceSessionStatusSchema, session.status),
  };
}

/**
 * For the address: snake_case names and plain numbers. The pair 7 and 12 gives conference_id 7 and
 * session_id 12.
 */
function sessionPath(conferenceId: number, sessionId: number) {
  return { conference_id: conferenceId, session_id: sessionId };
}

/**
 * The same pair for the message: camelCase names and 64-bit integers. Calls that use both helpers
 * must give them the ids in the same order, conference first, since two swapped numbers would
 * still compile.
 */
function sessionIds(conferenceId: number, sessionId: number) {
  return { conferenceId: toInt64(conferenceId), sessionId: toInt64(sessionId) };
}

/** Without one, whatever was never loaded would be overwritten. */
function requireEtag(etag: string | undefined): string {
  // An empty string is refused like undefined. The callers evaluate this while preparing the
  // request, so a refusal means that nothing was sent.
  if (!etag) throw new Error(i18n.t('conference.manage.staleEtag'));
  return etag;
}
