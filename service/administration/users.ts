// Accounts as administrators find them, look through them, and export what the memory holds of them.
import { EmptySchema, timestampFromMs } from '@bufbuild/protobuf/wkt';
import {
  AdminImpersonateRequestSchema,
  AdminImpersonateResponseSchema,
  AdminListUsersRequestSchema,
  AdminListUsersResponseSchema,
} from '../../src/schema/gen/parlevo/v1/admin_pb';
import { offsetPage } from '../core/paging';
import type { Memory } from '../memory/memory';
import type { Moments } from '../moments/moment';
import type { Service } from '../pieces';

export interface AdministeredAreas {
  moments: Pick<Moments, 'count'>;
  memory: Pick<Memory, 'audit'>;
}

export function addUsers(service: Service, { moments, memory }: AdministeredAreas): void {
  const { database, routes, users, sessions, print } = service;
  // The database's own function knows no letters but A to Z.
  database.function('lower_case', { deterministic: true }, (text) => String(text).toLowerCase());
  const matching = `FROM users WHERE instr(lower_case(username), @query) OR EXISTS (
    SELECT 1 FROM identities WHERE user_id = users.id
      AND (provider = 'email' AND instr(identifier, @query) OR provider = 'phone' AND instr(identifier, @phone)))`;
  const count = database.prepare<[object], number>(`SELECT count(*) ${matching}`).pluck();
  // Ids are unique, so this order alone keeps the pages apart.
  const list = database.prepare<[object], { id: number; lastActiveAt: number }>(
    `SELECT id, last_active_at ${matching} ORDER BY id DESC LIMIT @limit OFFSET @offset`,
  );

  routes.route(
    'GET /admin/users',
    { request: AdminListUsersRequestSchema, response: AdminListUsersResponseSchema, for: 'administrators' },
    ({ request, origin }) => {
      const query = request.query.trim().toLowerCase();
      // The same input is tried as written for names and e-mail addresses, and in its phone form
      // for numbers.
      const wanted = { query, phone: phoneIn(query) };
      const { rows, pageInfo } = offsetPage(
        request.page,
        () => count.get(wanted)!,
        (limit, offset) => list.all({ ...wanted, limit, offset }),
      );
      // The list query yields only id and last activity; the rest is looked up account by account,
      // which costs several calls for each row of a page.
      const summaries = rows.map(({ id, lastActiveAt }) => {
        const { username, avatarUrl, createdAt } = users.toMessage(id, origin);
        return {
          id: BigInt(id),
          username,
          ...users.contactOf(id),
          avatarUrl,
          createdAt,
          momentCount: moments.count({ userId: id, query: '', type: 0, status: 0 }, 0),
          lastActiveAt: timestampFromMs(lastActiveAt),
        };
      });
      return { users: summaries, pageInfo };
    },
  );

  routes.route(
    'POST /admin/users/{user_id}:impersonate',
    {
      request: AdminImpersonateRequestSchema,
      response: AdminImpersonateResponseSchema,
      for: 'administrators',
    },
    ({ request, caller, origin }) => {
      // Looked up before anything is printed or handed out, and from here on the id that was found
      // is used, not the number from the request.
      const userId = users.get(Number(request.userId)).id;
      // JSON.stringify escapes quotes and line breaks, so a reason of several lines still takes up
      // one line of output.
      print(`Account ${caller.userId} looks at account ${userId}: ${JSON.stringify(request.reason)}`);
      const { accessToken, expiresIn } = sessions.impersonate(caller, userId);
      return { accessToken, expiresIn: BigInt(expiresIn), user: users.toMessage(userId, origin) };
    },
  );

  routes.streamRoute(
    'GET /admin/users/{user_id}/kg-memory-audit',
    { request: EmptySchema, for: 'administrators' },
    ({ path, caller }, reply) => {
      const userId = users.get(Number(path.user_id)).id;
      print(`Account ${caller.userId} exports what is remembered of account ${userId}`);
      // The request schema is empty, so the option comes straight from the query string. Only the
      // exact text true switches it on: include_superseded=1 leaves superseded facts out.
      const { include_superseded: includeSuperseded } = reply.request.query as Record<string, string>;
      const facts = memory.audit(userId, includeSuperseded === 'true');
      // One JSON object per line, each ending in a line break; JSON escapes the breaks inside
      // texts, so lines can be split blindly. The whole export is put together in memory before it
      // is sent.
      return reply
        .type('application/x-ndjson')
        .header('content-disposition', `attachment; filename="kg-memory-audit-user-${userId}.jsonl"`)
        .send(Array.from(facts, (fact) => `${JSON.stringify(fact)}\n`).join(''));
    },
  );
}

/** Numbers are kept as digits alone, and looked for as somebody has written them down. */
function phoneIn(query: string): string {
  // Separators go first, so that the prefix stands at the very start: "(+86) 138-00" becomes
  // "+8613800" and then "13800". A bare 86 without + or 00 stays, as it may be part of the number.
  const digits = query.replace(/[\s()-]/g, '').replace(/^(\+|00)86/, '');
  // Anything but digits goes back unchanged: "mei" stays "mei", and "+86" alone, which leaves
  // nothing after stripping, stays "+86".
  return /^\d+$/.test(digits) ? digits : query;
}
