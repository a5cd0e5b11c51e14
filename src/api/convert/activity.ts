/*
 * Turns the service's answers about activity into plain records: a heatmap by day, and the shares
 * that each function of conversation has in a window of time. Both parsers decode the unknown body
 * against its schema first and then build the record field by field. Numbers out of range within a
 * day are pulled back into it, but a day without its date throws and so fails the whole heatmap.
 * Nothing is kept between calls.
 */
import { clamp } from '../../core/util/numbers';
import { readJson, timestampToIso, toSafeNumber } from '../../schema/codec';
import {
  GetActivityHeatmapResponseSchema,
  GetConversationCompositionResponseSchema,
  type MomentActivityDay,
} from '../../schema/gen/parlevo/v1/activity_pb';
import { ConversationFunction } from '../../schema/gen/userprofile/v1/profile_pb';
import type {
  ActivityDayRecord,
  ActivityHeatmapRecord,
  ConversationCompositionRecord,
} from '../records/activity';
import { requiredNames } from './enumMaps';
import { toWarningRecords, withoutAbsent } from './shared';

/**
 * The top of the scale that a day's intensity is held to: 7 becomes 4, and -1 becomes 0.
 */
const highestIntensity = 4;

/**
 * There is no fallback name here, unlike for feedback in admin.ts, so a function added to the
 * schema needs an entry. The first argument words the refusal and puts in the value at fault.
 */
const conversationFunctionNames = requiredNames(
  (value) => `Invalid API response: conversation function ${value} is required`,
  {
    [ConversationFunction.INFORMATION_ORGANIZATION]: 'information_organization',
    [ConversationFunction.EXPLORATION]: 'exploration',
    [ConversationFunction.DECISION]: 'decision',
    [ConversationFunction.ACTION]: 'action',
    [ConversationFunction.RELATIONSHIP_EMOTION]: 'relationship_emotion',
  },
);

function toActivityDay({
  day,
  momentCount,
  recordingSeconds,
  intensity,
}: MomentActivityDay): ActivityDayRecord {
  if (!day) throw new Error('Invalid API response: activity day is required');
  // A negative count or duration becomes 0 instead of costing the user his whole heatmap.
  return {
    day,
    moment_count: Math.max(0, momentCount),
    recording_seconds: Math.max(0, recordingSeconds),
    intensity: clamp(intensity, 0, highestIntensity),
  };
}

export function parseGetActivityHeatmapResponse(body: unknown): ActivityHeatmapRecord {
  const answer = readJson(GetActivityHeatmapResponseSchema, body);
  return {
    time_zone: answer.timeZone,
    days: answer.days.map(toActivityDay),
    active_days: answer.activeDays,
    total_recording_seconds: toSafeNumber(answer.totalRecordingSeconds, 'total_recording_seconds'),
    longest_streak: answer.longestStreak,
  };
}

/** Null for a month without conversations. */
export function parseGetConversationCompositionResponse(body: unknown): ConversationCompositionRecord | null {
  const { composition, generatedAt, warnings } = readJson(GetConversationCompositionResponseSchema, body);
  // Only a missing composition gives null. One that is present without any shares still gives a
  // record, with an empty list.
  if (!composition) return null;
  return withoutAbsent<ConversationCompositionRecord>({
    window_started_at: timestampToIso(composition.windowStartedAt),
    window_ended_at: timestampToIso(composition.windowEndedAt),
    function_shares: composition.functionShares.map((share) => ({
      function: conversationFunctionNames(share.function),
      percent: share.percent,
      duration_ms: toSafeNumber(share.durationMs, 'conversation duration_ms'),
    })),
    expression_duration_ms: toSafeNumber(composition.expressionDurationMs, 'expression_duration_ms'),
    generated_at: timestampToIso(generatedAt),
    warnings: toWarningRecords(warnings),
  });
}
