// Transcripts: the editable one with its segments, and the text that a moment carries as an artifact.
import { readJson, timestampToIso } from '../../schema/codec';
import { GetRunBundleResponseSchema, type ArtifactObject } from '../../schema/gen/summary/v1/run_pb';
import {
  GetRunTranscriptResponseSchema,
  TranscriptSegmentOrigin,
  UpdateRunTranscriptResponseSchema,
  type Transcript,
  type TranscriptSegment,
} from '../../schema/gen/summary/v1/transcript_pb';
import type {
  TranscriptPayloadRecord,
  TranscriptRecord,
  TranscriptSegmentRecord,
} from '../records/transcript';
import { defaultedNames } from './enumMaps';
import { speakerSubjectName, withoutAbsent } from './shared';

const transcriptOriginNames = defaultedNames('generated', {
  [TranscriptSegmentOrigin.GENERATED]: 'generated',
  [TranscriptSegmentOrigin.USER_EDITED]: 'user_edited',
  [TranscriptSegmentOrigin.USER_ADDED]: 'user_added',
});

/**
 * Tests the duration against undefined rather than for truth, so a segment of length 0 keeps
 * duration_ms 0 and only a missing duration is left out. Empty speaker ids and display names
 * become undefined.
 */
function toTranscriptSegmentRecord(segment: TranscriptSegment): TranscriptSegmentRecord {
  // The name 'unspecified' is turned into undefined below, so a segment carries a subject only
  // when one is known.
  const subject = speakerSubjectName(segment.speaker);
  return withoutAbsent<TranscriptSegmentRecord>({
    segment_id: segment.segmentId,
    text: segment.text,
    speaker_id: segment.speaker?.speakerId || undefined,
    speaker_display_name: segment.speaker?.displayName || undefined,
    speaker_subject: subject === 'unspecified' ? undefined : subject,
    start_ms: Number(segment.startMs),
    duration_ms: segment.durationMs === undefined ? undefined : Number(segment.durationMs),
    origin: transcriptOriginNames(segment.origin),
    last_edited_at: timestampToIso(segment.lastEditedAt),
  });
}

/**
 * Rejects a revision of 0 or less, since 0 is also what an unset number field decodes to. An empty
 * page token becomes undefined, so the presence of next_page_token means there is another page to
 * ask for.
 */
export function toTranscriptRecord(transcript: Transcript, nextPageToken?: string): TranscriptRecord {
  const revision = Number(transcript.revision);
  if (revision <= 0) throw new Error('Invalid API response: transcript.revision is required');
  return withoutAbsent<TranscriptRecord>({
    run_id: transcript.runId,
    segments: transcript.segments.map(toTranscriptSegmentRecord),
    revision,
    etag: transcript.etag,
    user_edited: transcript.userEdited,
    next_page_token: nextPageToken || undefined,
  });
}

/** None when there is nothing that can be shown as text. */
export function toTranscriptPayloadRecord(
  artifact: ArtifactObject | undefined,
): TranscriptPayloadRecord | null {
  if (!artifact) return null;
  const contentType = artifact.contentType.toLowerCase();
  // A prefix test lets parameters through: 'Application/JSON; charset=utf-8' is lowercased first
  // and still counts as JSON.
  const isJson = contentType.startsWith('application/json');
  // An empty content type passes and is handled as plain text; 'image/png' stops here with null.
  if (contentType && !isJson && !contentType.startsWith('text/')) return null;

  if (artifact.location.case === 'inlineContent') {
    // TextDecoder defaults to UTF-8 and puts replacement characters in place of malformed bytes
    // instead of throwing.
    const content = new TextDecoder().decode(artifact.location.value).trim();
    const text = isJson ? transcriptJsonToText(content) : content;
    // Blank text, or JSON that yields no words, gives null rather than a record with empty text.
    return text ? { text } : null;
  }
  // The content behind the URL is not fetched here. transcript_json tells whoever downloads it
  // that the body is JSON, and for other types the key is left out instead of being set to false.
  if (artifact.location.case === 'downloadUrl' && artifact.location.value) {
    const download_url = artifact.location.value;
    return isJson ? { download_url, transcript_json: true } : { download_url };
  }
  return null;
}

/** The words of a transcript kept as JSON, a line a segment; empty for any other JSON or text. */
export function transcriptJsonToText(json: string): string {
  const segments = segmentsOf(json);
  // Dropping empty strings avoids blank lines: texts ' Hi ', '' and 7 give 'Hi' and '7' on two
  // lines.
  return segments.map(segmentText).filter(Boolean).join('\n');
}

function segmentsOf(json: string): unknown[] {
  try {
    // The cast checks nothing at run time, so Array.isArray makes the real decision. JSON null is
    // replaced by an empty object, and a bare number, string or array has no segments property, so
    // these all end as an empty list.
    const { segments } = (JSON.parse(json) ?? {}) as { segments?: unknown };
    return Array.isArray(segments) ? segments : [];
  } catch {
    // Malformed JSON is treated like JSON without segments, so callers get empty text and no
    // exception.
    return [];
  }
}

function segmentText(segment: unknown): string {
  // The null test must come before the 'in' test, because typeof null is 'object' and 'in' throws
  // on null.
  if (segment === null || typeof segment !== 'object' || !('text' in segment)) return '';
  const { text } = segment;
  if (typeof text === 'string') return text.trim();
  // Numbers and booleans become non-empty strings, so 0 and false survive the later filter as '0'
  // and 'false'; objects, arrays and null give no text.
  return typeof text === 'number' || typeof text === 'boolean' ? String(text) : '';
}

export function parseGetRunTranscriptResponse(body: unknown): TranscriptRecord {
  const { transcript, pageInfo } = readJson(GetRunTranscriptResponseSchema, body);
  return toTranscriptRecord(requireTranscript(transcript), pageInfo?.nextPageToken);
}

/**
 * Passes no page token, so the record from an update has no next_page_token.
 */
export function parseUpdateRunTranscriptResponse(body: unknown): TranscriptRecord {
  return toTranscriptRecord(requireTranscript(readJson(UpdateRunTranscriptResponseSchema, body).transcript));
}

function requireTranscript(transcript: Transcript | undefined): Transcript {
  if (!transcript) throw new Error('Invalid API response: transcript is required');
  return transcript;
}

/** The transcript among the artifacts of a run. */
export function parseGetRunBundleResponse(body: unknown): TranscriptPayloadRecord | null {
  // The first transcript payload decides the result: if it cannot be shown as text, null is
  // returned and later artifacts are not tried.
  for (const { payload } of readJson(GetRunBundleResponseSchema, body).artifacts)
    if (payload.case === 'transcript') return toTranscriptPayloadRecord(payload.value);
  return null;
}
