/*
 * Converts voiceprint responses into records, for the list, register and set-subject calls. All
 * three parsers read the body with readJson and end in toVoiceprintRecord, which insists on a
 * feature id. The two that answer with a single voiceprint first go through requireVoiceprint,
 * since that field may be missing.
 */
import { readJson, timestampToIso } from '../../schema/codec';
import {
  ListVoiceprintsResponseSchema,
  RegisterVoiceprintResponseSchema,
  SetVoiceprintSubjectResponseSchema,
  VoiceprintStatus,
  type VoiceprintFeature,
} from '../../schema/gen/parlevo/v1/hotword_voiceprint_pb';
import type { VoiceprintRecord } from '../records/voiceprint';
import { twoValuedNames } from './enumMaps';
import { finiteNumber, speakerSubjectName, withoutAbsent } from './shared';

const voiceprintStatusNames = twoValuedNames(VoiceprintStatus.DELETED, 'deleted', 'active');

/**
 * Each score falls back to 0 when finiteNumber gives no value, so a 0 in the record can mean
 * either a real zero or no usable number. The subject name is stored as it comes, including
 * 'unspecified', which transcript segments leave out.
 */
export function toVoiceprintRecord(voiceprint: VoiceprintFeature): VoiceprintRecord {
  if (!voiceprint.featureId) throw new Error('Invalid API response: feature_id is required');
  return withoutAbsent<VoiceprintRecord>({
    feature_id: voiceprint.featureId,
    display_name: voiceprint.displayName,
    sample_label: voiceprint.sampleLabel,
    sample_count: voiceprint.sampleCount,
    quality_score: finiteNumber(voiceprint.qualityScore) ?? 0,
    match_threshold: finiteNumber(voiceprint.matchThreshold) ?? 0,
    status: voiceprintStatusNames(voiceprint.status),
    subject: speakerSubjectName(voiceprint),
    created_at: timestampToIso(voiceprint.createdAt),
    updated_at: timestampToIso(voiceprint.updatedAt),
  });
}

/**
 * An empty list gives an empty array, but one entry without a feature id makes the whole call
 * throw.
 */
export function parseListVoiceprintsResponse(body: unknown): VoiceprintRecord[] {
  return readJson(ListVoiceprintsResponseSchema, body).voiceprints.map(toVoiceprintRecord);
}

export function parseRegisterVoiceprintResponse(body: unknown): VoiceprintRecord {
  return requireVoiceprint(readJson(RegisterVoiceprintResponseSchema, body).voiceprint);
}

export function parseSetVoiceprintSubjectResponse(body: unknown): VoiceprintRecord {
  return requireVoiceprint(readJson(SetVoiceprintSubjectResponseSchema, body).voiceprint);
}

/**
 * Checks for the message before its id, so the error tells a response with no voiceprint from a
 * voiceprint with no feature_id.
 */
function requireVoiceprint(voiceprint: VoiceprintFeature | undefined): VoiceprintRecord {
  if (!voiceprint) throw new Error('Invalid API response: voiceprint is required');
  return toVoiceprintRecord(voiceprint);
}
