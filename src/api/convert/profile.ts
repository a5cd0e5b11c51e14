// The user's profile, goals and relations.
import { readJson, timestampToIso } from '../../schema/codec';
import {
  GetProfileResponseSchema,
  ListProfileGoalsResponseSchema,
  ListProfileRelationsResponseSchema,
  MergeProfileRelationsResponseSchema,
  ProfileGoalSchema,
  ProfileGoalStatus,
  ProfileRelationSchema,
  ProfileResourceOrigin,
  type GetProfileResponse,
  type ProfileGoal,
  type ProfileRelation,
} from '../../schema/gen/parlevo/v1/profile_pb';
import {
  ParlevoInferredGoalKind,
  ParlevoProfileFactTemporalMode,
  ParlevoProfileRelationType,
  type ParlevoProfileFact,
  type ParlevoProfileRelationRole,
  type ParlevoProfileThought,
  type ParlevoUserProfile,
  type ProfileEvidence,
} from '../../schema/gen/userprofile/v1/profile_pb';
import type {
  ProfileEvidenceRecord,
  ProfileFactRecord,
  ProfileGoalPage,
  ProfileGoalRecord,
  ProfileRecord,
  ProfileRelationPage,
  ProfileRelationRecord,
  ProfileThoughtRecord,
  RelationRoleRecord,
  ThoughtGroupRecord,
} from '../records/profile';
import { defaultedNames, listedNames } from './enumMaps';
import { toWarningRecords, withoutAbsent } from './shared';

/**
 * A goal without a kind gets the name 'unspecified', so the record's kind is filled in even when
 * the service sends none.
 */
const goalKindNames = defaultedNames('unspecified', {
  [ParlevoInferredGoalKind.ONE_TIME]: 'one_time',
  [ParlevoInferredGoalKind.HABIT]: 'habit',
  [ParlevoInferredGoalKind.MILESTONE]: 'milestone',
});

/**
 * There is no fallback name here: a goal without a status yields undefined, and
 * toProfileGoalRecord leaves the key out.
 */
const goalStatusNames = listedNames({
  [ProfileGoalStatus.ACTIVE]: 'active',
  [ProfileGoalStatus.COMPLETED]: 'completed',
  [ProfileGoalStatus.PAUSED]: 'paused',
});

const relationTypeNames = defaultedNames('unspecified', {
  [ParlevoProfileRelationType.COLLABORATOR]: 'collaborator',
  [ParlevoProfileRelationType.COLLEAGUE]: 'colleague',
  [ParlevoProfileRelationType.FRIEND]: 'friend',
  [ParlevoProfileRelationType.FAMILY]: 'family',
  [ParlevoProfileRelationType.MENTOR]: 'mentor',
  [ParlevoProfileRelationType.SPOUSE]: 'spouse',
  [ParlevoProfileRelationType.OTHER]: 'other',
});

/**
 * UNSPECIFIED is listed like the other modes, so an unset mode still gets a name. A number outside
 * the list, such as 99, has none and the key is dropped from the fact.
 */
const temporalModeNames = listedNames({
  [ParlevoProfileFactTemporalMode.UNSPECIFIED]: 'unspecified',
  [ParlevoProfileFactTemporalMode.STABLE]: 'stable',
  [ParlevoProfileFactTemporalMode.CURRENT]: 'current',
  [ParlevoProfileFactTemporalMode.HISTORICAL]: 'historical',
});

/**
 * Goals and relations share these names. An origin that is not listed leaves the record without
 * one.
 */
const memoryOriginNames = listedNames({
  [ProfileResourceOrigin.KG_INFERRED]: 'kg_inferred',
  [ProfileResourceOrigin.USER_CREATED]: 'user_created',
});

/**
 * The id is the one field a goal must have. A body of just { goalId: 'g' } gives goal_id 'g', an
 * empty title, kind 'unspecified' and progress_current 0, with every other key left out. Since
 * lists and the profile map goals through here, one goal without an id fails the whole answer.
 */
function toProfileGoalRecord(goal: ProfileGoal): ProfileGoalRecord {
  if (!goal.goalId) throw new Error('Invalid API response: goal_id is required');
  // Content is a nested message that may be missing, so each read of it needs its own fallback.
  // Current progress is kept at 0, while a target of 0 is treated as no target.
  return withoutAbsent<ProfileGoalRecord>({
    goal_id: goal.goalId,
    title: goal.content?.title ?? '',
    description: goal.content?.description || undefined,
    kind: goalKindNames(goal.content?.kind ?? ParlevoInferredGoalKind.UNSPECIFIED),
    status: goalStatusNames(goal.status),
    progress_current: goal.progressCurrent,
    progress_target: goal.progressTarget || undefined,
    progress_unit: goal.progressUnit || undefined,
    etag: goal.etag || undefined,
    origin: memoryOriginNames(goal.origin),
  });
}

/**
 * The type is filled in even when unset; the custom type appears only if it has text. It serves
 * both the roles and the reciprocal roles of a relation.
 */
export function toRelationRoleRecord(role: ParlevoProfileRelationRole): RelationRoleRecord {
  return withoutAbsent<RelationRoleRecord>({
    type: relationTypeNames(role.type),
    custom_type: role.customType || undefined,
  });
}

/**
 * A relation may have several roles, and the first also fills the record's own type and
 * custom_type. With a single role of type OTHER and customType 'coach', the record says type
 * 'other' and custom_type 'coach' and repeats the pair in roles. Without roles the type is
 * 'unspecified' and custom_type is left out. The order of roles therefore matters.
 */
export function toProfileRelationRecord(relation: ProfileRelation): ProfileRelationRecord {
  if (!relation.relationId) throw new Error('Invalid API response: relation_id is required');
  const roles = relation.roles.map(toRelationRoleRecord);
  return withoutAbsent<ProfileRelationRecord>({
    relation_id: relation.relationId,
    person_name: relation.personName,
    type: roles[0]?.type ?? 'unspecified',
    custom_type: roles[0]?.custom_type,
    description: relation.description || undefined,
    roles,
    aliases: relation.aliases,
    reciprocal_roles: relation.reciprocalRoles.map(toRelationRoleRecord),
    etag: relation.etag || undefined,
    origin: memoryOriginNames(relation.origin),
  });
}

/** Goals and relations are the answer's own: those inside the profile can't be edited. */
function toProfileRecord(profile: ParlevoUserProfile | undefined, answer: GetProfileResponse): ProfileRecord {
  // The profile message may be missing while the answer around it is valid. Both names are then
  // undefined, and the fallbacks below give empty lists and zero counts, so callers can loop over
  // the lists without a check.
  const { overview, thoughts } = profile ?? {};
  // A thought can come in the flat timeline and inside a group; both go through toThoughtRecord
  // and have the same shape. The groups need a withoutAbsent of their own for their optional
  // headline, as the outer call is given the finished list.
  return withoutAbsent<ProfileRecord>({
    positioning: overview?.positioning || undefined,
    fact_count: overview?.factCount ?? 0,
    thought_topics:
      thoughts?.topics.map(({ name, score, mentionCount }) => ({
        name,
        score,
        mention_count: mentionCount,
      })) ?? [],
    thought_source_record_count: thoughts?.sourceRecordCount ?? 0,
    thoughts: thoughts?.timeline.map(toThoughtRecord) ?? [],
    thought_groups:
      thoughts?.groups.map((group) =>
        withoutAbsent<ThoughtGroupRecord>({
          group_id: group.groupId,
          name: group.name,
          headline: group.headline || undefined,
          thoughts: group.thoughts.map(toThoughtRecord),
        }),
      ) ?? [],
    fact_categories:
      profile?.factCategories.map(({ categoryId, name, facts }) => ({
        category_id: categoryId,
        name,
        facts: facts.map(toFactRecord),
      })) ?? [],
    goals: answer.goals.map(toProfileGoalRecord),
    relations: answer.relations.map(toProfileRelationRecord),
    profile_etag: answer.profileEtag,
    generated_at: timestampToIso(answer.generatedAt),
    warnings: toWarningRecords(answer.warnings),
  });
}

/**
 * Id, topic and content are kept even when empty, and no field is required here. Headline, time
 * and quote lose their keys when unset.
 */
function toThoughtRecord(thought: ParlevoProfileThought): ProfileThoughtRecord {
  return withoutAbsent<ProfileThoughtRecord>({
    thought_id: thought.thoughtId,
    topic: thought.topic,
    headline: thought.headline || undefined,
    content: thought.content,
    occurred_at: timestampToIso(thought.occurredAt),
    quote: thought.quote || undefined,
    evidence: thought.evidence.map(toEvidenceRecord),
  });
}

/**
 * Like a thought, a fact is not refused for missing fields. Evidence is an empty list when none
 * was sent, so that key stays.
 */
function toFactRecord(fact: ParlevoProfileFact): ProfileFactRecord {
  return withoutAbsent<ProfileFactRecord>({
    fact_id: fact.factId,
    title: fact.title,
    content: fact.content,
    headline: fact.headline || undefined,
    quote: fact.quote || undefined,
    evidence: fact.evidence.map(toEvidenceRecord),
    occurred_at: timestampToIso(fact.occurredAt),
    temporal_mode: temporalModeNames(fact.temporalMode),
  });
}

/**
 * Thoughts and facts share this shape. Just the external id is sure to be there; time and quote
 * depend on what was sent.
 */
function toEvidenceRecord(evidence: ProfileEvidence): ProfileEvidenceRecord {
  return withoutAbsent<ProfileEvidenceRecord>({
    external_id: evidence.externalId,
    occurred_at: timestampToIso(evidence.occurredAt),
    quote: evidence.quote || undefined,
  });
}

/**
 * The whole answer is passed along with the profile, because goals, relations, etag, generation
 * time and warnings lie beside the profile rather than in it.
 */
export function parseGetProfileResponse(body: unknown): ProfileRecord {
  const answer = readJson(GetProfileResponseSchema, body);
  return toProfileRecord(answer.profile, answer);
}

/**
 * The body is the goal itself, with no response message around it.
 */
export function parseProfileGoal(body: unknown): ProfileGoalRecord {
  return toProfileGoalRecord(readJson(ProfileGoalSchema, body));
}

/**
 * Without page info there is no next token and no further page. An unusable goal throws, so a
 * caller never gets a page with entries silently missing.
 */
export function parseListProfileGoalsResponse(body: unknown): ProfileGoalPage {
  const { goals, pageInfo } = readJson(ListProfileGoalsResponseSchema, body);
  return {
    items: goals.map(toProfileGoalRecord),
    nextPageToken: pageInfo?.nextPageToken ?? '',
    hasMore: pageInfo?.hasMore ?? false,
  };
}

/**
 * Expects a bare relation. parseMergeProfileRelationsResponse also relies on this as its second
 * way to read a body.
 */
export function parseProfileRelation(body: unknown): ProfileRelationRecord {
  return toProfileRelationRecord(readJson(ProfileRelationSchema, body));
}

/**
 * Follows the same paging rules as the goal list, with relations that each need an id.
 */
export function parseListProfileRelationsResponse(body: unknown): ProfileRelationPage {
  const { relations, pageInfo } = readJson(ListProfileRelationsResponseSchema, body);
  return {
    items: relations.map(toProfileRelationRecord),
    nextPageToken: pageInfo?.nextPageToken ?? '',
    hasMore: pageInfo?.hasMore ?? false,
  };
}

/** A service may also answer with the merged relation itself. */
export function parseMergeProfileRelationsResponse(body: unknown): ProfileRelationRecord {
  // A bare relation read with this schema simply has no relation field, which selects the second
  // reading.
  const { relation } = readJson(MergeProfileRelationsResponseSchema, body);
  // The fallback reads the untouched body again with the relation schema. A body of { relationId:
  // 'p' } succeeds that way, and one that fits neither form is refused for its missing
  // relation_id.
  return relation ? toProfileRelationRecord(relation) : parseProfileRelation(body);
}
