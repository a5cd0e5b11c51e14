import { expect, test, vi } from 'vitest';
import { announceUser, clearForSignOut } from '../../core/auth/userHooks';
import { createRecordingUpload } from './calls';
import { addManifest, getManifest, putParts } from './database';
import { installSegmentedRecordings } from './leftBehind';
import { newManifest } from './manifest';

vi.mock('./calls', async (original) => ({
  ...(await original<typeof import('./calls')>()),
  createRecordingUpload: vi.fn(() => new Promise(() => {})),
}));

const dayMs = 24 * 60 * 60_000;

/** As a page leaves it that dies while people speak. */
async function leaveBehind({ ownerId = 1, bytes = 20_000, days = 0 }): Promise<string> {
  const manifest = newManifest({ ownerId, filename: 'recording.webm', mimeType: 'audio/webm' });
  const { localId } = manifest;
  await addManifest({ ...manifest, createdAt: Date.now() - days * dayMs });
  const place = { localId, sequence: 1, part: 1, startOffsetMs: 0 };
  await putParts(localId, [{ ...place, endOffsetMs: 1000, bytes: new ArrayBuffer(bytes) }]);
  return localId;
}

const isKept = async (localId: string) => (await getManifest(localId)) !== undefined;

test('a sign-out deletes them right after the page was opened, and none of another user', async () => {
  const [own, other] = [await leaveBehind({ ownerId: 3 }), await leaveBehind({ ownerId: 4 })];
  await clearForSignOut(3);
  expect(await Promise.all([own, other].map(isKept))).toEqual([false, true]);
  installSegmentedRecordings();
});

test('a recording without any sound goes away instead of being sent for ever', async () => {
  const header = await leaveBehind({ bytes: 1 });
  const sound = await leaveBehind({});
  announceUser(1);
  await expect.poll(() => isKept(header)).toBe(false);
  await expect.poll(() => vi.mocked(createRecordingUpload).mock.calls.length).toBe(1);
  expect(await isKept(sound)).toBe(true);
});

test('one of another user waits for her for a month', async () => {
  const [recent, old] = [
    await leaveBehind({ ownerId: 2, days: 29 }),
    await leaveBehind({ ownerId: 2, days: 31 }),
  ];
  announceUser(1);
  await expect.poll(() => isKept(old)).toBe(false);
  expect(await isKept(recent)).toBe(true);
});
