// Browsers in which somebody has signed in. A cookie that only this service can write proves it.
import type { FastifyReply } from 'fastify';
import { createHmac } from 'node:crypto';
import type { SigningKeys } from '../core/dataFolder';
import { apiBasePath } from '../core/routes';
import type { Stranger } from './guesses';

const cookieName = 'parlevo-known';
/** Browsers keep none longer. */
const lifeSeconds = 400 * 24 * 60 * 60;

export interface Browsers {
  remember(userId: number, reply: FastifyReply): void;
  /** Who asks for the account. What stands in the headers of a call may be made up by the caller, but for the proof. */
  strangerOf(reply: FastifyReply, userId: number | undefined): Stranger;
}

export function createBrowsers(keys: SigningKeys): Browsers {
  const key = keys('known browser');
  const cookieOf = (userId: number) =>
    `${cookieName}=${createHmac('sha256', key).update(String(userId)).digest('base64url')}`;
  return {
    remember(userId, reply) {
      const secure = reply.request.protocol === 'https' ? '; Secure' : '';
      reply.header(
        'set-cookie',
        `${cookieOf(userId)}; Path=${apiBasePath}/auth; Max-Age=${lifeSeconds}; HttpOnly; SameSite=Strict${secure}`,
      );
    },
    strangerOf({ request: { headers, ip } }, userId) {
      const isKnown = userId !== undefined && headers.cookie?.split('; ').includes(cookieOf(userId));
      return isKnown ? undefined : ip;
    },
  };
}
