// Failures that clients report by themselves: a line in the terminal for each.
import {
  ReportClientErrorRequestSchema,
  ReportClientErrorResponseSchema,
  type ReportClientErrorRequest,
} from '../../src/schema/gen/parlevo/v1/admin_pb';
import type { Service } from '../pieces';

const keptReports = 100;

export function addClientErrors({ routes, faults, print }: Service): void {
  const reports: ReportClientErrorRequest[] = [];
  faults.showInReport('clientErrors', () =>
    reports.map(({ level, message, page }) => ({ level, message, page })),
  );

  routes.route(
    'POST /client-errors',
    { request: ReportClientErrorRequestSchema, response: ReportClientErrorResponseSchema, for: 'anyone' },
    ({ request }) => {
      reports.unshift(request);
      reports.length = Math.min(reports.length, keptReports);
      const { message, page, appVersion, diagnosticTraceId } = request;
      const trace = diagnosticTraceId && `, trace ${diagnosticTraceId}`;
      // Anyone can send these, so nothing in them may steer the terminal, and a query may hold a secret.
      print(
        `Client error on ${page.split('?')[0]} (${appVersion}${trace}): ${message}`
          .replace(/[\p{Cc}\p{Cf}]/gu, ' ')
          .slice(0, 500),
      );
      return {};
    },
  );
}
