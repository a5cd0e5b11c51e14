// What this device knows of a recording that is cut into segments: one manifest, and a row for each segment.
import type { MomentAssetRecord } from '../../api/records/moment';
import { randomId } from '../../core/util/random';
import type { RecordingTarget } from '../assets/bringToMoment';
import type { ConferenceSession } from '../base/arrivals';

/**
 * - `CAPTURING`, `STOPPING`: people still speak, or have just stopped
 * - `SEALED`: all segments are on this device
 * - `WAITING_FOR_NETWORK`: sealed, and the last attempt to send it failed
 * - `FINALIZING`: the service joins the segments
 * - `COMPLETED`: the service has the recording; its moment may still be missing
 * - `FAILED`: the service refused it; kept for the next sign-in
 */
export type ManifestPhase =
  'CAPTURING' | 'STOPPING' | 'SEALED' | 'WAITING_FOR_NETWORK' | 'FINALIZING' | 'COMPLETED' | 'FAILED';

export interface RecordingManifest {
  localId: string;
  ownerId: number;
  /** The service makes one upload of it, however often it is asked. */
  idempotencyKey: string;
  filename: string;
  mimeType: string;
  /** ISO 8601; the segments count their time from here. */
  startedAt: string;
  phase: ManifestPhase;
  /** The highest segment so far; the final number once sealed. */
  expectedSegmentCount: number;
  /** 0 until sealed. */
  durationMs: number;
  /** Failed attempts in a row. */
  retryRound: number;
  /** Milliseconds since the Unix epoch, like the last two. */
  nextRetryAt?: number;
  error?: string;
  target?: RecordingTarget;
  conferenceSession?: ConferenceSession;
  /** Nothing better will be known: the recording may be put there. */
  attachmentTargetConfirmed: boolean;
  recordingUploadId?: string;
  /** The upload took the place of one that the service gave up; it is the last attempt until the next sign-in. */
  isFreshUpload?: boolean;
  asset?: MomentAssetRecord;
  createdAt: number;
  updatedAt: number;
}

/**
 * - `LOCAL_ONLY`: not sent
 * - `POST_IN_FLIGHT`, `CONFIRM_PENDING`: the object store may have it, or has it; the service doesn't know yet
 * - `AVAILABLE`: the service has it
 */
export type SegmentPhase = 'LOCAL_ONLY' | 'POST_IN_FLIGHT' | 'CONFIRM_PENDING' | 'AVAILABLE';

/** Its sound lies beside it, in parts. */
export interface LocalRecordingSegment {
  localId: string;
  /** From 1. */
  sequence: number;
  startOffsetMs: number;
  /** As measured here. */
  candidateDurationMs: number;
  /** As the service has measured it. */
  durationMs?: number;
  sizeBytes: number;
  /** Hexadecimal. */
  sha256: string;
  phase: SegmentPhase;
}

/** What the recorder delivered within about a second. One after the other, the parts are the segment's file. */
export interface RecordingPart {
  localId: string;
  sequence: number;
  /** From 1. */
  part: number;
  /** Where the segment starts, and when this part came. */
  startOffsetMs: number;
  endOffsetMs: number;
  /** No blob: private windows of some browsers refuse to store them. */
  bytes: ArrayBuffer;
}

export interface NewRecording {
  ownerId: number;
  filename: string;
  mimeType: string;
  startedAt?: Date;
  target?: RecordingTarget;
  conferenceSession?: ConferenceSession;
}

export function newManifest({
  ownerId,
  filename,
  mimeType,
  startedAt,
  target,
  conferenceSession,
}: NewRecording): RecordingManifest {
  const now = Date.now();
  return {
    localId: randomId(),
    ownerId,
    idempotencyKey: randomId(),
    filename,
    mimeType,
    startedAt: (startedAt ?? new Date(now)).toISOString(),
    phase: 'CAPTURING',
    expectedSegmentCount: 0,
    durationMs: 0,
    retryRound: 0,
    target,
    conferenceSession,
    attachmentTargetConfirmed: target?.momentId !== undefined,
    createdAt: now,
    updatedAt: now,
  };
}

export function isSealedOrLater({ phase }: Pick<RecordingManifest, 'phase'>): boolean {
  return (
    phase === 'SEALED' || phase === 'WAITING_FOR_NETWORK' || phase === 'FINALIZING' || phase === 'COMPLETED'
  );
}

/** A moment that is known wins over one to be made, which stays for the case that the first is deleted. */
export function betterTarget(known: RecordingTarget | undefined, next: RecordingTarget): RecordingTarget {
  return {
    momentId: next.momentId ?? known?.momentId,
    fallback: known?.fallback ?? next.fallback,
  };
}

export function endOfSegment(segment: LocalRecordingSegment): number {
  return segment.startOffsetMs + (segment.durationMs ?? segment.candidateDurationMs);
}

export const withoutFailure = { retryRound: 0, nextRetryAt: undefined, error: undefined };
