/*
 * Starts a real service on a tiny built client in a temporary folder and checks what it answers:
 * the page, its policy, compressed files, and refusals. All tests share that one service and
 * folder, which are set up before the first test and removed after the last, so a test must leave
 * both as they are. Most requests travel over HTTP through `get`. The last test hands its requests
 * straight to the server, because it has to choose the host name and the caller's address.
 */
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { createHash } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTestService, type TestService } from '../testing';

const inlineScript = "document.documentElement.dataset.skin = 'ink';";
const clientFolder = fs.mkdtempSync(path.join(os.tmpdir(), 'parlevo-client-'));
let service: TestService;

beforeAll(async () => {
  const files = {
    'index.html': `<!doctype html><script>${inlineScript}</script><script type="module" src="/assets/a-1.js"></script>`,
    'assets/a-1.js': 'export const text = 1;'.repeat(100),
    'favicon.ico': 'icon',
    '.vite/manifest.json': '{}',
  };
  for (const [name, content] of Object.entries(files)) {
    fs.mkdirSync(path.dirname(path.join(clientFolder, name)), { recursive: true });
    fs.writeFileSync(path.join(clientFolder, name), content);
  }
  // Lies beside the client folder, not in it, so only a path that leads out could reach it. Its
  // path begins with the folder's whole path, so a mere comparison of beginnings would let it
  // through.
  fs.writeFileSync(`${clientFolder}-secret`, 'secret');
  service = await startTestService({ clientFolder });
});
afterAll(async () => {
  await service.close();
  fs.rmSync(clientFolder, { recursive: true });
  fs.rmSync(`${clientFolder}-secret`);
});

const get = (address: string, headers = {}) => fetch(service.origin + address, { headers });

test('every address of the client answers the page, always asked for anew', async () => {
  // Several of these look like files or break on the way: `a.b` has no ending that the client's
  // files use, 400 letters are more than many file systems take as a name, and `%E0%A4%A` can't be
  // decoded.
  for (const address of [
    '/',
    '/settings',
    '/moments/7?q=1',
    '/conferences/tech-2026/sessions/3',
    '/shares/a.b',
    `/shares/${'long'.repeat(100)}`,
    '/favicon.ico/',
    '/%E0%A4%A?q=%E0',
    '/index.html',
  ]) {
    const page = await get(address);
    expect(page.headers.get('content-security-policy')).toContain('script-src');
    expect([page.status, page.headers.get('cache-control')]).toEqual([200, 'no-cache']);
    expect(await page.text()).toContain(inlineScript);
  }
  const etag = (await get('/')).headers.get('etag') ?? '';
  expect((await get('/', { 'if-none-match': etag })).status).toBe(304);
});

test('the page may run its own files and its one inline script, and talk to this service', async () => {
  const policy = (await get('/')).headers.get('content-security-policy');
  const hash = createHash('sha256').update(inlineScript).digest('base64');
  expect(policy).toContain(`script-src 'self' 'wasm-unsafe-eval' 'sha256-${hash}';`);
  expect(policy).toContain(`connect-src 'self' ws://${new URL(service.origin).host} `);
  expect(policy).toContain("frame-ancestors 'none'");
});

test('files are compressed and kept for ever by their hashed names', async () => {
  // Gzip is offered first and Brotli still wins: the service's own order counts, not the
  // browser's.
  const script = await get('/assets/a-1.js', { 'accept-encoding': 'gzip, br' });
  expect(script.headers.get('content-encoding')).toBe('br');
  expect(script.headers.get('cache-control')).toContain('immutable');
  expect(script.headers.get('content-type')).toContain('text/javascript');
  // `fetch` has unpacked the text by now, so this is the original length: 22 characters, 100
  // times.
  expect(await script.text()).toHaveLength(2200);
  expect(await (await get('/favicon.ico')).text()).toBe('icon');
});

test.each([
  '/assets/gone.js',
  '/gone.png',
  '/api/v1/gone',
  '/api',
  '/files',
  '/.vite/manifest.json',
  `/..%2f${path.basename(clientFolder)}-secret`,
  `/%2e%2e/${path.basename(clientFolder)}-secret`,
  '/assets%5c..%5cindex.html',
  '/%00',
])('%s is not there', async (address) => {
  const answer = await get(address);
  expect(await answer.text()).not.toMatch(/secret$/);
  // The two addresses of the secret end up inside the client folder once ".." is resolved. No file
  // is there and the name has no file ending, so they may get the page with status 200; what
  // counts is that the secret isn't in it.
  if (!address.endsWith('secret')) expect(answer.status).toBe(404);
});

test('what a stranger could read over a foreign host name is closed', async () => {
  for (const address of ['/outbox', '/faults', '/wechat/connect/qrconnect']) {
    // Each of the three requests has one thing wrong: a foreign host name, a sign of a proxy, or a
    // caller from another machine.
    const answer = await service.server.inject({ url: address, headers: { host: 'evil.example:8787' } });
    expect(answer.statusCode).toBe(403);
    const proxied = { host: 'localhost:8787', 'x-forwarded-for': '203.0.113.7' };
    expect((await service.server.inject({ url: address, headers: proxied })).statusCode).toBe(403);
    const elsewhere = { url: address, headers: { host: 'localhost:8787' }, remoteAddress: '192.168.1.7' };
    expect((await service.server.inject(elsewhere)).statusCode).toBe(403);
  }
});
