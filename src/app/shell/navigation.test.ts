import { expect, test } from 'vitest';
import { signedOutRedirectPath } from '../router/signedOutRedirect';
import { backTarget, isTabPath, isWithin, routeHeading, routeKey } from './navigation';

test.each([
  ['/', 'INPUT / READY', true],
  ['/timeline', 'MOMENTS', true],
  ['/moments/7', 'MOMENT', false],
  ['/profile', 'PROFILE / PRIVATE', true],
  ['/meetings/demo-2026', undefined, false],
  ['/timelines', undefined, false],
])('%s has the code %s', (path, code, hasTabs) => {
  expect(routeHeading(path)?.code).toBe(code);
  expect(isTabPath(path)).toBe(hasTabs);
});

test('the record page is current only on its own path', () => {
  expect([isWithin('/', '/'), isWithin('/', '/chat'), isWithin('/chat', '/chat/3')]).toEqual([
    true,
    false,
    true,
  ]);
});

test.each([
  ['/moments/7', '/timeline', false],
  ['/settings', '/profile', false],
  ['/meetings/abc/sessions/5', '/meetings/abc', true],
  ['/meetings/abc/manage', '/meetings/abc', true],
])('from %s back to %s', (path, target, preferHistory) =>
  expect(backTarget(path)).toEqual({ path: target, preferHistory }),
);

test.each(['/', '/timeline', '/moments/7/more', '/meetings', '/meetings/abc'])('%s has no way back', (path) =>
  expect(backTarget(path)).toBeUndefined(),
);

test('the conference list and a conference are one page, two moments are two', () => {
  expect(routeKey('/meetings/abc')).toBe(routeKey('/meetings'));
  expect(routeKey('/meetings/abc/manage')).not.toBe(routeKey('/meetings/abc'));
  expect(routeKey('/moments/1')).not.toBe(routeKey('/moments/2'));
});

test('only a first look at the website begins with the presentation', () => {
  expect(signedOutRedirectPath('/', '', false)).toBe('/info');
  expect(signedOutRedirectPath('/', '?conference=a&session=1', false)).toBe('/login');
  expect(signedOutRedirectPath('/timeline', '', false)).toBe('/login');
  expect(signedOutRedirectPath('/', '', true)).toBe('/login');
});
