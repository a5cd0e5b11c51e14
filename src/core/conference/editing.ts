// What the organiser's forms need: editable copies of the records, the session that an address names, and edit conflicts.
import type {
  AdminConferenceRecord,
  ConferenceRecord,
  ConferenceSessionRecord,
} from '../../api/records/conference';
import { apiErrorCode } from '../errors/apiError';

export type SessionInput = Pick<
  ConferenceSessionRecord,
  'title' | 'description' | 'track' | 'room' | 'speakers' | 'starts_at' | 'ends_at' | 'time_zone' | 'status'
>;

export function sessionToInput(session: ConferenceSessionRecord): SessionInput {
  const { title, description, track, room, starts_at, ends_at, time_zone, status } = session;
  const speakers = session.speakers.map(({ name, affiliation, title, speaker_id }) => ({
    name,
    affiliation,
    title,
    speaker_id,
  }));
  return { title, description, track, room, speakers, starts_at, ends_at, time_zone, status };
}

/** The administrators' form; organisers can't change the slug, nor hand the conference to someone else. */
export type AdminConferenceInput = Pick<AdminConferenceRecord, 'organizer_user_id'> &
  Pick<
    ConferenceRecord,
    | 'slug'
    | 'name'
    | 'description'
    | 'location'
    | 'time_zone'
    | 'starts_on'
    | 'ends_on'
    | 'organizer_display_name'
    | 'cover_image_url'
    | 'website_url'
    | 'status'
  >;

export function conferenceToInput({
  conference,
  organizer_user_id,
}: AdminConferenceRecord): AdminConferenceInput {
  const { slug, name, description, location, time_zone, starts_on, ends_on } = conference;
  const { organizer_display_name, cover_image_url, website_url, status } = conference;
  return {
    slug,
    name,
    description,
    location,
    time_zone,
    starts_on,
    ends_on,
    organizer_user_id,
    organizer_display_name,
    cover_image_url,
    website_url,
    status,
  };
}

export type SessionIdParam = { kind: 'new' } | { kind: 'existing'; sessionId: number } | { kind: 'invalid' };

/** Reads the last part of the session editor's address. */
export function parseSessionIdParam(text: string): SessionIdParam {
  if (text === 'new') return { kind: 'new' };
  const sessionId = /^[0-9]+$/.test(text) ? Number(text) : 0;
  return sessionId > 0 && Number.isSafeInteger(sessionId)
    ? { kind: 'existing', sessionId }
    : { kind: 'invalid' };
}

/** Someone else has changed the conference or the session since it was loaded. */
export function isConferenceEtagConflict(failure: unknown): boolean {
  return ['CONFERENCE_ETAG_MISMATCH', 'CONFERENCE_SESSION_ETAG_MISMATCH'].includes(apiErrorCode(failure));
}
