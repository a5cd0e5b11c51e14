/** What a dictated text is for; the service words it accordingly. */
export type DictationScene = 'note' | 'query' | 'wechat' | 'email';

export interface DictationCapabilitiesRecord {
  max_duration_ms: number;
  /** 0: the service takes no dictation. */
  max_audio_frame_bytes: number;
  supported_scenes: DictationScene[];
  supported_encodings: string[];
  refine_available: boolean;
  translate_available: boolean;
  /** Codes of the languages that are understood, in recordings as well. */
  spoken_languages: string[];
}
