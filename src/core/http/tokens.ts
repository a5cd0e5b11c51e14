// The credentials of this page. The access token lives in memory only; the refresh token lies in storage, where the
// other tabs read, renew and remove it too.
import type { AuthTokensRecord } from '../../api/records/account';
import { impersonationAccessToken, setSessionUser } from '../session/impersonation';
import { readStored, removeStored, writeStored } from '../util/storage';

const storageKey = 'parlevo.refresh_token';

/** A token that expires sooner is renewed before a live channel is opened with it. */
const expiryMarginMs = 30_000;

let held: AuthTokensRecord | null = null;
/** When they came, by the clock on the wall and by the one that nobody sets. */
let heldSince = { date: 0, uptime: 0 };
/** Spent, but still in storage: it had no room for what should have replaced it. */
let leftInStorage: string | null = null;

/** Those of a new session. What stood in storage goes first: without room for the new token, no old one may come back. */
export function storeTokens(tokens: AuthTokensRecord): void {
  holdTokens(tokens);
  if (!tokens.refresh_token) return;
  removeStoredRefreshToken();
  writeStored(storageKey, tokens.refresh_token);
}

/**
 * Takes over the tokens that the service gave for a refresh token. In storage they replace only that one: whatever
 * else stands there by now came from another tab, and is newer.
 */
export function storeRenewedTokens(tokens: AuthTokensRecord, spentRefreshToken: string): void {
  holdTokens(tokens);
  replaceStoredRefreshToken(spentRefreshToken, tokens.refresh_token);
}

export function replaceStoredRefreshToken(spent: string, renewed: string): void {
  const stored = readStoredRefreshToken();
  if (stored === null || (stored !== spent && stored !== leftInStorage)) return;
  leftInStorage = writeStored(storageKey, renewed) ? null : stored;
}

function holdTokens(tokens: AuthTokensRecord): void {
  held = tokens;
  heldSince = { date: Date.now(), uptime: performance.now() };
  setSessionUser(tokenUserId());
}

/** Forgets every token, in storage too: this browser is signed out. */
export function clearTokens(): void {
  held = null;
  removeStoredRefreshToken();
}

/** Forgets the tokens of this page, and leaves in storage what another tab has put there since. */
export function discardHeldTokens(): void {
  const stored = readStoredRefreshToken();
  if (stored === held?.refresh_token || stored === leftInStorage) removeStoredRefreshToken();
  held = null;
}

/** The same, for a page that gives way to the session in storage. */
export function forgetHeldTokens(): void {
  held = null;
}

function removeStoredRefreshToken(): void {
  removeStored(storageKey);
  leftInStorage = null;
}

/** The signed-in user's own; requests carry `bearerToken`. */
export function accessToken(): string | null {
  return held?.access_token || null;
}

/**
 * The token that a request, a stream or a live channel carries: while an administrator acts as another user, that
 * user's. It is worth nothing without the administrator's own session.
 */
export function bearerToken(): string | null {
  return hasAccessToken() ? (impersonationAccessToken() ?? accessToken()) : null;
}

/** The one in storage, since another tab may have renewed it; the one held in memory where storage has none, or an old one. */
export function storedRefreshToken(): string | null {
  const stored = readStoredRefreshToken();
  const own = held?.refresh_token || null;
  return stored === null || stored === leftInStorage ? own : stored;
}

/** Of the session that this page shows, whoever else has signed in since. */
export function ownRefreshToken(): string | null {
  return held?.refresh_token || readStoredRefreshToken();
}

function readStoredRefreshToken(): string | null {
  return readStored(storageKey) || null;
}

export function hasAccessToken(): boolean {
  return accessToken() !== null;
}

/** A session of an earlier page load can be restored. */
export function needsBootstrap(): boolean {
  return !hasAccessToken() && readStoredRefreshToken() !== null;
}

export function accessTokenExpiresSoon(marginMs = expiryMarginMs): boolean {
  if (!held) return true;
  // A clock that is set back doesn't make a token younger; the other one may stand still while the device sleeps.
  const ageMs = Math.max(Date.now() - heldSince.date, performance.now() - heldSince.uptime);
  return Math.max(0, held.expires_in) * 1000 - ageMs <= marginMs;
}

/** The service has refused it before its time: the next live channel needs a renewed one. */
export function expireAccessToken(): void {
  if (held) held = { ...held, expires_in: 0 };
}

/** The user id that an access token names; none when it names none. */
export function tokenUserId(token = accessToken()): number | null {
  try {
    const payload = token?.split('.')[1];
    if (!payload) return null;
    // Browsers refuse base64url, but not missing padding.
    const { uid } = JSON.parse(atob(payload.replaceAll('-', '+').replaceAll('_', '/')));
    const id = typeof uid === 'string' || typeof uid === 'number' ? Number(uid) : 0;
    return Number.isSafeInteger(id) && id > 0 ? id : null;
  } catch {
    return null;
  }
}
