// A recording on its way from the desktop shell to the service: how often it was tried, and what becomes of it there.
import type { NewMoment, NewMomentSource } from '../../api/moments';
import type { MomentAssetRecord } from '../../api/records/moment';
import { withoutAbsent } from '../../api/convert/shared';
import { apiErrorRetryableFlag, apiErrorStatus } from '../../core/errors/apiError';
import type { PendingRecording } from '../../core/platform/desktopBridge';
import { assetToMomentSource } from '../assets/momentSource';
import { PermanentUploadError } from '../assets/uploadOptions';
import { notesOf } from './recordingNotes';

const maxAutoAttempts = 3;
/** Refusals that pass: the session, a right, or the moment may be another one next time. */
const passingStatuses = [401, 403, 408, 429];

export interface RecordingToUpload {
  title: string;
  /** ISO 8601. */
  occurredAt: string;
  durationSec?: number;
  /** The live transcript as text. */
  sourceText?: string;
  /** The moment that the service made while the recording ran. */
  managedMomentId?: number;
}

export interface UploadJob extends RecordingToUpload {
  id: string;
  /** In the shell's storage. */
  localRecordingId?: string;
  /** Only when the shell doesn't hold it. */
  file: File | null;
  filename: string;
  size: number;
  /** `retryable` has failed, and waits for the user or the next start. */
  status: 'queued' | 'processing' | 'retryable';
  /** From 0 to 1. */
  progress: number;
  error?: string;
  /** Failures of runs that the user didn't ask for. */
  autoAttempts: number;
  permanentError: boolean;
  /** The network or the service was away: that is nobody's failure, and it goes on by itself. */
  awaitsService?: boolean;
  /** The user asked for this run. */
  manualRun: boolean;
  /** However often the service's answer is lost, a recording makes one moment. */
  momentKey: string;
}

/** As every job begins. */
export const unstarted = {
  status: 'queued',
  progress: 0,
  autoAttempts: 0,
  permanentError: false,
  manualRun: false,
} as const;

/** Nothing tries it again by itself any more. */
export function isUploadJobExhausted({
  permanentError,
  autoAttempts,
}: Pick<UploadJob, 'permanentError' | 'autoAttempts'>): boolean {
  return permanentError || autoAttempts >= maxAutoAttempts;
}

export function isPermanentUploadFailure(failure: unknown): boolean {
  if (failure instanceof PermanentUploadError) return true;
  const retryable = apiErrorRetryableFlag(failure);
  if (retryable !== undefined) return !retryable;
  const status = apiErrorStatus(failure) ?? 0;
  return status >= 400 && status < 500 && !passingStatuses.includes(status);
}

export const momentKeyOfStored = (id: string) => `local-recording-${id}`;

export function jobOfPending(recording: PendingRecording): UploadJob {
  const { id, filename, size, title, occurredAt, durationSec, sourceText, managedMomentId } = recording;
  const attempts = {
    autoAttempts: Number.isInteger(recording.autoAttempts) ? recording.autoAttempts! : 0,
    permanentError: recording.permanentError === true,
  };
  return {
    id,
    localRecordingId: id,
    file: null,
    filename,
    size,
    title: title ?? filename,
    occurredAt: occurredAt ?? new Date().toISOString(),
    durationSec,
    sourceText,
    managedMomentId,
    momentKey: notesOf(id).momentKey ?? momentKeyOfStored(id),
    ...unstarted,
    ...attempts,
    ...(isUploadJobExhausted(attempts) && { status: 'retryable', error: recording.error }),
  };
}

export function audioSource({ sourceText }: UploadJob, asset: MomentAssetRecord): NewMomentSource {
  const source = { ...assetToMomentSource(asset), type: 'audio', text: sourceText?.trim() || undefined };
  return withoutAbsent(source as NewMomentSource);
}

export function conversationMomentFromJob(
  { title, occurredAt, durationSec, momentKey }: UploadJob,
  source: NewMomentSource,
): NewMoment {
  return {
    title,
    type: 'conversation',
    occurred_at: occurredAt,
    duration_sec: durationSec,
    idempotency_key: momentKey,
    sources: [source],
  };
}
