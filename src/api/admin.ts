// The operations of the administration console, but for conferences.
import { apiErrorResponse } from '../core/errors/apiError';
import { FeedbackStatusSchema } from '../schema/gen/parlevo/v1/admin_pb';
import {
  parseAdminCreateInviteCodesResponse,
  parseAdminImpersonateResponse,
  parseAdminListFeedbackResponse,
  parseAdminListInviteCodesResponse,
  parseAdminListUsersResponse,
  parseAdminRevokeInviteCodeResponse,
  parseAdminUpdateFeedbackResponse,
} from './convert/admin';
import { parseAdminListThemesResponse, parseAdminUpsertThemeResponse } from './convert/theme';
import { operations } from './operations';
import { offsetQuery, type OffsetOptions } from './paging';
import type {
  AdminUserPage,
  FeedbackPage,
  FeedbackRecord,
  FeedbackStatus,
  ImpersonationRecord,
  InviteCodePage,
  InviteCodeRecord,
} from './records/admin';
import type { ThemeRecord } from './records/theme';
import { request, toInt64, toWireEnumName } from './request';

export async function adminListInviteCodes(
  options: OffsetOptions & { unusedOnly?: boolean } = {},
): Promise<InviteCodePage> {
  // The filter is sent even when it is off. The paging values are spread last, so they would win
  // over a filter of the same name.
  const query = { unused_only: options.unusedOnly ?? false, ...offsetQuery(options) };
  return parseAdminListInviteCodesResponse(await request(operations.adminListInviteCodes, { query }));
}

export async function adminCreateInviteCodes(input: {
  count: number;
  note?: string;
  /** ISO 8601. */
  expires_at?: string;
}): Promise<InviteCodeRecord[]> {
  // A missing note becomes an empty string, but a missing expiry stays undefined: there is no date
  // that could mean "none".
  const body = { count: input.count, note: input.note ?? '', expires_at: input.expires_at };
  return parseAdminCreateInviteCodesResponse(await request(operations.adminCreateInviteCodes, { body }));
}

export async function adminRevokeInviteCode(code: string): Promise<InviteCodeRecord> {
  return parseAdminRevokeInviteCodeResponse(
    await request(operations.adminRevokeInviteCode, { path: { code }, body: {} }),
  );
}

/** Without a query, all users. */
export async function adminListUsers(
  options: OffsetOptions & { query?: string } = {},
): Promise<AdminUserPage> {
  // An omitted search and an empty one make the same request.
  const query = { query: options.query ?? '', ...offsetQuery(options) };
  return parseAdminListUsersResponse(await request(operations.adminListUsers, { query }));
}

/** All that the service remembers about a user, for looking into complaints: a file with a JSON object a line. */
export async function adminExportKGMemoryAudit(userId: number, includeSuperseded = true): Promise<Blob> {
  // The `await` inside the `try` matters: were the promise returned as it is, its rejection would
  // pass the `catch` by. No parser runs here, and the cast checks nothing; the operation itself
  // must be set up to answer with a file.
  try {
    return (await request(operations.adminExportKGMemoryAudit, {
      path: { user_id: userId },
      query: { include_superseded: includeSuperseded },
    })) as Blob;
  } catch (failure) {
    // Must finish before the failure is thrown on, as it replaces the response's data in place and
    // reading a Blob takes time. Text that isn't valid JSON raises nothing here, so the caller
    // still gets the original failure.
    await readFailureInFile(failure);
    throw failure;
  }
}

/** Where a file was asked for, the service's words about a failure come as a file too, which nothing else can read. */
async function readFailureInFile(failure: unknown): Promise<void> {
  // Counts on getting the failure's own response and not a copy, since the parsed data is written
  // back into it. A failure without a response is left alone, as is a file of another type:
  // `application/json` is read, `text/html` is not.
  const response = apiErrorResponse(failure);
  if (!(response?.data instanceof Blob) || !response.data.type.includes('json')) return;
  try {
    response.data = JSON.parse(await response.data.text());
  } catch {
    // Left as it is: the status alone must do.
  }
}

/**
 * Only fetches the record; acting as that user is up to the caller.
 */
export async function adminImpersonate(userId: number, reason: string): Promise<ImpersonationRecord> {
  return parseAdminImpersonateResponse(
    await request(operations.adminImpersonate, { path: { user_id: userId }, body: { reason } }),
  );
}

export async function adminListFeedback(
  options: OffsetOptions & { status?: FeedbackStatus } = {},
): Promise<FeedbackPage> {
  // The status may be undefined here, unlike in `adminUpdateFeedback`, so the conversion has to
  // cope with that.
  const query = {
    status: toWireEnumName(FeedbackStatusSchema, options.status),
    ...offsetQuery(options),
  };
  return parseAdminListFeedbackResponse(await request(operations.adminListFeedback, { query }));
}

export async function adminUpdateFeedback(
  feedbackId: number,
  status: FeedbackStatus,
  handleNote = '',
): Promise<FeedbackRecord> {
  // A call without a note sends an empty one rather than none. Pass the present note along if it
  // is to accompany the new status.
  const body = { status: toWireEnumName(FeedbackStatusSchema, status), handle_note: handleNote };
  return parseAdminUpdateFeedbackResponse(
    await request(operations.adminUpdateFeedback, { path: { id: feedbackId }, body }),
  );
}

/**
 * Takes a message with the schema's camel-case names, where most calls above build a snake-case
 * query or body. Inactive themes are asked for unless the caller declines them.
 */
export async function adminListThemes(includeInactive = true): Promise<ThemeRecord[]> {
  return parseAdminListThemesResponse(
    await request(operations.adminListThemes, { message: { includeInactive } }),
  );
}

/** @param theme with the version that it was read at; 0 for a new one */
export async function adminUpsertTheme(theme: ThemeRecord): Promise<ThemeRecord> {
  // Copied field by field, so a field added to the record is left out of the request until it is
  // added here too. The version stays outside the theme: one read at version 3 is sent with an
  // expected version of 3.
  const message = {
    theme: {
      themeId: theme.theme_id,
      name: theme.name,
      description: theme.description,
      sortOrder: theme.sort_order,
      active: theme.active,
      previewImageUrl: theme.preview_image_url,
    },
    expectedVersion: toInt64(theme.version),
  };
  return parseAdminUpsertThemeResponse(
    await request(operations.adminUpsertTheme, { path: { theme_id: theme.theme_id }, message }),
  );
}
