import type { DictationCapabilitiesRecord, DictationScene } from '../../api/records/dictation';
import { api } from '../../core/http/api';
import { onSessionReset } from '../../core/session/generation';

export const dictationEncoding = 'pcm_s16le';

let cached: Promise<DictationCapabilitiesRecord | undefined> | undefined;

/**
 * Asked once a session. Without an answer, or while the service still fetches its speech models, there is no dictation
 * until the next view asks again.
 */
export function cachedDictationCapabilities(): Promise<DictationCapabilitiesRecord | undefined> {
  cached ??= api
    .getDictationCapabilities()
    .catch(() => undefined)
    .then((answer) => {
      if (!answer?.supported_scenes.length) cached = undefined;
      return answer;
    });
  return cached;
}

onSessionReset(() => {
  cached = undefined;
});

export function canDictate(
  capabilities: DictationCapabilitiesRecord | undefined,
  scene: DictationScene,
): capabilities is DictationCapabilitiesRecord {
  return (
    capabilities !== undefined &&
    capabilities.supported_scenes.includes(scene) &&
    capabilities.supported_encodings.includes(dictationEncoding)
  );
}
