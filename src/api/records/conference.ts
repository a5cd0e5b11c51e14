// Conferences and their sessions, as visitors, organisers and administrators see them.
import type { SummaryDocumentRecord } from './summaryDocument';
import type { TranscriptRecord } from './transcript';

export type ConferenceStatusName = 'draft' | 'published';
type ConferenceSessionStatusName = 'scheduled' | 'ended' | 'cancelled';

export interface ConferenceRecord {
  conference_id: number;
  slug: string;
  name: string;
  description: string;
  cover_image_url?: string;
  website_url?: string;
  location?: string;
  /** An IANA name, in which the days and times of the schedule are shown. */
  time_zone: string;
  starts_on?: string;
  ends_on?: string;
  status: ConferenceStatusName;
  organizer_display_name?: string;
  session_count: number;
  etag: string;
}

export interface ConferenceSpeakerRecord {
  name: string;
  affiliation?: string;
  title?: string;
  speaker_id?: string;
}

export interface ConferenceSessionRecord {
  session_id: number;
  conference_id: number;
  title: string;
  description: string;
  track?: string;
  room?: string;
  speakers: ConferenceSpeakerRecord[];
  starts_at: string;
  ends_at?: string;
  time_zone?: string;
  status: ConferenceSessionStatusName;
  published: boolean;
  /** A recording of it is streaming in. */
  live: boolean;
  has_minutes: boolean;
  etag: string;
}

/** The first page of sessions; an empty token when it is the only one. */
export interface ConferenceWithSessionsRecord {
  conference: ConferenceRecord;
  sessions: ConferenceSessionRecord[];
  sessions_next_page_token: string;
}

/** An empty token: there is no further page. */
export interface ConferencePage {
  items: ConferenceRecord[];
  next_page_token: string;
}

export interface ConferenceSessionPage {
  items: ConferenceSessionRecord[];
  next_page_token: string;
}

/** Which scheduled speaker a speaker of the transcript is. */
export interface SpeakerBindingRecord {
  transcript_speaker_id: string;
  speaker_id: string;
  origin: 'manual' | 'voiceprint';
  confidence?: number;
}

export interface ConferenceSessionDetailRecord {
  conference: ConferenceRecord;
  session: ConferenceSessionRecord;
  summary_document: SummaryDocumentRecord | null;
  transcript: TranscriptRecord | null;
  /** Codes. */
  warnings: string[];
  speaker_bindings: SpeakerBindingRecord[];
}

/** With the organiser's contact, which only administrators see. */
export interface AdminConferenceRecord {
  conference: ConferenceRecord;
  organizer_user_id: number;
  organizer_email?: string;
  organizer_phone?: string;
}

export interface AdminConferencePage {
  items: AdminConferenceRecord[];
  next_page_token: string;
}
