// The operations for what the user sets up: words and voices to recognise, dictation, the look of the client.
import { skinIds } from '../core/ui/skinIds';
import { randomId } from '../core/util/random';
import { SpeakerSubjectSchema } from '../schema/gen/common/v1/common_pb';
import { ThemeAppearanceSchema } from '../schema/gen/parlevo/v1/theme_pb';
import { toBase64 } from './base64';
import { dictationSceneToProto, parseDictationCapabilities } from './convert/dictation';
import {
  parseCreateUserHotwordResponse,
  parseListUserHotwordsResponse,
  parseUpdateUserHotwordResponse,
} from './convert/hotword';
import { parseListThemesResponse, parseUpdateMyThemeSettingsResponse } from './convert/theme';
import {
  parseListVoiceprintsResponse,
  parseRegisterVoiceprintResponse,
  parseSetVoiceprintSubjectResponse,
} from './convert/voiceprint';
import { operations } from './operations';
import type { DictationCapabilitiesRecord, DictationScene } from './records/dictation';
import type { HotwordRecord } from './records/hotword';
import type { ThemeAppearance, ThemeCatalogRecord, ThemeSettingsRecord } from './records/theme';
import type { VoiceprintRecord } from './records/voiceprint';
import { request, toWireEnum, toWireEnumName } from './request';

/**
 * Awaits the answer before it parses it, and catches nothing: a failed request, or an answer that
 * the parser refuses, rejects the caller's promise. The other operations here do the same.
 */
export async function getDictationCapabilities(): Promise<DictationCapabilitiesRecord> {
  return parseDictationCapabilities(await request(operations.getDictationCapabilities));
}

/** How well a dictation went. What was said stays with the user. */
interface DictationFeedback {
  session_id: string;
  scene: DictationScene;
  /** The user preferred the words as heard to the polished text. */
  reverted_to_raw: boolean;
  /** Characters that the user changed. */
  edit_distance: number;
  /**
   * Each timing may be missing by itself, but the object has to be there, since
   * submitDictationFeedback reads its fields without a check.
   */
  metrics: {
    first_partial_ms?: number;
    raw_final_ms?: number;
    first_refine_token_ms?: number;
    e2e_ms?: number;
  };
}

export async function submitDictationFeedback(feedback: DictationFeedback): Promise<void> {
  const { metrics } = feedback;
  // The fields are copied one by one from snake_case to camelCase, so a field added to
  // DictationFeedback goes out only once it's named here too. A timing that wasn't measured stays
  // undefined and doesn't turn into 0.
  const message = {
    sessionId: feedback.session_id,
    scene: dictationSceneToProto(feedback.scene),
    revertedToRaw: feedback.reverted_to_raw,
    editDistance: feedback.edit_distance,
    metrics: {
      firstPartialMs: metrics.first_partial_ms,
      rawFinalMs: metrics.raw_final_ms,
      firstRefineTokenMs: metrics.first_refine_token_ms,
      e2eMs: metrics.e2e_ms,
    },
  };
  await request(operations.submitDictationFeedback, { message });
}

export async function listHotwords(): Promise<HotwordRecord[]> {
  return parseListUserHotwordsResponse(await request(operations.listHotwords));
}

/**
 * Passes the key on as it is and makes up none, unlike registerVoiceprint: whoever wants to repeat
 * a failed call as the same one has to choose a key and give it both times.
 */
export async function createHotword(phrase: string, idempotencyKey?: string): Promise<HotwordRecord> {
  const message = { phrase, idempotencyKey };
  return parseCreateUserHotwordResponse(await request(operations.createHotword, { message }));
}

export async function updateHotword(
  hotwordId: string,
  phrase: string,
  expectedEtag: string,
): Promise<HotwordRecord> {
  // The id stands both in the message and in the path, so the two must come from the same
  // argument. The etag is that of the hotword as the caller last read it.
  const message = { hotwordId, phrase, expectedEtag };
  return parseUpdateUserHotwordResponse(
    await request(operations.updateHotword, { path: { hotword_id: hotwordId }, message }),
  );
}

/**
 * There's no message here, so the etag travels in the query. The answer is dropped: a promise that
 * resolves is the only sign of success.
 */
export async function deleteHotword(hotwordId: string, expectedEtag: string): Promise<void> {
  await request(operations.deleteHotword, {
    path: { hotword_id: hotwordId },
    query: { expected_etag: expectedEtag },
  });
}

export async function listVoiceprints(): Promise<VoiceprintRecord[]> {
  return parseListVoiceprintsResponse(await request(operations.listVoiceprints));
}

interface VoiceSample {
  /** 16 bits, little-endian, one channel. */
  pcm: Uint8Array;
  /**
   * Sent beside the bytes as given, neither checked nor used to resample, so it must be the rate
   * at which pcm was recorded. At 16000, one second is 16000 × 2 = 32000 bytes, which base64
   * lengthens to about 43000 characters.
   */
  sample_rate: number;
  sample_label?: string;
  /** Without one, a second try may register the voice twice. */
  idempotency_key?: string;
}

/** A new voice, or one more sample of a known one. */
type VoiceprintSample = VoiceSample &
  ({ display_name: string; subject: 'self' | 'other' } | { merge_into_feature_id: string });

export async function registerVoiceprint(sample: VoiceprintSample): Promise<VoiceprintRecord> {
  // The key 'subject' alone tells the two forms apart: with it, the name and subject of a new
  // voice go out, without it the id to merge into, trimmed. A missing idempotency key is made up
  // anew at each call, so two calls without one don't look like the same request.
  const body = {
    audio_sample: {
      audio: toBase64(sample.pcm),
      encoding: 'pcm_s16le',
      sample_rate: sample.sample_rate,
    },
    sample_label: sample.sample_label ?? '',
    idempotency_key: sample.idempotency_key ?? randomId(),
    ...('subject' in sample
      ? {
          display_name: sample.display_name,
          subject: toWireEnumName(SpeakerSubjectSchema, sample.subject),
        }
      : { merge_into_feature_id: sample.merge_into_feature_id.trim() }),
  };
  return parseRegisterVoiceprintResponse(await request(operations.registerVoiceprint, { body }));
}

export async function setVoiceprintSubject(
  featureId: string,
  subject: 'self' | 'other',
): Promise<VoiceprintRecord> {
  const body = { subject: toWireEnumName(SpeakerSubjectSchema, subject) };
  return parseSetVoiceprintSubjectResponse(
    await request(operations.setVoiceprintSubject, { path: { feature_id: featureId }, body }),
  );
}

export async function deleteVoiceprint(featureId: string): Promise<void> {
  await request(operations.deleteVoiceprint, { path: { feature_id: featureId } });
}

/** The skins that both the service and this build know, and the user's choice. */
export async function listThemes(): Promise<ThemeCatalogRecord> {
  const message = { supportedThemeIds: [...skinIds] };
  return parseListThemesResponse(await request(operations.listThemes, { message }));
}

/** Changes only what is given. */
export async function updateThemeSettings(settings: {
  theme_id?: string;
  appearance?: ThemeAppearance;
}): Promise<ThemeSettingsRecord> {
  // toWireEnum is called even when no appearance is given, so it has to accept undefined. A
  // default put in here would overwrite the user's choice whenever only theme_id changes.
  const message = {
    themeId: settings.theme_id,
    appearance: toWireEnum(ThemeAppearanceSchema, settings.appearance),
  };
  return parseUpdateMyThemeSettingsResponse(await request(operations.updateThemeSettings, { message }));
}
