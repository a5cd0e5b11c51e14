// Password hashes. Each names its own cost, so that a later, higher cost leaves the old ones readable.
import { randomBytes, scrypt, timingSafeEqual, type ScryptOptions } from 'node:crypto';
import { Failure } from '../core/errors';

/** 32 MB and about a fifth of a second for each guess. */
const cost = { N: 2 ** 15, r: 8, p: 3 };
const hashBytes = 32;

const leastCharacters = 8;
/** The same limit as in every form of the client. */
const mostCharacters = 72;

export function checkNewPassword(password: string): void {
  if (password.length < leastCharacters || password.length > mostCharacters)
    throw new Failure(
      'invalid',
      'AUTH_PASSWORD_INVALID',
      `A password needs ${leastCharacters} to ${mostCharacters} characters.`,
    );
}

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  const hash = await derive(password, salt, cost);
  return ['scrypt', cost.N, cost.r, cost.p, salt.toString('base64'), hash.toString('base64')].join('$');
}

/** Takes as long for an account without a password, or for none at all, as for a wrong one. */
export async function passwordMatches(password: string, stored: string | null | undefined): Promise<boolean> {
  const [, N, r, p, salt = '', hash = ''] = (stored ?? `scrypt$${cost.N}$${cost.r}$${cost.p}$$`).split('$');
  const derived = await derive(password, Buffer.from(salt, 'base64'), {
    N: Number(N),
    r: Number(r),
    p: Number(p),
  });
  const expected = Buffer.from(hash, 'base64');
  return expected.length === derived.length && timingSafeEqual(expected, derived);
}

function derive(password: string, salt: Buffer, options: ScryptOptions): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    // One accented letter can be typed in two encodings.
    scrypt(
      password.normalize('NFKC'),
      salt,
      hashBytes,
      { ...options, maxmem: 128 * 1024 * 1024 },
      (error, key) => (error ? reject(error) : resolve(key)),
    );
  });
}
