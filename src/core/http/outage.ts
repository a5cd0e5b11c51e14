// The browser tells when the network is back. That the service is, nobody tells: after a call that it could not answer, one
// small question now and then finds out, and raises the same event for all who wait for it.
import { apiBaseUrl } from '../config/accessors';
import { isWebPage } from '../errors/apiError';

/** Most outages are over in a moment; the longer one lasts, the rarer the question. */
const firstPauseMs = 2000;
const longestPauseMs = 10_000;
/** One that comes sooner after the last belongs to it: the service may answer this question, and never that call. */
const calmMs = 60_000;
const answerWaitMs = 5000;

let isWatching = false;
let pauseMs = firstPauseMs;
let returnedAt = -Infinity;

export function watchForReturn(): void {
  if (isWatching) return;
  isWatching = true;
  if (performance.now() - returnedAt > calmMs) pauseMs = firstPauseMs;
  setTimeout(ask, pauseMs);
}

async function ask(): Promise<void> {
  pauseMs = Math.min(2 * pauseMs, longestPauseMs);
  if (!(await answers())) {
    setTimeout(ask, pauseMs);
    return;
  }
  isWatching = false;
  returnedAt = performance.now();
  dispatchEvent(new Event('online'));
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
