// Accounts and the addresses that they can be reached and signed in by.
import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import type { UserSchema } from '../../src/schema/gen/parlevo/v1/user_pb';
import type { Database } from '../core/database';
import { Failure } from '../core/errors';
import type { Settings } from '../settings';

export type Provider = 'email' | 'phone' | 'wechat';

/** An address that its owner has proven to hold. */
export interface Identity {
  provider: Provider;
  identifier: string;
}

/**
 * The fields are in camel case and the columns in snake case, so reading rows with SELECT * relies
 * on the Database to translate the names.
 */
export interface UserRow {
  id: number;
  username: string;
  /**
   * Null for accounts made through a phone number, which have no password at first.
   */
  passwordHash: string | null;
  avatarKey: string | null;
  /**
   * 1 or 0, as the table is STRICT and has no boolean type; compare with 1.
   */
  isAdministrator: number;
  createdAt: number;
  updatedAt: number;
  lastActiveAt: number;
}

interface IdentityRow extends Identity {
  userId: number;
  boundAt: number;
}

export interface Users {
  get(id: number): UserRow;
  find(identity: Identity): UserRow | undefined;
  /** The first account of a data folder administers. */
  create(username: string, passwordHash: string | null, identities: Identity[]): UserRow;
  isEmpty(): boolean;
  /** Raises when the address belongs to someone else or the account has another one of its kind. */
  bind(id: number, identity: Identity): void;
  /**
   * Fields left out keep their value, while null is written as null. Even an empty change moves
   * updatedAt.
   */
  change(id: number, change: Partial<Pick<UserRow, 'username' | 'passwordHash' | 'avatarKey'>>): void;
  /** Where the user can really be reached; empty where there is nothing. */
  contactOf(id: number): { email: string; phone: string };
  /** As the client reads it. An account without an e-mail address has a made-up one there. */
  toMessage(id: number, origin: string): MessageInitShape<typeof UserSchema>;
}

const identityNames: Record<Provider, string> = {
  email: 'email address',
  phone: 'phone number',
  wechat: 'WeChat account',
};

export function createUsers(
  database: Database,
  { placeholderEmailSuffix }: Pick<Settings, 'placeholderEmailSuffix'>,
  avatarAddress: (key: string, origin: string) => string,
): Users {
  // Two rules rest on the keys of identities: the primary key gives an address one owner, and
  // UNIQUE (user_id, provider) gives an account at most one address of each kind. AUTOINCREMENT
  // keeps the id of a deleted account from being handed out again.
  database.tables('users', [
    `CREATE TABLE users (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       username TEXT NOT NULL,
       password_hash TEXT,
       avatar_key TEXT,
       is_administrator INTEGER NOT NULL,
       created_at INTEGER NOT NULL,
       updated_at INTEGER NOT NULL,
       last_active_at INTEGER NOT NULL
     ) STRICT;
     CREATE TABLE identities (
       provider TEXT NOT NULL,
       identifier TEXT NOT NULL,
       user_id INTEGER NOT NULL REFERENCES users (id),
       bound_at INTEGER NOT NULL,
       PRIMARY KEY (provider, identifier),
       UNIQUE (user_id, provider)
     ) STRICT, WITHOUT ROWID`,
  ]);
  const byId = database.prepare<[number], UserRow>('SELECT * FROM users WHERE id = ?');
  const byIdentity = database.prepare<[Identity], UserRow>(
    `SELECT users.* FROM users JOIN identities ON user_id = id
     WHERE provider = @provider AND identifier = @identifier`,
  );
  // The order makes the bindings in toMessage come out the same each time: email, phone, wechat.
  const identitiesOf = database.prepare<[number], IdentityRow>(
    'SELECT * FROM identities WHERE user_id = ? ORDER BY provider',
  );
  const anyUser = database.prepare('SELECT 1 FROM users LIMIT 1');
  const insert = database.prepare(
    `INSERT INTO users (username, password_hash, is_administrator, created_at, updated_at, last_active_at)
     VALUES (@username, @passwordHash, @isAdministrator, @now, @now, @now)`,
  );
  const insertIdentity = database.prepare(
    'INSERT INTO identities (provider, identifier, user_id, bound_at) VALUES (?, ?, ?, ?)',
  );
  // Writes all three fields every time, so it must be given the current values of those that stay;
  // change() merges them in.
  const update = database.prepare(
    `UPDATE users SET username = @username, password_hash = @passwordHash, avatar_key = @avatarKey,
       updated_at = @updatedAt WHERE id = @id`,
  );

  const users: Users = {
    get(id) {
      const user = byId.get(id);
      if (!user) throw new Failure('notFound', 'USER_NOT_FOUND', 'This account does not exist.');
      return user;
    },
    find: (identity) => byIdentity.get(identity),
    isEmpty: () => !anyUser.get(),
    create: database.transaction((username: string, passwordHash: string | null, identities: Identity[]) => {
      const now = Date.now();
      // Has to be asked before the insert, after which the table is never empty and nobody would
      // become administrator.
      const isAdministrator = users.isEmpty() ? 1 : 0;
      const { lastInsertRowid } = insert.run({ username, passwordHash, isAdministrator, now });
      const id = Number(lastInsertRowid);
      // Runs within the transaction: if one address is taken, bind raises and the new row is
      // rolled back too, so no account is left without its addresses.
      for (const identity of identities) users.bind(id, identity);
      // Read again because bind has moved updatedAt since the insert.
      return users.get(id);
    }),
    bind(id, { provider, identifier }) {
      const owner = byIdentity.get({ provider, identifier });
      // Binding what the account already holds is no error and changes nothing, not even
      // updatedAt.
      if (owner?.id === id) return;
      const taken = owner !== undefined;
      // Someone else's ownership is reported first. If account 7 has phone A and asks for phone B,
      // the answer is AUTH_IDENTITY_TAKEN when B is account 9's, and AUTH_IDENTITY_ALREADY_BOUND
      // when B is free.
      if (taken || identitiesOf.all(id).some((identity) => identity.provider === provider))
        throw new Failure(
          'alreadyExists',
          taken ? 'AUTH_IDENTITY_TAKEN' : 'AUTH_IDENTITY_ALREADY_BOUND',
          taken
            ? `This ${identityNames[provider]} is already linked to another account.`
            : `Your account is already linked to another ${identityNames[provider]}.`,
        );
      insertIdentity.run(provider, identifier, id, Date.now());
      // The empty change only marks the account as updated.
      users.change(id, {});
    },
    change(id, change) {
      // The order of the spreads matters: the stored row first, the changes over it, the new time
      // last. An unknown id fails in get with USER_NOT_FOUND before anything is written.
      update.run({ ...users.get(id), ...change, updatedAt: Date.now() });
    },
    contactOf(id) {
      const identities = identitiesOf.all(id);
      const identifier = (provider: Provider) =>
        identities.find((identity) => identity.provider === provider)?.identifier ?? '';
      return { email: identifier('email'), phone: identifier('phone') };
    },
    toMessage(id, origin) {
      const user = users.get(id);
      const identities = identitiesOf.all(id);
      const { email, phone } = users.contactOf(id);
      // The made-up address uses the phone, or else the id: with phone 13900001234 it is
      // 13900001234 plus the suffix, and for account 12 without a phone it is 12 plus the suffix.
      // This needs || and not ??, because contactOf gives empty strings for what is absent.
      return {
        id: BigInt(user.id),
        username: user.username,
        email: email || `${phone || user.id}${placeholderEmailSuffix}`,
        phone,
        wechatBound: identities.some(({ provider }) => provider === 'wechat'),
        isAdmin: user.isAdministrator === 1,
        avatarUrl: user.avatarKey ? avatarAddress(user.avatarKey, origin) : '',
        authBindings: identities.map(({ provider, boundAt }) => ({
          provider,
          issuer: provider === 'wechat' ? 'wechat' : 'parlevo',
          boundAt: timestampFromMs(boundAt),
        })),
        createdAt: timestampFromMs(user.createdAt),
        updatedAt: timestampFromMs(user.updatedAt),
      };
    },
  };
  return users;
}
