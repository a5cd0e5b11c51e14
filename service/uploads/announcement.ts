// What clients tell about a file before they send it.

/** An upload that was begun and never ended is dropped after this; clients keep what they could not send as long. */
export const unfinishedLifeMs = 30 * 24 * 60 * 60 * 1000;

/** SHA-256 in hexadecimal, in either case. */
export function isDigest(text: string): boolean {
  return /^[0-9a-f]{64}$/i.test(text);
}

/** Types travel in headers later; what could not is replaced. */
export function mimeTypeOr(text: string, fallback: string): string {
  return /^[\w.+-]+\/[\w.+-]+(;[ -~]*)?$/.test(text) ? text : fallback;
}
