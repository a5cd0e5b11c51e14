// What the service proposes to remember, and what became of the proposals that the user accepted.
import type { HotwordRecord } from './hotword';
import type { ProfileRelationRecord, RelationRoleRecord } from './profile';
import type { SpeakerSubjectName, WarningRecord } from './shared';
import type { TodoRecord, TodoSourceTask } from './todo';
import type { VoiceprintRecord } from './voiceprint';

export type SuggestionKind =
  | 'profile_relation'
  | 'user_hotword'
  | 'user_todo'
  | 'profile_relation_edge'
  | 'schedule_event'
  | 'voiceprint'
  | 'profile_goal';

type SuggestionAction = 'create' | 'merge_into_resource';
type SuggestionProducer = 'kg' | 'summary';
type SuggestionResolutionReason = 'alias' | 'misspelling' | 'restatement' | 'same_source_object';
type EvidenceSource =
  | 'unknown'
  | 'chat'
  | 'parlevo_moment'
  | 'lisbora_reading'
  | 'manual'
  | 'parlevo_profile_goal'
  | 'parlevo_profile_relation';

export interface SuggestionEvidenceRecord {
  source?: EvidenceSource;
  external_id: string;
  occurred_at?: string;
}

export interface RelationSuggestion {
  person_name: string;
  aliases: string[];
  roles: RelationRoleRecord[];
  reciprocal_roles: RelationRoleRecord[];
  description?: string;
}

export interface TodoSuggestion {
  title: string;
  content?: string;
  due_at?: string;
  assignee_display_name?: string;
  source_task?: TodoSourceTask;
}

export interface RelationEdgeSuggestion {
  from_person_name: string;
  to_person_name: string;
  description?: string;
}

export interface ScheduleSuggestion {
  title: string;
  notes?: string;
  start_at?: string;
  location?: string;
}

/** Where the voice was heard. */
export interface VoiceprintOccurrence {
  moment_id: number;
  speaker_id: string;
  speaking_ms: number;
  segment_count: number;
  sample_text?: string;
  occurred_at?: string;
}

export interface VoiceprintSuggestion {
  suggested_display_name: string;
  speaker_subject: SpeakerSubjectName;
  /** The known voice that it would be added to. */
  merge_target_display_name?: string;
  /** At least one. */
  occurrences: VoiceprintOccurrence[];
}

/** What is proposed: one of these at most, usually but not always the one of the suggestion's kind. */
export interface SuggestionPayload {
  relation?: RelationSuggestion;
  hotword?: { phrase: string };
  todo?: TodoSuggestion;
  relation_edge?: RelationEdgeSuggestion;
  schedule_event?: ScheduleSuggestion;
  voiceprint?: VoiceprintSuggestion;
  goal?: { title: string; description?: string };
}

export interface SuggestionRecord extends SuggestionPayload {
  suggestion_id: string;
  kind: SuggestionKind;
  dedupe_key: string;
  score: number;
  mention_count: number;
  producers: SuggestionProducer[];
  evidence: SuggestionEvidenceRecord[];
  first_suggested_at?: string;
  updated_at?: string;
  etag: string;
  action?: SuggestionAction;
  /** What it would be merged into. */
  target_resource_id?: string;
  resolution_reason?: SuggestionResolutionReason;
}

export interface RefreshedSuggestions {
  suggestions: SuggestionRecord[];
  refreshed_at?: string;
  warnings: WarningRecord[];
}

/** With the one thing that was made of it, as far as the client shows it. */
export interface AcceptedSuggestionRecord {
  suggestion_id: string;
  created_hotwords: HotwordRecord[];
  relation?: ProfileRelationRecord;
  hotword?: HotwordRecord;
  todo?: TodoRecord;
  voiceprint?: VoiceprintRecord;
}

export type SuggestionSkipReason =
  | 'unknown'
  | 'already_accepted'
  | 'dismissed'
  | 'resource_exists'
  | 'stale_etag'
  | 'limit_exceeded'
  | 'resource_missing'
  | 'input_required'
  | 'sample_unusable';

export interface SkippedSuggestionRecord {
  suggestion_id: string;
  reason?: SuggestionSkipReason;
}

export interface AcceptSuggestionsResultRecord {
  accepted: AcceptedSuggestionRecord[];
  skipped: SkippedSuggestionRecord[];
}
