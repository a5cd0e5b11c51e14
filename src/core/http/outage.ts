// The browser tells when the network is back. That the service is, nobody tells: after a call that it could not answer, one
// small question now and then finds out, and raises the same event for all who wait for it.
import { apiBaseUrl } from '../config/accessors';
import { isWebPage } from '../errors/apiError';

const pauseMs = 10_000;
const answerWaitMs = 5000;

let watching: ReturnType<typeof setInterval> | undefined;

export function watchForReturn(): void {
  watching ??= setInterval(async () => {
    if (!watching || !(await answers())) return;
    clearInterval(watching);
    watching = undefined;
    dispatchEvent(new Event('online'));
  }, pauseMs);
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
