// Plain sound as the recogniser takes it: mono, 16 bit, little-endian.
import { Failure } from '../core/errors';

export const sampleRate = 16_000;
export const bytesPerSecond = sampleRate * 2;

/** A copy: only there do they surely begin where 16-bit numbers may begin. */
export function toSamples(pcm: Uint8Array): Int16Array {
  return new Int16Array(new Uint8Array(pcm).buffer, 0, pcm.length >> 1);
}

/** Each new sample is the average of the time that it stands for, so that high tones don't come back as low ones. */
export function createResampler(inputRate: number): (input: Float32Array) => Int16Array {
  const step = inputRate / sampleRate;
  let sum = 0;
  let summed = 0;
  return (input) => {
    const output = new Int16Array(Math.ceil(input.length / step) + 1);
    let count = 0;
    for (const value of input) {
      let left = 1;
      while (summed + left >= step) {
        const part = step - summed;
        const average = (sum + value * part) / step;
        output[count++] = Math.max(-1, Math.min(1, average)) * 32767;
        left -= part;
        sum = 0;
        summed = 0;
      }
      sum += value * left;
      summed += left;
    }
    return output.subarray(0, count);
  };
}

/** Reads sound as clients send it (16 bit, mono, of any rate) as the recogniser wants it. */
export function pcmReader(inputRate: number): (audio: Uint8Array) => Uint8Array {
  if (inputRate < 8000 || inputRate > 192_000)
    throw new Failure('invalid', 'SAMPLE_RATE_INVALID', 'Sound needs 8,000 to 192,000 samples a second.');
  if (inputRate === sampleRate) return (audio) => audio;
  const resample = createResampler(inputRate);
  return (audio) => {
    const pcm = resample(Float32Array.from(toSamples(audio), (sample) => sample / 32_768));
    return new Uint8Array(pcm.buffer, pcm.byteOffset, pcm.byteLength);
  };
}
