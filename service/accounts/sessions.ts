// Sessions: one a sign-in. They turn into token pairs, and tokens back into callers.
import { createHmac, randomBytes } from 'node:crypto';
import type { MessageInitShape } from '@bufbuild/protobuf';
import type { TokenPairSchema } from '../../src/schema/gen/parlevo/v1/user_pb';
import { bearerToken, type Access, type Caller } from '../core/access';
import type { SigningKeys } from '../core/dataFolder';
import type { Database } from '../core/database';
import { Failure } from '../core/errors';
import { sameText } from '../core/sameText';
import { readAccessToken, signAccessToken } from './accessToken';

export type TokenPair = MessageInitShape<typeof TokenPairSchema>;

/** A session that nobody refreshed for so long is over. */
const idleSessionMs = 90 * 24 * 60 * 60 * 1000;
const impersonationSeconds = 30 * 60;

interface SessionRow {
  id: string;
  userId: number;
  /** Counts the refreshes; each refresh token carries the number that it was made for. */
  generation: number;
  refreshedAt: number;
}

export interface Sessions extends Access {
  start(userId: number): TokenPair;
  /**
   * A lost answer and a second tab both bring the token that was spent last: until its successor is spent too, they get the
   * pair that it was spent for.
   */
  refresh(refreshToken: string): TokenPair;
  /** Ends the session of a refresh token; an unknown one is no error. */
  endByToken(refreshToken: string): void;
  endAll(userId: number): void;
  /** An access token of that user for the administrator who calls, and how long it lasts. */
  impersonate(administrator: Caller, userId: number): { accessToken: string; expiresIn: number };
  /** Every access token issued until now counts as expired. For tests. */
  expireAccessTokens(): void;
}

export function createSessions(database: Database, keys: SigningKeys, accessTokenSeconds: number): Sessions {
  database.tables('sessions', [
    `CREATE TABLE sessions (
       id TEXT PRIMARY KEY,
       user_id INTEGER NOT NULL REFERENCES users (id),
       generation INTEGER NOT NULL,
       refreshed_at INTEGER NOT NULL
     ) STRICT, WITHOUT ROWID;
     CREATE INDEX sessions_of_user ON sessions (user_id)`,
  ]);
  database.prepare('DELETE FROM sessions WHERE refreshed_at < ?').run(Date.now() - idleSessionMs);
  const insert = database.prepare('INSERT INTO sessions VALUES (@id, @userId, @generation, @refreshedAt)');
  const find = database.prepare<[string], SessionRow>('SELECT * FROM sessions WHERE id = ?');
  const rotate = database.prepare('UPDATE sessions SET generation = ?, refreshed_at = ? WHERE id = ?');
  const touchUser = database.prepare('UPDATE users SET last_active_at = ? WHERE id = ?');
  const end = database.prepare('DELETE FROM sessions WHERE id = ?');
  const ofUser = database.prepare<[number], string>('SELECT id FROM sessions WHERE user_id = ?').pluck();
  const isAdministrator = database
    .prepare<[number], number>('SELECT is_administrator FROM users WHERE id = ?')
    .pluck();

  const accessKey = keys('access token');
  const refreshKey = keys('refresh token');
  let accessTokensExpiredAt = 0;
  const endCallbacks: ((sessionId: string) => void)[] = [];

  function endSession(id: string): void {
    end.run(id);
    for (const callback of endCallbacks) callback(id);
  }

  /** Made from the key and the session's place, a token can be made again, and nothing secret is stored. */
  function refreshTokenOf(sessionId: string, generation: number): string {
    // As long as the one before, so that it takes its place in a browser whose storage is full.
    const content = `${sessionId}.${String(generation).padStart(6, '0')}`;
    return `${content}.${createHmac('sha256', refreshKey).update(content).digest('base64url')}`;
  }

  function pairOf(session: SessionRow): TokenPair {
    const now = Date.now() / 1000;
    const firstIssued = session.refreshedAt / 1000;
    // The same access token again while a good part of its life is left.
    const issuedAt = now - firstIssued < accessTokenSeconds / 2 ? firstIssued : now;
    const expiresAt = issuedAt + accessTokenSeconds;
    return {
      accessToken: signAccessToken(accessKey, {
        uid: session.userId,
        sid: session.id,
        iat: issuedAt,
        exp: expiresAt,
      }),
      refreshToken: refreshTokenOf(session.id, session.generation),
      expiresIn: Math.max(1, Math.round(expiresAt - now)),
    };
  }

  function sessionOf(refreshToken: string): { session: SessionRow; generation: number } | undefined {
    const [id = '', number = ''] = refreshToken.split('.');
    const generation = Number(number);
    if (!sameText(refreshToken, refreshTokenOf(id, generation))) return undefined;
    const session = find.get(id);
    return session && session.refreshedAt > Date.now() - idleSessionMs ? { session, generation } : undefined;
  }

  function callerWith(accessToken: string | undefined): Caller {
    const claims = accessToken && readAccessToken(accessKey, accessToken);
    const session = claims && find.get(claims.sid);
    if (!claims || !session) throw signInAgain('AUTH_TOKEN_INVALID');
    if (claims.exp * 1000 <= Date.now() || claims.iat * 1000 <= accessTokensExpiredAt)
      throw signInAgain('AUTH_TOKEN_EXPIRED');
    return {
      userId: claims.uid,
      isAdministrator: isAdministrator.get(claims.uid) === 1,
      sessionId: session.id,
      impersonated: claims.act === 'impersonation',
    };
  }

  return {
    callerWith,
    callerOf: (request) => callerWith(bearerToken(request)),
    start(userId) {
      const session: SessionRow = {
        id: randomBytes(12).toString('base64url'),
        userId,
        generation: 1,
        refreshedAt: Date.now(),
      };
      insert.run(session);
      touchUser.run(session.refreshedAt, userId);
      return pairOf(session);
    },
    refresh(refreshToken) {
      const { session, generation } = sessionOf(refreshToken) ?? {};
      if (!session || generation === undefined) throw signInAgain('AUTH_TOKEN_INVALID');
      const now = Date.now();
      if (generation === session.generation) {
        const next = { ...session, generation: generation + 1, refreshedAt: now };
        rotate.run(next.generation, now, session.id);
        touchUser.run(now, session.userId);
        return pairOf(next);
      }
      if (generation === session.generation - 1) return pairOf(session);
      // The session itself goes on: the usual reason is a tab that slept, and the other tabs hold the good token.
      throw signInAgain('AUTH_TOKEN_REUSE_DETECTED');
    },
    endByToken(refreshToken) {
      const found = sessionOf(refreshToken);
      if (found) endSession(found.session.id);
    },
    endAll: (userId) => ofUser.all(userId).forEach(endSession),
    isGoingOn: (sessionId) => find.get(sessionId) !== undefined,
    onSessionEnd: (callback) => void endCallbacks.push(callback),
    impersonate(administrator, userId) {
      const issuedAt = Date.now() / 1000;
      const accessToken = signAccessToken(accessKey, {
        uid: userId,
        sid: administrator.sessionId,
        act: 'impersonation',
        iat: issuedAt,
        exp: issuedAt + impersonationSeconds,
      });
      return { accessToken, expiresIn: impersonationSeconds };
    },
    expireAccessTokens: () => void (accessTokensExpiredAt = Date.now()),
  };
}

function signInAgain(code: string): Failure {
  return new Failure('unauthenticated', code, 'Please sign in again.');
}
