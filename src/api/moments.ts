// The operations for moments, their minutes and their transcripts.
import {
  MomentIncludeSchema,
  MomentStatusSchema,
  MomentTypeSchema,
  SourceTypeSchema,
} from '../schema/gen/parlevo/v1/moment_pb';
import { traceIdFromHeaders } from '../core/errors/apiError';
import {
  forgetMomentRequestTrace,
  rememberMomentRequestTrace,
  withMomentRequestTrace,
} from '../core/errors/momentTraces';
import { randomId } from '../core/util/random';
import {
  parseAddMomentSourceResponse,
  parseCreateMomentResponse,
  parseGetMomentAssetDownloadUrlResponse,
  parseGetMomentResponse,
  parseListMomentsResponse,
  parseUpdateMomentResponse,
} from './convert/moment';
import { parseGetDocumentResponse } from './convert/summaryDocument';
import { parseRun, parseSummaryCapabilities } from './convert/summaryRun';
import {
  parseGetRunBundleResponse,
  parseGetRunTranscriptResponse,
  parseUpdateRunTranscriptResponse,
  transcriptJsonToText,
} from './convert/transcript';
import { operations } from './operations';
import type {
  AssetDownloadRecord,
  MomentDetailRecord,
  MomentPage,
  MomentRecord,
  MomentSourceRecord,
  MomentStatus,
  MomentType,
} from './records/moment';
import type { SummaryDocumentRecord } from './records/summaryDocument';
import type { SummaryCapabilitiesRecord, SummaryRunRecord } from './records/summaryRun';
import type { TranscriptPayloadRecord, TranscriptRecord } from './records/transcript';
import { authorization, request, send, toDecimal, toWireEnumName } from './request';

/**
 * Used when the caller names no limit. A limit of 0 is sent as 0, since ?? replaces only null and
 * undefined.
 */
const defaultPageSize = 50;
/** A text that takes longer is given up: the page stands without it rather than not at all. */
const downloadTimeoutMs = 30_000;

/** Minutes that grow while they are written, block by block. */
const progressiveSummary = { enabled: true, blocks: true };

export interface ListMomentsOptions {
  query?: string;
  type?: MomentType;
  status?: MomentStatus;
  offset?: number;
  limit?: number;
}

/**
 * An empty search text is left out instead of being sent as an empty parameter, hence || there and
 * ?? for the numbers. Page two at the usual size is { offset: 50 }, which gives page.offset=50 and
 * page.limit=50.
 */
export async function listMoments(options: ListMomentsOptions = {}): Promise<MomentPage> {
  const body = await request(operations.listMoments, {
    query: {
      query: options.query || undefined,
      type: toWireEnumName(MomentTypeSchema, options.type),
      status: toWireEnumName(MomentStatusSchema, options.status),
      'page.offset': options.offset ?? 0,
      'page.limit': options.limit ?? defaultPageSize,
    },
  });
  const page = parseListMomentsResponse(body);
  // The request trace is known to the client alone, so it is added to each moment after parsing; a
  // moment without a remembered trace goes without.
  return { ...page, moments: page.moments.map(withMomentRequestTrace) };
}

export type NewMomentSource = Omit<MomentSourceRecord, 'created_at'>;

export interface NewMoment {
  title: string;
  type?: MomentType;
  duration_sec?: number;
  /** RFC 3339. */
  occurred_at?: string;
  /** Given by whoever may have to repeat the call. */
  idempotency_key?: string;
  sources?: NewMomentSource[];
}

/**
 * Uses `send` and not `request`, because the trace id stands in the headers of the answer and not
 * in its body.
 */
export async function createMoment(input: NewMoment): Promise<MomentRecord> {
  // Without a key from the caller, each call gets a new one, so calling again after a failure
  // counts as a new creation. Whoever wants to repeat safely passes the same `idempotency_key`
  // both times.
  const answer = await send(operations.createMoment, {
    body: {
      title: input.title,
      type: toWireEnumName(MomentTypeSchema, input.type ?? 'note'),
      duration_sec: input.duration_sec ?? 0,
      occurred_at: input.occurred_at,
      idempotency_key: input.idempotency_key ?? randomId(),
      sources: (input.sources ?? []).map(toSourceBody),
    },
  });
  const moment = parseCreateMomentResponse(answer.data);
  // Has to come before the return: withMomentRequestTrace looks up what is remembered here, so in
  // the other order the new moment would come back without its trace.
  rememberMomentRequestTrace(moment.id, traceIdFromHeaders(answer.headers));
  return withMomentRequestTrace(moment);
}

/**
 * Size and asset id are 64-bit numbers, which protobuf's JSON writes as decimal strings: 12
 * becomes '12'. They are compared with undefined and not tested for truth, so that a size of 0 is
 * still sent, as '0'.
 */
function toSourceBody(source: NewMomentSource) {
  return {
    type: toWireEnumName(SourceTypeSchema, source.type),
    text: source.text,
    uri: source.uri,
    mime_type: source.mime_type,
    size_bytes: source.size_bytes === undefined ? undefined : toDecimal(source.size_bytes),
    asset_id: source.asset_id === undefined ? undefined : toDecimal(source.asset_id),
    thumbnail_uri: source.thumbnail_uri,
  };
}

/**
 * Makes no key of its own, unlike createMoment. Without one, the undefined field drops out of the
 * JSON body.
 */
export async function addMomentSource(
  momentId: number,
  source: NewMomentSource,
  idempotencyKey?: string,
): Promise<MomentSourceRecord> {
  const body = { idempotency_key: idempotencyKey, source: toSourceBody(source) };
  return parseAddMomentSourceResponse(
    await request(operations.addMomentSource, { path: { id: momentId }, body }),
  );
}

export type MomentInclude =
  'document' | 'transcript' | 'recording_url' | 'editable_transcript' | 'live_summary';

/** The moment with the parts asked for; texts that the service keeps elsewhere are fetched, or null when that fails. */
export async function getMoment(
  momentId: number,
  includes: readonly MomentInclude[] = [],
): Promise<MomentDetailRecord> {
  // A list becomes one parameter for each value; an empty one adds no parameter at all.
  const body = await request(operations.getMoment, {
    path: { id: momentId },
    query: { includes: includes.map((include) => toWireEnumName(MomentIncludeSchema, include)) },
  });
  const { detail, transcript, liveSummary } = parseGetMomentResponse(body);
  // Texts that were not asked for are not fetched, and the value from `detail` stands. The two
  // downloads run side by side, so together they wait 30 seconds at most. A download that fails
  // gives null instead of rejecting, so it cannot take the moment or the other text down with it.
  const [transcriptText, liveSummaryText] = await Promise.all([
    includes.includes('transcript') ? resolveTranscriptPayloadText(transcript) : detail.transcript_text,
    includes.includes('live_summary')
      ? resolveTranscriptPayloadText(liveSummary)
      : detail.live_summary_markdown,
  ]);
  return {
    ...detail,
    moment: withMomentRequestTrace(detail.moment),
    transcript_text: transcriptText,
    live_summary_markdown: liveSummaryText,
  };
}

export async function updateMoment(momentId: number, patch: { title?: string }): Promise<MomentRecord> {
  // Title is the one field that goes out, and a patch without it sends an empty object, as JSON
  // drops undefined.
  const body = await request(operations.updateMoment, {
    path: { id: momentId },
    body: { title: patch.title },
  });
  return withMomentRequestTrace(parseUpdateMomentResponse(body));
}

/** @param accessToken of a session that is ending */
export async function deleteMoment(momentId: number, accessToken?: string): Promise<void> {
  // The trace is forgotten only once the service has confirmed. If the request fails, the error
  // goes to the caller and the moment keeps its trace.
  await request(operations.deleteMoment, { path: { id: momentId }, headers: authorization(accessToken) });
  forgetMomentRequestTrace(momentId);
}

/**
 * The key is new at each call, so calling again is a new request and not a repeat of the last.
 * What comes back is the run as it stands when the work is accepted; its progress is read with
 * getSummaryRun.
 */
export async function processMoment(momentId: number): Promise<SummaryRunRecord> {
  const body = { idempotency_key: randomId(), progressive_summary: progressiveSummary };
  return parseRun(await request(operations.processMoment, { path: { id: momentId }, body }));
}

/**
 * Takes the revision of the transcript that the caller has seen, so that the service can tell when
 * the summary would be built on a different one.
 */
export async function regenerateMomentSummary(
  momentId: number,
  expectedTranscriptRevision: number,
): Promise<SummaryRunRecord> {
  const body = {
    idempotency_key: randomId(),
    expected_transcript_revision: toDecimal(expectedTranscriptRevision),
    progressive_summary: progressiveSummary,
  };
  return parseRun(await request(operations.regenerateMomentSummary, { path: { id: momentId }, body }));
}

export async function getMomentAssetDownload(assetId: number): Promise<AssetDownloadRecord> {
  return parseGetMomentAssetDownloadUrlResponse(
    await request(operations.getMomentAssetDownload, { path: { id: assetId } }),
  );
}

export async function getSummaryDocument(documentId: string): Promise<SummaryDocumentRecord> {
  return parseGetDocumentResponse(
    await request(operations.getSummaryDocument, { path: { document_id: documentId } }),
  );
}

export async function getSummaryRun(runId: string): Promise<SummaryRunRecord> {
  return parseRun(await request(operations.getSummaryRun, { path: { run_id: runId } }));
}

/**
 * Null means that there is no text or that its download failed. A failure of the bundle request
 * itself is not caught and rejects. The artifact type is written out as a wire name, since no enum
 * is translated here.
 */
export async function getTranscriptText(runId: string): Promise<string | null> {
  const body = await request(operations.getTranscriptText, {
    path: { run_id: runId },
    query: { includes: 'ARTIFACT_TYPE_TRANSCRIPT' },
  });
  return resolveTranscriptPayloadText(parseGetRunBundleResponse(body));
}

export async function getSummaryCapabilities(): Promise<SummaryCapabilitiesRecord> {
  return parseSummaryCapabilities(await request(operations.getSummaryCapabilities));
}

/** All pages of the transcript as one. */
export async function getRunTranscript(runId: string): Promise<TranscriptRecord> {
  // The token is split off so that the joined record does not carry one: it would suggest a
  // further page where none is left.
  const { next_page_token: secondPage, ...first } = await getRunTranscriptPage(runId);
  const segments = [...first.segments];
  const seen = new Set<string>();
  // An empty or missing token ends the loop, so a transcript of one page never enters it. Pages
  // are loaded one after the other because each token comes with the page before it.
  for (let token = secondPage; token;) {
    const page = await getRunTranscriptPage(runId, token);
    // A token that comes again would lead round in a circle for ever.
    seen.add(token);
    // Every later page is held against the first. If someone edits between two requests, say from
    // revision 2 to 3, the pages belong to different texts, and joining them could repeat or lose
    // segments.
    const changed = page.revision !== first.revision || page.etag !== first.etag;
    // Thrown before the page's segments are added, and nothing loaded so far is returned: the
    // caller gets the whole transcript or an error, never a part. With tokens t1, t2 and then t1
    // again, the third page ends it.
    if (changed || (page.next_page_token && seen.has(page.next_page_token)))
      throw new Error('Transcript changed while loading; please retry');
    segments.push(...page.segments);
    token = page.next_page_token;
  }
  return { ...first, segments };
}

/**
 * Without a token the parameter is left out, which asks for the first page.
 */
async function getRunTranscriptPage(runId: string, pageToken?: string): Promise<TranscriptRecord> {
  return parseGetRunTranscriptResponse(
    await request(operations.getRunTranscript, {
      path: { run_id: runId },
      query: { 'page.page_token': pageToken },
    }),
  );
}

/** A new segment has no id yet; one placed before all others follows none. */
export type TranscriptEdit =
  | { kind: 'delete'; segment_id: string }
  | { kind: 'upsert'; segment_id?: string; text: string; after_segment_id?: string };

/** The whole transcript as it reads after the edits. */
export async function updateRunTranscript(
  runId: string,
  edits: readonly TranscriptEdit[],
  expectedRevision: number,
): Promise<TranscriptRecord> {
  // The edits keep the order given. Each one turns into either a deletion or an upsert, and
  // `after_segment_id` stands beside `upsert`, not inside it. Ids that are undefined vanish from
  // the JSON, which is how a new segment is told from a changed one.
  const body = {
    run_id: runId,
    edits: edits.map((edit) =>
      edit.kind === 'delete'
        ? { delete_segment_id: edit.segment_id }
        : {
            upsert: { segment_id: edit.segment_id, text: edit.text },
            after_segment_id: edit.after_segment_id,
          },
    ),
    idempotency_key: randomId(),
    expected_transcript_revision: toDecimal(expectedRevision),
  };
  return parseUpdateRunTranscriptResponse(
    await request(operations.updateRunTranscript, { path: { run_id: runId }, body }),
  );
}

/** The text itself, fetched when the service only gave its address; null when there is none to be had. */
async function resolveTranscriptPayloadText(payload: TranscriptPayloadRecord | null): Promise<string | null> {
  if (!payload) return null;
  // A text that came along in the answer is returned as it is, without the trimming that a fetched
  // one gets.
  if ('text' in payload) return payload.text;
  try {
    // The address is signed: it needs no token, and whoever keeps the file must not see one.
    const answer = await fetch(payload.download_url, {
      credentials: 'omit',
      signal: AbortSignal.timeout(downloadTimeoutMs),
    });
    // An error page must not pass for a transcript, since fetch resolves for a 404 as well.
    if (!answer.ok) return null;
    // The time limit covers reading the body too, so a download that stalls halfway is also given
    // up and ends in the catch.
    const text = (await answer.text()).trim();
    // JSON is turned into plain text first: segments 'Hello' and 'there' become two lines. A
    // result with nothing in it counts as no text and becomes null.
    return (payload.transcript_json ? transcriptJsonToText(text) : text) || null;
  } catch {
    // Network errors, the time limit and JSON that cannot be read all end here, so callers have a
    // single case to handle.
    return null;
  }
}
