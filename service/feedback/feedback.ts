// What users write about the product, kept for whoever administers it.
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import {
  AdminListFeedbackRequestSchema,
  AdminListFeedbackResponseSchema,
  AdminUpdateFeedbackRequestSchema,
  AdminUpdateFeedbackResponseSchema,
  FeedbackStatus,
  SubmitFeedbackRequestSchema,
  SubmitFeedbackResponseSchema,
  type FeedbackCategory,
} from '../../src/schema/gen/parlevo/v1/admin_pb';
import { Failure } from '../core/errors';
import { offsetPage } from '../core/paging';
import type { Service } from '../pieces';

interface FeedbackRow {
  id: number;
  userId: number;
  username: string;
  /**
   * Null for a user without a phone identity; toMessage turns it into an empty string.
   */
  phone: string | null;
  category: FeedbackCategory;
  content: string;
  contact: string;
  diagnosticTraceId: string;
  page: string;
  appVersion: string;
  clientInfo: string;
  status: FeedbackStatus;
  createdAt: number;
  /**
   * This and handledAt are null until an administrator updates the feedback for the first time.
   */
  handledBy: number | null;
  handledAt: number | null;
  handleNote: string;
}

/** Several times what the dialog can send. An administrator's list holds fifty of them. */
const mostBytes = 32 * 1024;

/**
 * Creates the table before preparing the statements, since SQLite checks table and column names
 * when it prepares. For the same reason the tables users and identities must exist before this is
 * called.
 */
export function addFeedback({ database, routes }: Service): void {
  database.tables('feedback', [
    `CREATE TABLE feedback (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       user_id INTEGER NOT NULL REFERENCES users (id),
       category INTEGER NOT NULL,
       content TEXT NOT NULL,
       contact TEXT NOT NULL,
       diagnostic_trace_id TEXT NOT NULL,
       page TEXT NOT NULL,
       app_version TEXT NOT NULL,
       client_info TEXT NOT NULL,
       status INTEGER NOT NULL,
       created_at INTEGER NOT NULL,
       handled_by INTEGER REFERENCES users (id),
       handled_at INTEGER,
       handle_note TEXT NOT NULL DEFAULT ''
     ) STRICT`,
  ]);
  // The provider is tested in the join and not in a WHERE: there it would drop the feedback of
  // everyone without a phone. A user with two phone identities would get each feedback listed
  // twice.
  const withSender = `SELECT feedback.*, username, identifier AS phone FROM feedback
    JOIN users ON users.id = feedback.user_id
    LEFT JOIN identities ON identities.user_id = users.id AND provider = 'phone'`;
  /** Status 0 stands for all. */
  const inStatus = 'WHERE @status IN (0, status)';
  // Takes a bigint as well, because ids arrive that way from requests and possibly from
  // lastInsertRowid.
  const byId = database.prepare<[number | bigint], FeedbackRow>(`${withSender} WHERE feedback.id = ?`);
  // Ids only grow, so descending order puts the newest first and keeps it stable from page to
  // page.
  const list = database.prepare<[object], FeedbackRow>(
    `${withSender} ${inStatus} ORDER BY feedback.id DESC LIMIT @limit OFFSET @offset`,
  );
  const count = database.prepare<[object], number>(`SELECT count(*) FROM feedback ${inStatus}`).pluck();
  // The handling columns are left out: handled_by and handled_at start as null, handle_note as its
  // default.
  const insert = database.prepare(
    `INSERT INTO feedback (user_id, category, content, contact, diagnostic_trace_id, page, app_version, client_info,
       status, created_at)
     VALUES (@userId, @category, @content, @contact, @diagnosticTraceId, @page, @appVersion, @clientInfo,
       @status, @now)`,
  );
  const update = database.prepare(
    'UPDATE feedback SET status = ?, handle_note = ?, handled_by = ?, handled_at = ? WHERE id = ?',
  );

  routes.route(
    'POST /feedback',
    {
      request: SubmitFeedbackRequestSchema,
      response: SubmitFeedbackResponseSchema,
      bodyLimit: mostBytes,
    },
    ({ request, caller }) => {
      // Only the check trims; the content is stored as it was sent.
      if (!request.content.trim())
        throw new Failure('invalid', 'FEEDBACK_EMPTY', 'Please describe the problem first.');
      // The request is spread first, so sender, status and time set here win over fields of the
      // same name in it.
      const { lastInsertRowid } = insert.run({
        ...request,
        userId: caller.userId,
        status: FeedbackStatus.NEW,
        now: Date.now(),
      });
      // Read back through the join, as the answer also holds the username and phone, which the
      // insert doesn't know.
      return { feedback: toMessage(byId.get(lastInsertRowid)!) };
    },
  );

  routes.route(
    'GET /admin/feedback',
    {
      request: AdminListFeedbackRequestSchema,
      response: AdminListFeedbackResponseSchema,
      for: 'administrators',
    },
    ({ request: { status, page } }) => {
      // Both queries are passed as functions: offsetPage supplies the limit and offset for the
      // list. A status of 0 reaches both as no filter.
      const { rows, pageInfo } = offsetPage(
        page,
        () => count.get({ status })!,
        (limit, offset) => list.all({ status, limit, offset }),
      );
      return { items: rows.map(toMessage), pageInfo };
    },
  );

  routes.route(
    'POST /admin/feedback/{id}:update',
    {
      request: AdminUpdateFeedbackRequestSchema,
      response: AdminUpdateFeedbackResponseSchema,
      for: 'administrators',
    },
    ({ request: { id, status, handleNote }, caller }) => {
      // An update that matches no row reports 0 changes, which is how an unknown id is noticed
      // without a query beforehand. Each update replaces the note, the administrator and the time;
      // earlier ones aren't kept.
      const { changes } = update.run(status, handleNote, caller.userId, Date.now(), id);
      if (!changes) throw new Failure('notFound', 'FEEDBACK_NOT_FOUND', 'This feedback does not exist.');
      return { feedback: toMessage(byId.get(id)!) };
    },
  );
}

/**
 * Turns ids into bigint and milliseconds into timestamps, as the message types want them. Feedback
 * that nobody has handled leaves handledBy and handledAt undefined.
 */
function toMessage(row: FeedbackRow) {
  return {
    id: BigInt(row.id),
    userId: BigInt(row.userId),
    username: row.username,
    phone: row.phone ?? '',
    category: row.category,
    content: row.content,
    contact: row.contact,
    diagnosticTraceId: row.diagnosticTraceId,
    page: row.page,
    appVersion: row.appVersion,
    clientInfo: row.clientInfo,
    status: row.status,
    createdAt: timestampFromMs(row.createdAt),
    handledBy: row.handledBy ? BigInt(row.handledBy) : undefined,
    handledAt: row.handledAt ? timestampFromMs(row.handledAt) : undefined,
    handleNote: row.handleNote,
  };
}
