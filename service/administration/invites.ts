// Invite codes as administrators issue, list and revoke them. What a code is good for, the accounts decide.
import { timestampFromMs, timestampMs } from '@bufbuild/protobuf/wkt';
import {
  AdminCreateInviteCodesRequestSchema,
  AdminCreateInviteCodesResponseSchema,
  AdminListInviteCodesRequestSchema,
  AdminListInviteCodesResponseSchema,
  AdminRevokeInviteCodeRequestSchema,
  AdminRevokeInviteCodeResponseSchema,
} from '../../src/schema/gen/parlevo/v1/admin_pb';
import type { InviteRow } from '../accounts/invites';
import { Failure } from '../core/errors';
import { offsetPage } from '../core/paging';
import type { Service } from '../pieces';

const mostAtOnce = 100;

export function addInviteCodes({ database, routes, invites }: Service): void {
  const wanted = `WHERE NOT @usableOnly
    OR (used_at IS NULL AND revoked_at IS NULL AND coalesce(expires_at, @now + 1) > @now)`;
  const count = database.prepare<[object], number>(`SELECT count(*) FROM invites ${wanted}`).pluck();
  // Codes with the same created_at fall back on rowid. Without that second key their order would
  // be open, and a code could show up on two pages or on none.
  const list = database.prepare<[object], InviteRow>(
    `SELECT * FROM invites ${wanted} ORDER BY created_at DESC, rowid DESC LIMIT @limit OFFSET @offset`,
  );

  routes.route(
    'GET /admin/invites',
    {
      request: AdminListInviteCodesRequestSchema,
      response: AdminListInviteCodesResponseSchema,
      for: 'administrators',
    },
    ({ request: { unusedOnly, page } }) => {
      // Whoever looks for unused codes wants to hand one out: revoked and expired ones would only be in the way.
      const filter = { usableOnly: unusedOnly ? 1 : 0, now: Date.now() };
      // Both queries get the same filter object and with it the same moment in time, so a code
      // can't expire between counting and listing.
      const { rows, pageInfo } = offsetPage(
        page,
        () => count.get(filter)!,
        (limit, offset) => list.all({ ...filter, limit, offset }),
      );
      return { codes: rows.map(toMessage), pageInfo };
    },
  );

  routes.route(
    'POST /admin/invites:batchCreate',
    {
      request: AdminCreateInviteCodesRequestSchema,
      response: AdminCreateInviteCodesResponseSchema,
      for: 'administrators',
    },
    ({ request: { count, note, expiresAt }, caller }) => {
      // Checked before anything is issued: 0 and 101 fail as a whole, and no partial batch is left
      // behind.
      if (count < 1 || count > mostAtOnce)
        throw new Failure(
          'invalid',
          'INVITE_COUNT_INVALID',
          `You can issue 1 to ${mostAtOnce} codes at a time.`,
        );
      // A request without an expiry passes undefined on instead of a time.
      const codes = invites.issue(count, caller.userId, note, expiresAt && timestampMs(expiresAt));
      return { codes: codes.map(toMessage) };
    },
  );

  routes.route(
    'POST /admin/invites/{code}:revoke',
    {
      request: AdminRevokeInviteCodeRequestSchema,
      response: AdminRevokeInviteCodeResponseSchema,
      for: 'administrators',
    },
    ({ request: { code } }) => ({ code: toMessage(invites.revoke(code)) }),
  );
}

function toMessage(row: InviteRow) {
  // Compares with null, not for truthiness, so that a time of 0 would still be sent as a time.
  const time = (at: number | null) => (at === null ? undefined : timestampFromMs(at));
  return {
    code: row.code,
    note: row.note,
    createdBy: BigInt(row.createdBy),
    createdAt: timestampFromMs(row.createdAt),
    expiresAt: time(row.expiresAt),
    usedBy: BigInt(row.usedBy ?? 0),
    usedAt: time(row.usedAt),
    revokedAt: time(row.revokedAt),
  };
}
