// Who calls: what a route and a socket learn about the holder of a token.
import type { FastifyRequest } from 'fastify';

export interface Caller {
  userId: number;
  isAdministrator: boolean;
  /** The sign-in that the token belongs to. */
  sessionId: string;
  /** An administrator looks at this account; the session is the administrator's. */
  impersonated: boolean;
}

export interface Access {
  /** Raises "unauthenticated" when the token is missing, wrong, expired or revoked. */
  callerWith(accessToken: string | undefined): Caller;
  callerOf(request: FastifyRequest): Caller;
  /** Until its user signs out or gets a new password. */
  isGoingOn(sessionId: string): boolean;
  /** Calls back whenever a session ends by a sign-out or a new password. */
  onSessionEnd(callback: (sessionId: string) => void): void;
}

export function bearerToken(request: FastifyRequest): string | undefined {
  return /^Bearer (\S+)$/i.exec(request.headers.authorization ?? '')?.[1];
}
