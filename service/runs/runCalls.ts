// The calls on runs: start one, ask how far it is, follow it, read and correct its transcript.
import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampMs, type Timestamp } from '@bufbuild/protobuf/wkt';
import {
  MomentStatus,
  ProcessMomentRequestSchema,
  RegenerateMomentSummaryRequestSchema,
} from '../../src/schema/gen/parlevo/v1/moment_pb';
import {
  StreamMomentRequestSchema,
  StreamMomentResponseSchema,
} from '../../src/schema/gen/parlevo/v1/moment_stream_pb';
import {
  GetSummaryCapabilitiesRequestSchema,
  SummaryCapabilitiesSchema,
} from '../../src/schema/gen/summary/v1/capabilities_pb';
import {
  GetDocumentRequestSchema,
  GetDocumentResponseSchema,
  SummaryMode,
} from '../../src/schema/gen/summary/v1/document_pb';
import {
  ArtifactSchema,
  ArtifactType,
  GetRunBundleRequestSchema,
  GetRunBundleResponseSchema,
  RunRefSchema,
  RunSchema,
  RunStatus,
  type Run,
} from '../../src/schema/gen/summary/v1/run_pb';
import {
  GetRunTranscriptRequestSchema,
  GetRunTranscriptResponseSchema,
  UpdateRunTranscriptRequestSchema,
  UpdateRunTranscriptResponseSchema,
} from '../../src/schema/gen/summary/v1/transcript_pb';
import { Failure } from '../core/errors';
import { followOnRequest } from '../core/sockets';
import type { Moment } from '../moments/moment';
import type { Service } from '../pieces';
import { startCorrections } from './corrections';
import { callByName } from './naming';
import { momentTopic, type StoredRun } from './runs';
import { mostSegments, segmentsPerPage, transcriptConflict, transcriptMissing } from './transcripts';
import type { RunTools } from './work';

export function addRunCalls(
  service: Service,
  { runs, moments, memory, reader }: Pick<RunTools, 'runs' | 'moments' | 'memory' | 'reader'>,
): void {
  const { routes, sockets, events } = service;
  const { transcripts } = runs;
  const rememberCorrections = startCorrections(service, { runs, moments, memory, reader });

  /** Call it in the transaction that changes the words. */
  function rememberAnew(momentId: number): void {
    memory.correct(momentId);
    // Once this is stored.
    queueMicrotask(rememberCorrections);
  }

  // Whoever names a voice in a moment finds the name there at once.
  memory.voices.onNamed((momentId, speaker) => {
    if (callByName({ runs, moments }, momentId, [speaker])) rememberAnew(momentId);
  });

  function requireRun(runId: string, userId: number): StoredRun {
    const run = runs.find(runId);
    if (!run || moments.find(run.momentId)?.userId !== userId)
      throw new Failure('notFound', 'RUN_NOT_FOUND', 'This run does not exist.');
    return run;
  }

  /** Answers the run, new or joined, as the moment that it works on names it. */
  function startFor({ id }: Moment, runId: string): Run {
    const run = runs.find(runId)!.run;
    if (run.status === RunStatus.QUEUED)
      moments.change(id, { summaryRunId: runId, status: MomentStatus.PENDING, processingError: undefined });
    return run;
  }

  routes.route(
    'POST /moments/{id}:process',
    { request: ProcessMomentRequestSchema, response: RunSchema, idempotent: 'same-answer' },
    ({ request, caller }) => {
      const moment = moments.require(request.id, caller.userId);
      const latest = runs.find(moment.summaryRunId)?.run;
      // A recording starts its run by itself and may have ended it before its client asks for one.
      const isUpToDate = (since: Timestamp) =>
        moments.sourcesOf(moment.id).every(({ createdAt }) => createdAt <= timestampMs(since));
      if (moment.status === MomentStatus.DONE && latest?.createdAt && isUpToDate(latest.createdAt))
        return latest;
      return startFor(moment, runs.start(moment.id));
    },
  );

  routes.route(
    'POST /moments/{id}:regenerate',
    { request: RegenerateMomentSummaryRequestSchema, response: RunSchema, idempotent: 'same-answer' },
    ({ request, caller }) => {
      const moment = moments.require(request.id, caller.userId);
      const revision = transcripts.revisionOf(moment.id);
      if (revision === undefined) throw transcriptMissing();
      if (revision !== request.expectedTranscriptRevision) throw transcriptConflict();
      return startFor(moment, runs.start(moment.id, moment.summaryRunId));
    },
  );

  routes.route(
    'GET /summary/runs/{run_id}',
    { request: RunRefSchema, response: RunSchema },
    ({ request, caller }) => requireRun(request.runId, caller.userId).run,
  );

  routes.route(
    'GET /summary/runs/{run_id}/transcript',
    { request: GetRunTranscriptRequestSchema, response: GetRunTranscriptResponseSchema },
    ({ request: { runId, page }, caller }) => {
      const { momentId } = requireRun(runId, caller.userId);
      const found = transcripts.page(momentId, page?.pageToken);
      if (!found) throw transcriptMissing();
      const { transcript, nextPageToken } = found;
      return {
        transcript: { ...transcript, runId },
        pageInfo: { nextPageToken, hasMore: nextPageToken !== '' },
      };
    },
  );

  routes.route(
    'PATCH /summary/runs/{run_id}/transcript',
    {
      request: UpdateRunTranscriptRequestSchema,
      response: UpdateRunTranscriptResponseSchema,
      idempotent: 'same-answer',
    },
    ({ request: { runId, edits, expectedTranscriptRevision }, caller }) => {
      const { momentId } = requireRun(runId, caller.userId);
      if (runs.isGoing(momentId))
        throw new Failure(
          'conflict',
          'MOMENT_PROCESSING',
          'The summary of this transcript is being written. Please wait until it is finished.',
        );
      const transcript = runs.editTranscript(momentId, edits, expectedTranscriptRevision);
      moments.change(momentId, {
        transcriptRevision: Number(transcript.revision),
        transcriptUserEdited: true,
      });
      rememberAnew(momentId);
      return { transcript: { ...transcript, runId }, etag: transcript.etag };
    },
  );

  routes.route(
    'GET /summary/runs/{run_id}/bundle',
    { request: GetRunBundleRequestSchema, response: GetRunBundleResponseSchema },
    ({ request: { runId, includes }, caller }) => {
      const { run, momentId } = requireRun(runId, caller.userId);
      const text = (content: string, contentType: string) => ({
        location: { case: 'inlineContent', value: new TextEncoder().encode(content) } as const,
        contentType,
      });
      const said = runs.transcriptTextOf(momentId);
      const minutes = runs.documentWith(runId)?.document;
      const notes = runs.liveSummaryOf(momentId);
      const payloads: [ArtifactType, MessageInitShape<typeof ArtifactSchema>['payload'] | false | ''][] = [
        [ArtifactType.TRANSCRIPT, said && { case: 'transcript', value: text(said, 'text/plain') }],
        [ArtifactType.STRUCTURED_RECORD, !!minutes && { case: 'summarizeDocument', value: minutes }],
        [ArtifactType.LIVE_SUMMARY, notes && { case: 'liveSummary', value: text(notes, 'text/markdown') }],
      ];
      const artifacts = payloads.flatMap(([type, payload]) =>
        payload && (includes.length === 0 || includes.includes(type)) ? [{ runId, payload }] : [],
      );
      return { run, artifacts };
    },
  );

  routes.route(
    'GET /summary/documents/{document_id}',
    { request: GetDocumentRequestSchema, response: GetDocumentResponseSchema },
    ({ request: { documentId }, caller }) => {
      const found = runs.documentWith(documentId);
      if (!found || moments.find(found.momentId)?.userId !== caller.userId)
        throw new Failure('notFound', 'DOCUMENT_NOT_FOUND', 'These minutes do not exist.');
      return { document: found.document, etag: documentId };
    },
  );

  routes.route(
    'GET /summary/capabilities',
    { request: GetSummaryCapabilitiesRequestSchema, response: SummaryCapabilitiesSchema },
    () => ({
      supportedModes: [SummaryMode.MEETING, SummaryMode.TALK, SummaryMode.CLASSROOM],
      transcriptEditingSupported: true,
      maxTranscriptSegments: mostSegments,
      maxTranscriptSegmentsPerPage: segmentsPerPage,
      liveSummarySupported: true,
      liveSummaryBlocksSupported: true,
      supportedLanguages: ['en', 'zh'],
    }),
  );

  sockets.add(
    '/ws/moments/{id}/stream',
    {
      subprotocol: 'parlevo.v1.moment-stream',
      receives: StreamMomentRequestSchema,
      sends: StreamMomentResponseSchema,
    },
    ({ caller, path, send }) => {
      const { id } = moments.require(Number(path.id), caller.userId);
      return followOnRequest((afterSequence) =>
        events.follow(momentTopic(id), StreamMomentResponseSchema, afterSequence, send),
      );
    },
  );
}
