// Runs of the summary service, and what that service can do.
import { readJson } from '../../schema/codec';
import { SummaryCapabilitiesSchema } from '../../schema/gen/summary/v1/capabilities_pb';
import { RunSchema, RunStage, RunStatus, type Run } from '../../schema/gen/summary/v1/run_pb';
import type { RunProgressRecord, SummaryCapabilitiesRecord, SummaryRunRecord } from '../records/summaryRun';
import { defaultedNames } from './enumMaps';
import { runDetailStageNames, toProcessingErrorRecord, withoutAbsent } from './shared';

/**
 * Pairs each listed status with the record's string. 'queued' is passed apart from the table, as
 * the fallback name, and the table itself has no UNSPECIFIED entry.
 */
const runStatusNames = defaultedNames('queued', {
  [RunStatus.QUEUED]: 'queued',
  [RunStatus.RUNNING]: 'running',
  [RunStatus.COMPLETED]: 'completed',
  [RunStatus.FAILED]: 'failed',
  [RunStatus.CANCELLED]: 'cancelled',
});

/**
 * Unlike the status table, this one takes 'unspecified' as its separate name, so a run whose stage
 * is not known is not shown as queued. toSummaryRunRecord relies on that when a run has no
 * progress.
 */
const runStageNames = defaultedNames('unspecified', {
  [RunStage.QUEUED]: 'queued',
  [RunStage.FETCHING_INPUT]: 'fetching_input',
  [RunStage.TRANSCRIBING]: 'transcribing',
  [RunStage.SUMMARIZING]: 'summarizing',
  [RunStage.FINALIZING]: 'finalizing',
  [RunStage.COMPLETED]: 'completed',
  [RunStage.CANCELLED]: 'cancelled',
});

/**
 * Builds the progress record even when the run carries none, so readers need no check for a
 * missing object. Such a run gets zero for its durations, bytes and units, a stage looked up from
 * UNSPECIFIED and a detail looked up from 0. Percent has no fallback and stays undefined, which
 * keeps "not known" apart from a real 0.
 */
function toSummaryRunRecord(run: Run): SummaryRunRecord {
  const progress = run.progress;
  // An empty title and a transcript revision of 0 become undefined before withoutAbsent sees them,
  // while a document revision of 0 stays 0. Number() is exact only up to 2^53 - 1, which bounds
  // the revisions, durations and byte counts here.
  return withoutAbsent<SummaryRunRecord>({
    run_id: run.runId,
    status: runStatusNames(run.status),
    title: run.title || undefined,
    document_revision: Number(run.documentRevision),
    transcript_revision: Number(run.transcriptRevision) || undefined,
    progress: withoutAbsent<RunProgressRecord>({
      stage: runStageNames(progress?.stage ?? RunStage.UNSPECIFIED),
      detail: runDetailStageNames(progress?.detail ?? 0),
      percent: progress?.percent,
      processed_duration_ms: Number(progress?.processedDurationMs ?? 0),
      total_duration_ms: Number(progress?.totalDurationMs ?? 0),
      processed_bytes: Number(progress?.processedBytes ?? 0),
      total_bytes: Number(progress?.totalBytes ?? 0),
      completed_units: progress?.completedUnits ?? 0,
      total_units: progress?.totalUnits ?? 0,
    }),
    error: toProcessingErrorRecord(run.error),
  });
}

export function parseRun(body: unknown): SummaryRunRecord {
  return toSummaryRunRecord(readJson(RunSchema, body));
}

/**
 * Copies the flags and limits straight across without withoutAbsent, so a false flag or a limit of
 * 0 reaches the caller as it is.
 */
export function parseSummaryCapabilities(body: unknown): SummaryCapabilitiesRecord {
  const capabilities = readJson(SummaryCapabilitiesSchema, body);
  return {
    transcript_editing_supported: capabilities.transcriptEditingSupported,
    live_summary_supported: capabilities.liveSummarySupported,
    live_summary_blocks_supported: capabilities.liveSummaryBlocksSupported,
    max_transcript_segments: capabilities.maxTranscriptSegments,
    max_transcript_segments_per_page: capabilities.maxTranscriptSegmentsPerPage,
  };
}
