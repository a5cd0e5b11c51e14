import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { askBeforeLeaving } from '../util/leaving';
import { applyAppUpdate, checkWebBundleUpdate, getShellVersion } from './webBundle';
import { fetchLatestRelease } from './releaseFeed';
import { isNewerVersion } from './version';

test.each([
  ['0.1.10', '0.1.8', true],
  ['0.2', '0.1.8', true],
  ['0.1.8', '0.1.8', false],
  ['0.1.8.0', '0.1.8', false],
  ['0.1.7', '0.1.8', false],
  ['1.0.0-beta', '0.1.8', false],
  ['v2', '0.1.8', false],
  ['', '0.1.8', false],
])('“%s” newer than “%s”: %s', (candidate, current, newer) =>
  expect(isNewerVersion(candidate, current)).toBe(newer),
);

/**
 * 64 hex digits in capitals, which shows that the digest reaches the shell in small letters.
 */
const digest = 'AB'.repeat(32);
const plugin = {
  getInfo: vi.fn(async () => ({ shellVersion: '2.0' })),
  notifyReady: vi.fn(async () => {}),
  install: vi.fn(async () => ({ path: '/data/bundle-9' })),
  activate: vi.fn(async () => {}),
};
/** Bodies by the end of their address; an absent one answers 404. */
let files: Record<string, string>;

beforeEach(() => {
  files = {
    'platform=android-webbundle': JSON.stringify({ version: '9.0.0', url: '/bundles/9.zip' }),
    '/bundles/9.zip.sha256': `${digest}  9.zip\n`,
  };
  vi.stubGlobal('window', { parlevoAndroid: { Plugins: { WebBundleUpdater: plugin } } });
  vi.stubGlobal('fetch', async (url: string) => {
    // Comparing the end keeps a body for `platform=android` from answering a request for
    // `platform=android-webbundle`.
    const name = Object.keys(files).find((ending) => url.endsWith(ending));
    return name ? new Response(files[name]) : new Response('', { status: 404 });
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  // Forgets the recorded calls but keeps the implementations, so `not.toHaveBeenCalled` sees only
  // its own test.
  vi.clearAllMocks();
});

test('a newer bundle is installed with its checksum, then switched to', async () => {
  const update = await checkWebBundleUpdate();
  expect(plugin.install).toHaveBeenCalledWith({
    version: '9.0.0',
    url: 'http://localhost/bundles/9.zip',
    sha256: digest.toLowerCase(),
  });
  expect(update).toEqual({ version: '9.0.0', path: '/data/bundle-9' });

  // Rejects once only: the first switch gives false, the second meets the normal `activate`, so a
  // failed update can be tried again.
  plugin.activate.mockRejectedValueOnce(new Error('disk full'));
  expect(await applyAppUpdate(update!)).toBe(false);
  expect(await applyAppUpdate(update!)).toBe(true);
});

test('the switch waits for a file that is on its way', async () => {
  vi.useFakeTimers();
  const arrived = askBeforeLeaving(() => true);
  const applied = applyAppUpdate({ version: '9.0.0', path: '/data/bundle-9' });
  // Takes the loop through its one-second poll many times; after `arrived()` the next poll ends
  // it.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(plugin.activate).not.toHaveBeenCalled();
  arrived();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await applied).toBe(true);
  vi.useRealTimers();
});

test.each([
  ['the same version', { 'platform=android-webbundle': '{"version":"0.0.1","url":"/b.zip"}' }],
  ['a feed that is no JSON', { 'platform=android-webbundle': '<html>' }],
  ['a damaged checksum', { '/bundles/9.zip.sha256': digest.slice(1) }],
  ['an address that is a script', { 'platform=android-webbundle': '{"version":"9","url":"javascript:x"}' }],
])('%s is no update', async (_, changed) => {
  // Replaces one body and leaves the other good, so only the named defect can stop the update. The
  // checksum cut to 63 digits, for instance, fails the pattern that wants 64.
  Object.assign(files, changed);
  expect(await checkWebBundleUpdate()).toBeUndefined();
  expect(plugin.install).not.toHaveBeenCalled();
});

test('without the Android shell there is nothing to update', async () => {
  vi.stubGlobal('window', {});
  expect([await checkWebBundleUpdate(), await getShellVersion()]).toEqual([undefined, undefined]);
});

test('an absolute address stays as it is, and one that leads nowhere is no release', async () => {
  files['platform=android'] = JSON.stringify({ version: '3', url: 'https://get.example/app', more: 1 });
  expect(await fetchLatestRelease('android')).toEqual({ version: '3', url: 'https://get.example/app' });
  files['platform=android'] = JSON.stringify({ version: '3', url: '//get.example/app' });
  expect(await fetchLatestRelease('android')).toBeUndefined();
});
