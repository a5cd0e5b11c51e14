// Brings one file into the service as an asset, which a moment can then hold. In the browser the page hashes and posts
// it, and can go on after a break; in the desktop shell the shell does both, so that a long recording never passes
// through the page.
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex } from '@noble/hashes/utils.js';
import type { MomentAssetRecord } from '../../api/records/moment';
import { apiErrorCode, apiErrorCommonCode } from '../../core/errors/apiError';
import { i18n } from '../../core/language/i18n';
import { momentUploadBridge } from '../../core/platform/desktopBridge';
import { randomId } from '../../core/util/random';
import { postForm } from './formPost';
import { guessMimeType } from './mimeType';
import { postPatiently } from './postPatiently';
import {
  abortAssetUpload,
  completeAssetUpload,
  initiateAssetUpload,
  isPassingFailure,
  UploadResponseError,
} from './uploadCalls';
import {
  PermanentUploadError,
  type AssetKind,
  type AssetUploadOptions,
  type UploadCheckpoint,
} from './uploadOptions';
import { uploadThroughShell } from './uploadThroughShell';

const hashSliceBytes = 2 * 1024 * 1024;

/** @param input a file, or a recording that the desktop shell holds */
export async function uploadMomentAsset(
  input: File | { localRecordingId: string },
  kind: AssetKind,
  options: AssetUploadOptions = {},
): Promise<MomentAssetRecord> {
  const bridge = momentUploadBridge();
  if (bridge) return uploadThroughShell(bridge, input, kind, options);
  if (input instanceof File) return uploadFromBrowser(input, kind, options);
  throw new PermanentUploadError(i18n.t('errors.uploadUnsupported'));
}

export function freshCheckpoint(): UploadCheckpoint {
  return { clientUploadKey: randomId() };
}

async function uploadFromBrowser(
  file: File,
  kind: AssetKind,
  { signal, onProgress, durationSec, checkpoint: given, onCheckpoint }: AssetUploadOptions,
): Promise<MomentAssetRecord> {
  let checkpoint = given?.clientUploadKey ? given : freshCheckpoint();
  const keep = async (next: UploadCheckpoint) => {
    checkpoint = next;
    await onCheckpoint?.({ ...next });
  };
  /** An upload that the service refuses to go on with would end every later attempt in the same way. */
  const orBeginAnew = async (failure: unknown): Promise<never> => {
    // An expired session (401) says nothing about the upload.
    if (!signal?.aborted && !isPassingFailure(failure, [401, 409])) await keep(freshCheckpoint());
    throw failure;
  };

  await keep(checkpoint);
  onProgress?.(0);
  if (checkpoint.uploadId && checkpoint.objectUploaded) {
    onProgress?.(1);
    return completeAssetUpload(checkpoint.uploadId, signal).catch(orBeginAnew);
  }

  const filename = file.name || 'upload.bin';
  const announcement = {
    filename,
    mimeType: guessMimeType(file.name, file.type, kind),
    kind,
    sizeBytes: file.size,
    sha256: await sha256OfFile(file, signal),
    durationSec,
  };
  const ticket = await initiateAssetUpload(announcement, checkpoint.clientUploadKey, signal).catch(
    orBeginAnew,
  );
  const { uploadId } = ticket;
  if (checkpoint.uploadId && checkpoint.uploadId !== uploadId)
    await orBeginAnew(new UploadResponseError('ticket', 'upload_id_changed'));
  await keep({ clientUploadKey: checkpoint.clientUploadKey, uploadId, objectUploaded: false });

  let answered: boolean;
  try {
    answered = await postPatiently(() => postForm(ticket, file, filename, { signal, onProgress }), signal);
  } catch (failure) {
    void abortAssetUpload(uploadId);
    await keep(freshCheckpoint());
    throw failure;
  }
  // Without an answer the file may still have arrived: the service knows. It is taken for stored only when the store said so.
  if (answered) await keep({ ...checkpoint, objectUploaded: true });
  onProgress?.(1);
  return completeAssetUpload(uploadId, signal).catch(orBeginAnew);
}

/** In slices, so that a long recording never lies in memory as a whole. */
async function sha256OfFile(file: Blob, signal?: AbortSignal): Promise<string> {
  const hash = sha256.create();
  for (let start = 0; start < file.size; start += hashSliceBytes) {
    signal?.throwIfAborted();
    hash.update(new Uint8Array(await file.slice(start, start + hashSliceBytes).arrayBuffer()));
  }
  signal?.throwIfAborted();
  return bytesToHex(hash.digest());
}

const fullQueueMessage = /同时上传的文件(不能超过\s*8\s*个|过多)/;

/** The service takes no more files at the moment: a place becomes free by itself. */
export function isUploadQueueFullError(failure: unknown): boolean {
  return (
    apiErrorCommonCode(failure) === 'COMMON_ERROR_CODE_RATE_LIMITED' ||
    apiErrorCode(failure) === 'RESOURCE_EXHAUSTED' ||
    (failure instanceof Error && fullQueueMessage.test(failure.message))
  );
}
