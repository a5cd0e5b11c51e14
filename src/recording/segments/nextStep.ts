// What has to happen next for a recording to reach the service, from what this device and the service know of it. Asked
// again after each step, it needs no memory of its own: a reload, a lost answer or a second tab changes nothing.
import { RecordingUploadStatus, type RecordingUpload } from '../../schema/gen/parlevo/v1/recording_upload_pb';
import {
  endOfSegment,
  isSealedOrLater,
  type LocalRecordingSegment,
  type RecordingManifest,
} from './manifest';

export type Step =
  /** The service has no upload for it yet. */
  | { do: 'create' }
  /** The service has lost segments that it had: all are confirmed again. */
  | { do: 'recount' }
  | { do: 'upload'; segment: LocalRecordingSegment; startOffsetMs: number }
  | { do: 'finalize'; segmentCount: number; durationMs: number }
  /** The service is joining the segments. */
  | { do: 'wait' }
  /** The service has the recording. */
  | { do: 'attach' }
  /** The service gave this upload up. */
  | { do: 'giveUp'; reason: string }
  /** More is to come: the next segment, the seal, the target. */
  | { do: 'rest' };

export function nextStep(
  manifest: RecordingManifest,
  segments: readonly LocalRecordingSegment[],
  upload: Pick<RecordingUpload, 'status' | 'availableSegmentCount' | 'processingError'> | undefined,
): Step {
  if (manifest.asset)
    return manifest.target && manifest.attachmentTargetConfirmed ? { do: 'attach' } : { do: 'rest' };
  if (!manifest.recordingUploadId || !upload) return { do: 'create' };
  switch (upload.status) {
    case RecordingUploadStatus.FAILED:
    case RecordingUploadStatus.ABORTED:
    case RecordingUploadStatus.EXPIRED:
      return {
        do: 'giveUp',
        reason: upload.processingError?.message || 'Recording upload can no longer continue',
      };
    case RecordingUploadStatus.FINALIZING:
    case RecordingUploadStatus.COMPLETED:
      return { do: 'wait' };
    default:
      return nextStepWhileOpen(manifest, segments, upload.availableSegmentCount);
  }
}

function nextStepWhileOpen(
  manifest: RecordingManifest,
  segments: readonly LocalRecordingSegment[],
  availableCount: number,
): Step {
  const confirmed = segments.filter(({ phase }) => phase === 'AVAILABLE');
  if (availableCount < confirmed.length) return { do: 'recount' };

  const next = segments.findIndex(({ phase }) => phase !== 'AVAILABLE');
  if (next >= 0) {
    // Sound that the service measured longer than we did pushes the next segment on.
    const end = Math.max(0, ...segments.slice(0, next).map(endOfSegment));
    const segment = segments[next]!;
    const isFree = segment.phase === 'LOCAL_ONLY';
    return {
      do: 'upload',
      segment,
      startOffsetMs: isFree ? Math.max(segment.startOffsetMs, end) : segment.startOffsetMs,
    };
  }
  const { expectedSegmentCount: segmentCount, durationMs } = manifest;
  if (!isSealedOrLater(manifest) || segmentCount === 0 || segments.length !== segmentCount)
    return { do: 'rest' };
  return { do: 'finalize', segmentCount, durationMs: Math.max(durationMs, ...segments.map(endOfSegment)) };
}
