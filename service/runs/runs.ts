// Runs: what the service makes of a moment by itself. Here is what each of them left: its progress, its minutes, the transcript.
// This needs no moments, so that moments can build on it; the work itself, in `work.ts`, needs them.
import { create, fromBinary, toBinary } from '@bufbuild/protobuf';
import { timestampNow } from '@bufbuild/protobuf/wkt';
import { randomUUID } from 'node:crypto';
import { SummarizeDocumentSchema, type SummarizeDocument } from '../../src/schema/gen/summary/v1/document_pb';
import {
  RunProgressDetail,
  RunSchema,
  RunStage,
  RunStatus,
  type Run,
} from '../../src/schema/gen/summary/v1/run_pb';
import type { Transcript } from '../../src/schema/gen/summary/v1/transcript_pb';
import type { OldLines } from '../core/stillSaid';
import { isRealName } from '../minutes/people';
import type { Service } from '../pieces';
import { createTranscripts, type Transcripts } from './transcripts';

/** What other areas need of runs. */
export interface Runs {
  /**
   * A run for a moment: a new one, or the one that is still going. Call it in the transaction that stores the material;
   * the work begins after the commit. Returns the run's id for the moment, whose status becomes PENDING with it.
   * `sourceRunId` names the run whose minutes are to be written anew.
   */
  start(momentId: number, sourceRunId?: string): string;
  /** Whether a run of the moment is queued or running. */
  isGoing(momentId: number): boolean;
  /** The newest minutes of a moment, and the lines that were corrected since. */
  documentOf(momentId: number): { document: SummarizeDocument; etag: string; oldLines: OldLines } | undefined;
  /** The first page of the transcript. */
  transcriptOf(momentId: number): Transcript | undefined;
  /** All that was said, a segment a line; empty without a transcript. */
  transcriptTextOf(momentId: number): string;
  /** The same, line by line, each behind the name of who said it; with a word, only some lines in which it stands. */
  scriptOf(momentId: number, word?: string): string[];
  /** Markdown; empty without one. */
  liveSummaryOf(momentId: number): string;
  /** The moment is deleted: ends its run and forgets everything. In the caller's transaction. */
  forget(momentId: number): void;
}

export interface StoredRun {
  id: string;
  momentId: number;
  run: Run;
  /** How often it was begun, without those that a proper end of the service broke off. */
  tries: number;
}

/** What only this area needs. */
export interface RunStore extends Runs {
  transcripts: Transcripts;
  /** See `Transcripts.edit`. The minutes remember what the lines were when they were written. */
  editTranscript: Transcripts['edit'];
  find(runId: string): StoredRun | undefined;
  documentWith(documentId: string): { momentId: number; document: SummarizeDocument } | undefined;
  /** Queued, or running when the service ended; the oldest first. */
  unfinished(): StoredRun[];
  countTry(runId: string, by: 1 | -1): void;
  change(runId: string, change: Partial<Omit<Run, '$typeName'>>): Run;
  keepMinutes(runId: string, document: SummarizeDocument, liveSummary: string): void;
  /** Called after the commit that started or forgot a run. */
  onChange(look: () => void): void;
}

interface RunRow extends Omit<StoredRun, 'run'> {
  run: Buffer;
}

const columns = 'id, moment_id, run, tries';

export function createRuns({ database, events }: Service): RunStore {
  const transcripts = createTranscripts(database);
  database.tables('runs', [
    `CREATE TABLE runs (
       number INTEGER PRIMARY KEY,
       id TEXT NOT NULL UNIQUE,
       moment_id INTEGER NOT NULL,
       is_going INTEGER NOT NULL,
       run BLOB NOT NULL,
       document BLOB,
       live_summary TEXT NOT NULL DEFAULT ''
     ) STRICT;
     CREATE INDEX runs_by_moment ON runs (moment_id);
     CREATE INDEX runs_going ON runs (number) WHERE is_going = 1`,
    'ALTER TABLE runs ADD COLUMN tries INTEGER NOT NULL DEFAULT 0',
    "ALTER TABLE runs ADD COLUMN old_lines TEXT NOT NULL DEFAULT '{}'",
  ]);
  const find = database.prepare<[string], RunRow>(`SELECT ${columns} FROM runs WHERE id = ?`);
  const latest = database.prepare<[number], RunRow>(
    `SELECT ${columns} FROM runs WHERE moment_id = ? ORDER BY number DESC LIMIT 1`,
  );
  const unfinished = database.prepare<[], RunRow>(
    `SELECT ${columns} FROM runs WHERE is_going = 1 ORDER BY number`,
  );
  const newestMinutes = database.prepare<
    [number],
    { id: string; document: Buffer; liveSummary: string; oldLines: string }
  >(
    `SELECT id, document, live_summary, old_lines FROM runs WHERE moment_id = ? AND document IS NOT NULL
     ORDER BY number DESC LIMIT 1`,
  );
  const documentWith = database.prepare<[string], { momentId: number; document: Buffer }>(
    'SELECT moment_id, document FROM runs WHERE id = ? AND document IS NOT NULL',
  );
  const insert = database.prepare('INSERT INTO runs (id, moment_id, is_going, run) VALUES (?, ?, 1, ?)');
  const update = database.prepare('UPDATE runs SET is_going = ?, run = ? WHERE id = ?');
  const countTry = database.prepare('UPDATE runs SET tries = tries + ? WHERE id = ?');
  const keepMinutes = database.prepare('UPDATE runs SET document = ?, live_summary = ? WHERE id = ?');
  const keepOldLines = database.prepare('UPDATE runs SET old_lines = ? WHERE id = ?');
  const remove = database.prepare('DELETE FROM runs WHERE moment_id = ?');

  let look = () => {};
  /** By then the transaction around it is over, one way or the other. */
  const lookSoon = () => queueMicrotask(() => look());

  const stored = (row: RunRow): StoredRun => ({ ...row, run: fromBinary(RunSchema, row.run) });

  function add(momentId: number, sourceRunId: string): string {
    const id = randomUUID();
    const now = timestampNow();
    const run = create(RunSchema, {
      runId: id,
      status: RunStatus.QUEUED,
      sourceRunId,
      createdAt: now,
      updatedAt: now,
      progress: { stage: RunStage.QUEUED, detail: RunProgressDetail.WAITING, percent: 0 },
    });
    insert.run(id, momentId, toBinary(RunSchema, run));
    // Whoever follows the moment from now on hears of this run only; the numbers go on.
    events.forget(momentTopic(momentId));
    lookSoon();
    return id;
  }

  function going(momentId: number): StoredRun | undefined {
    const row = latest.get(momentId);
    const run = row && stored(row);
    return run && isGoing(run.run) ? run : undefined;
  }

  const store: RunStore = {
    transcripts,
    start: (momentId, sourceRunId = '') => going(momentId)?.id ?? add(momentId, sourceRunId),
    isGoing: (momentId) => going(momentId) !== undefined,
    find(runId) {
      const row = find.get(runId);
      return row && stored(row);
    },
    unfinished: () => unfinished.all().map(stored),
    documentOf(momentId) {
      const row = newestMinutes.get(momentId);
      return (
        row && {
          document: fromBinary(SummarizeDocumentSchema, row.document),
          etag: row.id,
          oldLines: JSON.parse(row.oldLines) as OldLines,
        }
      );
    },
    editTranscript: database.transaction((momentId, edits, expectedRevision) => {
      const before = transcripts.whole(momentId)?.segments ?? [];
      const transcript = transcripts.edit(momentId, edits, expectedRevision);
      const minutes = store.documentOf(momentId);
      if (minutes) {
        const texts = new Map(transcript.segments.map(({ segmentId, text }) => [segmentId, text]));
        const changed = before.filter(({ segmentId, text }) => texts.get(segmentId) !== text);
        const oldLines = Object.fromEntries(changed.map(({ segmentId, text }) => [segmentId, text]));
        // Of a line that is changed again, the minutes know the first words.
        keepOldLines.run(JSON.stringify({ ...oldLines, ...minutes.oldLines }), minutes.etag);
      }
      return transcript;
    }),
    documentWith(documentId) {
      const row = documentWith.get(documentId);
      return row && { momentId: row.momentId, document: fromBinary(SummarizeDocumentSchema, row.document) };
    },
    transcriptOf: (momentId) => transcripts.page(momentId)?.transcript,
    transcriptTextOf: (momentId) => textOf(transcripts.whole(momentId)),
    scriptOf(momentId, word) {
      const segments = word
        ? transcripts.segmentsWith(momentId, word)
        : (transcripts.whole(momentId)?.segments ?? []);
      return segments.map(({ text, speaker }) =>
        // Everybody would be found by "speaker".
        isRealName(speaker?.displayName) ? `${speaker!.displayName}: ${text}` : text,
      );
    },
    liveSummaryOf: (momentId) => newestMinutes.get(momentId)?.liveSummary ?? '',
    change(runId, change) {
      const current = store.find(runId)?.run;
      if (!current) throw new Error(`There is no run ${runId} to change`);
      const run = { ...current, ...change, updatedAt: timestampNow() };
      update.run(isGoing(run) ? 1 : 0, toBinary(RunSchema, run), runId);
      return run;
    },
    countTry: (runId, by) => void countTry.run(by, runId),
    keepMinutes(runId, document, liveSummary) {
      keepMinutes.run(toBinary(SummarizeDocumentSchema, document), liveSummary, runId);
    },
    forget(momentId) {
      remove.run(momentId);
      transcripts.remove(momentId);
      events.forget(momentTopic(momentId));
      lookSoon();
    },
    onChange: (handler) => void (look = handler),
  };
  return store;
}

export function momentTopic(momentId: number): string {
  return `moment/${momentId}`;
}

export function isGoing({ status }: Run): boolean {
  return status === RunStatus.QUEUED || status === RunStatus.RUNNING;
}

function textOf(transcript: Transcript | undefined): string {
  return (transcript?.segments ?? []).map(({ text }) => text).join('\n');
}
