// What an upload leaves behind for its next attempt, whatever happened to this one.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startScriptedService } from '../../api/scriptedService';
import type { UploadCheckpoint } from './uploadOptions';

/** "lost" breaks the connection. */
type Reply = number | 'lost';

let calls: string[] = [];
let replies: Record<'initiate' | 'store' | 'complete', Reply[]>;
let uploadId = 'upload-1';

const origin = await startScriptedService(({ url, request }, response) => {
  const step = url.pathname === '/store' ? 'store' : url.pathname.split(':')[1]!;
  calls.push(step);
  const next = replies[step as keyof typeof replies] ?? [200];
  const reply = next.length > 1 ? next.shift()! : next[0]!;
  if (reply === 'lost') return request.socket.destroy();
  const body = reply !== 200 ? {} : step === 'initiate' ? ticket() : { asset };
  response.writeHead(reply, { 'Content-Type': 'application/json' }).end(JSON.stringify(body));
});
const { uploadMomentAsset } = await import('./uploadAsset');

const asset = { id: '7', uri: 'assets/7', sizeBytes: 5, sourceType: 'audio', filename: 'a.webm' };
const ticket = () => ({
  uploadId,
  uploadUrl: `${origin}/store`,
  method: 'POST',
  expiresAt: '2030-01-01T00:00:00Z',
  formFields: {
    key: 'k',
    policy: 'p',
    OSSAccessKeyId: 'o',
    Signature: 's',
    'Content-Type': 'audio/webm',
    'x-oss-forbid-overwrite': 'true',
  },
});

beforeEach(() => {
  calls = [];
  uploadId = 'upload-1';
  replies = { initiate: [200], store: [200], complete: [200] };
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});
afterEach(() => vi.useRealTimers());

/** The outcome, and the checkpoint that was kept last. */
async function upload(checkpoint?: UploadCheckpoint) {
  let kept: UploadCheckpoint | undefined;
  let settled = false;
  const outcome = uploadMomentAsset(new File(['sound'], 'a.webm'), 'audio', {
    checkpoint,
    onCheckpoint: (next) => (kept = next),
  })
    .then(
      ({ id }) => `asset ${id}`,
      (failure: Error) => failure.message,
    )
    .finally(() => (settled = true));
  const isSettled = async () => {
    await vi.advanceTimersByTimeAsync(8000);
    return settled;
  };
  await vi.waitUntil(isSettled, { timeout: 30_000 });
  return { outcome: await outcome, kept: kept! };
}

const begun = { clientUploadKey: 'key', uploadId: 'upload-1' };

test.each<[situation: string, replies: Partial<typeof replies>, outcome: string, state: string]>([
  ['everything works', {}, 'asset 7', 'stored'],
  ['the store has it already', { store: [409] }, 'asset 7', 'stored'],
  ['the store fails twice', { store: [500, 'lost', 200] }, 'asset 7', 'stored'],
  ['the store refuses it', { store: [403] }, '(OSS HTTP 403)', 'anew'],
  ['no answer comes, yet the file arrived', { store: ['lost'] }, 'asset 7', 'begun'],
  ['nothing arrives at all', { store: ['lost'], complete: ['lost'] }, '', 'begun'],
  ['the service misses the file', { store: ['lost'], complete: [404] }, '404', 'anew'],
  ['the service has forgotten the upload', { initiate: [404] }, '404', 'anew'],
  ['the session ends', { complete: [401] }, '', 'stored'],
])('%s', async (_, given, outcome, state) => {
  replies = { ...replies, ...given };
  const { outcome: seen, kept } = await upload(begun);
  expect(seen).toContain(outcome);
  const states = {
    stored: { ...begun, objectUploaded: true },
    begun: { ...begun, objectUploaded: false },
    anew: { clientUploadKey: expect.not.stringMatching(/^key$/) },
  };
  expect(kept).toEqual(states[state as keyof typeof states]);
});

test('a stored file is only completed, and an upload that changed begins anew', async () => {
  expect((await upload({ ...begun, objectUploaded: true })).outcome).toBe('asset 7');
  expect(calls).toEqual(['complete']);

  uploadId = 'upload-2';
  const { outcome, kept } = await upload(begun);
  expect(outcome).toContain('ticket:upload_id_changed');
  expect(kept.clientUploadKey).not.toBe('key');
});

test('a ticket that would send the file elsewhere in the clear is refused', async () => {
  const { isAllowedUploadUrl } = await import('./formPost');
  const allowed = [
    'https://store.example/a',
    'http://localhost:8787/a',
    'http://127.0.0.1/a',
    'http://[::1]:1/',
  ];
  const refused = [
    'http://store.example/a',
    'https://user:word@store.example/a',
    'ftp://localhost/a',
    '/store',
    '',
  ];
  expect(allowed.filter((url) => !isAllowedUploadUrl(url))).toEqual([]);
  expect(refused.filter(isAllowedUploadUrl)).toEqual([]);
});
