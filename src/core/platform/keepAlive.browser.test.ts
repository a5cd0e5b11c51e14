import { expect, it, vi } from 'vitest';
import { installScreenLockRenewal, updateKeepAlive } from './keepAlive';

it('keeps the screen on while recording, and the process alive until the recording is saved', async () => {
  const process = {
    start: vi.fn(async () => {}),
    stop: vi.fn(async () => Promise.reject(new Error('gone'))),
  };
  window.parlevoAndroid = { Plugins: { RecordingKeepAlive: process } };
  const requestLock = vi.spyOn(navigator.wakeLock, 'request');
  const lock = async (index: number) => (await requestLock.mock.results[index]!.value) as WakeLockSentinel;
  installScreenLockRenewal();

  updateKeepAlive(true, false);
  updateKeepAlive(true, false);
  expect(process.start).toHaveBeenCalledOnce();
  expect(requestLock).toHaveBeenCalledOnce();

  // As the browser does when the page is hidden.
  await (await lock(0)).release();
  document.dispatchEvent(new Event('visibilitychange'));
  expect(requestLock).toHaveBeenCalledTimes(2);
  expect((await lock(1)).released).toBe(false);

  updateKeepAlive(false, true);
  await expect.poll(async () => (await lock(1)).released).toBe(true);
  expect(process.stop).not.toHaveBeenCalled();
  updateKeepAlive(false, false);
  expect(process.stop).toHaveBeenCalledOnce();
  document.dispatchEvent(new Event('visibilitychange'));
  expect(requestLock).toHaveBeenCalledTimes(2);
});
