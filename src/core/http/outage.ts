// The browser tells when the network is back. That the service is, nobody tells: after a call that it could not answer, one
// small question now and then finds out.
import { apiBaseUrl } from '../config/accessors';
import { isWebPage } from '../errors/apiError';
import { abortableDelay } from '../util/abort';

/** Most outages are over in a moment; the longer one lasts, the rarer the question. */
const firstPauseMs = 2000;
const longestPauseMs = 10_000;
const answerWaitMs = 5000;
/** Between two tries of a call that fails while the service answers the question. */
const retryPauseMs = 30_000;

type Listener = () => void;

const returnListeners = new Set<Listener>();
const retryListeners = new Set<Listener>();
let isWatching = false;
let lastRetryAt = -Infinity;

/**
 * Calls back when the service was away and answers again: once for each outage, whatever still fails after it.
 * @returns ends it
 */
export function onServiceReturn(listener: Listener): () => void {
  returnListeners.add(listener);
  return () => void returnListeners.delete(listener);
}

/**
 * For what a view could not read: calls back when the service returns, and seldom while it answers others but fails a call.
 * @returns ends it
 */
export function onTimeToRetry(listener: Listener): () => void {
  retryListeners.add(listener);
  return () => void retryListeners.delete(listener);
}

/** For whoever got no answer from the service. */
export function watchForReturn(): void {
  if (!isWatching) void watch();
}

async function watch(): Promise<void> {
  isWatching = true;
  const wasAway = await untilTimeToRetry();
  isWatching = false;
  lastRetryAt = performance.now();
  for (const listener of [...(wasAway ? returnListeners : []), ...retryListeners]) listener();
}

/** Answers whether the service was away. */
async function untilTimeToRetry(): Promise<boolean> {
  let wasAway = false;
  for (let pauseMs = firstPauseMs; ; pauseMs = Math.min(2 * pauseMs, longestPauseMs)) {
    await abortableDelay(pauseMs);
    if (!(await answers())) wasAway = true;
    else if (wasAway || performance.now() - lastRetryAt > retryPauseMs) return wasAway;
  }
}

async function answers(): Promise<boolean> {
  try {
    const signal = AbortSignal.timeout(answerWaitMs);
    const { ok, headers } = await fetch(`${apiBaseUrl()}/auth/config`, { signal });
    return ok && !isWebPage(headers);
  } catch {
    return false;
  }
}
