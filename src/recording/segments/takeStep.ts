// Brings a recording one step closer to the service, and notes on this device how far it is.
import {
  RecordingSegmentStatus,
  type RecordingSegment,
  type RecordingUpload,
} from '../../schema/gen/parlevo/v1/recording_upload_pb';
import {
  completeSegment,
  createRecordingUpload,
  finalizeRecording,
  initiateSegment,
  isObjectMissing,
  postSegmentToStorage,
} from './calls';
import { getParts, getSegments, putSegments, updateManifest } from './database';
import { withoutFailure, type LocalRecordingSegment, type RecordingManifest } from './manifest';
import type { Step } from './nextStep';

/** The service's state after the step. */
export async function takeStep(
  step: Exclude<Step, { do: 'rest' | 'attach' | 'wait' | 'giveUp' }>,
  manifest: RecordingManifest,
  upload: RecordingUpload | undefined,
  signal: AbortSignal,
): Promise<RecordingUpload | undefined> {
  // `id` is undefined until 'create' has noted one; the `id!` further down relies on `nextStep`
  // choosing 'create' first.
  const { localId, recordingUploadId: id } = manifest;
  switch (step.do) {
    case 'create': {
      const created = await createRecordingUpload(manifest, signal);
      // `run` reads the manifest afresh before each step, so the id has to be written here for the
      // next one to find it.
      await updateManifest(localId, () => ({
        recordingUploadId: created.recordingUploadId,
        ...withoutFailure,
      }));
      return created;
    }
    // CONFIRM_PENDING sends each of these through `completeSegment` first when its upload comes up
    // again, so sound that the service still has isn't posted twice.
    case 'recount': {
      const segments = await getSegments(localId);
      const doubtful = segments.filter(({ phase }) => phase === 'AVAILABLE');
      await putSegments(
        localId,
        doubtful.map((segment) => ({ ...segment, phase: 'CONFIRM_PENDING', durationMs: undefined })),
      );
      return upload;
    }
    case 'upload': {
      const segment = { ...step.segment, startOffsetMs: step.startOffsetMs };
      await uploadSegment(manifest, segment, signal);
      // Counted here instead of asking the service again. A failed upload throws before this line,
      // so the count stays as it was.
      return { ...upload!, availableSegmentCount: upload!.availableSegmentCount + 1 };
    }
    case 'finalize': {
      const { segmentCount, durationMs } = step;
      const finalized = await finalizeRecording(id!, segmentCount, durationMs, signal);
      // Written after the service has agreed. If the call fails, the old phase stays, and the step
      // can be chosen again.
      await updateManifest(localId, () => ({ durationMs, phase: 'FINALIZING' }));
      return finalized;
    }
  }
}

async function uploadSegment(
  manifest: RecordingManifest,
  segment: LocalRecordingSegment,
  signal: AbortSignal,
): Promise<void> {
  const { localId, recordingUploadId: id, filename, mimeType } = manifest;
  const { sequence } = segment;
  // `Object.assign` changes `segment` itself, so each note builds on the one before and a whole
  // row is stored. It is the copy made in 'upload', not the object in the step.
  const note = (changes: Partial<LocalRecordingSegment>) =>
    putSegments(localId, [Object.assign(segment, changes)]);
  // With `||` a duration of 0 counts as none, and the one already noted stays.
  const noteAvailable = (answer: RecordingSegment | undefined) =>
    note({ phase: 'AVAILABLE', durationMs: answer?.durationMs || segment.durationMs });

  if (segment.phase !== 'LOCAL_ONLY') {
    // The post may have arrived before the page went away.
    try {
      const confirmed = await completeSegment(id!, sequence, signal);
      if (confirmed?.status === RecordingSegmentStatus.AVAILABLE) return noteAvailable(confirmed);
    } catch (failure) {
      // Only a missing object leads to a new post. Any other failure leaves the phase alone, so
      // the next try asks for confirmation again.
      if (!isObjectMissing(failure)) throw failure;
      await note({ phase: 'LOCAL_ONLY', durationMs: undefined });
    }
  }
  const { segment: known, ticket } = await initiateSegment(id!, segment, signal);
  if (!ticket || known?.status === RecordingSegmentStatus.AVAILABLE) return noteAvailable(known);
  // Noted before the post begins: if the page dies during it, the next run finds this phase and
  // asks the service before sending again.
  await note({ phase: 'POST_IN_FLIGHT' });
  const parts = await getParts(localId, sequence);
  const audio = new Blob(
    parts.map(({ bytes }) => bytes),
    { type: mimeType },
  );
  // Only the last extension goes: 'recording.webm' with sequence 3 becomes 'recording-segment-3'.
  const name = `${filename.replace(/\.[^.]*$/, '')}-segment-${sequence}`;
  await postSegmentToStorage(ticket, audio, name, signal);
  // From here on a failure costs no second post, as the next run starts with the confirmation.
  await note({ phase: 'CONFIRM_PENDING' });
  const confirmed = await completeSegment(id!, sequence, signal);
  if (confirmed?.status !== RecordingSegmentStatus.AVAILABLE)
    throw new Error('Recording segment was not confirmed');
  await noteAvailable(confirmed);
}
