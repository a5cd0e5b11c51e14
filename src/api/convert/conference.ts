// Conferences, their sessions, and the minutes of a session.
import { readJson, timestampToIso } from '../../schema/codec';
import {
  AdminCreateConferenceResponseSchema,
  AdminListConferencesResponseSchema,
  AdminUpdateConferenceResponseSchema,
  ConferenceSchema,
  ConferenceSessionSchema,
  ConferenceSessionStatus,
  ConferenceSpeakerBindingOrigin,
  ConferenceStatus,
  GetConferenceResponseSchema,
  GetConferenceSessionResponseSchema,
  GetOrganizerConferenceResponseSchema,
  ListConferenceSessionsResponseSchema,
  ListConferencesResponseSchema,
  ListMyConferencesResponseSchema,
  ListOrganizerConferenceSessionsResponseSchema,
  type AdminConference,
  type Conference,
  type ConferenceSession,
  type ConferenceSpeaker,
  type ConferenceSpeakerBinding,
  type GetConferenceResponse,
  type GetOrganizerConferenceResponse,
  type ListConferenceSessionsResponse,
  type ListConferencesResponse,
  type ListMyConferencesResponse,
  type ListOrganizerConferenceSessionsResponse,
} from '../../schema/gen/parlevo/v1/conference_pb';
import type {
  AdminConferencePage,
  AdminConferenceRecord,
  ConferencePage,
  ConferenceRecord,
  ConferenceSessionDetailRecord,
  ConferenceSessionPage,
  ConferenceSessionRecord,
  ConferenceSpeakerRecord,
  ConferenceWithSessionsRecord,
  SpeakerBindingRecord,
} from '../records/conference';
import { defaultedNames } from './enumMaps';
import { finiteNumber, withoutAbsent } from './shared';
import { toSummaryDocumentRecord } from './summaryDocument';
import { toTranscriptRecord } from './transcript';

/**
 * PUBLISHED must be recognised explicitly: a missing status, which reads as 0, and a number added
 * later both come out as 'draft', so a conference isn't shown as published by accident.
 */
const conferenceStatusNames = defaultedNames('draft', { [ConferenceStatus.PUBLISHED]: 'published' });

/**
 * Statuses outside these two, 0 included, count as 'scheduled'. Whether a session is running is
 * told by its separate `live` flag.
 */
const sessionStatusNames = defaultedNames('scheduled', {
  [ConferenceSessionStatus.ENDED]: 'ended',
  [ConferenceSessionStatus.CANCELLED]: 'cancelled',
});

const bindingOriginNames = defaultedNames('manual', {
  [ConferenceSpeakerBindingOrigin.VOICEPRINT]: 'voiceprint',
});

/**
 * Accepts undefined so that callers can pass an optional field straight on; a missing conference
 * and an empty slug end in the same error. Ids are sent as text, so '5' becomes 5, and a missing
 * one becomes 0.
 */
function toConferenceRecord(conference: Conference | undefined): ConferenceRecord {
  if (!conference?.slug) throw new Error('Invalid API response: conference.slug is required');
  // An unset string of the wire schema reads as '', so `|| undefined` turns it into an absent key
  // for the optional fields. Name, description, time_zone and etag have no such step and stay in
  // the record as ''.
  return withoutAbsent<ConferenceRecord>({
    conference_id: Number(conference.conferenceId),
    slug: conference.slug,
    name: conference.name,
    description: conference.description,
    cover_image_url: conference.coverImageUrl || undefined,
    website_url: conference.websiteUrl || undefined,
    location: conference.location || undefined,
    time_zone: conference.timeZone,
    starts_on: timestampToIso(conference.startsOn),
    ends_on: timestampToIso(conference.endsOn),
    status: conferenceStatusNames(conference.status),
    organizer_display_name: conference.organizerDisplayName || undefined,
    session_count: conference.sessionCount,
    etag: conference.etag,
  });
}

function toConferenceSessionRecord(session: ConferenceSession): ConferenceSessionRecord {
  const startsAt = timestampToIso(session.startsAt);
  // The start is checked before the record is built, since the record promises it. In a list, one
  // session without a start makes the whole page fail, while a missing end is simply left out.
  if (!startsAt) throw new Error('Invalid API response: session.starts_at is required');
  // Unlike that of a conference, an empty time zone is left out here, so a reader can tell that
  // the session names none of its own.
  return withoutAbsent<ConferenceSessionRecord>({
    session_id: Number(session.sessionId),
    conference_id: Number(session.conferenceId),
    title: session.title,
    description: session.description,
    track: session.track || undefined,
    room: session.room || undefined,
    speakers: session.speakers.map(toSpeakerRecord),
    starts_at: startsAt,
    ends_at: timestampToIso(session.endsAt),
    time_zone: session.timeZone || undefined,
    status: sessionStatusNames(session.status),
    published: session.published,
    live: session.live,
    has_minutes: session.hasMinutes,
    etag: session.etag,
  });
}

/**
 * The name is kept even when it is empty; the other three fields vanish when they are, so a
 * speaker sent with a name alone yields a record with just that key.
 */
function toSpeakerRecord(speaker: ConferenceSpeaker): ConferenceSpeakerRecord {
  return withoutAbsent<ConferenceSpeakerRecord>({
    name: speaker.name,
    affiliation: speaker.affiliation || undefined,
    title: speaker.title || undefined,
    speaker_id: speaker.speakerId || undefined,
  });
}

/**
 * Confidence goes through finiteNumber and not through `|| undefined`, which would lose a real 0.
 * A binding sent with confidence 0 keeps it, and one sent without has no such key.
 */
function toSpeakerBindingRecord(binding: ConferenceSpeakerBinding): SpeakerBindingRecord {
  return withoutAbsent<SpeakerBindingRecord>({
    transcript_speaker_id: binding.transcriptSpeakerId,
    speaker_id: binding.speakerId,
    origin: bindingOriginNames(binding.origin),
    confidence: finiteNumber(binding.confidence),
  });
}

/**
 * The conference sits inside an envelope that adds its organizer. An envelope without a
 * conference, or with one that lacks a slug, throws in toConferenceRecord; empty contact details
 * are left out.
 */
function toAdminConferenceRecord(conference: AdminConference): AdminConferenceRecord {
  return withoutAbsent<AdminConferenceRecord>({
    conference: toConferenceRecord(conference.conference),
    organizer_user_id: Number(conference.organizerUserId),
    organizer_email: conference.organizerEmail || undefined,
    organizer_phone: conference.organizerPhone || undefined,
  });
}

export function parseConference(body: unknown): ConferenceRecord {
  return toConferenceRecord(readJson(ConferenceSchema, body));
}

export function parseConferenceSession(body: unknown): ConferenceSessionRecord {
  return toConferenceSessionRecord(readJson(ConferenceSessionSchema, body));
}

export function parseListConferencesResponse(body: unknown): ConferencePage {
  return toConferencePage(readJson(ListConferencesResponseSchema, body));
}

export function parseListMyConferencesResponse(body: unknown): ConferencePage {
  return toConferencePage(readJson(ListMyConferencesResponseSchema, body));
}

/**
 * The public list and the user's own list have the same shape, with conferences and page info side
 * by side at the top level, so one function serves both.
 */
function toConferencePage(answer: ListConferencesResponse | ListMyConferencesResponse): ConferencePage {
  return {
    items: answer.conferences.map(toConferenceRecord),
    next_page_token: answer.pageInfo?.nextPageToken ?? '',
  };
}

export function parseListConferenceSessionsResponse(body: unknown): ConferenceSessionPage {
  return toSessionPage(readJson(ListConferenceSessionsResponseSchema, body));
}

export function parseListOrganizerConferenceSessionsResponse(body: unknown): ConferenceSessionPage {
  return toSessionPage(readJson(ListOrganizerConferenceSessionsResponseSchema, body));
}

/**
 * Here the answer holds a whole page under `sessions`, and that page has its own `sessions` and
 * page info, hence the renaming. An answer without the page becomes an empty list with an empty
 * token, not an error.
 */
function toSessionPage({
  sessions: page,
}: ListConferenceSessionsResponse | ListOrganizerConferenceSessionsResponse): ConferenceSessionPage {
  return {
    items: page?.sessions.map(toConferenceSessionRecord) ?? [],
    next_page_token: page?.pageInfo?.nextPageToken ?? '',
  };
}

export function parseGetConferenceResponse(body: unknown): ConferenceWithSessionsRecord {
  return toConferenceWithSessions(readJson(GetConferenceResponseSchema, body));
}

export function parseGetOrganizerConferenceResponse(body: unknown): ConferenceWithSessionsRecord {
  return toConferenceWithSessions(readJson(GetOrganizerConferenceResponseSchema, body));
}

/**
 * The two parts are treated differently when missing: without a conference this throws, without a
 * page of sessions the list is empty. The token belongs to the sessions and goes on with their
 * list.
 */
function toConferenceWithSessions({
  conference,
  sessions: page,
}: GetConferenceResponse | GetOrganizerConferenceResponse): ConferenceWithSessionsRecord {
  return {
    conference: toConferenceRecord(conference),
    sessions: page?.sessions.map(toConferenceSessionRecord) ?? [],
    sessions_next_page_token: page?.pageInfo?.nextPageToken ?? '',
  };
}

export function parseGetConferenceSessionResponse(body: unknown): ConferenceSessionDetailRecord {
  const { conference, detail } = readJson(GetConferenceSessionResponseSchema, body);
  // A missing detail and a detail without a session raise the same error. The check comes before
  // the conversions, so it is reported ahead of a missing conference, and it lets the lines below
  // read `detail` freely.
  if (!detail?.session) throw new Error('Invalid API response: session is required');
  // Minutes and transcript are null when there are none, so their keys are present either way.
  // Warnings shrink to their codes, and one without a code is dropped: codes 'first', '' and
  // 'second' give ['first', 'second'].
  return {
    conference: toConferenceRecord(conference),
    session: toConferenceSessionRecord(detail.session),
    summary_document: detail.document ? toSummaryDocumentRecord(detail.document) : null,
    transcript: detail.transcript ? toTranscriptRecord(detail.transcript) : null,
    warnings: detail.warnings.map(({ code }) => code).filter((code) => code !== ''),
    speaker_bindings: detail.speakerBindings.map(toSpeakerBindingRecord),
  };
}

/**
 * Each element goes through toAdminConferenceRecord, so one entry without a conference or slug
 * fails the page. The page info lies beside the list, not inside it.
 */
export function parseAdminListConferencesResponse(body: unknown): AdminConferencePage {
  const { conferences, pageInfo } = readJson(AdminListConferencesResponseSchema, body);
  return {
    items: conferences.map(toAdminConferenceRecord),
    next_page_token: pageInfo?.nextPageToken ?? '',
  };
}

export function parseAdminCreateConferenceResponse(body: unknown): AdminConferenceRecord {
  return requireAdminConference(readJson(AdminCreateConferenceResponseSchema, body).conference);
}

export function parseAdminUpdateConferenceResponse(body: unknown): AdminConferenceRecord {
  return requireAdminConference(readJson(AdminUpdateConferenceResponseSchema, body).conference);
}

/**
 * Creating and updating both answer with a single optional envelope. Its absence is caught here,
 * which keeps that error apart from the one for an envelope whose conference has no slug.
 */
function requireAdminConference(conference: AdminConference | undefined): AdminConferenceRecord {
  if (!conference) throw new Error('Invalid API response: conference is required');
  return toAdminConferenceRecord(conference);
}
