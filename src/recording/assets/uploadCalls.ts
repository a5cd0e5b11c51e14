// The service's calls for one file: a ticket for the object store, and the word that the file is there.
import { request, send } from '../../api/request';
import { otherCalls } from '../../api/operations';
import type { MomentAssetRecord } from '../../api/records/moment';
import { withoutAbsent } from '../../api/convert/shared';
import {
  apiErrorResponse,
  apiErrorStatus,
  shortTraceId,
  traceIdFromHeaders,
} from '../../core/errors/apiError';
import { recordFailedRequestTrace } from '../../core/errors/traceLog';
import { i18n } from '../../core/language/i18n';
import { readJson, timestampToIso } from '../../schema/codec';
import {
  CompleteDirectAssetUploadResponseSchema,
  InitiateDirectAssetUploadResponseSchema,
} from '../../schema/gen/parlevo/v1/asset_upload_pb';
import { retry } from '../base/retry';
import { isAllowedUploadUrl, type UploadTicket } from './formPost';
import type { AssetKind } from './uploadOptions';

/**
 * Shared by the ticket call and the completion call, each of which counts its own tries.
 */
const tries = 5;

/** 1, 2, 4 and then 8 seconds. */
export const pauseMs = (failures: number) => 1000 * 2 ** Math.min(3, failures - 1);

/**
 * The form to post plus the id under which the upload is later completed or aborted.
 */
export interface AssetUploadTicket extends UploadTicket {
  uploadId: string;
}

export interface FileAnnouncement {
  filename: string;
  mimeType: string;
  kind: AssetKind;
  sizeBytes: number;
  /** Hexadecimal. */
  sha256: string;
  durationSec?: number;
}

/** The service answered something that this client can't use. */
export class UploadResponseError extends Error {
  override name = 'UploadResponseError';

  /**
   * Building one already records a failed request, so the readers below pass functions that build
   * it and call them only when a check fails.
   */
  constructor(stage: 'ticket' | 'complete', reason: string, traceId = '') {
    const text = i18n.t(stage === 'ticket' ? 'errors.uploadBadResponse' : 'errors.uploadMissingAsset');
    // An empty trace id stays an empty string here, so the message then ends in, say,
    // "[ticket:missing_upload_id]" with no trace part.
    const trace = traceId && `; trace=${shortTraceId(traceId)}`;
    super(`${text} [${stage}:${reason}${trace}]`);
    const code = stage === 'ticket' ? 'UPLOAD_TICKET_INVALID' : 'UPLOAD_COMPLETE_INVALID';
    // The status is 200 because the call itself went through; only its body was of no use.
    recordFailedRequestTrace({ trace_id: traceId, status: 200, code, message: this.message });
  }
}

/** Asked again under the same key, the service gives the same upload. */
export function initiateAssetUpload(
  { filename, mimeType, kind, sizeBytes, sha256, durationSec }: FileAnnouncement,
  key: string,
  signal?: AbortSignal,
): Promise<AssetUploadTicket> {
  // The length goes out in whole seconds, rounded up: 12.2 becomes 13. An absent, negative,
  // infinite or NaN length becomes 0.
  const message = {
    filename,
    mimeType,
    sourceType: kind,
    sizeBytes,
    sha256,
    durationSec: durationSec && Number.isFinite(durationSec) ? Math.ceil(Math.max(durationSec, 0)) : 0,
  };
  // Made once, outside the repeated call, so that each try carries the same key and a lost answer
  // doesn't lead to a second upload.
  const headers = { 'Idempotency-Key': key };
  // The answer is read inside the repeated call, but an unusable one raises UploadResponseError,
  // which isPassingFailure counts as final.
  return patiently(async () => {
    const answer = await send(otherCalls.initiateAssetUpload, { message, headers, signal });
    return readTicket(answer.data, traceIdFromHeaders(answer.headers));
  }, signal);
}

/**
 * Belongs after a post that the store has accepted. The id in the path is all that the service
 * gets; the body stays empty.
 */
export function completeAssetUpload(uploadId: string, signal?: AbortSignal): Promise<MomentAssetRecord> {
  const path = { upload_id: uploadId };
  return patiently(
    async () => {
      const answer = await send(otherCalls.completeAssetUpload, { path, body: {}, signal });
      return readAsset(answer.data, traceIdFromHeaders(answer.headers));
    },
    signal,
    // The store may not have told the service of the file yet.
    [409],
  );
}

/** The service removes what it holds; an upload that it never hears of again expires by itself. */
export async function abortAssetUpload(uploadId: string): Promise<void> {
  // Failures are swallowed, so a caller can clean up without waiting and without hiding the error
  // that made it give up.
  await request(otherCalls.abortAssetUpload, { path: { upload_id: uploadId }, body: {} }).catch(
    () => undefined,
  );
}

/** Whether the same call may succeed later. */
export function isPassingFailure(failure: unknown, alsoPassing: readonly number[] = []): boolean {
  // A failure without an answer, such as a broken connection, may pass. An answer that came but
  // couldn't be used would not get better.
  if (!apiErrorResponse(failure)) return !(failure instanceof UploadResponseError);
  // Without a status, 0 matches none of the fixed cases. So 503 passes and 404 doesn't, while 409
  // passes only for a caller that names it.
  const status = apiErrorStatus(failure) ?? 0;
  return status === 408 || status === 429 || status >= 500 || alsoPassing.includes(status);
}

function patiently<Result>(
  call: () => Promise<Result>,
  signal: AbortSignal | undefined,
  alsoPassing?: readonly number[],
): Promise<Result> {
  const isRetryable = (failure: unknown) => isPassingFailure(failure, alsoPassing);
  return retry(call, { tries, delayMs: pauseMs, isRetryable, signal });
}

/**
 * Checked in this order, and the first one that is absent or empty is named in the error.
 */
const requiredFields = ['key', 'policy', 'OSSAccessKeyId', 'Signature', 'Content-Type'];

/**
 * Checks everything the form post relies on before any of the file is sent, and hands on only what
 * the post and the later calls need.
 */
function readTicket(body: unknown, traceId: string): AssetUploadTicket {
  const refuse = (reason: string) => new UploadResponseError('ticket', reason, traceId);
  const ticket = readOr(InitiateDirectAssetUploadResponseSchema, body, () => refuse('invalid_protojson'));
  const { uploadId, uploadUrl, method, formFields, expiresAt } = ticket;
  if (!uploadId) throw refuse('missing_upload_id');
  if (!isAllowedUploadUrl(uploadUrl)) throw refuse('insecure_upload_url');
  if (method !== 'POST') throw refuse('unexpected_method');
  if (!expiresAt) throw refuse('missing_expires_at');
  const missing = requiredFields.find((field) => !formFields[field]);
  if (missing) throw refuse(`missing_form_field:${missing}`);
  // Else a second post could replace what the first one stored.
  if (formFields['x-oss-forbid-overwrite'] !== 'true') throw refuse('invalid_forbid_overwrite');
  // In such a form the part of this name carries the content itself, so the service must not fill
  // it in.
  if ('file' in formFields) throw refuse('unexpected_file_field');
  return { uploadId, uploadUrl, method, formFields };
}

/**
 * Typed as plain strings so that whatever the service sends can be looked up. The compiler refuses
 * an unknown kind here but doesn't notice a forgotten one: a new AssetKind has to be added by
 * hand, or its assets are refused.
 */
const kinds: readonly string[] = ['audio', 'image', 'pdf', 'file'] satisfies AssetKind[];

function readAsset(body: unknown, traceId: string): MomentAssetRecord {
  const refuse = (reason: string) => new UploadResponseError('complete', reason, traceId);
  const { asset } = readOr(CompleteDirectAssetUploadResponseSchema, body, () => refuse('invalid_protojson'));
  if (!asset) throw refuse('missing_asset');
  // Beyond 2^53 - 1 a number loses digits: 9007199254740993 would turn into 9007199254740992,
  // another asset's id. The check below refuses such ids, along with NaN, zero and negatives.
  const id = Number(asset.id);
  if (!Number.isSafeInteger(id) || id <= 0) throw refuse('invalid_asset_id');
  if (!asset.uri) throw refuse('missing_asset_uri');
  if (asset.sizeBytes <= 0) throw refuse('invalid_asset_size');
  if (!kinds.includes(asset.sourceType)) throw refuse('invalid_source_type');
  // A length of 0 and an empty thumbnail address mean that there is none, just as
  // initiateAssetUpload sends 0 for an unknown length. The cast of the source type holds because
  // of the check above.
  return withoutAbsent<MomentAssetRecord>({
    id,
    uri: asset.uri,
    filename: asset.filename,
    mime_type: asset.mimeType,
    size_bytes: asset.sizeBytes,
    source_type: asset.sourceType as AssetKind,
    duration_sec: asset.durationSec > 0 ? asset.durationSec : undefined,
    thumbnail_uri: asset.thumbnailUri || undefined,
    created_at: timestampToIso(asset.createdAt),
  });
}

/**
 * Replaces whatever the codec raises with the caller's own error, which is built only then.
 */
function readOr<Schema extends Parameters<typeof readJson>[0]>(
  schema: Schema,
  body: unknown,
  refuse: () => Error,
) {
  try {
    return readJson(schema, body);
  } catch {
    throw refuse();
  }
}
