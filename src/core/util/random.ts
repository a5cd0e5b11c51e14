// Random ids that also work on a page served over plain http, where `crypto.randomUUID` is missing.

/** Two lower-case hexadecimal digits a byte, never all zero. */
export function randomHex(byteCount: number): string {
  return toHex(randomBytes(byteCount));
}

/** A random UUID (version 4). */
export function randomId(): string {
  const bytes = randomBytes(16);
  bytes[6] = (bytes[6]! & 0x0f) | 0x40;
  bytes[8] = (bytes[8]! & 0x3f) | 0x80;
  const hex = toHex(bytes);
  return [hex.slice(0, 8), hex.slice(8, 12), hex.slice(12, 16), hex.slice(16, 20), hex.slice(20)].join('-');
}

function randomBytes(count: number): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(count);
  do crypto.getRandomValues(bytes);
  while (bytes.every((byte) => byte === 0));
  return bytes;
}

function toHex(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
