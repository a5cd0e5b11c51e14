// The desktop shell reads, hashes and posts the file itself.
import type { MomentAssetRecord } from '../../api/records/moment';
import { i18n } from '../../core/language/i18n';
import type { MomentUploadBridge, MomentUploadSource, OpenedUpload } from '../../core/platform/desktopBridge';
import { randomId } from '../../core/util/random';
import { guessMimeType } from './mimeType';
import { postPatiently, StorageUploadRejectedError } from './postPatiently';
import { PermanentUploadError, type AssetKind, type AssetUploadOptions } from './uploadOptions';
import { abortAssetUpload, completeAssetUpload, initiateAssetUpload } from './uploadCalls';

/**
 * Opens the file in the shell, gets a ticket, has the shell post the file and then reports it as
 * complete. The handle from the first step ties the shell's progress, cancelling and sending
 * together, and is closed however the upload ends.
 */
export async function uploadThroughShell(
  bridge: MomentUploadBridge,
  input: File | { localRecordingId: string },
  kind: AssetKind,
  { signal, onProgress, durationSec }: AssetUploadOptions,
): Promise<MomentAssetRecord> {
  signal?.throwIfAborted();
  onProgress?.(0);
  const opened = await open(bridge, input, kind);
  const { handle, size } = opened;
  const stopListening = bridge.onProgress((progress) => {
    // The bridge reports on any handle, so others are passed over. An empty file would mean
    // dividing by zero; otherwise 50 of 200 bytes give 0.25.
    if (progress.handle === handle && size > 0) onProgress?.(fraction(progress.sent / size));
  });
  const cancel = () => bridge.cancel(handle);
  signal?.addEventListener('abort', cancel, { once: true });
  try {
    // The signal may have fired while the file was being opened, and a listener added after that
    // is never called.
    signal?.throwIfAborted();
    const announcement = {
      filename: opened.filename || 'upload.bin',
      mimeType: guessMimeType(opened.filename, opened.mimeType, kind),
      kind,
      sizeBytes: size,
      sha256: opened.sha256,
      durationSec: durationSec ?? opened.durationSec,
    };
    // A new key for each run: tries within this call share one upload, while calling the whole
    // function again starts another.
    const { uploadId, uploadUrl, method, formFields } = await initiateAssetUpload(
      announcement,
      randomId(),
      signal,
    );
    const ticket = { uploadURL: uploadUrl, method, formFields };
    try {
      await postPatiently(() => sendOnce(bridge, handle, ticket, signal), signal);
    } catch (failure) {
      // Not awaited, so the caller learns of the failure at once. Only a failed post gets here;
      // when completing fails, the store already has the file and the upload is left alone.
      void abortAssetUpload(uploadId);
      throw failure;
    }
    const asset = await completeAssetUpload(uploadId, signal);
    onProgress?.(1);
    return asset;
  } finally {
    // Taken off before the handle is closed, so that a later abort doesn't cancel a handle that is
    // gone.
    signal?.removeEventListener('abort', cancel);
    stopListening();
    bridge.close(handle);
  }
}

async function open(
  bridge: MomentUploadBridge,
  input: File | { localRecordingId: string },
  kind: AssetKind,
): Promise<OpenedUpload> {
  if (!(input instanceof File)) {
    const recording = await bridge.open({ recordingId: input.localRecordingId });
    if (!recording) throw new PermanentUploadError(i18n.t('errors.localRecordingMissing'));
    return recording;
  }
  const file = {
    filename: input.name || 'upload.bin',
    mimeType: guessMimeType(input.name, input.type, kind),
  };
  // With a path the shell gets the file's place only; without one the whole content is read into
  // memory and handed over.
  const path = bridge.pathForFile(input);
  const source: MomentUploadSource = path
    ? { path, ...file }
    : { bytes: new Uint8Array(await input.arrayBuffer()), ...file };
  const opened = await bridge.open(source);
  if (!opened) throw new Error(i18n.t('errors.uploadFileFailed'));
  return opened;
}

/** The status of the store's answer; raises when the shell got none. */
async function sendOnce(
  bridge: MomentUploadBridge,
  handle: string,
  ticket: Parameters<MomentUploadBridge['send']>[1],
  signal?: AbortSignal,
): Promise<number> {
  const result = await bridge.send(handle, ticket);
  // Comes before the result is looked at, so that a cancelled send shows up as an abort and not as
  // a refusal or a failed connection.
  signal?.throwIfAborted();
  // The shell lost the file itself: sending it again can't help.
  if (!result) throw new StorageUploadRejectedError(i18n.t('errors.uploadFileFailed'));
  if (result.ok) return result.status ?? 200;
  if (result.status === null) throw new Error(result.message || i18n.t('errors.uploadFailed'));
  // An error status is returned, not raised, which leaves it to postPatiently to judge it.
  return result.status;
}

/**
 * Keeps to the promised range: 1.02 becomes 1, and NaN or infinity becomes 0.
 */
function fraction(value: number): number {
  return Number.isFinite(value) ? Math.min(Math.max(value, 0), 1) : 0;
}
