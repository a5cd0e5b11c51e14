// Transcripts as the pages see them: the editable one of a run, and the plain text that a moment carries.

type TranscriptSegmentOrigin = 'generated' | 'user_edited' | 'user_added';

export interface TranscriptSegmentRecord {
  segment_id: string;
  text: string;
  speaker_id?: string;
  speaker_display_name?: string;
  speaker_subject?: 'self' | 'other';
  start_ms: number;
  duration_ms?: number;
  origin: TranscriptSegmentOrigin;
  last_edited_at?: string;
}

/**
 * An editable transcript: all of a run's, as `getRunTranscript` reads it, but only the first page in a moment's detail, which
 * doesn't say whether more follow.
 */
export interface TranscriptRecord {
  run_id: string;
  segments: TranscriptSegmentRecord[];
  /** 1 and above; every edit names the revision that it was made on. */
  revision: number;
  etag: string;
  user_edited: boolean;
  next_page_token?: string;
}

/** A text that came along, or the address to fetch it from. */
export type TranscriptPayloadRecord = { text: string } | { download_url: string; transcript_json?: true };
