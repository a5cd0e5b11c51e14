// Users, invite codes and feedback, as the administration console reads them.
import { readJson, requiredTimestampToIso, timestampToIso, toSafeId, toSafeNumber } from '../../schema/codec';
import {
  AdminCreateInviteCodesResponseSchema,
  AdminImpersonateResponseSchema,
  AdminListFeedbackResponseSchema,
  AdminListInviteCodesResponseSchema,
  AdminListUsersResponseSchema,
  AdminRevokeInviteCodeResponseSchema,
  AdminUpdateFeedbackResponseSchema,
  FeedbackCategory,
  FeedbackStatus,
  SubmitFeedbackResponseSchema,
  type AdminUserSummary,
  type Feedback,
  type InviteCode,
} from '../../schema/gen/parlevo/v1/admin_pb';
import type {
  AdminUserPage,
  AdminUserRecord,
  FeedbackPage,
  FeedbackRecord,
  ImpersonationRecord,
  InviteCodePage,
  InviteCodeRecord,
} from '../records/admin';
import { toUserRecord } from './account';
import { defaultedNames } from './enumMaps';
import { withoutAbsent } from './shared';

/**
 * The first argument is the name for whatever the map doesn't list, so an unknown category reads
 * as OTHER and doesn't make the list of feedback fail.
 */
const feedbackCategoryNames = defaultedNames('OTHER', {
  [FeedbackCategory.BUG]: 'BUG',
  [FeedbackCategory.EXPERIENCE]: 'EXPERIENCE',
  [FeedbackCategory.FEATURE]: 'FEATURE',
});

/**
 * NEW is the fallback and therefore has no entry of its own. A status added to the schema would
 * read as NEW until it is listed here.
 */
const feedbackStatusNames = defaultedNames('NEW', {
  [FeedbackStatus.HANDLING]: 'HANDLING',
  [FeedbackStatus.DONE]: 'DONE',
  [FeedbackStatus.WONTFIX]: 'WONTFIX',
});

/** Id 0 stands for nobody. */
function optionalId(id: bigint): number | undefined {
  // An unset 64-bit id is decoded as 0n. An invite that nobody has used thus has usedBy 0n and
  // gets no used_by, while 42n goes through toSafeId.
  return id === 0n ? undefined : toSafeId(id);
}

/**
 * Phone, email and avatar turn from '' into undefined, while the username stays even if empty. The
 * time of creation is required; a user who was never active simply has no last_active_at.
 */
function toAdminUserRecord(user: AdminUserSummary): AdminUserRecord {
  return withoutAbsent<AdminUserRecord>({
    id: toSafeId(user.id),
    username: user.username,
    phone: user.phone || undefined,
    email: user.email || undefined,
    avatar_url: user.avatarUrl || undefined,
    created_at: requiredTimestampToIso(user.createdAt),
    moment_count: user.momentCount,
    last_active_at: timestampToIso(user.lastActiveAt),
  });
}

/**
 * No state is worked out here. Whether an invite is used, expired or revoked has to be read from
 * used_at, expires_at and revoked_at, each of which may be missing.
 */
function toInviteCodeRecord(invite: InviteCode): InviteCodeRecord {
  return withoutAbsent<InviteCodeRecord>({
    code: invite.code,
    note: invite.note,
    created_by: optionalId(invite.createdBy),
    created_at: requiredTimestampToIso(invite.createdAt),
    expires_at: timestampToIso(invite.expiresAt),
    used_by: optionalId(invite.usedBy),
    used_at: timestampToIso(invite.usedAt),
    revoked_at: timestampToIso(invite.revokedAt),
  });
}

/**
 * Serves the administrators' list as well as the answers to submitting and updating, so feedback
 * has the same shape everywhere. Texts that the sender or the handler may leave out become
 * undefined when empty; the content and the username stay as they came.
 */
function toFeedbackRecord(feedback: Feedback): FeedbackRecord {
  return withoutAbsent<FeedbackRecord>({
    id: toSafeId(feedback.id),
    user_id: optionalId(feedback.userId),
    username: feedback.username,
    phone: feedback.phone || undefined,
    category: feedbackCategoryNames(feedback.category),
    content: feedback.content,
    contact: feedback.contact || undefined,
    diagnostic_trace_id: feedback.diagnosticTraceId || undefined,
    page: feedback.page || undefined,
    app_version: feedback.appVersion || undefined,
    client_info: feedback.clientInfo || undefined,
    status: feedbackStatusNames(feedback.status),
    created_at: requiredTimestampToIso(feedback.createdAt),
    handled_by: optionalId(feedback.handledBy),
    handled_at: timestampToIso(feedback.handledAt),
    handle_note: feedback.handleNote || undefined,
  });
}

export function parseAdminListUsersResponse(body: unknown): AdminUserPage {
  const { users, pageInfo } = readJson(AdminListUsersResponseSchema, body);
  // The total counts all users, not just this page. If the answer has no page info, the length of
  // the page stands in: 20 users then give a total of 20. A total of 0 that was really sent is
  // kept, since ?? replaces only null and undefined.
  return { users: users.map(toAdminUserRecord), total: pageInfo?.total ?? users.length };
}

export function parseAdminImpersonateResponse(body: unknown): ImpersonationRecord {
  const answer = readJson(AdminImpersonateResponseSchema, body);
  // An unset token is decoded as '', so the falsy test covers both. The user needs no check here
  // because toUserRecord throws for a missing one.
  if (!answer.accessToken) throw new Error('Invalid API response: access token is required');
  return {
    access_token: answer.accessToken,
    expires_in: toSafeNumber(answer.expiresIn, 'expires_in'),
    user: toUserRecord(answer.user),
  };
}

export function parseAdminListInviteCodesResponse(body: unknown): InviteCodePage {
  const { codes, pageInfo } = readJson(AdminListInviteCodesResponseSchema, body);
  // Falls back to the length of the page in the same way as the list of users.
  return { codes: codes.map(toInviteCodeRecord), total: pageInfo?.total ?? codes.length };
}

export function parseAdminCreateInviteCodesResponse(body: unknown): InviteCodeRecord[] {
  // An answer without codes gives an empty array and no error, so a caller that needs a code has
  // to look at the length.
  return readJson(AdminCreateInviteCodesResponseSchema, body).codes.map(toInviteCodeRecord);
}

export function parseAdminRevokeInviteCodeResponse(body: unknown): InviteCodeRecord {
  const { code } = readJson(AdminRevokeInviteCodeResponseSchema, body);
  // Message fields are undefined when absent, so this has to come before the conversion, which
  // reads the code's properties straight away.
  if (!code) throw new Error('Invalid API response: invite code is required');
  return toInviteCodeRecord(code);
}

export function parseAdminListFeedbackResponse(body: unknown): FeedbackPage {
  const { items, pageInfo } = readJson(AdminListFeedbackResponseSchema, body);
  return { items: items.map(toFeedbackRecord), total: pageInfo?.total ?? items.length };
}

/**
 * Submitting and updating answer with different messages that both carry one feedback, so they
 * share the check in requireFeedback.
 */
export function parseSubmitFeedbackResponse(body: unknown): FeedbackRecord {
  return requireFeedback(readJson(SubmitFeedbackResponseSchema, body).feedback);
}

export function parseAdminUpdateFeedbackResponse(body: unknown): FeedbackRecord {
  return requireFeedback(readJson(AdminUpdateFeedbackResponseSchema, body).feedback);
}

function requireFeedback(feedback: Feedback | undefined): FeedbackRecord {
  if (!feedback) throw new Error('Invalid API response: feedback is required');
  return toFeedbackRecord(feedback);
}
