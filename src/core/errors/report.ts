// Tells the service about failures that nothing else handles, without letting a failure loop flood it.
import { api } from '../http/api';
import { currentPagePath } from './currentPage';
import { lastTraceId } from './traceLog';

type ReportLevel = 'error' | 'fatal';

const maxReportsPerPageLoad = 20;
/** A failure that repeats faster is one failure. */
const sameMessagePauseMs = 10_000;

let sentReports = 0;
const lastSentAt = new Map<string, number>();

/** Reports in the background; never raises. */
export function reportRuntimeError(failure: unknown, level: ReportLevel = 'error'): void {
  const isError = failure instanceof Error;
  const message = isError ? failure.message : String(failure);
  if (!message || !shouldReportRuntimeError(message)) return;
  const report = {
    level,
    message,
    stack: (isError && failure.stack) || '',
    diagnostic_trace_id: lastTraceId(),
    page: currentPagePath(true),
  };
  // Without a network the REST client may not even load: reported in turn, that would go round in a circle.
  api.reportClientError(report).catch(() => undefined);
}

/** Whether a report with this message may go out now; an allowed one counts. */
function shouldReportRuntimeError(message: string): boolean {
  const now = Date.now();
  if (sentReports >= maxReportsPerPageLoad) return false;
  if (now - (lastSentAt.get(message) ?? -Infinity) < sameMessagePauseMs) return false;
  lastSentAt.set(message, now);
  sentReports += 1;
  return true;
}

/** Called once, at start-up. */
export function installGlobalErrorReporters(): void {
  addEventListener('error', (event) => reportRuntimeError(event.error ?? event.message));
  addEventListener('unhandledrejection', (event) => reportRuntimeError(event.reason));
}
