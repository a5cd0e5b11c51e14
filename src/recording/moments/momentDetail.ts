// All that is shown of one moment, with as much of its transcript as there is.
import type { MomentInclude } from '../../api/moments';
import type { MomentDetailRecord, MomentRecord } from '../../api/records/moment';
import type { WarningRecord } from '../../api/records/shared';
import type { SummaryCapabilitiesRecord } from '../../api/records/summaryRun';
import type { TranscriptRecord } from '../../api/records/transcript';
import { apiErrorCode, isRetryableApiError } from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import { wsBackoffDelay } from '../../core/live/backoff';
import { isSessionCurrent, sessionGeneration } from '../../core/session/generation';
import { abortableDelay } from '../../core/util/abort';
import { retry } from '../base/retry';

export const momentWarningCodes = {
  /** What was asked for is still being made. */
  INCLUDE_NOT_READY: 'PARLEVO_INCLUDE_NOT_READY',
  /** There will never be any. */
  INCLUDE_NOT_APPLICABLE: 'PARLEVO_INCLUDE_NOT_APPLICABLE',
} as const;

/** Seven looks within twenty seconds. */
export const settlingDelaysMs = [0, 500, 1000, 2000, 3000, 5000, 8000];
const transcriptPollMs = 5000;
const transcriptPolls = 60;

let capabilities: Promise<SummaryCapabilitiesRecord | undefined> | undefined;

/** Answered once a page load. While the service is away there are none, and whoever needs them next asks again. */
export function cachedSummaryCapabilities(): Promise<SummaryCapabilitiesRecord | undefined> {
  capabilities ??= api.getSummaryCapabilities().catch(() => {
    capabilities = undefined;
    return undefined;
  });
  return capabilities;
}

export async function fetchMomentDetail(momentId: number): Promise<MomentDetailRecord> {
  return completeTranscript(await fetchMomentBeginning(momentId));
}

/**
 * The moment again and again, while the session lasts: what belongs to a new recording arrives piece by piece, its words, its
 * sound and its minutes.
 */
export async function* settlingMoment(momentId: number): AsyncGenerator<MomentDetailRecord> {
  const generation = sessionGeneration();
  for (const delay of settlingDelaysMs) {
    await abortableDelay(delay);
    if (!isSessionCurrent(generation)) return;
    const detail = await fetchMomentDetail(momentId).catch(() => undefined);
    if (!isSessionCurrent(generation)) return;
    if (detail) yield detail;
  }
}

/** All but the later pages of a long transcript: an open moment needn't wait for them. */
export async function fetchMomentBeginning(momentId: number): Promise<MomentDetailRecord> {
  const includes = await withEditableTranscript('document', 'transcript', 'recording_url');
  const detail = await api.getMoment(momentId, includes);
  return (await mayHaveMorePages(detail)) ? { ...detail, transcript_incomplete: true } : detail;
}

async function withEditableTranscript(...includes: MomentInclude[]): Promise<MomentInclude[]> {
  const editable = (await cachedSummaryCapabilities())?.transcript_editing_supported;
  return editable ? [...includes, 'editable_transcript'] : includes;
}

/** A moment brings one page of its transcript, and doesn't say whether there are more. */
async function mayHaveMorePages({ editable_transcript, moment }: MomentDetailRecord): Promise<boolean> {
  const count = editable_transcript?.segments.length ?? 0;
  const pageSize = (await cachedSummaryCapabilities())?.max_transcript_segments_per_page ?? 0;
  return count > 0 && pageSize > 0 && count % pageSize === 0 && Boolean(moment.summary_run_id);
}

/** With the later pages of its transcript; without them where they can't be had. */
async function completeTranscript(detail: MomentDetailRecord): Promise<MomentDetailRecord> {
  if (!(await mayHaveMorePages(detail))) return detail;
  const whole = await api.getRunTranscript(detail.moment.summary_run_id!).catch(() => undefined);
  return withWholeTranscript(detail, whole);
}

/**
 * All of an open moment's transcript, asked for until it comes. The first page comes again with it: only there stands where
 * the second begins.
 */
export function fetchWholeTranscript(runId: string, signal: AbortSignal): Promise<TranscriptRecord> {
  return retry(() => api.getRunTranscript(runId), {
    tries: Infinity,
    delayMs: wsBackoffDelay,
    isRetryable: isRetryableApiError,
    signal,
  });
}

export function withWholeTranscript(
  beginning: MomentDetailRecord,
  whole: TranscriptRecord | undefined,
): MomentDetailRecord {
  const detail = { ...beginning, transcript_incomplete: false };
  const count = detail.editable_transcript?.segments.length ?? 0;
  if (!whole || whole.segments.length < count) return detail;
  return { ...detail, editable_transcript: whole, moment: withTranscriptRevision(detail.moment, whole) };
}

export function withTranscriptRevision(moment: MomentRecord, transcript: TranscriptRecord): MomentRecord {
  const { revision, user_edited } = transcript;
  return { ...moment, transcript_revision: revision, transcript_user_edited: user_edited };
}

/** It has been changed since it was read here. */
export function isTranscriptConflict(failure: unknown): boolean {
  return apiErrorCode(failure) === 'MOMENT_TRANSCRIPT_CONFLICT';
}

export function hasTranscriptText({
  transcript_text,
  editable_transcript,
}: Pick<MomentDetailRecord, 'transcript_text' | 'editable_transcript'>): boolean {
  const isText = (text: string | null) => Boolean(text?.trim());
  return isText(transcript_text) || Boolean(editable_transcript?.segments.some(({ text }) => isText(text)));
}

export function hasWarningCode(warnings: readonly WarningRecord[], code: string): boolean {
  return warnings.some((warning) => warning.code === code);
}

type TranscriptParts = Pick<MomentDetailRecord, 'transcript_text' | 'editable_transcript' | 'warnings'>;

/**
 * The transcript is there long before the minutes. Asks for it until it comes, and answers what it brings; nothing when
 * there will be none or `isWanted` says so.
 */
export async function waitForTranscript(
  momentId: number,
  signal: AbortSignal,
  isWanted: () => boolean,
): Promise<TranscriptParts | undefined> {
  for (let round = 0; round < transcriptPolls; round++) {
    await abortableDelay(transcriptPollMs, signal);
    if (!isWanted()) return undefined;
    try {
      const includes = await withEditableTranscript('transcript');
      const detail = await completeTranscript(await api.getMoment(momentId, includes));
      const never = hasWarningCode(detail.warnings, momentWarningCodes.INCLUDE_NOT_APPLICABLE);
      if (never || hasTranscriptText(detail)) return detail;
    } catch (failure) {
      if (!isRetryableApiError(failure)) return undefined;
    }
  }
  return undefined;
}
