// An administrator acts as another user. The state belongs to this tab and survives its page loads; the
// administrator's own refresh token stays untouched beside it. Whoever else signs in does not inherit it.
import type { UserRecord } from '../../api/records/account';
import { readStoredJson, removeStored, writeStoredJson } from '../util/storage';

interface Impersonation {
  accessToken: string;
  /** Milliseconds since the Unix epoch. */
  expiresAt: number;
  user: UserRecord;
  administratorId: number | null;
}

const storageKey = 'parlevo.impersonation';

/** Read once a page load; later changes go to both. */
let active = readImpersonation();
/** Whose tokens this page holds. */
let sessionUserId: number | null = null;

/** Ends the impersonation that another administrator has left in this tab. */
export function setSessionUser(userId: number | null): void {
  sessionUserId = userId;
  if (active && active.administratorId !== userId) endImpersonation();
}

/** The caller then loads the page at "/". */
export function startImpersonation(accessToken: string, user: UserRecord, expiresInSeconds: number): void {
  const expiresAt = Date.now() + expiresInSeconds * 1000;
  active = { accessToken, user, expiresAt, administratorId: sessionUserId };
  writeStoredJson(storageKey, active, 'tab');
}

export function getImpersonation(): Impersonation | null {
  return active;
}

export function isImpersonating(): boolean {
  return active !== null;
}

export function impersonationAccessToken(): string | null {
  return active?.accessToken ?? null;
}

export function endImpersonation(): void {
  active = null;
  removeStored(storageKey, 'tab');
}

/** One that has run out while no page was open is over: the page begins as the administrator at once. */
function readImpersonation(): Impersonation | null {
  const stored = readStoredJson(storageKey, 'tab') as Partial<Impersonation> | null | undefined;
  if (stored?.accessToken && stored.user && Number(stored.expiresAt) > Date.now())
    return stored as Impersonation;
  removeStored(storageKey, 'tab');
  return null;
}
