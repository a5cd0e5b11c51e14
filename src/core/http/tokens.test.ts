/*
 * Covers reading tokens from a service's answer, reading the user id from an access token, judging
 * when a held token is near its end, and telling which URLs are exempt. The held tokens are module
 * state, so the expiry test relies on no earlier test having stored any.
 */
import { expect, it } from 'vitest';
import { isAuthExemptUrl } from './authExemptPaths';
import { parseRefreshResponse } from './tokenAnswer';
import { accessTokenExpiresSoon, storedRefreshToken, storeTokens, tokenUserId } from './tokens';

const token = (payload: string) => `header.${payload}.signature`;

it.each([
  [token(btoa('{"uid":42}')), 42],
  [token(btoa('{"uid":"42"}')), 42],
  // Base64url without padding: this payload has both "-" and "_".
  [token(Buffer.from('{"uid":7,"name":"¾ÿ>?"}').toString('base64url')), 7],
  [token(btoa('{"uid":0}')), null],
  [token(btoa('{"uid":2.5}')), null],
  [token(btoa('{"uid":"Mia"}')), null],
  [token(btoa('{"uid":[42]}')), null],
  ['opaque', null],
  [null, null],
])('reads the user id of %s', (accessToken, userId) => {
  // An explicit null doesn't trigger the default parameter, so the held token is not consulted;
  // 'opaque' has no second part to decode.
  expect(tokenUserId(accessToken)).toBe(userId);
});

it.each([
  { accessToken: 'a', refreshToken: 'r', expiresIn: 900 },
  { access_token: 'a', refresh_token: 'r', expires_in: '900' },
])('renewed tokens are read in either style of names: %j', (tokens) => {
  expect(parseRefreshResponse({ tokens })).toEqual({
    access_token: 'a',
    refresh_token: 'r',
    expires_in: 900,
  });
});

it('serves the page without storage, and counts a token as expiring half a minute before its end', () => {
  expect(accessTokenExpiresSoon()).toBe(true);
  // 29,000 ms left is within the margin of 30,000; 31,000 is outside it until a second has passed.
  storeTokens({ access_token: 'a', refresh_token: 'r', expires_in: 29 });
  expect(accessTokenExpiresSoon()).toBe(true);
  storeTokens({ access_token: 'a', refresh_token: 'r', expires_in: 31 });
  expect(accessTokenExpiresSoon()).toBe(false);
  expect(storedRefreshToken()).toBe('r');
});

// Neither a query nor a host with a path prefix hides an exempt path, but a further segment makes
// it another path.
it.each([
  ['/auth/login?next=/', true],
  ['http://localhost/api/v1/auth/logout', true],
  ['/auth/password/change', false],
  ['/auth/login/other', false],
  ['/moments', false],
  ['', false],
])('needs a session: %s', (url, exempt) => {
  expect(isAuthExemptUrl(url)).toBe(exempt);
});
