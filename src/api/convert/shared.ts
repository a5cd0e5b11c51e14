// What all converters share beside the codec: absent fields, speakers, failures, warnings, and the progress of a moment.
import { i18n } from '../../core/language/i18n';
import { clamp } from '../../core/util/numbers';
import {
  SpeakerSubject,
  type Error as ErrorMessage,
  type Speaker,
  type Warning,
} from '../../schema/gen/common/v1/common_pb';
import { MomentProcessStage, type MomentProcessProgress } from '../../schema/gen/parlevo/v1/moment_stream_pb';
import { RunProgressDetail } from '../../schema/gen/summary/v1/run_pb';
import type {
  MomentProgressView,
  ProcessingErrorRecord,
  SpeakerSubjectName,
  WarningRecord,
} from '../records/shared';
import type { RunDetailStage } from '../records/summaryRun';
import { defaultedNames } from './enumMaps';

/**
 * The record without the fields that hold `undefined`: what the service left out is missing. Stores put such a record in the
 * place of the one before, so a value that it lacks is no longer known.
 */
export function withoutAbsent<Fields extends object>(record: Fields): Fields {
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as Fields;
}

/** The wire can also say "NaN" and "Infinity", which no page can show and no JSON can hold. */
export function finiteNumber(value: number | undefined): number | undefined {
  return Number.isFinite(value) ? value : undefined;
}

/** The name to show, else the id that tells this speaker from the others. */
export function speakerDisplayName(speaker: Speaker | undefined): string | undefined {
  return speaker?.displayName || speaker?.speakerId || undefined;
}

const speakerSubjectNames = defaultedNames('unspecified', {
  [SpeakerSubject.SELF]: 'self',
  [SpeakerSubject.OTHER]: 'other',
});

export function speakerSubjectName(speaker: { subject: SpeakerSubject } | undefined): SpeakerSubjectName {
  return speakerSubjectNames(speaker?.subject ?? SpeakerSubject.UNSPECIFIED);
}

/** A failure without a message has nothing to show: none. */
export function toProcessingErrorRecord(error: ErrorMessage | undefined): ProcessingErrorRecord | undefined {
  if (!error?.message) return undefined;
  return withoutAbsent<ProcessingErrorRecord>({
    code: error.code || undefined,
    message: error.message,
    retryable: error.retryable,
    trace_id: error.traceId || undefined,
  });
}

export function toWarningRecords(warnings: readonly Warning[]): WarningRecord[] {
  return warnings.map(({ code, message }) => ({ code, message }));
}

const processStageNames = defaultedNames('unspecified', {
  [MomentProcessStage.QUEUED]: 'queued',
  [MomentProcessStage.FETCHING_INPUT]: 'fetching_input',
  [MomentProcessStage.TRANSCRIBING]: 'transcribing',
  [MomentProcessStage.SUMMARIZING]: 'summarizing',
  [MomentProcessStage.SYNCING_PROFILE]: 'syncing_profile',
  [MomentProcessStage.FINALIZING]: 'finalizing',
});

export const runDetailStageNames = defaultedNames('unspecified', {
  [RunProgressDetail.WAITING]: 'waiting',
  [RunProgressDetail.FETCHING_INPUT]: 'fetching_input',
  [RunProgressDetail.TRANSCRIBING]: 'transcribing',
  [RunProgressDetail.ANALYZING_CONTENT]: 'analyzing_content',
  [RunProgressDetail.EXTRACTING_KEY_CONTENT]: 'extracting_key_content',
  [RunProgressDetail.CONSOLIDATING_KEY_CONTENT]: 'consolidating_key_content',
  [RunProgressDetail.WRITING_SUMMARY]: 'writing_summary',
  [RunProgressDetail.BUILDING_DOCUMENT]: 'building_document',
  [RunProgressDetail.PERSISTING_RESULT]: 'persisting_result',
  [RunProgressDetail.COMPLETED]: 'completed',
});

function processStageLabel(stage: MomentProcessStage): string {
  return i18n.t(`stages.process.${processStageNames(stage)}`);
}

export function runDetailStageLabel(stage: RunDetailStage): string {
  return i18n.t(`stages.runDetail.${stage}`);
}

/** The finer stage of the run wins over the coarse one of the moment whenever the service sends it. */
export function toMomentProgressView(progress: MomentProcessProgress): MomentProgressView {
  const detail = runDetailStageNames(progress.detail);
  return withoutAbsent<MomentProgressView>({
    stage: detail === 'unspecified' ? processStageLabel(progress.stage) : runDetailStageLabel(detail),
    percent: clamp(progress.percent, 0, 100),
    determinate: true,
    message:
      progress.totalUnits > 0
        ? `${progress.completedUnits}/${progress.totalUnits}`
        : progress.message || undefined,
    regenerating: progress.regenerating,
  });
}
