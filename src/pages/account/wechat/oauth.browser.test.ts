/*
 * Checks that a WeChat answer counts only against the state stored for it, and that comparing uses
 * that state up, whether it matched or not.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { buildDesktopOAuthDeepLink, matchDesktopOAuthDeepLink } from './desktopDeepLink';
import { consumeWebOAuthState, createDesktopOAuthState, createWebOAuthState } from './oauthState';

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});
afterEach(() => void vi.useRealTimers());

test('an answer from WeChat counts only in the tab that asked for it, and once', () => {
  expect(consumeWebOAuthState('')).toBe(false);
  const state = createWebOAuthState();
  expect(consumeWebOAuthState(state)).toBe(true);
  expect(consumeWebOAuthState(state)).toBe(false);

  // A wrong answer costs the state too: it is removed before the comparison, so the right one
  // fails afterwards.
  const next = createWebOAuthState();
  expect(consumeWebOAuthState('another')).toBe(false);
  expect(consumeWebOAuthState(next)).toBe(false);
});

test('the desktop app takes the link that it waits for, and no other', () => {
  const state = createDesktopOAuthState('bind');
  // Each of these is turned down before the pending state is read, so the valid link below still
  // finds it. The blank code is trimmed to nothing.
  for (const noAnswer of [
    'parlevo-oauth://auth/other?code=7&state=x',
    'https://auth/wechat?code=7&state=x',
    `parlevo-oauth://auth/wechat?code=%20&state=${state}`,
    'no link at all',
  ])
    expect(matchDesktopOAuthDeepLink(noAnswer)).toBeUndefined();
  expect(matchDesktopOAuthDeepLink(`parlevo-oauth://auth/wechat/?code=7&state=${state}`)).toEqual({
    code: '7',
    intent: 'bind',
  });

  // The wrong state sits in a well-formed link, so that link takes the pending sign-in away and
  // the right one finds none.
  const attacked = createDesktopOAuthState();
  expect(matchDesktopOAuthDeepLink(buildDesktopOAuthDeepLink('8', 'pvd_guessed'))).toBeUndefined();
  expect(matchDesktopOAuthDeepLink(buildDesktopOAuthDeepLink('7', attacked))).toBeUndefined();
});

test('a sign-in that takes ten minutes is over', () => {
  vi.useFakeTimers();
  const state = createDesktopOAuthState();
  // Exactly at the limit: an age of 600,000 ms is no longer less than 600,000.
  vi.advanceTimersByTime(10 * 60 * 1000);
  expect(matchDesktopOAuthDeepLink(buildDesktopOAuthDeepLink('7', state))).toBeUndefined();
});
