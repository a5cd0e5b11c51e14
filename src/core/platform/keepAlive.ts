// Keeps the machine awake for a recording: the Android shell's process until the recording is saved, the screen only
// while it runs.
import { keepAlivePlugin } from './androidPlugins';

/** The plugin has been told to keep the process alive. */
let processHeld = false;
/** The screen is meant to stay on; the lock itself comes and goes with the page's visibility. */
let screenWanted = false;
let screenLock: WakeLockSentinel | null = null;

/**
 * Called on every change of the recorder.
 * @param active recording, starting or stopping
 */
export function updateKeepAlive(active: boolean, saving: boolean): void {
  const recordingNeedsProcess = active || saving;
  if (recordingNeedsProcess !== processHeld) {
    processHeld = recordingNeedsProcess;
    void holdProcess(processHeld);
  }
  if (active !== screenWanted) {
    screenWanted = active;
    if (screenWanted) void lockScreen();
    else releaseScreen();
  }
}

/** Browsers take the lock away from a hidden page; it is taken again as soon as the page shows. */
export function installScreenLockRenewal(): void {
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'visible' && screenWanted && !screenLock) void lockScreen();
  });
}

async function holdProcess(held: boolean): Promise<void> {
  try {
    const plugin = keepAlivePlugin();
    await (held ? plugin?.start() : plugin?.stop());
  } catch {
    // The recording goes on without it.
  }
}

async function lockScreen(): Promise<void> {
  try {
    // Only https and localhost have it.
    const lock = await navigator.wakeLock?.request('screen');
    if (!lock) return;
    if (!screenWanted || screenLock) {
      await lock.release();
      return;
    }
    screenLock = lock;
    lock.addEventListener('release', () => {
      if (screenLock === lock) screenLock = null;
    });
  } catch {
    // Refused, for example on a low battery.
  }
}

function releaseScreen(): void {
  const lock = screenLock;
  screenLock = null;
  lock?.release().catch(() => undefined);
}
