// How much the user recorded day by day, and what the conversations of a month were for.
import type { WarningRecord } from './shared';

export interface ActivityDayRecord {
  /** As in 2026-03-14, in the time zone of the heatmap. */
  day: string;
  moment_count: number;
  recording_seconds: number;
  /** 0 to 4. */
  intensity: number;
}

export interface ActivityHeatmapRecord {
  time_zone: string;
  /** Days without moments may be missing. */
  days: ActivityDayRecord[];
  active_days: number;
  total_recording_seconds: number;
  /** Days in a row. */
  longest_streak: number;
}

export type ConversationFunction =
  'information_organization' | 'exploration' | 'decision' | 'action' | 'relationship_emotion';

export interface FunctionShareRecord {
  function: ConversationFunction;
  percent: number;
  duration_ms: number;
}

export interface ConversationCompositionRecord {
  window_started_at?: string;
  window_ended_at?: string;
  function_shares: FunctionShareRecord[];
  /** How long the user spoke. */
  expression_duration_ms: number;
  generated_at?: string;
  warnings: WarningRecord[];
}
