// Records a few sentences as plain sound, by which the service recognises a voice.
import { openBlockSource, type BlockSource } from '../audio/blockSource';
import { loudnessOf } from '../audio/loudness';
import { floatToPcm16le, speechSampleRate } from '../audio/pcm';
import { stopTracks } from '../audio/stopTracks';

/** What the service takes in one call. */
const mostBytes = 4.5 * 1024 * 1024;

export interface VoiceSample {
  /** Mono, 16 bit, least significant byte first. */
  pcm: Uint8Array<ArrayBuffer>;
  sample_rate: number;
  duration_sec: number;
}

export interface VoiceCapture {
  /** Of sound that has come; the clock is a little ahead of it. */
  readonly seconds: number;
  stop(): VoiceSample;
  cancel(): void;
}

/** @param onLevel gets the loudness of each block, from 0 to 1 */
export async function captureVoiceSample(onLevel: (level: number) => void): Promise<VoiceCapture> {
  const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
  const blocks: Uint8Array<ArrayBuffer>[] = [];
  let byteCount = 0;
  let heardSamples = 0;
  let source: BlockSource;

  function takeBlock(samples: Float32Array): void {
    heardSamples += samples.length;
    if (byteCount >= mostBytes) return;
    const block = floatToPcm16le(samples);
    blocks.push(block);
    byteCount += block.length;
    onLevel(loudnessOf(samples));
  }

  try {
    source = openBlockSource(microphone, { sampleRate: speechSampleRate, onBlock: takeBlock });
  } catch {
    stopTracks(microphone);
    throw new Error('AudioContext unsupported');
  }

  function cancel(): void {
    source.close();
    stopTracks(microphone);
  }
  return {
    get seconds() {
      return heardSamples / source.sampleRate;
    },
    cancel,
    stop() {
      cancel();
      const sampleRate = Math.round(source.sampleRate || speechSampleRate);
      const pcm = new Uint8Array(byteCount);
      let end = 0;
      for (const block of blocks) {
        pcm.set(block, end);
        end += block.length;
      }
      return { pcm, sample_rate: sampleRate, duration_sec: byteCount / 2 / sampleRate };
    },
  };
}
