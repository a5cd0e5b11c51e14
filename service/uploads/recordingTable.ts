// How recordings that are still arriving lie in the database.
import {
  RecordingUploadCompleteness,
  RecordingUploadStatus,
  type RecordingSegmentStatus,
} from '../../src/schema/gen/parlevo/v1/recording_upload_pb';
import type { Database } from '../core/database';
import { unfinishedLifeMs } from './announcement';

/**
 * One row of recording_uploads. Whole objects of this shape are bound to the insert and update
 * statements below, so a key renamed here must be renamed among their @ parameters too.
 */
export interface RecordingUpload {
  id: string;
  userId: number;
  idempotencyKey: string;
  filename: string;
  segmentMimeType: string;
  /**
   * Starts as OPEN; finalize moves it to FINALIZING, and end sets ABORTED or EXPIRED. New segments
   * are taken only while it is OPEN.
   */
  status: RecordingUploadStatus;
  completeness: RecordingUploadCompleteness;
  /** 0 until the client has named it. */
  expectedSegmentCount: number;
  /**
   * What the client says the whole lasts; 0 until it finalizes.
   */
  candidateDurationMs: number;
  /** The joined recording. */
  assetId: number | null;
  /** How often joining was tried, and why it failed last. */
  attempts: number;
  error: string;
  /** Milliseconds since the epoch, like all times here. */
  startedAt: number;
  createdAt: number;
  updatedAt: number;
  /**
   * Pushed on by each update. It counts for OPEN and FAILED uploads; one that is FINALIZING is not
   * ended by it.
   */
  expiresAt: number;
}

export interface SegmentRow {
  uploadId: string;
  /** From 1. */
  sequence: number;
  /**
   * At least 0, and not falling as sequence rises: checkTimeline holds to that before a row is
   * written.
   */
  startOffsetMs: number;
  /** As the client measured it. */
  candidateDurationMs: number;
  /** As the file says; 0 when it doesn't. */
  durationMs: number;
  sizeBytes: number;
  /**
   * Lower-case hex, as readSegment makes it, so that digests can be compared with ===.
   */
  sha256: string;
  /**
   * PENDING from the announcement until the stored object was found, then AVAILABLE. From then on
   * another digest under the same number is refused.
   */
  status: RecordingSegmentStatus;
}

/**
 * What the caller decides. insert fills in the rest with the values of an upload that has received
 * nothing yet.
 */
type NewUpload = Pick<
  RecordingUpload,
  'id' | 'userId' | 'idempotencyKey' | 'filename' | 'segmentMimeType' | 'startedAt'
>;

export type RecordingTable = ReturnType<typeof createRecordingTable>;

export function createRecordingTable(database: Database) {
  // An idempotency key is unique per user, so two users may choose the same one. Deleting an asset
  // takes its upload along, and deleting an upload takes its segment rows; these cascades reach
  // rows only, not the files in the object store.
  database.tables('recording uploads', [
    `CREATE TABLE recording_uploads (
       id TEXT PRIMARY KEY,
       user_id INTEGER NOT NULL REFERENCES users (id),
       idempotency_key TEXT NOT NULL,
       filename TEXT NOT NULL,
       segment_mime_type TEXT NOT NULL,
       status INTEGER NOT NULL,
       completeness INTEGER NOT NULL,
       expected_segment_count INTEGER NOT NULL,
       candidate_duration_ms INTEGER NOT NULL,
       asset_id INTEGER REFERENCES assets (id) ON DELETE CASCADE,
       attempts INTEGER NOT NULL,
       error TEXT NOT NULL,
       started_at INTEGER NOT NULL,
       created_at INTEGER NOT NULL,
       updated_at INTEGER NOT NULL,
       expires_at INTEGER NOT NULL,
       UNIQUE (user_id, idempotency_key)
     ) STRICT;
     CREATE INDEX recording_uploads_by_asset ON recording_uploads (asset_id);
     CREATE INDEX recording_uploads_by_status ON recording_uploads (status, expires_at);
     CREATE TABLE recording_segments (
       upload_id TEXT NOT NULL REFERENCES recording_uploads (id) ON DELETE CASCADE,
       sequence INTEGER NOT NULL,
       start_offset_ms INTEGER NOT NULL,
       candidate_duration_ms INTEGER NOT NULL,
       duration_ms INTEGER NOT NULL,
       size_bytes INTEGER NOT NULL,
       sha256 TEXT NOT NULL,
       status INTEGER NOT NULL,
       PRIMARY KEY (upload_id, sequence)
     ) STRICT, WITHOUT ROWID`,
  ]);
  const find = database.prepare<[string], RecordingUpload>('SELECT * FROM recording_uploads WHERE id = ?');
  const findByKey = database.prepare<[number, string], RecordingUpload>(
    'SELECT * FROM recording_uploads WHERE user_id = ? AND idempotency_key = ?',
  );
  // Both conditions are served by the index on (status, expires_at). A caller that wants a status
  // whatever its expiry passes a limit no time reaches, as finalizing does.
  const withStatus = database.prepare<[RecordingUploadStatus, number], RecordingUpload>(
    'SELECT * FROM recording_uploads WHERE status = ? AND expires_at <= ?',
  );
  // No column names are given, so the values must stand in the order of CREATE TABLE above. A new
  // column has to be added at the same place in both.
  const insert = database.prepare(
    `INSERT INTO recording_uploads VALUES (@id, @userId, @idempotencyKey, @filename, @segmentMimeType, @status,
       @completeness, @expectedSegmentCount, @candidateDurationMs, @assetId, @attempts, @error, @startedAt,
       @createdAt, @updatedAt, @expiresAt)`,
  );
  // Leaves owner, key, filename, segment type, startedAt and createdAt as they were inserted,
  // whatever the object passed in says about them.
  const update = database.prepare(
    `UPDATE recording_uploads SET status = @status, completeness = @completeness,
       expected_segment_count = @expectedSegmentCount, candidate_duration_ms = @candidateDurationMs,
       asset_id = @assetId, attempts = @attempts, error = @error, updated_at = @updatedAt, expires_at = @expiresAt
     WHERE id = @id`,
  );
  // The order matters: missingRanges walks the segments as they come and needs rising numbers.
  const segments = database.prepare<[string], SegmentRow>(
    'SELECT * FROM recording_segments WHERE upload_id = ? ORDER BY sequence',
  );
  // Upload and sequence are the primary key, so announcing a number again replaces the whole row,
  // with its status and measured duration.
  const putSegment = database.prepare(
    `INSERT OR REPLACE INTO recording_segments VALUES (@uploadId, @sequence, @startOffsetMs, @candidateDurationMs,
       @durationMs, @sizeBytes, @sha256, @status)`,
  );

  return {
    find: (id: string) => find.get(id),
    findByKey: (userId: number, key: string) => findByKey.get(userId, key),
    /** Also those that could not be joined: their clients have sent the same sound anew since. */
    expired: (now: number) =>
      [RecordingUploadStatus.OPEN, RecordingUploadStatus.FAILED].flatMap((status) =>
        withStatus.all(status, now),
      ),
    /** Those whose joining a restart cut off. */
    finalizing: () => withStatus.all(RecordingUploadStatus.FINALIZING, Number.MAX_SAFE_INTEGER),
    // A key the user already has breaks the UNIQUE rule and throws, so callers look with findByKey
    // first.
    insert(upload: NewUpload): RecordingUpload {
      const now = Date.now();
      const row: RecordingUpload = {
        ...upload,
        status: RecordingUploadStatus.OPEN,
        completeness: RecordingUploadCompleteness.UNSPECIFIED,
        expectedSegmentCount: 0,
        candidateDurationMs: 0,
        assetId: null,
        attempts: 0,
        error: '',
        createdAt: now,
        updatedAt: now,
        expiresAt: now + unfinishedLifeMs,
      };
      insert.run(row);
      return row;
    },
    /** With every change it lives on. */
    update(upload: RecordingUpload): RecordingUpload {
      const now = Date.now();
      // The whole row is written from the object given, so an outdated copy would undo changes
      // made since it was read. Callers that have awaited something must read the upload again
      // first.
      const row = { ...upload, updatedAt: now, expiresAt: now + unfinishedLifeMs };
      update.run(row);
      return row;
    },
    segments: (uploadId: string) => segments.all(uploadId),
    putSegment: (segment: SegmentRow) => void putSegment.run(segment),
    /** Other sound gets another place, so that what arrived before never keeps it out. */
    objectKeyOf: ({ uploadId, sequence, sha256 }: SegmentRow) =>
      `segments/${uploadId}/${sequence}-${sha256.slice(0, 16)}`,
  };
}
