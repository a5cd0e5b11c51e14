// The making of minutes: one run of the summary service, and what that service can do.
import type { ProcessingErrorRecord } from './shared';

type RunStatus = 'queued' | 'running' | 'completed' | 'failed' | 'cancelled';

type RunStage =
  | 'unspecified'
  | 'queued'
  | 'fetching_input'
  | 'transcribing'
  | 'summarizing'
  | 'finalizing'
  | 'completed'
  | 'cancelled';

/** Finer than `RunStage`, when the service says it. */
export type RunDetailStage =
  | 'unspecified'
  | 'waiting'
  | 'fetching_input'
  | 'transcribing'
  | 'analyzing_content'
  | 'extracting_key_content'
  | 'consolidating_key_content'
  | 'writing_summary'
  | 'building_document'
  | 'persisting_result'
  | 'completed';

export interface RunProgressRecord {
  stage: RunStage;
  detail: RunDetailStage;
  /** As the service sent it: neither clamped nor worked out from the counts below. */
  percent?: number;
  processed_duration_ms: number;
  total_duration_ms: number;
  processed_bytes: number;
  total_bytes: number;
  completed_units: number;
  total_units: number;
}

export interface SummaryRunRecord {
  run_id: string;
  status: RunStatus;
  title?: string;
  document_revision: number;
  /** Of the transcript that the minutes were made of. */
  transcript_revision?: number;
  progress: RunProgressRecord;
  error?: ProcessingErrorRecord;
}

export interface SummaryCapabilitiesRecord {
  transcript_editing_supported: boolean;
  live_summary_supported: boolean;
  live_summary_blocks_supported: boolean;
  max_transcript_segments: number;
  max_transcript_segments_per_page: number;
}
