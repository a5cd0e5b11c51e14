// How much voice a recorded sample holds.
import type { VoiceprintAudioSample } from '../../src/schema/gen/parlevo/v1/hotword_voiceprint_pb';
import { Failure } from '../core/errors';

const frameSeconds = 0.02;
/** Quieter than this (-40 dB) is a room without anyone speaking. */
const voiceLevel = 0.01;
/** With so much voice, a sample can't get better. */
const enoughSeconds = 10;

/** From 0 to 1. Raises when there is nothing to hear, as with a muted microphone. */
export function measureVoice({
  audio,
  encoding,
  sampleRate,
}: Pick<VoiceprintAudioSample, 'audio' | 'encoding' | 'sampleRate'>): number {
  if (encoding !== 'pcm_s16le' || sampleRate < 8000 || sampleRate > 192_000)
    throw new Failure(
      'invalid',
      'VOICEPRINT_SAMPLE_INVALID',
      'A sample is 16-bit PCM sound with 8,000 samples a second or more.',
    );
  const samples = new DataView(audio.buffer, audio.byteOffset, audio.byteLength);
  const frameBytes = 2 * Math.round(sampleRate * frameSeconds);
  let frames = 0;
  for (let start = 0; start + frameBytes <= audio.byteLength; start += frameBytes) {
    let energy = 0;
    for (let at = start; at < start + frameBytes; at += 2)
      energy += (samples.getInt16(at, true) / 32_768) ** 2;
    if (Math.sqrt((2 * energy) / frameBytes) > voiceLevel) frames += 1;
  }
  if (frames === 0)
    throw new Failure(
      'invalid',
      'VOICEPRINT_SAMPLE_SILENT',
      'This recording is silent. Is your microphone muted?',
    );
  return Math.min(1, (frames * frameSeconds) / enoughSeconds);
}
