// The conversations of the memory chat. The answer to a question comes as a stream, which reads its own events.
import { readJson, timestampToIso } from '../../schema/codec';
import { MemorySource } from '../../schema/gen/common/v1/common_pb';
import {
  GetProfileChatSessionMessagesResponseSchema,
  ListProfileChatSessionsResponseSchema,
  ProfileChatRole,
  type ProfileChatMessage,
  type ProfileChatReference,
  type ProfileChatSession,
} from '../../schema/gen/parlevo/v1/profile_chat_pb';
import type {
  ChatAnswerReference,
  ChatMessagePage,
  ChatMessageRecord,
  ChatSessionPage,
  ChatSessionRecord,
} from '../records/chat';
import { twoValuedNames } from './enumMaps';
import { withoutAbsent } from './shared';

/**
 * Any role other than USER, an unspecified or newly added one included, reads as 'assistant', so
 * an unfamiliar number never puts words in the user's mouth.
 */
const chatRoleNames = twoValuedNames(ProfileChatRole.USER, 'user', 'assistant');

function toChatSessionRecord(session: ProfileChatSession): ChatSessionRecord {
  // An empty id throws here, and because the list parser maps over its sessions, a single session
  // without an id makes the whole page fail.
  if (!session.sessionId) throw new Error('Invalid API response: session_id is required');
  return withoutAbsent<ChatSessionRecord>({
    session_id: session.sessionId,
    title: session.title,
    message_count: session.messageCount,
    created_at: timestampToIso(session.createdAt),
    updated_at: timestampToIso(session.updatedAt),
  });
}

function toChatMessageRecord(message: ProfileChatMessage): ChatMessageRecord {
  return withoutAbsent<ChatMessageRecord>({
    message_id: message.messageId,
    role: chatRoleNames(message.role),
    content: message.content,
    references: message.references.map(toChatReference),
    created_at: timestampToIso(message.createdAt),
  });
}

export function toChatReference({ source, externalId, content }: ProfileChatReference): ChatAnswerReference {
  // Both conditions must hold before a link to a moment is given. Fifteen digits at most keep the
  // number below Number.MAX_SAFE_INTEGER, which has sixteen, so Number('123456789012345') is
  // exact. With '12a', an empty id or another source, moment_id is left out and external_id still
  // carries the text.
  const isMoment = source === MemorySource.PARLEVO_MOMENT && /^\d{1,15}$/.test(externalId);
  return withoutAbsent<ChatAnswerReference>({
    external_id: externalId,
    content,
    moment_id: isMoment ? Number(externalId) : undefined,
  });
}

export function parseListProfileChatSessionsResponse(body: unknown): ChatSessionPage {
  const { sessions, pageInfo } = readJson(ListProfileChatSessionsResponseSchema, body);
  // An answer without page info gives the empty token, so callers get a string in either case.
  return { sessions: sessions.map(toChatSessionRecord), next_page_token: pageInfo?.nextPageToken ?? '' };
}

export function parseGetProfileChatSessionMessagesResponse(body: unknown): ChatMessagePage {
  const { session, messages, pageInfo } = readJson(GetProfileChatSessionMessagesResponseSchema, body);
  // A missing session becomes null and the messages are still returned, but a session that is
  // present without its id throws.
  return {
    session: session ? toChatSessionRecord(session) : null,
    messages: messages.map(toChatMessageRecord),
    next_page_token: pageInfo?.nextPageToken ?? '',
  };
}
