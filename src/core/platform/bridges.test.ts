import { afterEach, expect, it, vi } from 'vitest';
import { webBundleUpdaterPlugin } from './androidPlugins';
import { isDesktopShell, recordingPermissionsBridge, systemAudioBridge } from './desktopBridge';

afterEach(() => vi.unstubAllGlobals());

it('offers the recording features of macOS on macOS only', () => {
  const bridge = { recordingPermissions: {}, systemAudio: {}, isDesktopShell: 'true' };
  vi.stubGlobal('window', { parlevoDesktop: { ...bridge, platform: 'win32' } });
  expect([recordingPermissionsBridge(), systemAudioBridge(), isDesktopShell()]).toEqual([
    undefined,
    undefined,
    false,
  ]);
  vi.stubGlobal('window', { parlevoDesktop: { ...bridge, platform: 'darwin', isDesktopShell: true } });
  expect([recordingPermissionsBridge(), systemAudioBridge(), isDesktopShell()]).toEqual([{}, {}, true]);
});

it('counts a plugin that lacks an operation as absent', () => {
  const operation = () => {};
  const updater = { getInfo: operation, notifyReady: operation, install: operation };
  vi.stubGlobal('window', { parlevoAndroid: { Plugins: { WebBundleUpdater: updater } } });
  expect(webBundleUpdaterPlugin()).toBeUndefined();
  Object.assign(updater, { activate: operation });
  expect(webBundleUpdaterPlugin()).toBe(updater);
});
