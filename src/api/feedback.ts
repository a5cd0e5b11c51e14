// What reaches the developers: feedback that users write, and failures that the client reports by itself.
import { diagnosticsContext } from '../core/errors/diagnostics';
import { errorReportHttp } from '../core/http/clients';
import { FeedbackCategorySchema } from '../schema/gen/parlevo/v1/admin_pb';
import { parseSubmitFeedbackResponse } from './convert/admin';
import { operations } from './operations';
import type { FeedbackCategory, FeedbackRecord } from './records/admin';
import { request, toWireEnumName } from './request';

/**
 * A failed request rejects here, where reportClientError swallows it, so the caller has to handle
 * it or the user's text is lost unnoticed.
 */
export async function submitFeedback(input: {
  category: FeedbackCategory;
  content: string;
  contact?: string;
}): Promise<FeedbackRecord> {
  // The context is spread last, so a field that it shared with those above would override them.
  const body = {
    category: toWireEnumName(FeedbackCategorySchema, input.category),
    content: input.content,
    contact: input.contact ?? '',
    ...diagnosticsContext(),
  };
  return parseSubmitFeedbackResponse(await request(operations.submitFeedback, { body }));
}

interface ClientErrorReport {
  level: string;
  message: string;
  stack?: string;
  diagnostic_trace_id?: string;
  page?: string;
}

/** Never fails: a report about a report would go round in a circle. */
export async function reportClientError(report: ClientErrorReport): Promise<void> {
  // The current page is just the fallback. A page given in the report wins, even an empty one,
  // since ?? gives way only to null and undefined.
  const { page, app_version, client_info } = diagnosticsContext();
  const body = {
    level: report.level,
    message: report.message,
    stack: report.stack ?? '',
    diagnostic_trace_id: report.diagnostic_trace_id ?? '',
    page: report.page ?? page,
    app_version,
    client_info,
  };
  // The caller learns nothing from the result: a report that was sent and one that was lost both
  // resolve to undefined.
  await request(operations.reportClientError, { body, http: errorReportHttp }).catch(() => {});
}
