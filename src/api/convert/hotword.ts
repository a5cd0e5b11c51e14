/*
 * Reads API answers about hotwords into snake_case records. A body first goes through readJson
 * with its response schema, and toHotwordRecord then renames the fields. Create and update pass
 * through requireHotword in between, because their single message may be unset, while a list is
 * mapped directly.
 */
import { readJson, timestampToIso } from '../../schema/codec';
import {
  CreateUserHotwordResponseSchema,
  ListUserHotwordsResponseSchema,
  UpdateUserHotwordResponseSchema,
  type UserHotword,
} from '../../schema/gen/parlevo/v1/hotword_voiceprint_pb';
import type { HotwordRecord } from '../records/hotword';
import { withoutAbsent } from './shared';

/**
 * An entry without an id throws, so one such entry fails the whole list. An empty linked relation
 * becomes undefined and its key is dropped, while phrase and etag are kept even when empty.
 */
export function toHotwordRecord(hotword: UserHotword): HotwordRecord {
  if (!hotword.hotwordId) throw new Error('Invalid API response: hotword_id is required');
  return withoutAbsent<HotwordRecord>({
    hotword_id: hotword.hotwordId,
    phrase: hotword.phrase,
    etag: hotword.etag,
    created_at: timestampToIso(hotword.createdAt),
    updated_at: timestampToIso(hotword.updatedAt),
    linked_relation_id: hotword.linkedRelationId || undefined,
  });
}

export function parseListUserHotwordsResponse(body: unknown): HotwordRecord[] {
  return readJson(ListUserHotwordsResponseSchema, body).hotwords.map(toHotwordRecord);
}

export function parseCreateUserHotwordResponse(body: unknown): HotwordRecord {
  return requireHotword(readJson(CreateUserHotwordResponseSchema, body).hotword);
}

export function parseUpdateUserHotwordResponse(body: unknown): HotwordRecord {
  return requireHotword(readJson(UpdateUserHotwordResponseSchema, body).hotword);
}

function requireHotword(hotword: UserHotword | undefined): HotwordRecord {
  if (!hotword) throw new Error('Invalid API response: hotword is required');
  return toHotwordRecord(hotword);
}
