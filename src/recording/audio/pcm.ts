/** What speech recognition wants. A browser that can't do it gives its own rate, and the service is told. */
export const speechSampleRate = 16_000;

/** Samples from -1 to 1 as signed 16-bit numbers, least significant byte first, as the service reads them. */
export function floatToPcm16le(samples: Float32Array): Uint8Array<ArrayBuffer> {
  // Browsers run only on machines that have this order themselves.
  const numbers = new Int16Array(samples.length);
  for (let index = 0; index < samples.length; index++) {
    const sample = samples[index]!;
    if (sample >= 1) numbers[index] = 32_767;
    else if (sample <= -1) numbers[index] = -32_768;
    else numbers[index] = sample * (sample < 0 ? 32_768 : 32_767);
  }
  return new Uint8Array(numbers.buffer);
}
