/*
 * Runs raw manifests through the parser and the row builder together, so the expected rows cover
 * both. `rows` squeezes each entry into one string; system detection and the parser's messages are
 * also checked directly.
 */
import { expect, test } from 'vitest';
import { buildDownloadEntries, detectDesktopSystem, readUserAgent } from './entries';
import { parseDownloadManifest } from './manifest';

const sha256 = 'A'.repeat(64);
/**
 * Has no Linux build, which is what gives a Linux visitor the row for a client still to come.
 */
const shipped = {
  updated_at: '2026-08-23',
  ios: { testflight_url: 'https://beta.example/join/1' },
  macos: { testflight_url: 'https://beta.example/join/1' },
  android: { version: '0.1.2', size_bytes: 14760664, sha256, url: '/dl/Parlevo-0.1.2.apk' },
  desktop: [
    {
      os: 'windows',
      arch: 'x64',
      version: '1.0.92',
      size_bytes: 126614726,
      sha256,
      url: '/dl/Parlevo-Setup-1.0.92.exe',
    },
  ],
};

const browsers = {
  windows: 'Mozilla/5.0 (Windows NT 10.0; Win64; x64)',
  linux: 'Mozilla/5.0 (X11; Linux x86_64)',
  android: 'Mozilla/5.0 (Linux; Android 15)',
};

function rows(browser: keyof typeof browsers, manifest: object = shipped, live = {}) {
  const t = ((key: string) => key.replace(/^download\.(platform\.)?/, '')) as never;
  const visitor = { userAgent: browsers[browser], authed: false };
  return buildDownloadEntries(parseDownloadManifest(manifest), live, t, visitor).map(
    ({ key, note, url, isForThisDevice }) =>
      [key, note, url ? 'link' : '', isForThisDevice ? 'here' : ''].join(' ').trim(),
  );
}

test('the client for this device comes first, and what is not there has no link', () => {
  expect(rows('windows')).toEqual([
    'windows-x64 v1.0.92 · 120.7 MB link here',
    'ios iosHint link',
    'android v0.1.2 · 14.1 MB link',
    'macos iosHint link',
    'web webHint',
  ]);
  // Three spaces, because the missing note and the missing link are joined as empty strings; only
  // the ends are trimmed.
  expect(rows('linux')[0]).toBe('linux-soon   here');
  // This browser names Linux too, but Android is recognised first, so no desktop row is marked.
  expect(rows('android').some((row) => row.endsWith('here'))).toBe(false);
  const nothing = { ...shipped, ios: null, macos: null, android: null, desktop: [] };
  expect(rows('android', nothing)).toEqual(['ios', 'android', 'desktop-none', 'web webHint']);
});

test('an iPad is no Mac', () => {
  const userAgent = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)';
  // Only the number of touch points differs between the two calls.
  const system = (maxTouchPoints: number) =>
    detectDesktopSystem(readUserAgent({ userAgent, maxTouchPoints } as Navigator));
  expect([system(0), system(5)]).toEqual(['macos', undefined]);
});

test('only a newer release takes the place of the manifest’s', () => {
  // Index 2, because the Linux row is moved to the front, before iOS and Android.
  const android = (version: string) => rows('linux', shipped, { android: { version, url: '/new' } })[2];
  // Versions compare by number: 10 is above 2, though as text it would sort before it. The size
  // goes, as it belongs to the manifest's build.
  expect(android('0.1.10')).toBe('android v0.1.10 link');
  expect(android('0.1.2')).toBe('android v0.1.2 · 14.1 MB link');
  // What can't be read as a version never counts as newer.
  expect(android('next')).toBe('android v0.1.2 · 14.1 MB link');
});

// Each change replaces one top-level field of a manifest that otherwise passes, so the message can
// only come from that field.
test.each([
  [{ ios: undefined }, 'ios 必须是对象'],
  [{ updated_at: '23.8.2026' }, 'updated_at 必须是 YYYY-MM-DD'],
  [{ ios: { testflight_url: 'http://beta.example' } }, 'ios.testflight_url 必须是 https 地址'],
  [
    { android: { ...shipped.android, url: '//elsewhere.example/a' } },
    'android.url 不能以 // 开头（那是协议相对地址）',
  ],
  [{ android: { ...shipped.android, size_bytes: '12' } }, 'android.size_bytes 必须是正整数'],
  [
    { desktop: [{ ...shipped.desktop[0], os: 'beos' }] },
    'desktop[0].os 必须是 macos / windows / linux 之一，实际是 "beos"',
  ],
])('%j is refused', (change, message) => {
  expect(() => parseDownloadManifest({ ...shipped, ...change })).toThrow(message);
});
