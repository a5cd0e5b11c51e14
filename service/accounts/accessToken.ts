// Access tokens: JWTs signed with a key of this data folder. The client reads their `uid`.
import { createHmac } from 'node:crypto';
import { sameText } from '../core/sameText';

export interface AccessClaims {
  /** The account that the token acts as. */
  uid: number;
  /** The session that it was issued to. */
  sid: string;
  /** Set while an administrator acts as the user. */
  act?: 'impersonation';
  /** Seconds since the epoch, with milliseconds. */
  iat: number;
  exp: number;
}

const header = encode({ alg: 'HS256', typ: 'JWT' });

export function signAccessToken(key: Buffer, claims: AccessClaims): string {
  const content = `${header}.${encode(claims)}`;
  return `${content}.${signature(key, content)}`;
}

/** The claims of a token that this service signed, expired or not. */
export function readAccessToken(key: Buffer, token: string): AccessClaims | undefined {
  const [tokenHeader, payload, given, ...more] = token.split('.');
  // The header is always the same, so no other algorithm can be talked into.
  if (tokenHeader !== header || !payload || !given || more.length > 0) return undefined;
  if (!sameText(given, signature(key, `${header}.${payload}`))) return undefined;
  return JSON.parse(Buffer.from(payload, 'base64url').toString('utf8')) as AccessClaims;
}

function encode(value: object): string {
  return Buffer.from(JSON.stringify(value)).toString('base64url');
}

function signature(key: Buffer, content: string): string {
  return createHmac('sha256', key).update(content).digest('base64url');
}
