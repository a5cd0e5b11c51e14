// Verification codes: random, short-lived, good for one address and one purpose, with few tries.
import { createHmac, randomBytes, randomInt } from 'node:crypto';
import type { SigningKeys } from '../core/dataFolder';
import type { Database } from '../core/database';
import { Failure, tooSoon } from '../core/errors';
import type { Outbox } from '../core/outbox';
import { sameText } from '../core/sameText';

export type CodeScene = 'phone' | 'register' | 'bind' | 'reset_password';

/** What a code is good for. */
export interface CodePurpose {
  address: string;
  scene: CodeScene;
}

const codeDigits = 6;
const cooldownSeconds = 60;
const lifeSeconds = 10 * 60;
const triesPerCode = 5;

interface CodeRow {
  verificationId: string;
  codeHash: string;
  sentAt: number;
  wrongTries: number;
}

export interface GivenCode extends CodePurpose {
  code: string;
  /** Codes by e-mail have one; those by SMS don't. */
  verificationId?: string;
}

export interface Codes {
  /** `canBeUsed` false sends a message without a code, so that the answer tells nobody who has an account. */
  send(
    purpose: CodePurpose,
    canBeUsed?: boolean,
  ): {
    verificationId: string;
    cooldownSeconds: number;
    expiresInSeconds: number;
  };
  /** Raises unless the code is right. A wrong one costs a try; a right one stays good. */
  check(given: GivenCode): void;
  /**
   * Does what a right code was for and spends it, both or neither. A wrong one costs a try, so don't call it in a
   * transaction: the failure would undo that.
   */
  redeem<Result>(given: GivenCode, action: () => Result): Result;
}

export function createCodes(database: Database, keys: SigningKeys, outbox: Outbox): Codes {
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
  ]);
  const find = database.prepare<[CodePurpose], CodeRow>(
    'SELECT * FROM codes WHERE address = @address AND scene = @scene',
  );
  const keep = database.prepare(
    `INSERT OR REPLACE INTO codes VALUES (@address, @scene, @verificationId, @codeHash, @sentAt, 0)`,
  );
  const countWrongTry = database.prepare(
    'UPDATE codes SET wrong_tries = wrong_tries + 1 WHERE address = @address AND scene = @scene',
  );
  const remove = database.prepare('DELETE FROM codes WHERE address = @address AND scene = @scene');
  const removeOld = database.prepare('DELETE FROM codes WHERE sent_at < ?');

  const key = keys('verification code');
  const hashOf = (verificationId: string, code: string) =>
    createHmac('sha256', key).update(`${verificationId} ${code}`).digest('base64url');

  const codes: Codes = {
    send({ address, scene }, canBeUsed = true) {
      const now = Date.now();
      const waitMs = (find.get({ address, scene })?.sentAt ?? 0) + cooldownSeconds * 1000 - now;
      // A longer wait comes from a clock that was ahead then, and would keep somebody out for as long.
      if (waitMs > 0 && waitMs <= cooldownSeconds * 1000) throw tooSoon(waitMs);
      const code = String(randomInt(10 ** codeDigits)).padStart(codeDigits, '0');
      const verificationId = randomBytes(16).toString('base64url');
      removeOld.run(now - lifeSeconds * 1000);
      keep.run({
        address,
        scene,
        verificationId,
        codeHash: canBeUsed ? hashOf(verificationId, code) : '',
        sentAt: now,
      });
      outbox.deliver(
        canBeUsed
          ? { to: address, text: `Your Parlevo code is ${code}. It is good for 10 minutes.`, code }
          : { to: address, text: 'There is no Parlevo account with this address.' },
      );
      return { verificationId, cooldownSeconds, expiresInSeconds: lifeSeconds };
    },
    check({ address, scene, code, verificationId }) {
      const sent = find.get({ address, scene });
      if (
        !sent ||
        sent.wrongTries >= triesPerCode ||
        sent.sentAt + lifeSeconds * 1000 <= Date.now() ||
        (verificationId !== undefined && verificationId !== sent.verificationId)
      )
        throw new Failure(
          'invalid',
          'AUTH_CODE_EXPIRED',
          'This verification code is no longer valid. Request a new one.',
        );
      if (!sameText(hashOf(sent.verificationId, code.trim()), sent.codeHash)) {
        countWrongTry.run({ address, scene });
        throw new Failure('invalid', 'AUTH_CODE_INVALID', 'The verification code is incorrect.');
      }
    },
    redeem(given, action) {
      codes.check(given);
      return database.transaction(() => {
        const result = action();
        remove.run(given);
        return result;
      })();
    },
  };
  return codes;
}
