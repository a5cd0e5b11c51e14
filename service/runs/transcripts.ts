// What was said in each moment, line by line. Its revision rises with every change, so that nobody edits an outdated copy.
import { create, fromBinary, toBinary } from '@bufbuild/protobuf';
import { timestampFromMs, timestampNow } from '@bufbuild/protobuf/wkt';
import { randomBytes } from 'node:crypto';
import {
  TranscriptSchema,
  TranscriptSegmentOrigin,
  TranscriptSegmentSchema,
  type Transcript,
  type TranscriptSegment,
  type TranscriptSegmentEdit,
} from '../../src/schema/gen/summary/v1/transcript_pb';
import type { Database } from '../core/database';
import { Failure } from '../core/errors';
import { newEtag } from '../core/etags';

/** Lines that one transcript may have; a day of talk without a pause stays below. */
export const mostSegments = 20_000;
export const segmentsPerPage = 500;
/** For whoever wants to see where a word was said. */
const mostWithWord = 50;

export interface TranscriptPage {
  transcript: Transcript;
  /** Where the next page begins; empty on the last one. */
  nextPageToken: string;
}

export interface Transcripts {
  /** Every segment; undefined for a moment without a transcript. */
  whole(momentId: number): Transcript | undefined;
  /** The first segments in which a word stands as it is given, or with a capital letter: found without reading the others. */
  segmentsWith(momentId: number, word: string): TranscriptSegment[];
  page(momentId: number, pageToken?: string): TranscriptPage | undefined;
  revisionOf(momentId: number): bigint | undefined;
  /** Keeps what was recognised, in place of whatever was there; `userEdited` where some of it is what the user has corrected. */
  keep(momentId: number, segments: readonly TranscriptSegment[], userEdited?: boolean): Transcript;
  /** All edits in their order, or none of them. Raises when the transcript is no longer at that revision. */
  edit(momentId: number, edits: readonly TranscriptSegmentEdit[], expectedRevision: bigint): Transcript;
  remove(momentId: number): void;
}

interface Row {
  revision: number;
  etag: string;
  userEdited: number;
  generatedAt: number;
  updatedAt: number;
}

export function newSegmentId(): string {
  return randomBytes(9).toString('base64url');
}

export function createTranscripts(database: Database): Transcripts {
  database.tables('transcripts', [
    `CREATE TABLE transcripts (
       moment_id INTEGER PRIMARY KEY,
       revision INTEGER NOT NULL,
       etag TEXT NOT NULL,
       user_edited INTEGER NOT NULL,
       generated_at INTEGER NOT NULL,
       updated_at INTEGER NOT NULL
     ) STRICT;
     CREATE TABLE transcript_segments (
       moment_id INTEGER NOT NULL REFERENCES transcripts (moment_id) ON DELETE CASCADE,
       position INTEGER NOT NULL,
       segment BLOB NOT NULL,
       PRIMARY KEY (moment_id, position)
     ) STRICT, WITHOUT ROWID`,
  ]);
  const find = database.prepare<[number], Row>('SELECT * FROM transcripts WHERE moment_id = ?');
  const store = database.prepare(
    `INSERT INTO transcripts VALUES (@momentId, @revision, @etag, @userEdited, @now, @now)
     ON CONFLICT (moment_id) DO UPDATE SET revision = @revision, etag = @etag, user_edited = @userEdited,
       generated_at = iif(@userEdited, generated_at, @now), updated_at = @now`,
  );
  const remove = database.prepare('DELETE FROM transcripts WHERE moment_id = ?');
  const segmentsFrom = database
    .prepare<[number, number, number], Buffer>(
      'SELECT segment FROM transcript_segments WHERE moment_id = ? AND position >= ? ORDER BY position LIMIT ?',
    )
    .pluck();
  const segmentsWith = database
    .prepare<[number, Buffer, Buffer], Buffer>(
      `SELECT segment FROM transcript_segments WHERE moment_id = ? AND (instr(segment, ?) OR instr(segment, ?))
       ORDER BY position LIMIT ${mostWithWord}`,
    )
    .pluck();
  const insertSegment = database.prepare('INSERT INTO transcript_segments VALUES (?, ?, ?)');
  const removeSegments = database.prepare('DELETE FROM transcript_segments WHERE moment_id = ?');

  function read(momentId: number, from: number, limit: number): Transcript | undefined {
    const row = find.get(momentId);
    if (!row) return undefined;
    return create(TranscriptSchema, {
      segments: segmentsFrom
        .all(momentId, from, limit)
        .map((segment) => fromBinary(TranscriptSegmentSchema, segment)),
      revision: BigInt(row.revision),
      etag: row.etag,
      userEdited: row.userEdited === 1,
      generatedAt: timestampFromMs(row.generatedAt),
      updatedAt: timestampFromMs(row.updatedAt),
    });
  }

  const replace = database.transaction(
    (momentId: number, segments: readonly TranscriptSegment[], userEdited: boolean): Transcript => {
      const revision = (find.get(momentId)?.revision ?? 0) + 1;
      store.run({ momentId, revision, etag: newEtag(), userEdited: userEdited ? 1 : 0, now: Date.now() });
      removeSegments.run(momentId);
      segments.forEach((segment, position) =>
        insertSegment.run(momentId, position, toBinary(TranscriptSegmentSchema, segment)),
      );
      return read(momentId, 0, segments.length)!;
    },
  );

  return {
    whole: (momentId) => read(momentId, 0, -1),
    segmentsWith: (momentId, word) =>
      segmentsWith
        .all(momentId, Buffer.from(word), Buffer.from(word.charAt(0).toUpperCase() + word.slice(1)))
        .map((segment) => fromBinary(TranscriptSegmentSchema, segment)),
    page(momentId, pageToken = '') {
      const from = Number(pageToken) || 0;
      const transcript = read(momentId, from, segmentsPerPage + 1);
      if (!transcript) return undefined;
      const hasMore = transcript.segments.length > segmentsPerPage;
      transcript.segments.length = Math.min(transcript.segments.length, segmentsPerPage);
      return { transcript, nextPageToken: hasMore ? String(from + segmentsPerPage) : '' };
    },
    revisionOf(momentId) {
      const row = find.get(momentId);
      return row && BigInt(row.revision);
    },
    keep: (momentId, segments, userEdited = false) => replace(momentId, segments, userEdited),
    edit: database.transaction((momentId, edits, expectedRevision) => {
      const current = read(momentId, 0, -1);
      if (!current) throw transcriptMissing();
      if (current.revision !== expectedRevision) throw transcriptConflict();
      return replace(momentId, applyEdits(current.segments, edits), true);
    }),
    remove: (momentId) => void remove.run(momentId),
  };
}

export function transcriptMissing(): Failure {
  return new Failure('notFound', 'TRANSCRIPT_NOT_FOUND', 'There is no transcript yet.');
}

export function transcriptConflict(): Failure {
  return new Failure(
    'conflict',
    'MOMENT_TRANSCRIPT_CONFLICT',
    'The transcript changed elsewhere. Reopen it and edit again.',
  );
}

function applyEdits(
  segments: readonly TranscriptSegment[],
  edits: readonly TranscriptSegmentEdit[],
): TranscriptSegment[] {
  const edited = [...segments];
  const placeOf = (segmentId: string) => {
    const place = edited.findIndex((segment) => segment.segmentId === segmentId);
    if (place < 0) throw badEdit('A segment that was changed is no longer in the transcript.');
    return place;
  };
  for (const { change, afterSegmentId } of edits) {
    if (change.case === 'deleteSegmentId') {
      edited.splice(placeOf(change.value), 1);
      continue;
    }
    const text = change.value?.text.trim();
    if (!text) throw badEdit('A segment is empty. Fill it in or delete it.');
    const lastEditedAt = timestampNow();
    const { segmentId = '' } = change.value ?? {};
    if (segmentId) {
      const place = placeOf(segmentId);
      const segment = edited[place]!;
      const isAdded = segment.origin === TranscriptSegmentOrigin.USER_ADDED;
      const origin = isAdded ? segment.origin : TranscriptSegmentOrigin.USER_EDITED;
      // Translations and confidence were those of the old words.
      edited[place] = { ...segment, text, origin, lastEditedAt, translations: [], confidence: undefined };
    } else {
      const place = afterSegmentId ? placeOf(afterSegmentId) + 1 : 0;
      const before = edited[place - 1];
      const added = create(TranscriptSegmentSchema, {
        segmentId: newSegmentId(),
        text,
        startMs: before ? before.startMs + (before.durationMs ?? 0n) : 0n,
        // A long line is often corrected by cutting it in two.
        speaker: before?.speaker,
        origin: TranscriptSegmentOrigin.USER_ADDED,
        lastEditedAt,
      });
      edited.splice(place, 0, added);
    }
  }
  if (edited.length === 0) throw badEdit('A transcript needs at least one segment.');
  if (edited.length > mostSegments)
    throw badEdit(`Too many segments (limit ${mostSegments}). Merge or delete some first.`);
  return edited;
}

function badEdit(message: string): Failure {
  return new Failure('invalid', 'TRANSCRIPT_EDIT_INVALID', message);
}
