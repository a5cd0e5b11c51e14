// Moments, their sources and recordings, and uploaded assets.
import { readJson, requiredTimestampToIso, timestampToIso, toSafeId } from '../../schema/codec';
import {
  AddMomentSourceResponseSchema,
  CreateMomentResponseSchema,
  GetMomentAssetDownloadURLResponseSchema,
  GetMomentResponseSchema,
  ListMomentsResponseSchema,
  MomentStatus,
  MomentType,
  SourceType,
  UpdateMomentResponseSchema,
  type Moment,
  type MomentAsset,
  type MomentDetail,
  type MomentRecording,
  type MomentSource,
} from '../../schema/gen/parlevo/v1/moment_pb';
import type {
  AssetDownloadRecord,
  MomentAssetRecord,
  MomentDetailRecord,
  MomentPage,
  MomentRecord,
  MomentSourceRecord,
} from '../records/moment';
import type { TranscriptPayloadRecord } from '../records/transcript';
import { defaultedNames } from './enumMaps';
import { toProcessingErrorRecord, toWarningRecords, withoutAbsent } from './shared';
import { toSummaryDocumentRecord } from './summaryDocument';
import { toTranscriptPayloadRecord, toTranscriptRecord } from './transcript';

/**
 * The first argument is the name for a moment that comes without a type, so a record has a type
 * even then.
 */
export const momentTypeNames = defaultedNames('note', {
  [MomentType.CONVERSATION]: 'conversation',
  [MomentType.NOTE]: 'note',
  [MomentType.IMAGE]: 'image',
  [MomentType.FILE]: 'file',
  [MomentType.LINK]: 'link',
  [MomentType.FEED]: 'feed',
  [MomentType.REFLECTION]: 'reflection',
});

/**
 * A moment without a status reads as uploaded.
 */
const momentStatusNames = defaultedNames('uploaded', {
  [MomentStatus.UPLOADED]: 'uploaded',
  [MomentStatus.PENDING]: 'pending',
  [MomentStatus.PROCESSING]: 'processing',
  [MomentStatus.DONE]: 'done',
  [MomentStatus.FAILED]: 'failed',
});

export const sourceTypeNames = defaultedNames('file', {
  [SourceType.AUDIO]: 'audio',
  [SourceType.TEXT]: 'text',
  [SourceType.IMAGE]: 'image',
  [SourceType.PDF]: 'pdf',
  [SourceType.FILE]: 'file',
  [SourceType.LINK]: 'link',
});

/**
 * The id must fit a safe integer and both created and updated times must be present, or this
 * throws; occurred_at may be missing. Because list answers map every moment through here, one bad
 * moment fails the page.
 */
function toMomentRecord(moment: Moment): MomentRecord {
  // Unset protobuf scalars arrive as zero or empty, so optional fields are turned into undefined
  // and withoutAbsent removes their keys. A duration of 61 stays, while 0 or -1 disappears. Title
  // and revision are kept even at their defaults, so a moment without a transcript revision shows
  // 0.
  return withoutAbsent<MomentRecord>({
    id: toSafeId(moment.id),
    title: moment.title,
    type: momentTypeNames(moment.type),
    status: momentStatusNames(moment.status),
    occurred_at: timestampToIso(moment.occurredAt),
    duration_sec: moment.durationSec > 0 ? moment.durationSec : undefined,
    summary: moment.summary || undefined,
    summary_run_id: moment.summaryRunId || undefined,
    processing_error: toProcessingErrorRecord(moment.processingError),
    transcript_revision: Number(moment.transcriptRevision),
    transcript_user_edited: moment.transcriptUserEdited,
    passage: moment.passage || undefined,
    conference_session: moment.conferenceSession || undefined,
    created_at: requiredTimestampToIso(moment.createdAt),
    updated_at: requiredTimestampToIso(moment.updatedAt),
  });
}

/**
 * Every field except the type is optional, since a source may be plain text, a link or an uploaded
 * asset. The 64-bit fields are bigints, hence the comparison with 0n: an asset id of 0n means no
 * asset and never reaches toSafeId.
 */
function toMomentSourceRecord(source: MomentSource): MomentSourceRecord {
  return withoutAbsent<MomentSourceRecord>({
    type: sourceTypeNames(source.type),
    text: source.text || undefined,
    uri: source.uri || undefined,
    mime_type: source.mimeType || undefined,
    size_bytes: source.sizeBytes > 0n ? Number(source.sizeBytes) : undefined,
    asset_id: source.assetId > 0n ? toSafeId(source.assetId) : undefined,
    thumbnail_uri: source.thumbnailUri || undefined,
    created_at: timestampToIso(source.createdAt),
  });
}

/**
 * Unlike a source, an asset must have a safe id and keeps its uri, filename, MIME type and size
 * even when they are empty or 0. Just the duration, thumbnail and creation time can be left out.
 */
export function toMomentAssetRecord(asset: MomentAsset): MomentAssetRecord {
  return withoutAbsent<MomentAssetRecord>({
    id: toSafeId(asset.id),
    uri: asset.uri,
    filename: asset.filename,
    mime_type: asset.mimeType,
    size_bytes: Number(asset.sizeBytes),
    duration_sec: asset.durationSec > 0 ? asset.durationSec : undefined,
    source_type: sourceTypeNames(asset.sourceType),
    thumbnail_uri: asset.thumbnailUri || undefined,
    created_at: timestampToIso(asset.createdAt),
  });
}

/**
 * Builds the part of a detail that depends on nothing but the MomentDetail message.
 * parseGetMomentResponse spreads it and adds the rest. A missing detail and a detail without its
 * moment give the same error.
 */
export function toMomentDetailBase(
  detail: MomentDetail | undefined,
): Pick<MomentDetailRecord, 'moment' | 'sources'> {
  if (!detail?.moment) throw new Error('Invalid API response: moment detail is required');
  return { moment: toMomentRecord(detail.moment), sources: detail.sources.map(toMomentSourceRecord) };
}

/**
 * The order of the checks matters. Without a download address there is nothing to offer and the
 * result is null, even if the asset is missing too; with an address, a missing asset is an error.
 */
function toRecordingLinkRecord(recording: MomentRecording | undefined): AssetDownloadRecord | null {
  if (!recording?.downloadUrl) return null;
  if (!recording.asset) throw new Error('Invalid API response: recording.asset is required');
  return toAssetDownloadRecord(recording.asset, recording);
}

/**
 * The link is typed by the two fields it needs, so a recording and the answer of the asset
 * download call both fit. Callers check the address and the asset beforehand.
 */
function toAssetDownloadRecord(
  asset: MomentAsset,
  link: Pick<MomentRecording, 'downloadUrl' | 'expiresAt'>,
): AssetDownloadRecord {
  return withoutAbsent<AssetDownloadRecord>({
    asset: toMomentAssetRecord(asset),
    download_url: link.downloadUrl,
    expires_at: timestampToIso(link.expiresAt),
  });
}

/**
 * Without page info the page counts as the last one and the total is the number of moments in this
 * answer, so three moments give a total of 3.
 */
export function parseListMomentsResponse(body: unknown): MomentPage {
  const { moments, pageInfo } = readJson(ListMomentsResponseSchema, body);
  return {
    moments: moments.map(toMomentRecord),
    has_more: pageInfo?.hasMore ?? false,
    total: pageInfo?.total ?? moments.length,
  };
}

export function parseCreateMomentResponse(body: unknown): MomentRecord {
  return toMomentRecord(requireMoment(readJson(CreateMomentResponseSchema, body).moment));
}

export function parseUpdateMomentResponse(body: unknown): MomentRecord {
  return toMomentRecord(requireMoment(readJson(UpdateMomentResponseSchema, body).moment));
}

/**
 * Message fields are undefined when the answer lacks them. Checking here gives create and update a
 * clear error in place of a failed property access in toMomentRecord.
 */
function requireMoment(moment: Moment | undefined): Moment {
  if (!moment) throw new Error('Invalid API response: moment is required');
  return moment;
}

export function parseAddMomentSourceResponse(body: unknown): MomentSourceRecord {
  const { source } = readJson(AddMomentSourceResponseSchema, body);
  if (!source) throw new Error('Invalid API response: source is required');
  return toMomentSourceRecord(source);
}

/** The detail as far as it came along; a payload that lies elsewhere is left for the caller to fetch. */
interface MomentAnswer {
  detail: MomentDetailRecord;
  /**
   * Null when no usable payload came; otherwise it holds either the text or an address to download
   * it from.
   */
  transcript: TranscriptPayloadRecord | null;
  liveSummary: TranscriptPayloadRecord | null;
}

/**
 * The detail is checked first, so a missing moment is reported ahead of any fault in the other
 * parts. Each payload is converted once and used twice: its inline text goes into the detail, and
 * the payload itself is returned so that the caller can still follow an address.
 */
export function parseGetMomentResponse(body: unknown): MomentAnswer {
  const answer = readJson(GetMomentResponseSchema, body);
  const base = toMomentDetailBase(answer.detail);
  const transcript = toTranscriptPayloadRecord(answer.transcript);
  const liveSummary = toTranscriptPayloadRecord(answer.liveSummary);
  // This object does not pass through withoutAbsent: missing parts are null and their keys stay.
  // An empty editableTranscript message is still truthy, so it is converted, and refused for its
  // missing revision.
  const detail = {
    ...base,
    summary_document: answer.document ? toSummaryDocumentRecord(answer.document) : null,
    transcript_text: inlineText(transcript),
    editable_transcript: answer.editableTranscript ? toTranscriptRecord(answer.editableTranscript) : null,
    live_summary_markdown: inlineText(liveSummary),
    recording: toRecordingLinkRecord(answer.recording),
    warnings: toWarningRecords(answer.warnings),
  };
  return { detail, transcript, liveSummary };
}

/**
 * The 'text' check tells the inline form of the payload from the one that has an address. Null
 * therefore does not prove that there is no transcript.
 */
function inlineText(payload: TranscriptPayloadRecord | null): string | null {
  return payload && 'text' in payload ? payload.text : null;
}

/**
 * Here the link is the whole point of the answer, so a missing address throws, whereas a recording
 * without one simply becomes null.
 */
export function parseGetMomentAssetDownloadUrlResponse(body: unknown): AssetDownloadRecord {
  const answer = readJson(GetMomentAssetDownloadURLResponseSchema, body);
  if (!answer.asset || !answer.downloadUrl)
    throw new Error('Invalid API response: asset download is required');
  return toAssetDownloadRecord(answer.asset, answer);
}
