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

/** One that ended by itself, before this page was loaded. */
let runOut: Partial<Impersonation> | undefined;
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

/** The service no longer accepts its token. The page is loaded anew, and tells the administrator. */
export function expireImpersonation(): void {
  if (active) writeStoredJson(storageKey, { ...active, expiresAt: 0 }, 'tab');
  active = null;
}

/** True once, for the administrator whose view of another user has ended by itself. */
export function takeRunOutImpersonation(): boolean {
  if (!runOut || sessionUserId === null) return false;
  const isOwn = runOut.administratorId === sessionUserId;
  runOut = undefined;
  return isOwn;
}

export function endImpersonation(): void {
  active = null;
  removeStored(storageKey, 'tab');
}

/** One that has run out is over: the page begins as the administrator at once. */
function readImpersonation(): Impersonation | null {
  const stored = readStoredJson(storageKey, 'tab') as Partial<Impersonation> | null | undefined;
  if (stored?.accessToken && stored.user && Number(stored.expiresAt) > Date.now())
    return stored as Impersonation;
  runOut = stored ?? undefined;
  removeStored(storageKey, 'tab');
  return null;
}
