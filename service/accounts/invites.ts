// Invite codes: each lets one person register.
import { randomInt } from 'node:crypto';
import type { Database } from '../core/database';
import { Failure } from '../core/errors';

/**
 * Times are in milliseconds since 1970. A null expiresAt means that the code doesn't expire; null
 * in the other columns means that it hasn't happened yet.
 */
export interface InviteRow {
  code: string;
  note: string;
  createdBy: number;
  createdAt: number;
  expiresAt: number | null;
  usedBy: number | null;
  usedAt: number | null;
  revokedAt: number | null;
}

/** Without letters and digits that are easily taken for one another. */
const characters = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789';
/**
 * With 31 characters to draw from, that makes 31 ** 10, or about 8 * 10 ** 14, possible codes.
 */
const codeLength = 10;

export interface Invites {
  /**
   * All or none: the whole batch is one transaction, so a failing insert, such as a code drawn
   * twice, leaves no codes behind.
   */
  issue(count: number, issuedBy: number, note?: string, expiresAt?: number): InviteRow[];
  /** Raises when registration needs a code and none is given, and for any code that can't be used (any more). */
  check(code: string, required: boolean): void;
  /**
   * Does nothing for an empty code, which check lets through where none is required. It doesn't
   * look at the state of the invite, so check has to come first.
   */
  use(code: string, userId: number): void;
  /** For good. Raises for a code that somebody has used meanwhile. */
  revoke(code: string): InviteRow;
}

export function createInvites(database: Database): Invites {
  database.tables('invites', [
    `CREATE TABLE invites (
       code TEXT PRIMARY KEY,
       note TEXT NOT NULL,
       created_by INTEGER NOT NULL,
       created_at INTEGER NOT NULL,
       expires_at INTEGER,
       used_by INTEGER,
       used_at INTEGER,
       revoked_at INTEGER
     ) STRICT`,
  ]);
  const find = database.prepare<[string], InviteRow>('SELECT * FROM invites WHERE code = ?');
  const insert = database.prepare(
    'INSERT INTO invites (code, note, created_by, created_at, expires_at) VALUES (?, ?, ?, ?, ?)',
  );
  const use = database.prepare('UPDATE invites SET used_by = ?, used_at = ? WHERE code = ?');
  // Revoking twice keeps the first time. RETURNING gives the row as it is afterwards, or nothing
  // if there is no such code.
  const revoke = database.prepare<[number, string], InviteRow>(
    'UPDATE invites SET revoked_at = coalesce(revoked_at, ?) WHERE code = ? RETURNING *',
  );

  return {
    issue: database.transaction((count: number, issuedBy: number, note = '', expiresAt?: number) =>
      Array.from({ length: count }, () => {
        const code = Array.from({ length: codeLength }, () => characters[randomInt(characters.length)]).join(
          '',
        );
        insert.run(code, note, issuedBy, Date.now(), expiresAt ?? null);
        return find.get(code) as InviteRow;
      }),
    ),
    check(code, required) {
      if (!code && !required) return;
      if (!code)
        throw new Failure('invalid', 'AUTH_INVITE_CODE_REQUIRED', 'An invite code is required to sign up.');
      // Codes are drawn in capitals only, so one typed in small letters is still found.
      const invite = find.get(code.toUpperCase());
      // A code that expires at this very millisecond is already over.
      const usable =
        invite && !invite.usedAt && !invite.revokedAt && (invite.expiresAt ?? Infinity) > Date.now();
      if (!usable)
        throw new Failure(
          'invalid',
          'AUTH_INVITE_CODE_INVALID',
          'That invite code is invalid or already used.',
        );
    },
    use(code, userId) {
      if (code) use.run(userId, Date.now(), code.toUpperCase());
    },
    revoke(code) {
      // An unknown code passes here, as there is no row to look at; the update below then returns
      // none and raises.
      if (find.get(code)?.usedAt)
        throw new Failure('conflict', 'INVITE_CODE_USED', 'This invite code has already been used.');
      const invite = revoke.get(Date.now(), code);
      if (!invite) throw new Failure('notFound', 'INVITE_CODE_NOT_FOUND', 'This invite code does not exist.');
      return invite;
    },
  };
}
