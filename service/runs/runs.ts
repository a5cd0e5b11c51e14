// Runs: what the service makes of a moment by itself, and what is left of it: transcript, minutes, progress.
//
// Interface first, the code follows. How the areas meet (areas.ts):
//   const runs = createRuns(service);             // tables and reading only; needs no moments
//   const moments = addMoments(service, runs);    // GET /moments/{id} reads from it; new sound calls runs.start
//   addRunning(service, { runs, moments, memory, speech });  // routes, stream, and the work itself
import type { SummarizeDocument } from '../../src/schema/gen/summary/v1/document_pb';
import type { Transcript } from '../../src/schema/gen/summary/v1/transcript_pb';

export interface Runs {
  /**
   * A run for a moment: a new one, or the one that is still going. Call it in the transaction that stores the material
   * (createMoment of a CONVERSATION with an audio source, addMomentSource of sound); the work begins after the commit.
   * Returns the run's id for `moments.summary_run_id`; set the moment's status to PENDING with it.
   */
  start(momentId: number): string;
  /** Whether a run of the moment is queued or running: then DOCUMENT and TRANSCRIPT that are missing are "not ready". */
  isGoing(momentId: number): boolean;
  /** The newest finished minutes of a moment, for the include DOCUMENT. */
  documentOf(momentId: number): { document: SummarizeDocument; etag: string } | undefined;
  /** The first page of the transcript, for the include EDITABLE_TRANSCRIPT and for conference sessions. */
  transcriptOf(momentId: number): Transcript | undefined;
  /** All that was said, one segment a line, for the include TRANSCRIPT, shares and search; empty without a transcript. */
  transcriptTextOf(momentId: number): string;
  /** Markdown, for the include LIVE_SUMMARY; empty without one. */
  liveSummaryOf(momentId: number): string;
  /** The moment is deleted: ends its run and forgets everything. In the caller's transaction. */
  forget(momentId: number): void;
}

/** What runs need of service/moments. */
export interface MomentsForRuns {
  /** Raises "notFound" for somebody else's moment. */
  require(momentId: number, userId: number): MomentToRun;
  find(momentId: number): MomentToRun | undefined;
  /** Changes the fields given, and `updated_at`. `processingError: undefined` given by name clears it. */
  change(
    momentId: number,
    change: {
      status?: 'pending' | 'processing' | 'done' | 'failed' | 'uploaded';
      title?: string;
      summary?: string;
      summaryRunId?: string;
      processingError?: { code: string; message: string; retryable: boolean } | undefined;
      transcriptRevision?: number;
      transcriptUserEdited?: boolean;
    },
  ): void;
  // And the moment with its sources as a `parlevo.v1.MomentDetail`, for the end of the stream.
}

export interface MomentToRun {
  id: number;
  userId: number;
  title: string;
  /** Milliseconds since the epoch. */
  occurredAt: number;
  // type, status, and the sources with their text, uri, mime type and object key
}
