// All that is shown of one moment, with as much of its transcript as there is.
import type { MomentInclude } from '../../api/moments';
import type { MomentDetailRecord, MomentRecord } from '../../api/records/moment';
import type { WarningRecord } from '../../api/records/shared';
import type { SummaryCapabilitiesRecord } from '../../api/records/summaryRun';
import type { TranscriptRecord } from '../../api/records/transcript';
import { isRetryableApiError } from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import { abortableDelay } from '../../core/live/abort';

export const momentWarningCodes = {
  /** What was asked for is still being made. */
  INCLUDE_NOT_READY: 'PARLEVO_INCLUDE_NOT_READY',
  /** There will never be any. */
  INCLUDE_NOT_APPLICABLE: 'PARLEVO_INCLUDE_NOT_APPLICABLE',
} as const;

const transcriptPollMs = 5000;
const transcriptPolls = 60;

let capabilities: Promise<SummaryCapabilitiesRecord | undefined> | undefined;

/** Asked once a page load; none are taken for granted when the service doesn't say. */
export function cachedSummaryCapabilities(): Promise<SummaryCapabilitiesRecord | undefined> {
  capabilities ??= api.getSummaryCapabilities().catch(() => undefined);
  return capabilities;
}

export async function fetchMomentDetail(momentId: number): Promise<MomentDetailRecord> {
  const includes = await withEditableTranscript('document', 'transcript', 'recording_url');
  return withFullTranscript(await api.getMoment(momentId, includes));
}

async function withEditableTranscript(...includes: MomentInclude[]): Promise<MomentInclude[]> {
  const editable = (await cachedSummaryCapabilities())?.transcript_editing_supported;
  return editable ? [...includes, 'editable_transcript'] : includes;
}

/** A moment brings one page of its transcript, and doesn't say whether there are more. */
async function withFullTranscript(detail: MomentDetailRecord): Promise<MomentDetailRecord> {
  const pageSize = (await cachedSummaryCapabilities())?.max_transcript_segments_per_page ?? 0;
  const { editable_transcript: included, moment } = detail;
  const count = included?.segments.length ?? 0;
  if (count === 0 || !moment.summary_run_id || pageSize === 0 || count % pageSize !== 0) return detail;
  try {
    const whole = await api.getRunTranscript(moment.summary_run_id);
    if (whole.segments.length < count) return detail;
    return { ...detail, editable_transcript: whole, moment: withTranscriptRevision(moment, whole) };
  } catch {
    return detail;
  }
}

export function withTranscriptRevision(moment: MomentRecord, transcript: TranscriptRecord): MomentRecord {
  const { revision, user_edited } = transcript;
  return { ...moment, transcript_revision: revision, transcript_user_edited: user_edited };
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
      const detail = await withFullTranscript(await api.getMoment(momentId, includes));
      const never = hasWarningCode(detail.warnings, momentWarningCodes.INCLUDE_NOT_APPLICABLE);
      if (never || hasTranscriptText(detail)) return detail;
    } catch (failure) {
      if (!isRetryableApiError(failure)) return undefined;
    }
  }
  return undefined;
}
