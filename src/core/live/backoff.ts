// How long to wait before a dropped live channel is opened again, and whether that makes sense.

/** Quick attempts before a channel slows down or gives up. */
export const wsMaxFastRetries = 5;

const firstCeilingMs = 1000;
const highestCeilingMs = 30_000;

/** Closed abnormally, service restarts, try again later. */
const retryableCloseCodes = [1006, 1012, 1013];

/**
 * A random share of a ceiling that doubles with each attempt, so that the clients of a restarted service don't all come
 * back at once.
 * @param attempt 0 for the first
 */
export function wsBackoffDelay(attempt: number): number {
  return Math.random() * Math.min(highestCeilingMs, firstCeilingMs * 2 ** attempt);
}

export function isRetryableCloseCode(code: number): boolean {
  return retryableCloseCodes.includes(code);
}

/** Whatever the code says: with another token the channel can be had again. `openApiWebSocket` sees to that token. */
export function isTokenRefusal(closeReason: string): boolean {
  return closeReason.startsWith('AUTH_TOKEN_');
}
