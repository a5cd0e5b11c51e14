/*
 * Runs the desktop integrations against a fake shell and the real recorder store, and checks which
 * calls reach the shell when recording state or path changes. Each test calls install, which puts
 * the bridge on window, then drives the store with recorder and the path with go. Store and shell
 * are shared by the tests, so the recorder's flags and the recorded calls are reset after each
 * one, and each test disposes of its own installation.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { startLanguage } from '../../core/language/i18n';
import type { DesktopBridge } from '../../core/platform/desktopBridge';
import { useRecorderStore } from '../../recording/recorder/recorderStore';
import { openTranscriptWindow } from '../../recording/recorder/transcriptWindow';
import { installDesktopIntegrations } from './desktopIntegrations';

/**
 * vi.mock is moved above the imports, so the function that its factory uses has to be created
 * there too, by vi.hoisted.
 */
const accent = vi.hoisted(() => vi.fn(() => '0, 140, 78'));
vi.mock('../../core/ui/designTokens', () => ({ designTokenRgbList: accent }));

const shell = {
  safeToQuit: vi.fn(),
  update: vi.fn(),
  open: vi.fn(async () => true),
  close: vi.fn(),
  // Replaced in install by the listener that the integrations register; calling it then plays a
  // shell that is about to quit.
  prepareQuit: () => {},
};

function install(path: string) {
  const never = () => () => {};
  const bridge = {
    lifecycle: {
      setAuthenticated: () => {},
      onPrepareQuit: (listener: () => void) => ((shell.prepareQuit = listener), () => {}),
      recordingSafeToQuit: shell.safeToQuit,
    },
    transcriptWindow: { ...shell, onAppDeactivated: never, onAction: never },
  };
  vi.stubGlobal('window', { parlevoDesktop: bridge as unknown as DesktopBridge });
  // Assigned inside subscribe, which the compiler can't follow, hence the "!". It works only
  // because the integrations subscribe before installDesktopIntegrations returns.
  let go!: (path: string) => void;
  const dispose = installDesktopIntegrations({
    navigate: () => {},
    subscribe: (listener) => (listener(path), (go = listener), () => {}),
  });
  return { go, dispose };
}

const recorder = (changes: Partial<ReturnType<typeof useRecorderStore.getState>>) =>
  useRecorderStore.setState(changes);

beforeAll(() => startLanguage('en'));
// Clearing the mocks empties their lists of calls but keeps what they do, so open still resolves
// to true in the next test.
afterEach(() => {
  recorder({ recording: false, starting: false, stopping: false, saving: false, silence: null });
  vi.clearAllMocks();
});

test('the shell quits once what is being recorded is saved', async () => {
  const { dispose } = install('/');
  const stopRecording = vi.fn(() => recorder({ recording: false, stopping: true }));
  // The quit comes while the recorder is still starting, so the stop has to wait until recording
  // is true.
  recorder({ starting: true, stopRecording });
  shell.prepareQuit();
  expect(stopRecording).not.toHaveBeenCalled();
  recorder({ starting: false, recording: true });
  expect(stopRecording).toHaveBeenCalledOnce();
  recorder({ stopping: false, saving: true });
  // Lets pending promise callbacks run first, so that a signal sent too early, during saving,
  // would show.
  await Promise.resolve();
  expect(shell.safeToQuit).not.toHaveBeenCalled();
  recorder({ saving: false });
  await vi.waitFor(() => expect(shell.safeToQuit).toHaveBeenCalledOnce());
  dispose();
});

test('the floating window hears of what it shows, and opens when the record page is left', async () => {
  const { go, dispose } = install('/');
  expect(await openTranscriptWindow()).toBe(false);
  recorder({ recording: true, elapsed: 1 });
  // The window doesn't show this field, so the count stays at one; the next change of elapsed
  // makes it two.
  recorder({ lastSavedMomentId: 3 });
  expect(shell.update).toHaveBeenCalledOnce();
  recorder({ elapsed: 2 });
  expect(shell.update).toHaveBeenCalledTimes(2);
  recorder({ silence: { from: 'microphone', name: 'Headset' }, transcribeStatus: 'live' });
  expect(shell.update.mock.lastCall![0].connectionLabel).toContain('Headset');
  go('/timeline');
  go('/chat');
  expect(shell.open).toHaveBeenCalledOnce();
  expect(await openTranscriptWindow()).toBe(true);
  recorder({ recording: false });
  recorder({ saving: true });
  expect(shell.close).toHaveBeenCalledOnce();
  dispose();
  expect(await openTranscriptWindow()).toBe(false);
});

test('a recording goes on where the floating window can’t be drawn', async () => {
  // An error that escaped into the store's listeners would come out of setState and fail the test
  // there.
  accent.mockImplementation(() => {
    throw new Error('no colour');
  });
  const { go, dispose } = install('/');
  recorder({ recording: true, elapsed: 1 });
  go('/timeline');
  expect(await openTranscriptWindow()).toBe(false);
  expect(useRecorderStore.getState().elapsed).toBe(1);
  expect(shell.update).not.toHaveBeenCalled();
  dispose();
});
