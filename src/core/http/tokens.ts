// The credentials of this page. The access token lives in memory only; the refresh token lies in storage, where the
// other tabs read, renew and remove it too.
import type { AuthTokensRecord } from '../../api/records/account';
import { impersonationAccessToken } from '../session/impersonation';
import { readStored, removeStored, writeStored } from '../util/storage';

const storageKey = 'parlevo.refresh_token';

/** A token that expires sooner is renewed before a live channel is opened with it. */
const expiryMarginMs = 30_000;

let held: AuthTokensRecord | null = null;
/** Milliseconds since the Unix epoch. */
let expiresAt = 0;

export function storeTokens(tokens: AuthTokensRecord): void {
  holdTokens(tokens);
  if (tokens.refresh_token) writeStored(storageKey, tokens.refresh_token);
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
  if (readStoredRefreshToken() === spent) writeStored(storageKey, renewed);
}

function holdTokens(tokens: AuthTokensRecord): void {
  held = tokens;
  expiresAt = Date.now() + Math.max(0, tokens.expires_in) * 1000;
}

/** Forgets every token, in storage too: this browser is signed out. */
export function clearTokens(): void {
  held = null;
  expiresAt = 0;
  removeStored(storageKey);
}

/** Forgets the tokens of this page, and leaves in storage what another tab has put there since. */
export function discardHeldTokens(): void {
  if (readStoredRefreshToken() === held?.refresh_token) removeStored(storageKey);
  held = null;
  expiresAt = 0;
}

/** The signed-in user's own; requests carry `bearerToken`. */
export function accessToken(): string | null {
  return held?.access_token || null;
}

/**
 * The token that a request, a stream or a live channel carries: while an administrator acts as another user, that
 * user's.
 */
export function bearerToken(): string | null {
  return impersonationAccessToken() ?? accessToken();
}

/** The one in storage, since another tab may have renewed it; without storage, the one held in memory. */
export function storedRefreshToken(): string | null {
  return readStoredRefreshToken() ?? (held?.refresh_token || null);
}

export function readStoredRefreshToken(): string | null {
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
  return expiresAt <= Date.now() + marginMs;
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
