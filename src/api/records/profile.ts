// What the service has learned about the user from all moments, with the goals and relations that the user edits.
import type { CursorPageWithMore, WarningRecord } from './shared';

/** Whether the service concluded it from the moments or the user wrote it. */
type MemoryOrigin = 'kg_inferred' | 'user_created';

export type GoalKind = 'unspecified' | 'one_time' | 'habit' | 'milestone';
export type GoalStatus = 'active' | 'completed' | 'paused';

export interface ProfileGoalRecord {
  goal_id: string;
  title: string;
  description?: string;
  kind: GoalKind;
  status?: GoalStatus;
  progress_current: number;
  progress_target?: number;
  progress_unit?: string;
  /** Without one the goal can't be changed. */
  etag?: string;
  origin?: MemoryOrigin;
}

export type RelationType =
  'unspecified' | 'collaborator' | 'colleague' | 'friend' | 'family' | 'mentor' | 'spouse' | 'other';

export interface RelationRoleRecord {
  type: RelationType;
  /** In the user's words, for the type "other". */
  custom_type?: string;
}

export interface ProfileRelationRecord {
  relation_id: string;
  person_name: string;
  /** The first of the roles. */
  type: RelationType;
  custom_type?: string;
  description?: string;
  /** What the person is to the user. */
  roles: RelationRoleRecord[];
  aliases: string[];
  /** What the user is to the person. */
  reciprocal_roles: RelationRoleRecord[];
  /** Without one the relation can't be changed. */
  etag?: string;
  origin?: MemoryOrigin;
}

export type ProfileGoalPage = CursorPageWithMore<ProfileGoalRecord>;
export type ProfileRelationPage = CursorPageWithMore<ProfileRelationRecord>;

/** Where the service read something. */
export interface ProfileEvidenceRecord {
  external_id: string;
  occurred_at?: string;
  quote?: string;
}

export interface ProfileThoughtRecord {
  thought_id: string;
  topic: string;
  headline?: string;
  content: string;
  occurred_at?: string;
  quote?: string;
  evidence: ProfileEvidenceRecord[];
}

export interface ThoughtGroupRecord {
  group_id: string;
  name: string;
  headline?: string;
  thoughts: ProfileThoughtRecord[];
}

export interface ThoughtTopicRecord {
  name: string;
  score: number;
  mention_count: number;
}

type FactTemporalMode = 'unspecified' | 'stable' | 'current' | 'historical';

export interface ProfileFactRecord {
  fact_id: string;
  title: string;
  content: string;
  headline?: string;
  quote?: string;
  evidence: ProfileEvidenceRecord[];
  occurred_at?: string;
  temporal_mode?: FactTemporalMode;
}

export interface FactCategoryRecord {
  category_id: string;
  name: string;
  facts: ProfileFactRecord[];
}

export interface ProfileRecord {
  /** One sentence on who the user is. */
  positioning?: string;
  fact_count: number;
  thought_topics: ThoughtTopicRecord[];
  thought_source_record_count: number;
  /** In order of time. */
  thoughts: ProfileThoughtRecord[];
  thought_groups: ThoughtGroupRecord[];
  fact_categories: FactCategoryRecord[];
  /** The first page of them, like the relations. */
  goals: ProfileGoalRecord[];
  relations: ProfileRelationRecord[];
  /** Another one means that the service has learned something. */
  profile_etag: string;
  generated_at?: string;
  warnings: WarningRecord[];
}
