// Recordings that arrive in segments while they are still being made, and become one file at the end.
import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs, timestampMs } from '@bufbuild/protobuf/wkt';
import { randomUUID } from 'node:crypto';
import * as schema from '../../src/schema/gen/parlevo/v1/recording_upload_pb';
import {
  RecordingSegmentStatus as SegmentStatus,
  RecordingUploadFinalizeMode as FinalizeMode,
  RecordingUploadStatus as Status,
} from '../../src/schema/gen/parlevo/v1/recording_upload_pb';
import { Failure } from '../core/errors';
import type { Assets } from '../moments/assets';
import type { Service } from '../pieces';
import { isDigest, mimeTypeOr } from './announcement';
import { durationOf } from './joinSegments';
import { createJoining, mostAttempts } from './joining';
import { createRecordingTable, type RecordingUpload, type SegmentRow } from './recordingTable';

/** Hours of recording are joined within it, which spares the client its wait before it asks again. */
const answerWithinMs = 4000;

/** Answers the function that removes what nobody ended. */
export function addRecordingUploads(service: Service, assets: Assets): () => void {
  const { database, objects, routes } = service;
  const table = createRecordingTable(database);
  const joining = createJoining(service, table, assets);

  // The entrance for each route that names an upload. It also ends an OPEN upload whose time is
  // over, so a caller sees it as EXPIRED even if removeForgotten has not run since.
  function requireUpload(id: string, userId: number): RecordingUpload {
    const upload = table.find(id);
    // For an unknown id the left side is undefined, which differs from the user's number too.
    // Unknown and foreign uploads thus get the same answer, and nobody learns which ids exist.
    if (upload?.userId !== userId)
      throw new Failure('notFound', 'RECORDING_UPLOAD_NOT_FOUND', 'This recording is not known here.');
    if (upload.status !== Status.OPEN) return upload;
    return upload.expiresAt <= Date.now() ? end(upload, Status.EXPIRED) : upload;
  }

  // For steps that change an upload. One that has just run out comes back from requireUpload as
  // EXPIRED and is refused here like a finished one.
  function requireOpen(id: string, userId: number): RecordingUpload {
    const upload = requireUpload(id, userId);
    if (upload.status !== Status.OPEN)
      throw new Failure('conflict', 'RECORDING_UPLOAD_INVALID_STATE', 'This recording takes no more sound.');
    return upload;
  }

  // Takes the segments' objects away and then sets the final status. The object keys are worked
  // out from the segment rows, so those rows must still be there when this runs; they are not
  // deleted here.
  const end = database.transaction((upload: RecordingUpload, status: Status): RecordingUpload => {
    for (const segment of table.segments(upload.id)) objects.remove(table.objectKeyOf(segment));
    return table.update({ ...upload, status });
  });

  // Covers the uploads of all users, not only those of the caller. What it ends becomes EXPIRED, a
  // status that expired does not ask for, so no upload is picked twice.
  function removeForgotten(): void {
    for (const upload of table.expired(Date.now())) end(upload, Status.EXPIRED);
  }

  // Keeps the rising order of the table, on which missingRanges relies.
  const availableIn = (uploadId: string) =>
    table.segments(uploadId).filter(({ status }) => status === SegmentStatus.AVAILABLE);

  // Counts, durations and gaps are worked out from the segment rows at each call, so nothing has
  // to be kept in step when a segment arrives. A segment whose file gave no duration counts with
  // the client's measurement: 1980 read from one file and 0 from another announced as 2000 make
  // 3980. While the expected count is still 0, no gaps are reported.
  function toMessage(upload: RecordingUpload): MessageInitShape<typeof schema.RecordingUploadSchema> {
    const available = availableIn(upload.id);
    const asset = upload.assetId === null ? undefined : assets.find(upload.assetId);
    return {
      recordingUploadId: upload.id,
      filename: upload.filename,
      segmentMimeType: upload.segmentMimeType,
      status: upload.status,
      completeness: upload.completeness,
      availableSegmentCount: available.length,
      expectedSegmentCount: upload.expectedSegmentCount,
      candidateRecordedDurationMs: upload.candidateDurationMs,
      availableDurationMs: available.reduce(
        (sum, { durationMs, candidateDurationMs }) => sum + (durationMs || candidateDurationMs),
        0,
      ),
      missingSegmentRanges: missingRanges(available, upload.expectedSegmentCount),
      asset: asset && assets.toMessage(asset),
      processingError: upload.error ? { code: 'RECORDING_JOIN_FAILED', message: upload.error } : undefined,
      startedAt: timestampFromMs(upload.startedAt),
      createdAt: timestampFromMs(upload.createdAt),
      updatedAt: timestampFromMs(upload.updatedAt),
      expiresAt: timestampFromMs(upload.expiresAt),
      finalizationAttemptCount: upload.attempts,
      maxFinalizationAttempts: mostAttempts,
    };
  }

  routes.route(
    'POST /recording-uploads',
    {
      request: schema.InitiateRecordingUploadRequestSchema,
      response: schema.InitiateRecordingUploadResponseSchema,
    },
    ({ request, caller: { userId } }) => {
      // Comes before the lookup, so that an upload under this key that has run out is already
      // shown as EXPIRED in the answer.
      removeForgotten();
      // Without a key from the client each request opens an upload of its own, since a random key
      // matches none before it.
      const idempotencyKey = request.idempotencyKey || randomUUID();
      const segmentMimeType = mimeTypeOr(request.segmentMimeType, 'audio/webm');
      const known = table.findByKey(userId, idempotencyKey);
      // Only the segment type is compared. A repeated request with another filename or start gets
      // the known upload with its first values, in whatever status it is by now.
      if (known && known.segmentMimeType !== segmentMimeType)
        throw new Failure('conflict', 'RECORDING_UPLOAD_CONFLICT', 'This key belongs to another recording.');
      const upload =
        known ??
        table.insert({
          id: randomUUID(),
          userId,
          idempotencyKey,
          filename: request.filename || 'recording',
          segmentMimeType,
          startedAt: request.startedAt ? timestampMs(request.startedAt) : Date.now(),
        });
      return { recordingUpload: toMessage(upload) };
    },
  );

  routes.route(
    'GET /recording-uploads/{recording_upload_id}',
    { request: schema.GetRecordingUploadRequestSchema, response: schema.GetRecordingUploadResponseSchema },
    ({ request, caller }) => ({
      recordingUpload: toMessage(requireUpload(request.recordingUploadId, caller.userId)),
    }),
  );

  routes.route(
    'POST /recording-uploads/{recording_upload_id}/segments:initiate',
    {
      request: schema.InitiateRecordingSegmentUploadRequestSchema,
      response: schema.InitiateRecordingSegmentUploadResponseSchema,
    },
    ({ request, caller, origin }) => {
      // Not requireOpen yet: a client that repeats an announcement whose answer it lost should
      // learn that the segment is there, even if the upload has moved on meanwhile.
      const upload = requireUpload(request.recordingUploadId, caller.userId);
      const announced = readSegment(request);
      const stored = table.segments(upload.id);
      const known = stored.find(({ sequence }) => sequence === announced.sequence);
      // A confirmed segment is settled. The same digest needs no second transfer, and another one
      // is a conflict instead of a replacement.
      if (known?.status === SegmentStatus.AVAILABLE) {
        if (known.sha256 !== announced.sha256)
          throw new Failure(
            'conflict',
            'RECORDING_UPLOAD_CONFLICT',
            `Other sound is already stored as segment ${known.sequence}.`,
          );
        return {
          segment: toSegmentMessage(known),
          outcome: { case: 'alreadyAvailable' as const, value: {} },
        };
      }
      // From here on something is written, so the upload must still take sound.
      requireOpen(upload.id, caller.userId);
      checkTimeline(announced, stored);
      // The digest is part of the object key, so other sound would leave the old object behind
      // with no row leading to it. With the same digest the key stays, and bytes that have already
      // arrived can still be confirmed.
      if (known && known.sha256 !== announced.sha256) objects.remove(table.objectKeyOf(known));
      table.putSegment(announced);
      // The ticket is bound to the announced size and digest.
      const ticket = objects.ticket(
        {
          key: table.objectKeyOf(announced),
          contentType: upload.segmentMimeType,
          sizeBytes: announced.sizeBytes,
          sha256: announced.sha256,
        },
        origin,
      );
      return {
        segment: toSegmentMessage(announced),
        outcome: {
          case: 'ticket' as const,
          value: { ...ticket, expiresAt: timestampFromMs(ticket.expiresAt) },
        },
      };
    },
  );

  routes.asyncRoute(
    'POST /recording-uploads/{recording_upload_id}/segments/{sequence}:complete',
    {
      request: schema.CompleteRecordingSegmentUploadRequestSchema,
      response: schema.CompleteRecordingSegmentUploadResponseSchema,
    },
    async ({ request: { recordingUploadId, sequence }, caller }) => {
      const { id } = requireUpload(recordingUploadId, caller.userId);
      const segment = table.segments(id).find((segment) => segment.sequence === sequence);
      // Confirming twice gives the same answer, also after the upload was finalized.
      if (segment?.status === SegmentStatus.AVAILABLE) return { segment: toSegmentMessage(segment) };
      requireOpen(id, caller.userId);
      // A function and not a value, because it is asked twice: before the file is read and again
      // inside the transaction, when the object may have been removed.
      const isStored = () => segment && objects.find(table.objectKeyOf(segment))?.sha256 === segment.sha256;
      if (!segment || !isStored()) throw notStored(sequence);
      // A segment that can't be read still counts: refused, it would keep back all the others.
      const durationMs = await durationOf(objects.fileOf(table.objectKeyOf(segment))).catch(() => 0);
      const available = { ...segment, durationMs, status: SegmentStatus.AVAILABLE };
      // Reading the duration was awaited, so the upload may have been ended or the segment
      // announced anew in between. Both are checked again here, with no await before the write.
      // The update changes no field of its own; it pushes the expiry on, and is rolled back if the
      // object is gone.
      database.transaction(() => {
        table.update(requireOpen(id, caller.userId));
        // Another tab may have announced other sound in its place meanwhile.
        if (!isStored()) throw notStored(sequence);
        table.putSegment(available);
      })();
      return { segment: toSegmentMessage(available) };
    },
  );

  routes.asyncRoute(
    'POST /recording-uploads/{recording_upload_id}:finalize',
    {
      request: schema.FinalizeRecordingUploadRequestSchema,
      response: schema.FinalizeRecordingUploadResponseSchema,
    },
    async ({ request, caller }) => {
      // An upload that is no longer OPEN skips the checks and goes straight to the waiting below.
      // A client can therefore repeat finalize until the status has changed, and the count it
      // sends then is not looked at.
      const { id, status } = requireUpload(request.recordingUploadId, caller.userId);
      if (status === Status.OPEN) {
        const { expectedSegmentCount, candidateRecordedDurationMs, mode } = request;
        const available = availableIn(id);
        // Only the first gap is named. With segment 1 there and 2 expected, the gap runs from 2 to
        // 2 and the answer says that segment 2 has not arrived.
        const [missing] = missingRanges(available, expectedSegmentCount);
        // A partial recording needs at least one segment; a complete one needs every number from 1
        // to the expected count.
        const isEnough = mode === FinalizeMode.ALLOW_PARTIAL ? available.length > 0 : !missing;
        // The client then looks which segments have arrived, and sends the others again.
        if (expectedSegmentCount === 0 || !isEnough) throw notStored(missing?.firstSequence ?? 1);
        // FINALIZING is written before joining begins, so that after a restart table.finalizing
        // still finds the upload.
        database.transaction(() =>
          table.update({
            ...requireOpen(id, caller.userId),
            status: Status.FINALIZING,
            expectedSegmentCount,
            candidateDurationMs: candidateRecordedDurationMs,
          }),
        )();
      }
      await joining.of(id, answerWithinMs);
      // Read anew, since joining may have changed the row. The status in the answer tells the
      // client whether it has to ask again.
      return { recordingUpload: toMessage(requireUpload(id, caller.userId)) };
    },
  );

  routes.route(
    'POST /recording-uploads/{recording_upload_id}:abort',
    {
      request: schema.AbortRecordingUploadRequestSchema,
      response: schema.AbortRecordingUploadResponseSchema,
    },
    ({ request, caller }) => {
      const upload = requireUpload(request.recordingUploadId, caller.userId);
      // An upload in another status is returned unchanged. Aborting twice is thus no error, and a
      // finished recording keeps its asset.
      const canEnd = upload.status === Status.OPEN || upload.status === Status.FINALIZING;
      return { recordingUpload: toMessage(canEnd ? end(upload, Status.ABORTED) : upload) };
    },
  );

  // Opening a recording already runs it; the caller gets it to run at other times as well.
  return removeForgotten;
}

/**
 * Turns an announcement into a row that has yet to arrive: PENDING, with duration 0 until complete
 * reads the file. The digest is lowered, because an upper-case one would otherwise count as other
 * sound.
 */
function readSegment(request: schema.InitiateRecordingSegmentUploadRequest): SegmentRow {
  const { recordingUploadId: uploadId, sequence, startOffsetMs, candidateDurationMs, sizeBytes } = request;
  if (sequence === 0 || sizeBytes === 0 || !isDigest(request.sha256))
    throw new Failure(
      'invalid',
      'RECORDING_SEGMENT_INVALID',
      'A segment needs a number, a size above 0 and a SHA-256 digest.',
    );
  const sha256 = request.sha256.toLowerCase();
  const status = SegmentStatus.PENDING;
  return { uploadId, sequence, startOffsetMs, candidateDurationMs, durationMs: 0, sizeBytes, sha256, status };
}

/**
 * Each product is negative exactly when number and start run in opposite directions. With segment
 * 3 stored at 4000, announcing 2 at 5000 gives (3 - 2) * (4000 - 5000) = -1000 and is refused.
 * Equal starts give 0 and pass, as does the stored row of the same number, so a pending segment
 * may be announced again with another start. Overlaps are not looked at, only the order of the
 * starts.
 */
function checkTimeline(announced: SegmentRow, others: readonly SegmentRow[]): void {
  const isInOrder = others.every(
    ({ sequence, startOffsetMs }) =>
      (sequence - announced.sequence) * (startOffsetMs - announced.startOffsetMs) >= 0,
  );
  if (announced.startOffsetMs < 0 || announced.candidateDurationMs < 1 || !isInOrder)
    throw new Failure(
      'invalid',
      'RECORDING_TIMELINE_INVALID',
      `Segment ${announced.sequence} does not lie between its neighbours.`,
    );
}

/**
 * Returns the failure for the caller to throw. complete and finalize share it, so a client handles
 * one code for sound that is not there.
 */
function notStored(sequence: number): Failure {
  return new Failure(
    'notFound',
    'RECORDING_SEGMENT_OBJECT_NOT_FOUND',
    `Segment ${sequence} has not arrived.`,
  );
}

/** The gaps between the segments that are there, up to the number that is expected. */
function missingRanges(available: readonly SegmentRow[], expected: number) {
  // The bounds 0 and expected + 1 stand in for segments before the first and after the last, so
  // gaps at both ends need no case of their own. With only segment 2 of 4 there, the list is 0, 2,
  // 5 and the gaps are 1 to 1 and 3 to 4.
  const known = [
    0,
    ...available.map(({ sequence }) => sequence).filter((sequence) => sequence <= expected),
    expected + 1,
  ];
  // slice(1) shifts the list, so known[index] is the neighbour before next. The work grows with
  // the segments that are there, not with the expected count, which may be huge.
  return known.slice(1).flatMap((next, index) => {
    const firstSequence = known[index]! + 1;
    return firstSequence < next ? { firstSequence, lastSequence: next - 1 } : [];
  });
}

/**
 * The row calls it uploadId and the message recordingUploadId; the other fields carry the same
 * names in both.
 */
function toSegmentMessage(segment: SegmentRow): MessageInitShape<typeof schema.RecordingSegmentSchema> {
  const { uploadId: recordingUploadId, ...rest } = segment;
  return { recordingUploadId, ...rest };
}
