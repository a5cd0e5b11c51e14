import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { MomentAssetRecord } from '../../api/records/moment';
import { api } from '../../core/http/api';
import type { DesktopBridge, PendingRecording } from '../../core/platform/desktopBridge';
import { resetSessionState } from '../../core/session/generation';
import { uploadMomentAsset } from '../assets/uploadAsset';
import { PermanentUploadError } from '../assets/uploadOptions';
import { useMomentsStore } from '../moments/momentsStore';
import { keepNotes } from './recordingNotes';
import { installUploadQueue, useUploadQueueStore } from './uploadQueueStore';

vi.mock('../../core/http/api', () => ({
  api: {
    addMomentSource: vi.fn(),
    getMoment: vi.fn(async () => undefined),
    attachSessionMoment: vi.fn(async () => undefined),
  },
}));
vi.mock('../assets/uploadAsset', async (original) => ({
  ...(await original<typeof import('../assets/uploadAsset')>()),
  uploadMomentAsset: vi.fn(),
}));
vi.mock('../segments/leftBehind', () => ({ discardRecordingsOfMoment: vi.fn() }));

const upload = vi.mocked(uploadMomentAsset);
const queue = () => useUploadQueueStore.getState();
installUploadQueue();

/** The shell's storage, in memory. */
const pending = new Map<string, PendingRecording>();
const storage = {
  listPending: vi.fn(async () => [...pending.values()]),
  markUploaded: vi.fn(async (id: string) => pending.delete(id)),
  markRetryable: vi.fn(),
  deletePending: vi.fn(async (id: string) => pending.delete(id)),
};
const createMoment = vi.fn<ReturnType<typeof useMomentsStore.getState>['createMoment']>();
const processMoment = vi.fn(async () => undefined);

function recorded(id: string, fields: Partial<PendingRecording> = {}): void {
  const occurredAt = '2026-03-01T08:00:00Z';
  pending.set(id, { id, filename: `${id}.webm`, size: 5, title: id, occurredAt, ...fields });
}

const failure = (status: number, data?: object) => ({ response: { status, data } });

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  pending.clear();
  const bridge = { recordingStorage: storage } as unknown as DesktopBridge;
  vi.stubGlobal('window', { parlevoDesktop: bridge });
  let assets = 0;
  upload.mockImplementation(
    async () => ({ id: ++assets, uri: 'a', source_type: 'audio' }) as MomentAssetRecord,
  );
  createMoment.mockResolvedValue({ id: 70 } as never);
  useMomentsStore.setState({ createMoment, processMoment, loadMoments: async () => undefined });
});
afterEach(async () => {
  await resetSessionState('signed-out');
  vi.useRealTimers();
});

async function hydrated() {
  await queue().hydrate('1');
  await vi.advanceTimersByTimeAsync(0);
}

test('recordings left in the shell are uploaded one after the other, each into its moment', async () => {
  recorded('first');
  recorded('second', { managedMomentId: 5 });
  let finish!: () => void;
  processMoment.mockReturnValueOnce(new Promise<undefined>((resolve) => (finish = () => resolve(undefined))));
  await Promise.all([queue().hydrate('1'), hydrated()]);
  expect(createMoment.mock.lastCall![0]).toMatchObject({ idempotency_key: 'local-recording-first' });
  expect(upload).toHaveBeenCalledOnce();

  finish();
  await vi.advanceTimersByTimeAsync(0);
  expect(api.addMomentSource).toHaveBeenCalledWith(5, expect.anything(), 'moment-5-asset-2');
  expect(queue()).toMatchObject({ jobs: [], completedCount: 2 });
  expect(pending.size).toBe(0);
});

test('a recording that ends while the shell is asked for earlier ones is not forgotten', async () => {
  let answer!: () => void;
  storage.listPending.mockReturnValueOnce(new Promise((resolve) => (answer = () => resolve([]))));
  const first = queue().hydrate('1');
  recorded('late');
  const second = hydrated();
  answer();
  await Promise.all([first, second]);
  expect(queue().completedCount).toBe(1);
});

test('a recording that had arrived before the shell could be told is not sent again', async () => {
  recorded('a', { managedMomentId: 5, size: 7 });
  vi.mocked(api.getMoment).mockResolvedValueOnce({ sources: [{ asset_id: 3, size_bytes: 7 }] } as never);
  await hydrated();
  expect(upload).not.toHaveBeenCalled();
  expect(storage.markUploaded).toHaveBeenCalledWith('a', 5);
});

test('a recording gets to its conference session, and into the moment that the service has made without telling', async () => {
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  });
  recorded('a');
  keepNotes('a', { momentKey: 'of the live channel', session: { conferenceId: 2, sessionId: 9 } });
  await hydrated();
  expect(createMoment.mock.lastCall![0]).toMatchObject({ idempotency_key: 'of the live channel' });
  expect(api.attachSessionMoment).toHaveBeenCalledExactlyOnceWith(2, 9, 70);
  expect(stored.size).toBe(0);
});

test('a lost answer neither sends the recording again nor makes a second moment', async () => {
  recorded('a');
  createMoment.mockRejectedValueOnce(new Error('offline'));
  await hydrated();
  queue().retry('a');
  await vi.advanceTimersByTimeAsync(0);
  expect(upload).toHaveBeenCalledOnce();
  const keys = createMoment.mock.calls.map(([moment]) => moment.idempotency_key);
  expect(keys).toEqual(['local-recording-a', 'local-recording-a']);
});

test.each([
  ['of the shell', new Error('The file is busy'), false],
  ['too many at once', failure(408), false],
  ['refused', failure(400), true],
  ['a fault that stays', failure(500, { retryable: false }), true],
  ['a file that is gone', new PermanentUploadError('gone'), true],
])('after a failure (%s) the job waits', async (_, error, permanentError) => {
  recorded('a', { autoAttempts: 1 });
  upload.mockRejectedValueOnce(error);
  await hydrated();
  expect(queue().jobs[0]).toMatchObject({ status: 'retryable', autoAttempts: 2, permanentError });
  const told = { manual: false, permanent: permanentError };
  expect(storage.markRetryable).toHaveBeenCalledWith('a', expect.any(String), told);
});

test('what has failed three times waits for the user, who may also delete it', async () => {
  recorded('a', { autoAttempts: 3, error: 'offline' });
  await hydrated();
  expect(queue().jobs[0]).toMatchObject({ status: 'retryable', error: 'offline' });
  expect(upload).not.toHaveBeenCalled();
  storage.deletePending.mockResolvedValueOnce(false);
  await expect(queue().deleteJob('a')).rejects.toThrow();
  await queue().deleteJob('a');
  expect(queue().jobs).toEqual([]);
});

test('a full service is tried again by itself, until the user signs out', async () => {
  recorded('a');
  const full = failure(429, { code: 'RESOURCE_EXHAUSTED' });
  upload.mockRejectedValueOnce(full).mockRejectedValueOnce(full).mockRejectedValue(full);
  await hydrated();
  for (const seconds of [5, 10]) {
    const before = upload.mock.calls.length;
    await vi.advanceTimersByTimeAsync(seconds * 1000 - 1);
    expect(upload).toHaveBeenCalledTimes(before);
    await vi.advanceTimersByTimeAsync(1);
    expect(upload).toHaveBeenCalledTimes(before + 1);
  }
  expect(queue().jobs[0]).toMatchObject({ status: 'processing' });
  await resetSessionState('signed-out');
  await vi.advanceTimersByTimeAsync(120_000);
  expect(upload).toHaveBeenCalledTimes(3);
  expect(queue().jobs).toEqual([]);
});
