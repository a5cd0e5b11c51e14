// Captured material: moments with their sources, and uploaded assets with their download links.
// Times are ISO 8601 texts in UTC; ids are numbers that JavaScript holds exactly.
import type { ProcessingErrorRecord, WarningRecord } from './shared';
import type { SummaryDocumentRecord } from './summaryDocument';
import type { TranscriptRecord } from './transcript';

export type MomentType = 'conversation' | 'note' | 'image' | 'file' | 'link' | 'feed' | 'reflection';

export type MomentStatus = 'uploaded' | 'pending' | 'processing' | 'done' | 'failed';

export type SourceType = 'audio' | 'text' | 'image' | 'pdf' | 'file' | 'link';

export interface MomentRecord {
  id: number;
  title: string;
  type: MomentType;
  status: MomentStatus;
  occurred_at?: string;
  duration_sec?: number;
  summary?: string;
  summary_run_id?: string;
  processing_error?: ProcessingErrorRecord;
  /** 0 while there is no transcript. */
  transcript_revision: number;
  transcript_user_edited: boolean;
  created_at: string;
  updated_at: string;
  /** The trace of the request that created the moment; the REST client adds it. */
  request_trace_id?: string;
  /** What was heard while recording, shown until the service has the transcript; the moments store adds it. */
  transcript_preview?: string;
  /** The words by which a search has found it, where its title doesn't hold them. */
  passage?: string;
  /** The title of the conference session whose visitors read its minutes. */
  conference_session?: string;
}

export interface MomentSourceRecord {
  type: SourceType;
  text?: string;
  /** From outside: only `safeHref` makes a link of it. */
  uri?: string;
  mime_type?: string;
  size_bytes?: number;
  asset_id?: number;
  thumbnail_uri?: string;
  created_at?: string;
}

export interface MomentAssetRecord {
  id: number;
  uri: string;
  filename: string;
  mime_type: string;
  size_bytes: number;
  duration_sec?: number;
  source_type: SourceType;
  thumbnail_uri?: string;
  created_at?: string;
}

/** A download link that works for a limited time. */
export interface AssetDownloadRecord {
  asset: MomentAssetRecord;
  download_url: string;
  expires_at?: string;
}

/** All that a moment's page shows. */
export interface MomentDetailRecord {
  moment: MomentRecord;
  sources: MomentSourceRecord[];
  summary_document: SummaryDocumentRecord | null;
  transcript_text: string | null;
  editable_transcript: TranscriptRecord | null;
  /** The later pages of `editable_transcript` are still on their way; the moments store adds it. */
  transcript_incomplete?: boolean;
  live_summary_markdown: string | null;
  recording: AssetDownloadRecord | null;
  warnings: WarningRecord[];
}

export interface MomentPage {
  moments: MomentRecord[];
  has_more: boolean;
  total: number;
}
