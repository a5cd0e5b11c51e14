// Turns a finished recording into MP3.
import { mimeEssence } from '../assets/mimeType';
import { mp3Bitrate, nearestMp3SampleRate } from './mp3Format';

const mp3Type = 'audio/mpeg';
/** An MP3 frame. */
const blockSamples = 1152;
/** About a second and a half of sound; then the page gets its turn. */
const blocksAtOnce = 64;

/** The file under the new name; one that is MP3 already stays as it is. */
export async function convertRecordingToMp3(
  file: File,
  baseName: string,
  signal?: AbortSignal,
): Promise<File> {
  signal?.throwIfAborted();
  const name = `${baseName.replace(/\.[^.]*$/, '')}.mp3`;
  if (mimeEssence(file.type) === mp3Type) return new File([file], name, { type: mp3Type });
  const audio = await decodeRecording(file, signal);
  const channels = Array.from({ length: audio.numberOfChannels }, (_, channel) =>
    audio.getChannelData(channel),
  );
  return new File([await encodeMp3(channels, audio.sampleRate, signal)], name, { type: mp3Type });
}

async function decodeRecording(file: File, signal?: AbortSignal): Promise<AudioBuffer> {
  const context = new AudioContext();
  try {
    const bytes = await file.arrayBuffer();
    signal?.throwIfAborted();
    const audio = await context.decodeAudioData(bytes);
    signal?.throwIfAborted();
    return audio;
  } finally {
    context.close().catch(() => undefined);
  }
}

async function encodeMp3(
  channels: readonly Float32Array[],
  rate: number,
  signal?: AbortSignal,
): Promise<Blob> {
  const inputLength = channels[0]?.length ?? 0;
  if (inputLength === 0 || channels.some(({ length }) => length !== inputLength))
    throw new Error('Audio PCM data is empty or inconsistent');
  if (!Number.isFinite(rate) || rate <= 0) throw new Error('Audio sample rate is invalid');
  signal?.throwIfAborted();

  const outputRate = nearestMp3SampleRate(rate);
  const outputLength = Math.max(1, Math.round((inputLength * outputRate) / rate));
  const { createMp3Encoder } = await import('wasm-media-encoders');
  const encoder = await createMp3Encoder();
  encoder.configure({ channels: 1, sampleRate: outputRate as 48_000, bitrate: mp3Bitrate });
  const parts: Uint8Array<ArrayBuffer>[] = [];

  for (let start = 0, block = 0; start < outputLength; start += blockSamples, block++) {
    signal?.throwIfAborted();
    if (block > 0 && block % blocksAtOnce === 0) await new Promise((resolve) => setTimeout(resolve));
    const samples = new Float32Array(Math.min(blockSamples, outputLength - start));
    for (let index = 0; index < samples.length; index++)
      samples[index] = monoSampleAt(channels, ((start + index) * rate) / outputRate);
    // A view of the encoder's memory, which the next block overwrites.
    parts.push(new Uint8Array(encoder.encode([samples])));
  }
  parts.push(new Uint8Array(encoder.finalize()));
  const blob = new Blob(parts, { type: mp3Type });
  if (blob.size === 0) throw new Error('MP3 encoder produced no audio');
  return blob;
}

/** Between two samples, on the line from one to the other; all channels as one. */
function monoSampleAt(channels: readonly Float32Array[], position: number): number {
  const last = channels[0]!.length - 1;
  const before = Math.min(Math.floor(position), last);
  const after = Math.min(before + 1, last);
  const share = position - before;
  let sum = 0;
  for (const channel of channels) sum += channel[before]! + (channel[after]! - channel[before]!) * share;
  return Math.max(-1, Math.min(1, sum / channels.length));
}
