/*
 * Tries the object store on a running service: tickets and addresses come from direct calls and
 * are then used over HTTP with `fetch`. The shared `service` keeps its objects from one test to
 * the next, so each test stores under keys of its own. Tests that restart a service start their
 * own and close it. `announce` describes a file, `ticketFor` has that description signed, and
 * `post` sends the form, with other content or changed fields where a refusal is expected.
 */
import { createHash } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { startTestService, type TestService } from '../testing';
import type { UploadTicket } from './objects';

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());
// The service reads the same `Date` as the tests, so a clock left standing would expire the
// tickets and addresses of later tests.
afterEach(() => void vi.useRealTimers());

/**
 * 251 is prime, so the pattern doesn't line up with chunks of 65,536 bytes: one lost or out of
 * place shifts the values. Byte 1000 holds 1000 % 251 = 247.
 */
const sound = new Uint8Array(200_000).map((_, index) => index % 251);

function announce(key: string, contentType = 'audio/webm', content = sound) {
  const sha256 = createHash('sha256').update(content).digest('hex');
  return { key, contentType, sizeBytes: content.length, sha256 };
}

const ticketFor = (...object: Parameters<typeof announce>) =>
  service.objects.ticket(announce(...object), service.origin);

async function post(
  { uploadUrl, formFields }: UploadTicket,
  {
    content = sound,
    change = {},
  }: { content?: Uint8Array<ArrayBuffer>; change?: Partial<Record<string, string>> } = {},
) {
  const form = new FormData();
  // A change replaces the signed field of the same name. The fields go in before the file, because
  // the store reads only those that stand before it.
  for (const [name, value] of Object.entries({ ...formFields, ...change })) form.append(name, value ?? '');
  form.append('file', new Blob([content], { type: formFields['Content-Type'] }), 'segment');
  return fetch(uploadUrl, { method: 'POST', body: form });
}

test('a posted file is kept as it was, once, and outlives a restart', async () => {
  const own = await startTestService();
  const ticket = own.objects.ticket(announce('one/1'), own.origin);
  expect((await post(ticket)).status).toBe(204);
  // Other content, yet 409 and not 400: a taken key is refused before the file is read.
  expect((await post(ticket, { content: sound.slice(5) })).status).toBe(409);
  const again = await own.restart();
  const object = again.objects.find('one/1');
  expect(object).toMatchObject({ contentType: 'audio/webm', sizeBytes: sound.length });
  expect(fs.readFileSync(again.objects.fileOf('one/1')).equals(sound)).toBe(true);
  await again.close();
});

test('two posts of the same file at once keep one of them whole', async () => {
  const ticket = ticketFor('race');
  // All three may find the key free at first. `write` looks again once its content is complete,
  // and renames and inserts without awaiting in between, so one wins and the others get 409.
  const answers = await Promise.all([post(ticket), post(ticket), post(ticket)]);
  expect(answers.map(({ status }) => status).sort()).toEqual([204, 409, 409]);
});

test('a form that was not signed like this is refused', async () => {
  const ticket = ticketFor('refused');
  // The first two changes leave the signature valid and fail against the signed policy; the last
  // two fail at the signature itself.
  for (const change of [
    { key: 'other' },
    { 'Content-Type': 'text/html' },
    { Signature: 'x' },
    { policy: 'e30=' },
  ])
    expect((await post(ticket, { change })).status).toBe(403);
  // Ten bytes are announced and 200,000 sent, so the count passes the limit while the file is
  // still streaming.
  expect((await post(ticketFor('refused', 'audio/webm', sound.slice(0, 10)))).status).toBe(413);
  // Neither is longer than announced (199,999 and 200,000 bytes), so only the hash can tell them
  // apart from the right file.
  for (const content of [sound.slice(1), sound.toReversed()])
    expect((await post(ticket, { content })).status).toBe(400);
  // Only `Date` is faked, since the requests still need real timers. A ticket has already expired
  // in the very millisecond of `expiresAt`.
  vi.useFakeTimers({ toFake: ['Date'], now: ticket.expiresAt });
  expect((await post(ticket)).status).toBe(403);
  expect(service.objects.find('refused')).toBeUndefined();
  expect(fs.readdirSync(path.join(service.settings.dataFolder, 'objects-unfinished'))).toEqual([]);
});

test('a post that breaks off leaves no object', async () => {
  const body = new ReadableStream({
    async pull(controller) {
      const fields = Object.entries(ticketFor('broken').formFields);
      const head = fields.map(
        ([name, value]) => `--x\r\ncontent-disposition: form-data; name="${name}"\r\n\r\n${value}\r\n`,
      );
      // No closing boundary follows, so the file part is still open when the stream fails.
      const file = '--x\r\ncontent-disposition: form-data; name="file"; filename="a"\r\n\r\nhalf of it';
      controller.enqueue(new TextEncoder().encode(head.join('') + file));
      // Gives the service time to take in the valid fields and begin writing before the connection
      // breaks.
      await new Promise((resolve) => setTimeout(resolve, 50));
      controller.error(new Error('The network went away'));
    },
  });
  const headers = { 'content-type': 'multipart/form-data; boundary=x' };
  const sent = fetch(`${service.origin}/objects`, {
    method: 'POST',
    body,
    headers,
    duplex: 'half',
  } as RequestInit);
  await expect(sent).rejects.toThrow();
  expect(service.objects.find('broken')).toBeUndefined();
  // The key is still free, so the whole file can be posted after the failed try.
  expect((await post(ticketFor('broken'))).status).toBe(204);
});

test('a service that is killed while it deletes a file finishes that at its next start', async () => {
  let own = await startTestService();
  await own.objects.write('deleted', 'audio/webm', sound);
  const file = own.objects.fileOf('deleted');
  // As a killed service leaves it.
  own.database.prepare('UPDATE objects SET removed = 1').run();
  own = await own.restart();
  // `find` passes over rows marked as removed in any case; the missing file is what shows that the
  // start finished the deletion.
  expect(own.objects.find('deleted')).toBeUndefined();
  expect(fs.existsSync(file)).toBe(false);
  await own.close();
});

test('an address plays from the middle, names the file, and ends with its time', async () => {
  await post(ticketFor('played'));
  // An address with a reader holds only while the session goes on, so it takes one from a real
  // sign-in.
  const { sessionId } = service.sessions.callerWith((await service.signIn()).accessToken);
  const expiresAt = Date.now() + 1000;
  const address = service.objects.address('played', {
    origin: service.origin,
    filename: '会议 1.webm',
    reader: { sessionId, expiresAt },
  });
  // A range includes both ends: 1000-1999 is 1,000 bytes, the same as `slice(1000, 2000)`.
  const part = await fetch(address, { headers: { range: 'bytes=1000-1999' } });
  expect(part.status).toBe(206);
  expect(part.headers.get('content-range')).toBe(`bytes 1000-1999/${sound.length}`);
  expect(part.headers.get('content-type')).toBe('audio/webm');
  expect(part.headers.get('content-disposition')).toContain(encodeURIComponent('会议 1.webm'));
  expect(new Uint8Array(await part.arrayBuffer())).toEqual(sound.slice(1000, 2000));
  // The signature covers the key, so it doesn't fit another object.
  expect((await fetch(address.replace('played', 'race'))).status).toBe(403);
  // The session is still going on here; the time alone ends the address.
  vi.useFakeTimers({ toFake: ['Date'], now: expiresAt });
  expect(await (await fetch(address)).json()).toMatchObject({ code: 'ADDRESS_EXPIRED' });
  // Asked for HTML, the same refusal comes as a page in the reader's language: "fr-CA" leads to
  // "fr".
  const opened = await fetch(address, {
    headers: { accept: 'text/html,*/*;q=0.8', 'accept-language': 'fr-CA,fr' },
  });
  expect([opened.status, await opened.text()]).toEqual([
    403,
    expect.stringMatching(/<html lang="fr">.*<title>Ce lien a expiré\. .*<h1>Ce lien a expiré\./s),
  ]);
});

test('a text opens with the letters that it was written in', async () => {
  await service.objects.write('text', 'text/plain', Buffer.from('会议'));
  const served = await fetch(service.objects.address('text', { origin: service.origin }));
  expect(served.headers.get('content-type')).toBe('text/plain; charset=utf-8');
});

test('a page that somebody uploaded is downloaded, never shown, however its type is written', async () => {
  // The pattern for types shown in place allows no "+", in either letter case, and no comma after
  // the semicolon, so all five miss it.
  const types = ['text/html', 'image/svg+xml', 'image/SVG+XML', 'audio/x+xml', 'image/png;,text/html'];
  for (const [index, type] of types.entries()) {
    await service.objects.write(`page-${index}`, type, Buffer.from('<script>alert(1)</script>'));
    const served = await fetch(service.objects.address(`page-${index}`, { origin: service.origin }));
    expect(served.headers.get('content-disposition')).toBe('attachment');
    expect(served.headers.get('x-content-type-options')).toBe('nosniff');
    expect(served.headers.get('content-security-policy')).toContain('sandbox');
  }
});

test('what is no form at all is refused', async () => {
  const send = (body: BodyInit, type: string) =>
    fetch(`${service.origin}/objects`, { method: 'POST', body, headers: { 'content-type': type } });
  expect((await send('{}', 'application/json')).status).toBe(415);
  expect((await send('rubbish', 'multipart/form-data; boundary=x')).status).toBe(400);
  // Nothing but the closing boundary: a form without a file.
  expect((await send('--x--\r\n', 'multipart/form-data; boundary=x')).status).toBe(400);
});
