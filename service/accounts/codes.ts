// Verification codes: short-lived, good for one address and one purpose. Whatever strangers ask for or try, the owner's code stays good.
import { createHmac, randomBytes } from 'node:crypto';
import type { SigningKeys } from '../core/dataFolder';
import type { Database } from '../core/database';
import { Failure, tooSoon } from '../core/errors';
import type { Outbox } from '../core/outbox';
import { sameText } from '../core/sameText';
import type { Guesses, Stranger } from './guesses';

export type CodeScene = 'phone' | 'register' | 'bind' | 'reset_password';

/** What a code is good for, and who asks. */
export interface CodePurpose {
  address: string;
  scene: CodeScene;
  stranger: Stranger;
}

const codeDigits = 6;
const cooldownSeconds = 60;
const lifeSeconds = 10 * 60;

interface CodeRow {
  verificationId: string;
  canBeUsed: number;
  sentAt: number;
  /** Nobody can read in it who that was. */
  askedBy: string;
}

export interface GivenCode extends CodePurpose {
  code: string;
  /** Codes by e-mail have one; those by SMS don't. */
  verificationId?: string;
}

export interface Codes {
  /**
   * A code that is still good is sent again, or is on its way. `canBeUsed` false sends a message without one, so that the answer tells
   * nobody who has an account.
   */
  send(
    purpose: CodePurpose,
    canBeUsed?: boolean,
  ): {
    verificationId: string;
    cooldownSeconds: number;
    expiresInSeconds: number;
  };
  /** Raises unless the code is right; it stays good. */
  check(given: GivenCode): Promise<void>;
  /** Does what a right code was for and spends it, both or neither. */
  redeem<Result>(given: GivenCode, action: () => Result): Promise<Result>;
}

export function createCodes(database: Database, keys: SigningKeys, outbox: Outbox, guesses: Guesses): Codes {
  database.tables('codes', [
    `CREATE TABLE codes (
       address TEXT NOT NULL,
       scene TEXT NOT NULL,
       verification_id TEXT NOT NULL,
       code_hash TEXT NOT NULL,
       sent_at INTEGER NOT NULL,
       wrong_tries INTEGER NOT NULL,
       PRIMARY KEY (address, scene)
     ) STRICT, WITHOUT ROWID`,
    `DROP TABLE codes;
     CREATE TABLE codes (
       address TEXT NOT NULL,
       scene TEXT NOT NULL,
       verification_id TEXT NOT NULL,
       can_be_used INTEGER NOT NULL,
       sent_at INTEGER NOT NULL,
       asked_by TEXT NOT NULL,
       PRIMARY KEY (address, scene)
     ) STRICT, WITHOUT ROWID`,
  ]);
  const find = database.prepare<[CodePurpose], CodeRow>(
    'SELECT * FROM codes WHERE address = @address AND scene = @scene',
  );
  const keep = database.prepare(
    'INSERT OR REPLACE INTO codes VALUES (@address, @scene, @verificationId, @canBeUsed, @sentAt, @askedBy)',
  );
  const remove = database.prepare('DELETE FROM codes WHERE address = @address AND scene = @scene');
  const removeOld = database.prepare('DELETE FROM codes WHERE sent_at < ?');
  removeOld.run(Date.now() - lifeSeconds * 1000);

  const key = keys('verification code');
  const sign = (text: string) => createHmac('sha256', key).update(text).digest('hex');
  /** Made from the key, it can be sent again and is nowhere stored. */
  const codeOf = (verificationId: string) =>
    String(parseInt(sign(verificationId).slice(0, 12), 16) % 10 ** codeDigits).padStart(codeDigits, '0');

  function verify({ code, verificationId, ...purpose }: GivenCode): void {
    const sent = find.get(purpose);
    if (
      !sent ||
      sent.sentAt + lifeSeconds * 1000 <= Date.now() ||
      (verificationId !== undefined && verificationId !== sent.verificationId)
    )
      throw new Failure(
        'invalid',
        'AUTH_CODE_EXPIRED',
        'This verification code is no longer valid. Request a new one.',
      );
    if (!sent.canBeUsed || !sameText(code.trim(), codeOf(sent.verificationId)))
      throw new Failure('invalid', 'AUTH_CODE_INVALID', 'The verification code is incorrect.');
  }

  return {
    send({ address, scene, stranger }, canBeUsed = true) {
      const now = Date.now();
      const sent = find.get({ address, scene, stranger });
      // Less than nothing comes from a clock that was ahead then, and would keep somebody out for as long.
      const ageMs = sent && sent.sentAt <= now ? now - sent.sentAt : Infinity;
      const waitMs = cooldownSeconds * 1000 - ageMs;
      const askedBy = sign(`asked by ${stranger}`);
      if (waitMs > 0 && sent?.askedBy === askedBy) throw tooSoon(waitMs);
      const isGood = ageMs < lifeSeconds * 1000;
      const verificationId = sent && isGood ? sent.verificationId : randomBytes(16).toString('base64url');
      if (waitMs <= 0) {
        removeOld.run(now - lifeSeconds * 1000);
        keep.run({ address, scene, verificationId, canBeUsed: canBeUsed ? 1 : 0, sentAt: now, askedBy });
        const code = codeOf(verificationId);
        outbox.deliver(
          canBeUsed
            ? { to: address, text: `Your Parlevo code is ${code}. It is good for 10 minutes.`, code }
            : { to: address, text: 'There is no Parlevo account with this address.' },
        );
      }
      return { verificationId, cooldownSeconds, expiresInSeconds: lifeSeconds };
    },
    async check(given) {
      await guesses.takeTurn(given.address, given.stranger);
      verify(given);
      guesses.forget(given.address, given.stranger);
    },
    async redeem(given, action) {
      await guesses.takeTurn(given.address, given.stranger);
      const result = database.transaction(() => {
        verify(given);
        const done = action();
        remove.run(given);
        return done;
      })();
      guesses.forget(given.address, given.stranger);
      return result;
    },
  };
}
