// The operations for what the service has learned about the user: profile, goals, relations, activity, past chats.
import { userTimeZone } from '../core/time/zones';
import { ProfileGoalStatusSchema } from '../schema/gen/parlevo/v1/profile_pb';
import {
  ParlevoInferredGoalKindSchema,
  ParlevoProfileRelationTypeSchema,
} from '../schema/gen/userprofile/v1/profile_pb';
import { parseGetActivityHeatmapResponse, parseGetConversationCompositionResponse } from './convert/activity';
import {
  parseGetProfileChatSessionMessagesResponse,
  parseListProfileChatSessionsResponse,
} from './convert/chat';
import {
  parseGetProfileResponse,
  parseListProfileGoalsResponse,
  parseListProfileRelationsResponse,
  parseMergeProfileRelationsResponse,
  parseProfileGoal,
  parseProfileRelation,
} from './convert/profile';
import { operations } from './operations';
import { cursorQuery } from './paging';
import type { ActivityHeatmapRecord, ConversationCompositionRecord } from './records/activity';
import type { ChatMessagePage, ChatSessionPage } from './records/chat';
import type {
  GoalKind,
  GoalStatus,
  ProfileGoalPage,
  ProfileGoalRecord,
  ProfileRecord,
  ProfileRelationPage,
  ProfileRelationRecord,
  RelationRoleRecord,
} from './records/profile';
import { request, toWireEnum } from './request';

/**
 * The zone is read anew at each call, so a user who travels gets the profile by the zone of the
 * moment and not by that of the first load.
 */
export async function getProfile(): Promise<ProfileRecord> {
  return parseGetProfileResponse(
    await request(operations.getProfile, { query: { time_zone: userTimeZone() } }),
  );
}

/**
 * Fetches a single page per call; the caller holds the token and decides whether to go on.
 * Relations, chat sessions and chat messages work the same way, unlike getRunTranscript in
 * moments.ts, which joins the pages itself.
 */
export async function listProfileGoals(pageToken?: string): Promise<ProfileGoalPage> {
  const query = cursorQuery({ page_token: pageToken });
  return parseListProfileGoalsResponse(await request(operations.listProfileGoals, { query }));
}

export async function listProfileRelations(pageToken?: string): Promise<ProfileRelationPage> {
  const query = cursorQuery({ page_token: pageToken });
  return parseListProfileRelationsResponse(await request(operations.listProfileRelations, { query }));
}

/**
 * Serves both creation and replacement, so on an update the optional fields matter as much as the
 * required ones: leaving out `description` is a wish to have none.
 */
export interface GoalInput {
  title: string;
  description?: string;
  kind: GoalKind;
  status?: GoalStatus;
  progress_current?: number;
  progress_target?: number;
  progress_unit?: string;
}

/**
 * No key is made up here, unlike in createMoment. A caller that may repeat the call has to choose
 * a key and pass the same one each time.
 */
export async function createProfileGoal(
  input: GoalInput,
  idempotencyKey?: string,
): Promise<ProfileGoalRecord> {
  const message = { ...goalFields(input), idempotencyKey };
  return parseProfileGoal(await request(operations.createProfileGoal, { message }));
}

/** Replaces the whole goal: what is absent is emptied. */
export async function updateProfileGoal(
  goalId: string,
  input: GoalInput,
  expectedEtag: string,
): Promise<ProfileGoalRecord> {
  // The id goes into the path and into the message. There is no update mask, and that is what sets
  // this call apart from updateProfileGoalState, which sends the same PATCH to the same path.
  const message = { goalId, ...goalFields(input), expectedEtag };
  return parseProfileGoal(
    await request(operations.updateProfileGoal, { path: { goal_id: goalId }, message }),
  );
}

/**
 * Title, description and kind are nested under `content`, while status and progress lie flat
 * beside it. That split lets a change of state travel without any content.
 */
function goalFields(input: GoalInput) {
  return {
    content: {
      title: input.title,
      description: input.description,
      kind: toWireEnum(ParlevoInferredGoalKindSchema, input.kind),
    },
    ...goalStateFields(input),
  };
}

/**
 * The keys must keep the field names of the schema, because changedFields copies them into the
 * update mask as they stand. Renaming one here would change the path that is sent.
 */
export type GoalState = Pick<GoalInput, 'status' | 'progress_current' | 'progress_target' | 'progress_unit'>;

/** Changes only what the patch holds. */
export async function updateProfileGoalState(
  goalId: string,
  patch: GoalState,
  expectedEtag: string,
): Promise<ProfileGoalRecord> {
  const message = {
    goalId,
    ...goalStateFields(patch),
    expectedEtag,
    // Progress 0 leaves no trace in the body; the mask tells it from a progress that stays.
    updateMask: { paths: changedFields(patch) },
  };
  return parseProfileGoal(
    await request(operations.updateProfileGoalState, { path: { goal_id: goalId }, message }),
  );
}

/**
 * Undefined counts as not mentioned, while 0 and the empty string count as changes. The patch {
 * status: undefined, progress_current: 0, progress_unit: '' } gives ['progress_current',
 * 'progress_unit'].
 */
function changedFields(patch: GoalState): string[] {
  // Whatever keys the object has at run time end up in the mask, also those that the type does not
  // know. Pass an object with the state fields alone, not a whole GoalInput held in a variable, or
  // `title` would be named as changed too.
  return Object.entries(patch).flatMap(([field, value]) => (value === undefined ? [] : [field]));
}

/**
 * Shared by the whole replacement and the partial change, so both spell the state alike. An absent
 * field stays undefined here; whether that means emptied or untouched is decided by the mask that
 * the caller adds or leaves out.
 */
function goalStateFields(state: GoalState) {
  return {
    status: toWireEnum(ProfileGoalStatusSchema, state.status),
    progressCurrent: state.progress_current,
    progressTarget: state.progress_target,
    progressUnit: state.progress_unit,
  };
}

/**
 * A DELETE carries no body here, so the etag travels as a query parameter and under its schema
 * name, `expected_etag`, while the updates put it into the message as `expectedEtag`.
 */
export async function deleteProfileGoal(goalId: string, expectedEtag: string): Promise<void> {
  await request(operations.deleteProfileGoal, {
    path: { goal_id: goalId },
    query: { expected_etag: expectedEtag },
  });
}

export interface RelationInput {
  person_name: string;
  roles: RelationRoleRecord[];
  reciprocal_roles?: RelationRoleRecord[];
  aliases?: string[];
  description?: string;
}

/**
 * As with goals, the idempotency key is passed on as it comes, and none is made when it is
 * missing.
 */
export async function createProfileRelation(
  input: RelationInput,
  idempotencyKey?: string,
): Promise<ProfileRelationRecord> {
  const message = { ...relationFields(input), idempotencyKey };
  return parseProfileRelation(await request(operations.createProfileRelation, { message }));
}

/**
 * Goes out as a PUT without a mask, so give the relation in full and not just the fields that
 * changed. There is no counterpart to updateProfileGoalState for relations.
 */
export async function updateProfileRelation(
  relationId: string,
  input: RelationInput,
  expectedEtag: string,
): Promise<ProfileRelationRecord> {
  const message = { relationId, ...relationFields(input), expectedEtag };
  return parseProfileRelation(
    await request(operations.updateProfileRelation, { path: { relation_id: relationId }, message }),
  );
}

function relationFields(input: RelationInput) {
  return {
    personName: input.person_name,
    roles: toRelationRoleMessages(input.roles),
    reciprocalRoles: toRelationRoleMessages(input.reciprocal_roles),
    aliases: input.aliases,
    description: input.description,
    // The person's names are to be recognised in the next recording.
    syncHotwords: true,
  };
}

/**
 * The default lets an absent `reciprocal_roles` pass through as an empty list, so relationFields
 * need not check for it.
 */
function toRelationRoleMessages(roles: readonly RelationRoleRecord[] = []) {
  // The free text belongs to the type `other` alone and is trimmed: ' Coach ' becomes 'Coach'.
  // With another type, a text left over from an earlier choice is dropped instead of being sent
  // along.
  return roles.map(({ type, custom_type: customType }) => ({
    type: toWireEnum(ParlevoProfileRelationTypeSchema, type),
    customType: type === 'other' ? customType?.trim() : undefined,
  }));
}

export async function deleteProfileRelation(relationId: string, expectedEtag: string): Promise<void> {
  await request(operations.deleteProfileRelation, {
    path: { relation_id: relationId },
    query: { expected_etag: expectedEtag },
  });
}

/** The target takes over the names of the others, which then are gone. The etag is the target's. */
export async function mergeProfileRelations(
  targetRelationId: string,
  sourceRelationIds: string[],
  expectedEtag: string,
): Promise<ProfileRelationRecord> {
  // The path of this call has no part for an id, so the target is named in the message, next to
  // the sources.
  const message = { targetRelationId, sourceRelationIds, expectedEtag };
  return parseMergeProfileRelationsResponse(await request(operations.mergeProfileRelations, { message }));
}

/** Days as in 2026-03-14, both included. */
export async function getActivityHeatmap(range: {
  time_zone?: string;
  start_day?: string;
  end_day?: string;
}): Promise<ActivityHeatmapRecord> {
  // This is a GET, yet it takes a message: its row has the form `messageQuery`, which makes the
  // parameters from the message. Hence the camelCase names here, where getConversationComposition
  // below writes its query by hand in snake_case.
  const message = { timeZone: range.time_zone, startDay: range.start_day, endDay: range.end_day };
  return parseGetActivityHeatmapResponse(await request(operations.getActivityHeatmap, { message }));
}

/** Null for a month without conversations. The month reads like 2026-03. */
export async function getConversationComposition({
  month,
  time_zone,
}: {
  month: string;
  time_zone: string;
}): Promise<ConversationCompositionRecord | null> {
  const query = { month, time_zone };
  return parseGetConversationCompositionResponse(
    await request(operations.getConversationComposition, { query }),
  );
}

export async function listChatSessions(pageToken?: string): Promise<ChatSessionPage> {
  const query = cursorQuery({ page_token: pageToken });
  return parseListProfileChatSessionsResponse(await request(operations.listChatSessions, { query }));
}

/**
 * The token continues the list of messages within one session, so keep it together with the
 * session id that it came with.
 */
export async function getChatSessionMessages(
  sessionId: string,
  pageToken?: string,
): Promise<ChatMessagePage> {
  return parseGetProfileChatSessionMessagesResponse(
    await request(operations.getChatSessionMessages, {
      path: { session_id: sessionId },
      query: cursorQuery({ page_token: pageToken }),
    }),
  );
}

/**
 * No etag is asked for, unlike with goals and relations: the session is deleted whatever was added
 * to it since the caller last read it.
 */
export async function deleteChatSession(sessionId: string): Promise<void> {
  await request(operations.deleteChatSession, { path: { session_id: sessionId } });
}
