// The desktop shell, as far as the client meets it. Its recordings lie in memory here, so they outlive the pages, as they
// would on the shell's disk. One window at a time: when a page begins, the one before it is gone.
//
//   const shell = await openDesktopShell(context);
//   await page.goto('/'); …; await shell.quit(page);
import { createHash, randomUUID } from 'node:crypto';
import type { BrowserContext, Page } from '@playwright/test';
import type {
  DesktopBridge,
  MomentUploadSource,
  PendingRecording,
  RecordingStorageBridge,
} from '../../src/core/platform/desktopBridge';

type Storage = RecordingStorageBridge;
type Given<Operation extends keyof Storage> = Parameters<Storage[Operation]>;

/**
 * Begins as active or, when saved whole, as pending. Once uploaded it stays in the map, since
 * playback looks it up by its moment.
 */
interface ShellRecording extends PendingRecording {
  state: 'active' | 'pending' | 'uploaded';
  mimeType: string;
  ownerId: string | null;
  bytes: Buffer;
  /** Where it was uploaded to. */
  momentId?: number;
}

interface Options {
  platform?: 'win32' | 'darwin';
  /** What the computer plays, on macOS: mono, 16 bit, 16 kHz. */
  systemSound?: Buffer;
}

type Operation = (...given: never[]) => unknown;
/**
 * tell takes these names only, but the on(…) calls in placeBridge take any string, so both must be
 * kept alike by hand. An event without a listener is dropped silently.
 */
type ShellEvent =
  | 'startRecording'
  | 'prepareQuit'
  | 'appDeactivated'
  | 'windowAction'
  | 'sent'
  | 'systemData'
  | 'systemError'
  | 'linksPending';

declare global {
  interface Window {
    callParlevoShell(operation: string, given: unknown[]): Promise<unknown>;
    tellParlevoClient(event: string, value: unknown): void;
  }
}

export type DesktopShell = Awaited<ReturnType<typeof openDesktopShell>>;

const systemBlockMs = 100;

/**
 * The state lives in this call, in the test's process. A page's call comes through
 * callParlevoShell to the operation of that name, and tell goes the other way, through
 * tellParlevoClient to the client's listeners. Open the shell before the first page loads: the
 * bridge is placed only in documents that begin afterwards.
 */
export async function openDesktopShell(
  context: BrowserContext,
  { platform = 'win32', systemSound }: Options = {},
) {
  const recordings = new Map<string, ShellRecording>();
  const opened = new Map<string, { file: Buffer; filename: string; mimeType: string }>();
  const sending = new Map<string, AbortController>();
  const failing = new Map<string, number>();
  const calls: { operation: string; given: unknown[] }[] = [];
  // The page that called last, and so the one that tell reaches. There is none until pageBegins
  // has come in, so nothing can be told earlier.
  let page: Page;
  let systemTimer: NodeJS.Timeout | undefined;

  const tell = (event: ShellEvent, value?: unknown) =>
    page.evaluate(([event, value]) => window.tellParlevoClient(event as string, value), [event, value]);

  function keep(details: Omit<ShellRecording, 'id' | 'size' | 'state'>, state: ShellRecording['state']) {
    const recording = { ...details, id: randomUUID(), size: details.bytes.length, state };
    recordings.set(recording.id, recording);
    return recording;
  }
  // Answers false for an unknown id, as for one already deleted. The size is worked out anew at
  // every change so that it can't drift from the bytes.
  function change(id: string, changes: Partial<ShellRecording>): boolean {
    const recording = recordings.get(id);
    if (!recording) return false;
    Object.assign(recording, changes);
    recording.size = recording.bytes.length;
    return true;
  }

  const operations: Record<string, Operation> = {
    /** Whatever an earlier page was recording ends with that page. */
    pageBegins() {
      // Runs at each load of a top page. A recording that was cut off is kept as pending if it has
      // any sound, for the client to find through listPending; an empty one goes.
      for (const [id, { state, bytes }] of recordings) {
        if (state !== 'active') continue;
        if (bytes.length > 0) change(id, { state: 'pending' });
        else recordings.delete(id);
      }
    },
    beginActive: (...[recording]: Given<'beginActive'>) => ({
      id: keep({ ...recording, bytes: Buffer.alloc(0) }, 'active').id,
    }),
    // Takes bytes only while the recording is active, so a late block can't alter a finished one.
    // concat makes a new buffer: an upload opened earlier keeps the bytes that it was opened with.
    appendActive(...[id, bytes]: Given<'appendActive'>) {
      const recording = recordings.get(id);
      if (recording?.state !== 'active') return false;
      return change(id, { bytes: Buffer.concat([recording.bytes, bytes]) });
    },
    setManagedMoment: (...[id, managedMomentId]: Given<'setManagedMoment'>) =>
      change(id, { managedMomentId }),
    // Refuses an unknown or an empty recording. The empty one stays active until it is discarded
    // or the next page begins.
    finalizeActive(...[id, details]: Given<'finalizeActive'>) {
      if (!recordings.get(id)?.bytes.length) return false;
      return change(id, { ...details, state: 'pending' });
    },
    discardActive: (...[id]: Given<'discardActive'>) => recordings.delete(id),
    save(...[{ bytes, ...recording }]: Given<'save'>) {
      const { id, filename, size } = keep({ ...recording, bytes: Buffer.from(bytes) }, 'pending');
      return { id, filename, size };
    },
    // Only the very same owner matches, and null only null. What the shell alone needs to know is
    // taken out before the answer goes to the page.
    listPending: (...[ownerId]: Given<'listPending'>) =>
      [...recordings.values()]
        .filter((recording) => recording.state === 'pending' && recording.ownerId === ownerId)
        .map(
          ({ bytes: _bytes, state: _state, ownerId: _ownerId, mimeType: _mimeType, ...pending }) => pending,
        ),
    markUploaded: (...[id, momentId]: Given<'markUploaded'>) => change(id, { state: 'uploaded', momentId }),
    // The recording stays pending. Only automatic attempts count: after two of them and one by
    // hand, autoAttempts is 2. A permanent error stays permanent, whatever later attempts report.
    markRetryable(...[id, error, { manual, permanent }]: Given<'markRetryable'>) {
      const { autoAttempts = 0, permanentError = false } = recordings.get(id) ?? {};
      change(id, {
        error,
        autoAttempts: autoAttempts + (manual ? 0 : 1),
        permanentError: permanentError || permanent,
      });
    },
    deletePending: (...[id]: Given<'deletePending'>) => recordings.delete(id),
    playbackForMoment(...[momentId]: Given<'playbackForMoment'>) {
      const recording = [...recordings.values()].find((one) => one.momentId === momentId);
      if (!recording) return undefined;
      const { id, filename, durationSec } = recording;
      return { url: `/recordings-of-the-shell/${id}`, filename, durationSec };
    },
    getSettings: () => ({ directory: '/home/maya/Recordings' }),
    chooseDirectory: () => ({ directory: '/home/maya/Documents' }),

    openUpload(source: MomentUploadSource) {
      const stored = 'recordingId' in source ? recordings.get(source.recordingId) : undefined;
      if ('recordingId' in source && !stored) return undefined;
      // True only where nothing is stored; both lines below look at the stored recording first and
      // fall back to this.
      const given = source as Extract<MomentUploadSource, { bytes: Uint8Array }>;
      const { filename, mimeType, durationSec } = stored ?? { ...given, durationSec: undefined };
      const file = stored?.bytes ?? Buffer.from(given.bytes);
      const handle = randomUUID();
      opened.set(handle, { file, filename, mimeType });
      const sha256 = createHash('sha256').update(file).digest('hex');
      return { handle, filename, mimeType, size: file.length, sha256, durationSec };
    },
    // Sent by the test's process, not by the page, so neither the page's routes nor its offline
    // state touch it. An answer gives its status, also a refusal; status null means that no answer
    // came or that the page couldn't be told of the progress.
    async sendUpload(handle: string, ticket: { uploadURL: string; method: string; formFields: object }) {
      const { file, filename } = opened.get(handle)!;
      const form = new FormData();
      // The fields go in ahead of the file because storages that take form uploads commonly ignore
      // what comes after it.
      for (const [name, value] of Object.entries(ticket.formFields)) form.append(name, value);
      const { 'Content-Type': type } = ticket.formFields as Record<string, string>;
      form.append('file', new Blob([new Uint8Array(file)], { type }), filename);
      const stopping = new AbortController();
      sending.set(handle, stopping);
      const { uploadURL, method } = ticket;
      try {
        const { ok, status } = await fetch(uploadURL, { method, body: form, signal: stopping.signal });
        await tell('sent', { handle, sent: file.length });
        return { ok, status, message: '' };
      } catch (failure) {
        return { ok: false, status: null, message: String(failure) };
      }
    },
    cancelUpload: (handle: string) => sending.get(handle)?.abort(),
    closeUpload: (handle: string) => opened.delete(handle),

    openWindow: () => true,
    takeLinks: () => [],
    getPermissions: () => ({ microphone: 'granted', systemAudio: 'granted', systemAudioSupported: true }),
    requestMicrophone: () => true,
    openSettings: () => true,
    startSystemAudio() {
      if (!systemSound) return { started: false, reason: 'unsupported' };
      // 100 ms of 16,000 samples a second at 2 bytes are 3,200 bytes. A sound of 32,000 bytes thus
      // begins again after ten blocks, one second; a multiple of 3,200 repeats without a short
      // block.
      const blockBytes = (systemBlockMs / 1000) * 16_000 * 2;
      let at = 0;
      systemTimer = setInterval(() => {
        // The timer may outlast the page; without the catch, telling a closed page would be an
        // unhandled rejection and fail the test.
        void tell('systemData', new Uint8Array(systemSound.subarray(at, at + blockBytes))).catch(() => {});
        at = (at + blockBytes) % systemSound.length;
      }, systemBlockMs);
      return { started: true };
    },
    stopSystemAudio: () => clearInterval(systemTimer),
  };

  // Noted before it can fail, so given() shows failed calls too. After fail(operation, 2) the
  // count goes 2, 1, 0: two calls throw, the third is carried out. Operations without an entry,
  // such as safeToQuit or trayState, are noted and answered with undefined.
  await context.exposeBinding('callParlevoShell', async (source, operation: string, given: unknown[]) => {
    page = source.page;
    calls.push({ operation, given });
    const failures = failing.get(operation) ?? 0;
    failing.set(operation, failures - 1);
    if (failures > 0) throw new Error(`The shell could not do this: ${operation}`);
    return operations[operation]?.(...(given as never[]));
  });
  // Playwright sends the function as text, so placeBridge can use nothing of this module but the
  // platform that it is given.
  await context.addInitScript(placeBridge, platform);
  await context.route('/recordings-of-the-shell/*', (route) => {
    const recording = recordings.get(route.request().url().split('/').at(-1)!);
    if (!recording) return route.fulfill({ status: 404 });
    return route.fulfill({ body: recording.bytes, contentType: recording.mimeType });
  });

  return {
    tell,
    /** What each operation was given, the oldest first. */
    given: (operation: string) =>
      calls.filter((call) => call.operation === operation).map(({ given }) => given),
    /** The next calls of this operation fail. */
    fail: (operation: string, times = 1) => void failing.set(operation, times),
    recordings: (state?: ShellRecording['state']) =>
      [...recordings.values()].filter((recording) => !state || recording.state === state),
    /** As the user's "Quit" does: the window closes as soon as the client agrees. */
    async quit(page: Page): Promise<void> {
      const agreed = () => calls.filter(({ operation }) => operation === 'safeToQuit').length;
      // Counted before the client is told, or a quick agreement would be taken for an old one and
      // the loop would wait on until the test times out.
      const before = agreed();
      await tell('prepareQuit');
      while (agreed() === before) await page.waitForTimeout(50);
      await page.close();
    },
  };
}

/** Runs in the page, before the client. */
function placeBridge(platform: string): void {
  // Init scripts run in frames as well. A frame that got past this would call pageBegins and end
  // the recording of the page around it.
  if (window !== top) return;
  const listeners = new Map<string, Set<(value: never) => void>>();
  window.tellParlevoClient = (event, value) =>
    listeners.get(event)?.forEach((listener) => listener(value as never));
  const on = (event: string) => (listener: (value: never) => void) => {
    const known = listeners.get(event) ?? new Set();
    listeners.set(event, known.add(listener));
    return () => void known.delete(listener);
  };
  /** The way to the shell takes plain data only. */
  const call =
    (operation: string) =>
    (...given: unknown[]): Promise<never> =>
      window.callParlevoShell(operation, structuredClone(given)) as Promise<never>;

  const bridge: DesktopBridge = {
    isDesktopShell: true,
    appVersion: '9.9.9',
    platform,
    recordingStorage: {
      beginActive: call('beginActive'),
      appendActive: call('appendActive'),
      setManagedMoment: call('setManagedMoment'),
      finalizeActive: call('finalizeActive'),
      discardActive: call('discardActive'),
      save: call('save'),
      listPending: call('listPending'),
      markUploaded: call('markUploaded'),
      markRetryable: call('markRetryable'),
      deletePending: call('deletePending'),
      playbackForMoment: call('playbackForMoment'),
      getSettings: call('getSettings'),
      chooseDirectory: call('chooseDirectory'),
    },
    momentUpload: {
      pathForFile: () => '',
      open: call('openUpload'),
      onProgress: on('sent'),
      send: call('sendUpload'),
      cancel: call('cancelUpload'),
      close: call('closeUpload'),
    },
    tray: { updateRecordingState: call('trayState'), onStartRecording: on('startRecording') },
    lifecycle: {
      setAuthenticated: call('setAuthenticated'),
      onPrepareQuit: on('prepareQuit'),
      recordingSafeToQuit: call('safeToQuit'),
    },
    locale: { setLanguage: call('setLanguage') },
    transcriptWindow: {
      update: call('updateWindow'),
      open: call('openWindow'),
      close: call('closeWindow'),
      onAppDeactivated: on('appDeactivated'),
      onAction: on('windowAction'),
    },
    deepLink: { takePending: call('takeLinks'), onPending: on('linksPending') },
    recordingPermissions: {
      get: call('getPermissions'),
      requestMicrophone: call('requestMicrophone'),
      openSettings: call('openSettings'),
    },
    systemAudio: {
      start: call('startSystemAudio'),
      onData: on('systemData'),
      onError: on('systemError'),
      stop: call('stopSystemAudio'),
    },
  };
  window.parlevoDesktop = bridge;
  // Sent before any script of the client runs, so recordings left over are pending by the time
  // that it first asks for them, and tell knows its page.
  void call('pageBegins')();
}
