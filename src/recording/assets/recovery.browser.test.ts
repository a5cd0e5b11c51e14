import { deleteDB, openDB } from 'idb';
import { beforeEach, expect, test, vi } from 'vitest';
import type { UserRecord } from '../../api/records/account';
import type { MomentAssetRecord } from '../../api/records/moment';
import { announceUser } from '../../core/auth/userHooks';
import { api } from '../../core/http/api';
import { endImpersonation, startImpersonation } from '../../core/session/impersonation';
import { uploadMomentAsset } from './uploadAsset';

vi.mock('../../core/http/api', () => ({
  api: {
    getMoment: vi.fn(async () => ({})),
    createMoment: vi.fn(async () => ({ id: 70 })),
    addMomentSource: vi.fn(async () => ({})),
    processMoment: vi.fn(async () => ({})),
  },
}));
vi.mock('./uploadAsset', async (original) => ({
  ...(await original<typeof import('./uploadAsset')>()),
  uploadMomentAsset: vi.fn(),
}));

const upload = vi.mocked(uploadMomentAsset);
const asset = { id: 7, source_type: 'audio', uri: 'assets/7' } as MomentAssetRecord;
const file = new File(['sound'], 'recording.mp3', { type: 'audio/mpeg' });
const fallbackMoment = { title: 'Recording', occurredAt: '2026-03-01T08:00:00Z', idempotencyKey: 'm' };
const offline = new Error('offline');

beforeEach(() => {
  vi.clearAllMocks();
  upload.mockResolvedValue(asset);
});

let pages = 0;

/** As after a reload, or in another tab: knows only what lies on the device. */
function openedAnew(): Promise<typeof import('./recovery')> {
  return import(/* @vite-ignore */ `./recovery.ts?page=${++pages}`);
}

test('a recording that could not be sent arrives after a reload, once', async () => {
  const first = await openedAnew();
  const { recoveryId, durable } = await first.createRecoveryJob({
    ownerId: 1,
    file,
    durationSec: 60,
    fallbackMoment,
  });
  expect(durable).toBe(true);
  upload.mockRejectedValueOnce(offline);
  await expect(first.deliverRecording(recoveryId)).rejects.toThrow('offline');

  const second = await openedAnew();
  await second.resumeRecoveryJobsForUser(1);
  expect(await (upload.mock.lastCall![0] as File).text()).toBe('sound');
  expect(api.createMoment).toHaveBeenCalledOnce();

  await (await openedAnew()).resumeRecoveryJobsForUser(1);
  expect(upload).toHaveBeenCalledTimes(2);
});

test('one that waited longer than it is kept still gets its chance, and arrives when the network returns', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 60 * 24 * 60 * 60_000 });
  const first = await openedAnew();
  const { recoveryId } = await first.createRecoveryJob({ ownerId: 1, file, durationSec: 0, fallbackMoment });
  first.leaveForNextSignIn(recoveryId);
  vi.useRealTimers();

  upload.mockRejectedValueOnce(offline);
  const resumed = (await openedAnew()).resumeRecoveryJobsForUser(1);
  await expect.poll(() => upload.mock.calls.length).toBe(1);
  // Time enough to give up.
  await new Promise((resolve) => setTimeout(resolve, 200));
  dispatchEvent(new Event('online'));
  await resumed;
  expect(api.createMoment).toHaveBeenCalledOnce();
});

test('while one tab delivers a recording, no other tab touches it', async () => {
  const first = await openedAnew();
  const { recoveryId } = await first.createRecoveryJob({ ownerId: 1, file, durationSec: 0, fallbackMoment });
  const second = await openedAnew();
  await second.resumeRecoveryJobsForUser(1);
  expect(upload).not.toHaveBeenCalled();

  expect(await first.deliverRecording(recoveryId)).toBe(70);
});

test('a moment that is gone makes room for a new one', async () => {
  const { createRecoveryJob, deliverRecording } = await openedAnew();
  const job = { ownerId: 1, momentId: 5, file, durationSec: 0, fallbackMoment };
  vi.mocked(api.addMomentSource).mockRejectedValueOnce({ response: { status: 404 } });
  expect(await deliverRecording((await createRecoveryJob(job)).recoveryId)).toBe(70);

  const { recoveryId } = await createRecoveryJob(job);
  expect(await deliverRecording(recoveryId)).toBe(5);
});

test('nothing of a user stays after his sign-out, nor when somebody else signs in', async () => {
  const first = await openedAnew();
  const { recoveryId } = await first.createRecoveryJob({ ownerId: 1, file, durationSec: 0, fallbackMoment });
  let uploaded!: (asset: MomentAssetRecord) => void;
  upload.mockReturnValueOnce(new Promise((resolve) => (uploaded = resolve)));
  const delivery = first.deliverRecording(recoveryId);
  await expect.poll(() => upload.mock.calls.length).toBe(1);
  expect(await first.hasUnsentRecoveryJobs(1)).toBe(true);
  // Another user's leaves it alone.
  expect(await first.hasUnsentRecoveryJobs(2)).toBe(false);
  await (await openedAnew()).clearRecoveryStore(2);
  expect(await first.hasUnsentRecoveryJobs(1)).toBe(true);

  expect(await first.clearRecoveryStore(1)).toBe(true);
  expect(await (await openedAnew()).hasUnsentRecoveryJobs(1)).toBe(false);
  uploaded(asset);
  expect(await delivery).toBeUndefined();

  await first.createRecoveryJob({ ownerId: 1, momentId: 5, file, durationSec: 0 });
  const second = await openedAnew();
  await second.resumeRecoveryJobsForUser(2);
  await second.resumeRecoveryJobsForUser(1);
  expect(api.createMoment).not.toHaveBeenCalled();
  expect(api.addMomentSource).not.toHaveBeenCalled();
});

test("an administrator finds his own after a look through another user's eyes", async () => {
  const first = await openedAnew();
  const { recoveryId } = await first.createRecoveryJob({ ownerId: 1, file, durationSec: 0, fallbackMoment });
  first.leaveForNextSignIn(recoveryId);

  startImpersonation('token', { id: 2 } as UserRecord, 60);
  (await openedAnew()).installRecovery();
  announceUser(2);
  // Time enough to clear them away.
  await new Promise((resolve) => setTimeout(resolve, 300));
  endImpersonation();

  await (await openedAnew()).resumeRecoveryJobsForUser(1);
  expect(api.createMoment).toHaveBeenCalledOnce();
});

test('recordings of an older client go to whoever can open their moment', async () => {
  await (await openedAnew()).clearRecoveryStore(1);
  await deleteDB('parlevo-recording-recovery', {
    blocked: (_, event) => (event.target as IDBRequest).transaction?.abort(),
  });
  const old = await openDB('parlevo-recording-recovery', 1, {
    upgrade: (db) => void db.createObjectStore('managed-recordings', { keyPath: 'momentId' }),
  });
  await old.put('managed-recordings', { momentId: 5, blob: new Blob(['old sound']) });
  old.close();

  const { resumeRecoveryJobsForUser, hasRecoveryForMoment } = await openedAnew();
  await resumeRecoveryJobsForUser(3);
  expect(api.addMomentSource).toHaveBeenCalledWith(5, expect.anything(), 'moment-5-asset-7');
  // Whoever presses "Try again" there now wants new minutes, not this recording once more.
  expect(hasRecoveryForMoment(5)).toBe(false);
});
