// The service's calls for a recording that arrives in segments, each tried up to three times.
import type { DescMessage, MessageShape } from '@bufbuild/protobuf';
import { otherCalls } from '../../api/operations';
import { request } from '../../api/request';
import { apiErrorCode, apiErrorStatus } from '../../core/errors/apiError';
import { isoToTimestamp, readJson } from '../../schema/codec';
import {
  CompleteRecordingSegmentUploadResponseSchema,
  FinalizeRecordingUploadResponseSchema,
  GetRecordingUploadResponseSchema,
  InitiateRecordingSegmentUploadResponseSchema,
  InitiateRecordingUploadResponseSchema,
  RecordingUploadFinalizeMode,
  type RecordingSegment,
  type RecordingUpload,
} from '../../schema/gen/parlevo/v1/recording_upload_pb';
import { isAllowedUploadUrl, isStored, postForm, type UploadTicket } from '../assets/formPost';
import { retry } from '../base/retry';
import type { LocalRecordingSegment, RecordingManifest } from './manifest';

/**
 * The limit holds for every call that goes through `withRetry`, the post to the object store
 * included. `abortRecordingUpload` alone goes without it.
 */
const tries = 3;
/** A minute of sound gets through the worst line by then. A post that hangs for ever would hold up all that follows. */
const longestPostMs = 10 * 60_000;
/** So that the clients of a service that was away don't all come back at once. */
const pauseMs = (failures: number) => Math.round(failures * 1000 * (0.85 + Math.random() * 0.3));

/**
 * Kept apart from the terminal codes: it isn't retried either, but it concerns one segment, so
 * `isTerminalRecordingUploadError` answers false for it and the upload itself may go on.
 */
const objectNotFound = 'RECORDING_SEGMENT_OBJECT_NOT_FOUND';
const terminalCodes = [
  'RECORDING_UPLOAD_NOT_FOUND',
  'RECORDING_UPLOAD_CONFLICT',
  'RECORDING_UPLOAD_INVALID_STATE',
  'RECORDING_SEGMENT_INVALID',
  'RECORDING_TIMELINE_INVALID',
];

/** This upload is over; another one may do better. */
export function isTerminalRecordingUploadError(failure: unknown): boolean {
  // The code alone decides. An HTTP status such as 404 without one of these codes doesn't end the
  // upload.
  return terminalCodes.includes(apiErrorCode(failure));
}

/** The object store has lost the segment, or never had it. */
export function isObjectMissing(failure: unknown): boolean {
  return apiErrorCode(failure) === objectNotFound;
}

function isRetryableRecordingUploadError(failure: unknown): boolean {
  const code = apiErrorCode(failure);
  // Codes must be looked at before the status: a 409 with RECORDING_UPLOAD_CONFLICT ends here,
  // while a 409 without a listed code is tried again below.
  if (code === objectNotFound || terminalCodes.includes(code)) return false;
  // `postSegmentToStorage` puts the status straight on a plain error, which is what the second
  // half reads.
  const status = apiErrorStatus(failure) ?? (failure as { status?: number }).status;
  // A failure without any status counts as passing, like 503 or 429. Other statuses below 500,
  // such as 403, fall through to the last line.
  if (status === undefined || status >= 500 || [408, 409, 425, 429].includes(status)) return true;
  return code === 'RECORDING_SEGMENT_UPLOAD_FAILED';
}

/**
 * The key comes from the manifest and not from here, so each try sends the same one and the
 * service can recognise a repetition after a lost answer.
 */
export async function createRecordingUpload(manifest: RecordingManifest, signal: AbortSignal) {
  const answer = await patiently(InitiateRecordingUploadResponseSchema, signal, () =>
    request(otherCalls.initiateRecordingUpload, {
      message: {
        idempotencyKey: manifest.idempotencyKey,
        filename: manifest.filename,
        segmentMimeType: manifest.mimeType,
        startedAt: isoToTimestamp(manifest.startedAt),
      },
      signal,
    }),
  );
  return complete(answer.recordingUpload);
}

export async function getRecordingUpload(id: string, signal: AbortSignal): Promise<RecordingUpload> {
  const path = { recording_upload_id: id };
  const answer = await patiently(GetRecordingUploadResponseSchema, signal, () =>
    request(otherCalls.getRecordingUpload, { path, signal }),
  );
  return complete(answer.recordingUpload);
}

/** Answers nothing to post when the service has the segment already. */
export async function initiateSegment(
  id: string,
  segment: LocalRecordingSegment,
  signal: AbortSignal,
): Promise<{ segment: RecordingSegment | undefined; ticket: UploadTicket | undefined }> {
  // Only the description of the segment goes to the service. Its sound travels separately, through
  // `postSegmentToStorage` with the ticket from this answer.
  const { sequence, startOffsetMs, candidateDurationMs, sizeBytes, sha256 } = segment;
  const message = { recordingUploadId: id, sequence, startOffsetMs, candidateDurationMs, sizeBytes, sha256 };
  const path = { recording_upload_id: id };
  const answer = await patiently(InitiateRecordingSegmentUploadResponseSchema, signal, () =>
    request(otherCalls.initiateRecordingSegment, { path, message, signal }),
  );
  const { outcome } = answer;
  // Thrown outside `patiently`, so an answer without an outcome fails at once and isn't asked for
  // again.
  if (outcome.case === undefined) throw new Error('Recording segment ticket is missing');
  return { segment: answer.segment, ticket: outcome.case === 'ticket' ? outcome.value : undefined };
}

/**
 * The segment is passed on unchecked, unlike the uploads that go through `complete`, so the caller
 * has to deal with undefined.
 */
export async function completeSegment(id: string, sequence: number, signal: AbortSignal) {
  const path = { recording_upload_id: id, sequence };
  const message = { recordingUploadId: id, sequence };
  const answer = await patiently(CompleteRecordingSegmentUploadResponseSchema, signal, () =>
    request(otherCalls.completeRecordingSegment, { path, message, signal }),
  );
  return answer.segment;
}

export async function finalizeRecording(
  id: string,
  segmentCount: number,
  durationMs: number,
  signal: AbortSignal,
): Promise<RecordingUpload> {
  // The count and the duration are the caller's own, so the service can hold them against what has
  // arrived. The count has to cover all segments, since the mode is fixed to REQUIRE_COMPLETE.
  const message = {
    recordingUploadId: id,
    expectedSegmentCount: segmentCount,
    candidateRecordedDurationMs: durationMs,
    mode: RecordingUploadFinalizeMode.REQUIRE_COMPLETE,
  };
  const answer = await patiently(FinalizeRecordingUploadResponseSchema, signal, () =>
    request(otherCalls.finalizeRecordingUpload, { path: { recording_upload_id: id }, message, signal }),
  );
  return complete(answer.recordingUpload);
}

/** An upload that the service never hears of again expires by itself. */
export async function abortRecordingUpload(id: string): Promise<void> {
  const parts = { path: { recording_upload_id: id }, message: { recordingUploadId: id } };
  // One try, and its failure is swallowed. It takes no signal, so it can still be sent after the
  // signal of the other calls has been aborted.
  await request(otherCalls.abortRecordingUpload, parts).catch(() => undefined);
}

export async function postSegmentToStorage(
  ticket: UploadTicket,
  audio: Blob,
  filename: string,
  signal: AbortSignal,
): Promise<void> {
  // Checked before any sound leaves the page, and outside the retry, because the same ticket would
  // fail again.
  if (ticket.method !== 'POST' || !isAllowedUploadUrl(ticket.uploadUrl))
    throw new Error('Invalid recording segment upload ticket');
  await withRetry(async () => {
    // The limit holds for each try, so three hanging posts can take 30 minutes, plus the pauses.
    const status = await postForm(ticket, audio, filename, { signal, limitMs: longestPostMs });
    // A refused post arrives as a status, not as a failure. It has to be thrown with that status
    // for `withRetry` to judge it: 503 is tried again.
    if (!isStored(status)) throw Object.assign(new Error(`Recording segment OSS HTTP ${status}`), { status });
  }, signal);
}

function patiently<Answer extends DescMessage>(
  schema: Answer,
  signal: AbortSignal,
  call: () => Promise<unknown>,
): Promise<MessageShape<Answer>> {
  // Reading the answer is part of the try, so an answer that doesn't fit the schema counts as a
  // failed one.
  return withRetry(async () => readJson(schema, await call()), signal);
}

function withRetry<Result>(work: () => Promise<Result>, signal: AbortSignal): Promise<Result> {
  // The pause grows with the failures: for 2 of them `pauseMs` gives between 1700 and 2300 ms.
  return retry(work, { tries, delayMs: pauseMs, isRetryable: isRetryableRecordingUploadError, signal });
}

function complete(upload: RecordingUpload | undefined): RecordingUpload {
  // Also catches an empty id, which is how protobuf presents a string field that wasn't sent.
  // Later calls need the id for their path.
  if (!upload?.recordingUploadId) throw new Error('Recording upload response is incomplete');
  return upload;
}
