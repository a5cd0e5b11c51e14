/*
 * Translates dictation data between the wire schema and the app's records, in both directions. An
 * answer with the capabilities is parsed by readJson and copied into snake_case names, its scene
 * numbers turned into words and unlisted ones dropped; on the way out, the word of a scene becomes
 * its enum number again.
 */
import { readJson } from '../../schema/codec';
import { DictationScene } from '../../schema/gen/dictation/v1/dictation_pb';
import { DictationCapabilitiesSchema } from '../../schema/gen/parlevo/v1/dictation_pb';
import type { DictationCapabilitiesRecord, DictationScene as SceneName } from '../records/dictation';
import { filteredNames } from './enumMaps';

const dictationSceneNames = filteredNames({
  [DictationScene.NOTE]: 'note',
  [DictationScene.QUERY]: 'query',
  [DictationScene.WECHAT]: 'wechat',
  [DictationScene.EMAIL]: 'email',
});

/**
 * Works because each scene's word is the enum member's name in lower case: 'note' becomes 'NOTE'
 * and then DictationScene.NOTE. The cast is needed since toUpperCase returns a plain string, and
 * it lets the compiler check the names against the enum.
 */
export function dictationSceneToProto(scene: SceneName): DictationScene {
  return DictationScene[scene.toUpperCase() as Uppercase<SceneName>];
}

export function parseDictationCapabilities(body: unknown): DictationCapabilitiesRecord {
  const capabilities = readJson(DictationCapabilitiesSchema, body);
  return {
    max_duration_ms: capabilities.maxDurationMs,
    max_audio_frame_bytes: capabilities.maxAudioFrameBytes,
    supported_scenes: dictationSceneNames(capabilities.supportedScenes),
    supported_encodings: capabilities.supportedEncodings,
    refine_available: capabilities.refineAvailable,
    translate_available: capabilities.translateAvailable,
    spoken_languages: capabilities.spokenLanguages,
  };
}
