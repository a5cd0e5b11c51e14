// Starts the service as a process of its own, as `./run` does.
import { spawn } from 'node:child_process';
import fs from 'node:fs';
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import os from 'node:os';
import path from 'node:path';
import { EmptySchema } from '@bufbuild/protobuf/wkt';
import { afterAll, expect, onTestFinished, test } from 'vitest';
import { clientOf } from './testing';

/**
 * Each test runs the real service as a child process and judges it by what it prints, its exit
 * code and the files it leaves. Standard output and errors are gathered into one string, which the
 * tests poll because it grows while the process runs. The folder is shared by all tests here and
 * removed after the last; where a test needs another state, it names a subfolder.
 */
const dataFolder = fs.mkdtempSync(path.join(os.tmpdir(), 'parlevo-main-'));
afterAll(() => fs.rmSync(dataFolder, { recursive: true }));

function start(env: Record<string, string>) {
  // Port 0 lets the system choose a free one. `env` is spread last, so a test can override the
  // port and the folder.
  const service = spawn(process.execPath, ['--import', 'tsx', 'service/main.ts'], {
    env: { ...process.env, PARLEVO_DATA: dataFolder, PARLEVO_PORT: '0', ...env },
  });
  // Runs even when an expectation failed, so no process outlives its test.
  onTestFinished(() => void service.kill('SIGKILL'));
  let output = '';
  for (const stream of [service.stdout, service.stderr]) stream.on('data', (text) => (output += text));
  // Listens from the start, so a test may await it long after the process ended. The code is null
  // when a signal killed the process.
  const ended = new Promise<number | null>((resolve) => service.on('exit', resolve));
  return { service, ended, output: () => output };
}

test('says first where it is, keeps its key to itself, and ends at Ctrl-C', async () => {
  const { service, ended, output } = start({});
  await expect.poll(output).toMatch(/^Parlevo is ready: http:\/\/localhost:\d+\n.*\/outbox\n/);
  // The mask drops the bits for the file type; what remains is reading and writing for the owner
  // alone.
  expect(fs.statSync(path.join(dataFolder, 'signing-key')).mode & 0o777).toBe(0o600);

  // The first one is still running on the same folder, which is what the second must notice.
  const second = start({});
  expect(await second.ended).toBe(1);
  expect(second.output()).toBe(`Another Parlevo service is using the data folder ${dataFolder}.\n`);

  // Code 0 shows that the service handled the signal itself; otherwise it would be null.
  service.kill('SIGINT');
  expect(await ended).toBe(0);
});

test('prints neither passwords nor tokens, whatever goes wrong', async () => {
  const { output } = start({ PARLEVO_DATA: path.join(dataFolder, 'quiet') });
  await expect.poll(output).toContain('/outbox');
  const [, origin = ''] = /ready: (\S+)/.exec(output()) ?? [];
  const { call, signIn, openChannel } = clientOf(origin);
  const { accessToken, refreshToken } = await signIn();
  const password = 'battery staple';
  await call('POST /auth/login', { email: 'mei@example.org', password });
  // An array where a text belongs, so the password sits in a malformed request.
  await call('POST /auth/login', { email: [password] });
  await call('POST /auth/logout', { refresh_token: refreshToken });
  await call(`GET /nowhere?access_token=${accessToken}`);
  const options = { subprotocol: 'x', sends: EmptySchema, receives: EmptySchema, accessToken };
  await (
    await openChannel('/ws/nowhere', options)
  ).closed;
  await call('POST /client-errors', { message: 'The last line', page: `/auth/callback?code=${password}` });
  // Output that hasn't arrived contains no secret either, so the checks wait for the message of
  // the last request.
  await expect.poll(output).toContain('The last line');
  for (const secret of [password, accessToken, refreshToken]) expect(output()).not.toContain(secret);
});

test('a start that fails says why in one line', async () => {
  const other = http.createServer().listen(0, '127.0.0.1');
  // Before it listens, `address()` has no port to give.
  await new Promise((resolve) => other.once('listening', resolve));
  const { port } = other.address() as AddressInfo;
  const damagedFolder = path.join(dataFolder, 'damaged');
  fs.mkdirSync(damagedFolder);
  // Text of 1800 characters that doesn't begin with the header of an SQLite file.
  fs.writeFileSync(path.join(damagedFolder, 'parlevo.db'), 'no database at all'.repeat(100));
  // The folder below `process.execPath` can't be made, since that is a file. As `.` matches no
  // line break, each pattern allows a single line, and the last one also forbids the password in
  // it.
  for (const [env, line] of [
    [{ PARLEVO_PORT: String(port) }, /^Port \d+ is taken by another program\..*\n$/],
    [{ PARLEVO_DATA: path.join(process.execPath, 'data') }, /^Parlevo can't write to its data folder .*\n$/],
    [{ PARLEVO_DATA: damagedFolder }, /^The database in .* can't be opened: .*\n$/],
    [{ PARLEVO_PORT: 'http' }, /^PARLEVO_PORT must be a whole number.*\n$/],
    [{ PARLEVO_MODEL_URL: 'me:secret@localhost/v1' }, /^PARLEVO_MODEL_URL must be (?!.*secret).*\n$/],
  ] as const) {
    const { ended, output } = start(env);
    // Awaited one by one, because several cases use the same data folder.
    expect(await ended).toBe(1);
    expect(output()).toMatch(line);
  }
  other.close();
});
