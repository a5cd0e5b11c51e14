/*
 * Gives the shape of a known voice: its names, sample figures and state, and whose voice it is.
 */
import type { SpeakerSubjectName } from './shared';

/** A voice that the transcription recognises. */
export interface VoiceprintRecord {
  feature_id: string;
  display_name: string;
  sample_label: string;
  sample_count: number;
  quality_score: number;
  match_threshold: number;
  status: 'active' | 'deleted';
  subject: SpeakerSubjectName;
  created_at?: string;
  updated_at?: string;
}
