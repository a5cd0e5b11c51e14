// Renews the access token, so that a user stays signed in across tabs, lost answers and short outages.
import type { AuthTokensRecord } from '../../api/records/account';
import { apiBaseUrl } from '../config/accessors';
import { apiErrorCode, apiErrorStatus, isWebPage, ServiceError } from '../errors/apiError';
import { i18n } from '../language/i18n';
import { isSessionCurrent, resetSessionState, sessionGeneration } from '../session/generation';
import type { SessionResetReason } from '../session/generation';
import {
  endImpersonation,
  expireImpersonation,
  impersonationAccessToken,
  isImpersonating,
} from '../session/impersonation';
import { abortableDelay } from '../util/abort';
import { parseRefreshResponse } from './tokenAnswer';
import {
  accessToken,
  bearerToken,
  clearTokens,
  discardHeldTokens,
  expireAccessToken,
  forgetHeldTokens,
  replaceStoredRefreshToken,
  storedRefreshToken,
  storeRenewedTokens,
  tokenUserId,
} from './tokens';

/** Waits before the second and third attempt. */
const retryDelaysMs = [400, 1200];
const requestTimeoutMs = 15_000;
/** A tab that hangs must not keep the others from renewing; the service bears two renewals at once. */
const lockWaitMs = 10_000;

const refusalCodes = ['AUTH_TOKEN_INVALID', 'AUTH_TOKEN_EXPIRED', 'AUTH_TOKEN_REUSE_DETECTED'];

/** The service refuses the token; trying again won't help. */
function isAuthError(failure: unknown): boolean {
  const status = apiErrorStatus(failure);
  return status === 401 || status === 403 || refusalCodes.includes(apiErrorCode(failure));
}

let inFlight: { generation: number; token: Promise<string> } | null = null;

/** The new access token. Every caller of this session that asks meanwhile shares the one renewal. */
export function refreshAccessToken(): Promise<string> {
  const generation = sessionGeneration();
  if (inFlight?.generation === generation) return inFlight.token;
  const token = oneTabAtATime(() => renewAccessToken(generation));
  const started = { generation, token };
  inFlight = started;
  const settled = () => {
    if (inFlight === started) inFlight = null;
  };
  token.then(settled, settled);
  return token;
}

/**
 * What follows when the service refuses the token of a request: the token for sending it again, or a failure.
 * @param generation the session in which the request was sent
 */
export async function tokenAfterRefusal(refusal: unknown, generation: number): Promise<string> {
  // Of an earlier session: sent again, the request would act as whoever is signed in now.
  if (!isSessionCurrent(generation)) throw refusal;
  // Signed out: there is no session here to renew or to end, whatever other tabs have stored.
  if (!accessToken() && inFlight?.generation !== generation) throw refusal;
  if (accessToken() && isImpersonating()) {
    returnToAdministrator();
    throw refusal;
  }
  const token = await refreshAccessToken();
  return impersonationAccessToken() ?? token;
}

/** The service has closed a live channel because of its token: the next one to be opened gets another. */
export function noteRefusedChannel(token: string): void {
  // Replaced meanwhile, or of an earlier session.
  if (token !== bearerToken()) return;
  if (isImpersonating()) returnToAdministrator();
  else expireAccessToken();
}

function returnToAdministrator(): void {
  expireImpersonation();
  void resetAndReload('impersonation-ended');
}

async function renewAccessToken(generation: number): Promise<string> {
  const tokenBefore = accessToken();
  const refused = new Set<string>();
  let refusal: unknown;

  // Another tab may have put a newer token into storage while this one was on its way.
  for (let token = storedRefreshToken(); token && !refused.has(token); token = storedRefreshToken()) {
    try {
      const tokens = await postRefreshWithRetry(token);
      requireCurrentSession(generation);
      const tokenNow = takeOver(tokens, token, tokenBefore);
      if (tokenNow) return tokenNow;
    } catch (failure) {
      requireCurrentSession(generation);
      if (!isAuthError(failure)) throw failure;
      refusal = failure;
      refused.add(token);
    }
  }

  if (!refusal) throw new Error(i18n.t('errors.sessionExpired'));
  // What is left in storage has been refused too.
  clearTokens();
  endSessionHere('expired');
  throw refusal;
}

function requireCurrentSession(generation: number): void {
  if (!isSessionCurrent(generation)) throw new Error(i18n.t('errors.sessionChanged'));
}

/** The access token that holds from now on; none when the session in storage is no longer the one that was renewed. */
function takeOver(tokens: AuthTokensRecord, spent: string, tokenBefore: string | null): string | undefined {
  // A password change has brought newer tokens meanwhile, and with it these are void.
  const tokenNow = accessToken();
  if (tokenNow && tokenNow !== tokenBefore) return tokenNow;

  // Somebody has signed in or out in another tab, or changed his password there.
  const stored = storedRefreshToken();
  if (stored !== spent && stored !== tokens.refresh_token) return undefined;

  const userBefore = tokenUserId(tokenBefore);
  if (userBefore !== null && userBefore !== tokenUserId(tokens.access_token)) {
    replaceStoredRefreshToken(spent, tokens.refresh_token);
    giveWayToOtherUser();
    throw new Error(i18n.t('errors.sessionChanged'));
  }
  storeRenewedTokens(tokens, spent);
  return tokens.access_token;
}

/** Another tab has signed in as someone else: this page must not go on under the name of the last one. */
export function giveWayToOtherUser(): void {
  endImpersonation();
  forgetHeldTokens();
  void resetAndReload('user-changed');
}

/** Ends the session of this page only; another tab may have a new one. */
export function endSessionHere(reason: 'expired' | 'signed-out'): void {
  endImpersonation();
  discardHeldTokens();
  void resetSessionState(reason);
}

async function resetAndReload(reason: SessionResetReason): Promise<void> {
  await resetSessionState(reason);
  location.reload();
}

/** Tries three times, unless the service refuses the token. */
async function postRefreshWithRetry(refreshToken: string): Promise<AuthTokensRecord> {
  for (let attempt = 0; ; attempt++) {
    try {
      return await postRefresh(refreshToken);
    } catch (failure) {
      const wait = retryDelaysMs[attempt];
      if (wait === undefined || isAuthError(failure)) throw failure;
      await abortableDelay(wait);
    }
  }
}

/** A plain request: none of the handling of other requests may apply to the one that they all wait for. */
async function postRefresh(refreshToken: string): Promise<AuthTokensRecord> {
  const response = await fetch(`${apiBaseUrl()}/auth/refresh`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ refresh_token: refreshToken }),
    signal: AbortSignal.timeout(requestTimeoutMs),
  });
  // A firewall that forbids the call must not sign anybody out.
  if (isWebPage(response.headers))
    throw new ServiceError('A web page came in place of tokens', { status: 503 });
  const body: unknown = await response.json().catch(() => undefined);
  if (!response.ok) {
    const { status, headers } = response;
    throw new ServiceError(`Request failed with status code ${status}`, { status, data: body, headers });
  }
  return parseRefreshResponse(body);
}

/** Each renewal replaces the refresh token that all tabs share, so they take turns. */
async function oneTabAtATime<Result>(work: () => Promise<Result>): Promise<Result> {
  // Only https and localhost have locks.
  const locks = globalThis.navigator?.locks;
  if (!locks) return work();
  let begun = false;
  const begin = () => {
    begun = true;
    return work();
  };
  try {
    return await locks.request('parlevo.refresh', { signal: AbortSignal.timeout(lockWaitMs) }, begin);
  } catch (failure) {
    if (begun) throw failure;
    return work();
  }
}
