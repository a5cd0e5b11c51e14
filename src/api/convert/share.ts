/*
 * Turns the service's answers about share links into plain records, one for a link just made and
 * one for what the link shows. Both parsers decode the body against its schema first, then throw
 * if a part that the record can't do without is missing. Other gaps become absent fields, through
 * `withoutAbsent`.
 */
import { readJson, timestampToIso, toSafeId } from '../../schema/codec';
import {
  CreateShareResponseSchema,
  GetShareResponseSchema,
  type SharedMoment,
  type SharedMomentSource,
} from '../../schema/gen/parlevo/v1/share_pb';
import type {
  SharedMomentRecord,
  SharedMomentSourceRecord,
  ShareLinkRecord,
  ShareViewRecord,
} from '../records/share';
import { momentTypeNames, sourceTypeNames } from './moment';
import { withoutAbsent } from './shared';
import { toSummaryDocumentRecord } from './summaryDocument';

export function parseCreateShareResponse(body: unknown): ShareLinkRecord {
  const { token, url, expiresAt } = readJson(CreateShareResponseSchema, body);
  // An empty token or url counts as missing here, just like one that was never sent.
  if (!token || !url) throw new Error('Invalid API response: share token/url is required');
  return withoutAbsent<ShareLinkRecord>({ token, url, expires_at: timestampToIso(expiresAt) });
}

export function parseGetShareResponse(body: unknown): ShareViewRecord {
  const answer = readJson(GetShareResponseSchema, body);
  if (!answer.moment) throw new Error('Invalid API response: share moment is required');
  // `withoutAbsent` drops undefined but keeps null, so `summary_document` is there even when no
  // document was shared.
  return withoutAbsent<ShareViewRecord>({
    channel: answer.channel || 'link',
    moment: toSharedMomentRecord(answer.moment),
    summary_document: answer.document ? toSummaryDocumentRecord(answer.document) : null,
    expires_at: timestampToIso(answer.expiresAt),
    created_at: timestampToIso(answer.createdAt),
  });
}

function toSharedMomentRecord(moment: SharedMoment): SharedMomentRecord {
  // A duration of 0 or less counts as unknown and is left out, while an empty title stays.
  return withoutAbsent<SharedMomentRecord>({
    id: toSafeId(moment.id),
    title: moment.title,
    type: momentTypeNames(moment.type),
    duration_sec: moment.durationSec > 0 ? moment.durationSec : undefined,
    summary: moment.summary || undefined,
    occurred_at: timestampToIso(moment.occurredAt),
    sources: moment.sources.map(toSharedSourceRecord),
  });
}

function toSharedSourceRecord(source: SharedMomentSource): SharedMomentSourceRecord {
  // Empty text and a size of 0 both turn into undefined and so vanish from the record.
  return withoutAbsent<SharedMomentSourceRecord>({
    type: sourceTypeNames(source.type),
    text: source.text || undefined,
    mime_type: source.mimeType || undefined,
    size_bytes: Number(source.sizeBytes) || undefined,
  });
}
