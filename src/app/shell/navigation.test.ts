/*
 * Checks that the tables of paths, links and pages fit together, and what navigation derives from
 * them: the main entries, the way back and the page keys. pageAt resolves a path through the
 * router's own matching, so the tests start from addresses as the app would meet them. The last
 * test covers where signed-out visitors are sent.
 */
import { matchRoutes } from 'react-router';
import { expect, test } from 'vitest';
import { pagePaths, routes, type PageName } from '../../core/routes';
import { pages } from '../router/pages';
import { signedOutRedirectPath } from '../router/signedOutRedirect';
import { backTarget, navItems, pageKey } from './navigation';

/** The row that the router finds for a path. */
function pageAt(path: string) {
  const table = (Object.keys(pagePaths) as PageName[]).map((name) => ({ path: pagePaths[name], id: name }));
  // The last match is the route itself. A path that matches nothing gives undefined here, and so
  // no page.
  const name = matchRoutes(table, path)?.at(-1)?.route.id as PageName | undefined;
  return name && pages[name];
}

test('every link leads to the page of its name', () => {
  // The names taken out here are left to the separate checks below or not looked up by name at
  // all.
  const { home, download, conferenceSchedule, conferenceRecord, momentWords, ...links } = routes;
  for (const [name, link] of Object.entries(links)) {
    // Links with parameters get two values; one that takes a single parameter ignores the second.
    const path = typeof link === 'string' ? link : link('7', '8');
    expect(pageAt(path), path).toBe(pages[name as PageName]);
  }
  expect([home, download, conferenceSchedule('tides')]).toEqual([
    '/',
    '/download',
    '/meetings/tides#schedule',
  ]);
  // The query writes a space as %20, the hash as a plus sign; both spellings are pinned.
  expect(conferenceRecord('a b', 7)).toBe('/?conference=a%20b&session=7');
  expect(momentWords(7, 'a & b')).toBe('/moments/7#words=a+%26+b');
});

test('the main pages make up the navigation', () => {
  expect(navItems).toEqual(['record', 'timeline', 'chat', 'profile']);
});

// Where the path begins with the parent's pattern, that beginning is the target:
// /meetings/abc/sessions/5 gives /meetings/abc. /moments/7 does not begin with /timeline, so the
// pattern itself is used.
test.each([
  ['/moments/7', '/timeline', false],
  ['/settings', '/profile', false],
  ['/meetings/abc/sessions/5', '/meetings/abc', true],
  ['/meetings/abc/manage', '/meetings/abc', true],
])('from %s back to %s', (path, target, preferHistory) =>
  expect(backTarget(pageAt(path)!, path)).toEqual({ path: target, preferHistory }),
);

test.each(['/', '/timeline', '/meetings', '/meetings/abc'])('%s has no way back', (path) =>
  expect(backTarget(pageAt(path)!, path)).toBeUndefined(),
);

test('the conference list and a conference are one page, two moments are two', () => {
  const keyAt = (path: string) => pageKey(pageAt(path), path);
  expect(keyAt('/meetings/abc')).toBe(keyAt('/meetings'));
  expect(keyAt('/meetings/abc/manage')).not.toBe(keyAt('/meetings/abc'));
  expect(keyAt('/moments/1')).not.toBe(keyAt('/moments/2'));
});

test('only a first look at the website begins with the presentation', () => {
  expect(signedOutRedirectPath('/', '', false)).toBe('/info');
  expect(signedOutRedirectPath('/', '?conference=a&session=1', false)).toBe('/login');
  expect(signedOutRedirectPath('/timeline', '', false)).toBe('/login');
  expect(signedOutRedirectPath('/', '', true)).toBe('/login');
});
