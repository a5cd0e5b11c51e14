/** Samples from -1 to 1 as signed 16-bit numbers, least significant byte first, as the service reads them. */
export function floatToPcm16le(samples: Float32Array): Uint8Array<ArrayBuffer> {
  const bytes = new DataView(new ArrayBuffer(samples.length * 2));
  for (let index = 0; index < samples.length; index++) {
    const sample = Math.max(-1, Math.min(1, samples[index]!));
    bytes.setInt16(index * 2, sample < 0 ? sample * 32_768 : sample * 32_767, true);
  }
  return new Uint8Array(bytes.buffer);
}
