import { appVersion } from '../config/accessors';
import { currentPagePath } from './currentPage';
import { lastTraceId } from './traceLog';

/** What helps to find a user's problem in the service's records; sent with feedback. */
export interface DiagnosticsContext {
  /** Of the latest failed request; empty when none failed. */
  diagnostic_trace_id: string;
  page: string;
  app_version: string;
  client_info: string;
}

export function diagnosticsContext(): DiagnosticsContext {
  return {
    diagnostic_trace_id: lastTraceId(),
    page: currentPagePath(true),
    app_version: appVersion(),
    client_info: globalThis.navigator?.userAgent ?? '',
  };
}
