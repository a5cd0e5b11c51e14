// What callers of an upload say, and what it keeps for them.

export type AssetKind = 'audio' | 'image' | 'pdf' | 'file';

/** How far an upload has come; given back with the next attempt, it goes on from there. */
export interface UploadCheckpoint {
  clientUploadKey: string;
  uploadId?: string;
  /** The object store has said that it holds the file. */
  objectUploaded?: boolean;
}

export interface AssetUploadOptions {
  signal?: AbortSignal;
  /** From 0 to 1. */
  onProgress?(fraction: number): void;
  durationSec?: number;
  /** Browser only, like the next. */
  checkpoint?: UploadCheckpoint;
  /** The upload waits until the checkpoint is kept. */
  onCheckpoint?(checkpoint: UploadCheckpoint): unknown;
}

/** Trying again by itself makes no sense; the user may still do it. */
export class PermanentUploadError extends Error {
  override name = 'PermanentUploadError';
}
