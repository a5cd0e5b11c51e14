// The latest failed requests that the service can look up by their trace id. Kept for this page load only, across
// sign-outs too: a crash report and feedback name the newest one.
import { currentPagePath } from './currentPage';

export interface FailedRequestTrace {
  trace_id: string;
  status?: number;
  code: string;
  message: string;
  /** Milliseconds since the Unix epoch. */
  at: number;
  page: string;
}

const maxTraces = 20;
/** Oldest first. */
const traces: FailedRequestTrace[] = [];

export function recordFailedRequestTrace(entry: Omit<FailedRequestTrace, 'at' | 'page'>): void {
  if (!entry.trace_id) return;
  traces.push({ ...entry, at: Date.now(), page: currentPagePath() });
  if (traces.length > maxTraces) traces.shift();
}

/** Empty before the first failure. */
export function lastTraceId(): string {
  return traces.at(-1)?.trace_id ?? '';
}
