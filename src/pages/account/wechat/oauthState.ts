// What the client sends to WeChat as `state` and compares when a sign-in comes back: an answer that nobody here has asked
// for must not sign anyone in. The beginning of the state tells the callback page who is waiting.
import { randomId } from '../../../core/util/random';
import {
  readStored,
  readStoredJson,
  removeStored,
  writeStored,
  writeStoredJson,
} from '../../../core/util/storage';

const desktopPrefix = 'pvd_';
const bindPrefix = 'pvb_';
const webStateKey = 'parlevo.wechat.oauth_state';
const desktopStateKey = 'parlevo.wechat.desktop_oauth_state';
/** Scanning a code takes a minute; a link that comes much later isn't the user's. */
const desktopStateLifeMs = 10 * 60 * 1000;

export type OAuthIntent = 'login' | 'bind';

export function randomStateToken(): string {
  return randomId();
}

/** For a sign-in that comes back to this tab. */
export function createWebOAuthState(): string {
  const state = randomStateToken();
  if (!writeStored(webStateKey, state, 'tab')) throw new Error('Wechat OAuth state storage is unavailable');
  return state;
}

/** Whether this tab has asked for the answer. It can be asked once. */
export function consumeWebOAuthState(state: string): boolean {
  const expected = readStored(webStateKey, 'tab');
  removeStored(webStateKey, 'tab');
  return Boolean(state) && state === expected;
}

/** For a sign-in that comes back to the desktop app through the system's browser. */
export function createDesktopOAuthState(intent: OAuthIntent = 'login'): string {
  const state = desktopPrefix + randomStateToken();
  if (!writeStoredJson(desktopStateKey, { state, intent, createdAt: Date.now() }))
    throw new Error('Wechat OAuth state storage is unavailable');
  return state;
}

/** The sign-in that the desktop app is waiting for; it can be taken once. */
export function takeDesktopOAuthState(): { state: string; intent: OAuthIntent } | undefined {
  const stored = readStoredJson(desktopStateKey);
  removeStored(desktopStateKey);
  const { state, intent, createdAt } = (stored ?? {}) as Record<string, unknown>;
  if (typeof state !== 'string' || typeof createdAt !== 'number') return undefined;
  if (intent !== 'login' && intent !== 'bind') return undefined;
  return Date.now() - createdAt < desktopStateLifeMs ? { state, intent } : undefined;
}

export function isDesktopOAuthState(state: string): boolean {
  return state.startsWith(desktopPrefix);
}

/** Of a window that binds WeChat to the account that is signed in. */
export function isWechatBindState(state: string): boolean {
  return state.startsWith(bindPrefix);
}
