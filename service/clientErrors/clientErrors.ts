// Failures that clients report by themselves: a line in the terminal for each.
import {
  ReportClientErrorRequestSchema,
  ReportClientErrorResponseSchema,
} from '../../src/schema/gen/parlevo/v1/admin_pb';
import { tooSoon } from '../core/errors';
import type { Service } from '../pieces';

const keptReports = 100;
/** A page sends 20 at most. Anybody may call, so whoever sends thousands must fill neither memory nor terminal. */
const mostPerMinute = 100;
const minuteMs = 60_000;
const longestMessage = 500;
const longestLine = 600;
/** The stack goes along. */
const bodyLimitBytes = 100_000;

export function addClientErrors({ routes, faults, print }: Service): void {
  const reports: { level: string; message: string; page: string }[] = [];
  let minute = { endsAt: 0, reports: 0 };
  faults.showInReport('clientErrors', () => reports);

  routes.route(
    'POST /client-errors',
    {
      request: ReportClientErrorRequestSchema,
      response: ReportClientErrorResponseSchema,
      for: 'anyone',
      bodyLimit: bodyLimitBytes,
    },
    ({ request }) => {
      const now = performance.now();
      if (now >= minute.endsAt) minute = { endsAt: now + minuteMs, reports: 0 };
      minute.reports += 1;
      if (minute.reports > mostPerMinute) throw tooSoon(minute.endsAt - now);

      const level = tidy(request.level).slice(0, 20);
      const message = tidy(request.message).slice(0, longestMessage);
      // A query may hold a secret.
      const page = tidy(request.page.split('?')[0] ?? '').slice(0, longestMessage);
      reports.unshift({ level, message, page });
      reports.length = Math.min(reports.length, keptReports);
      const { appVersion, diagnosticTraceId } = request;
      const client = tidy(
        [appVersion, diagnosticTraceId && `trace ${diagnosticTraceId}`].filter(Boolean).join(', '),
      );
      print(`Client error on ${page} (${client}): ${message}`.slice(0, longestLine));
      return {};
    },
  );
}

/** Nothing in it may steer the terminal, and whoever knows the last part of a share's address can read the share. */
function tidy(text: string): string {
  return text.replace(/[\p{Cc}\p{Cf}]/gu, ' ').replace(/(\/shares?\/)[^\s/?#]+/g, '$1…');
}
