// Kills the service again and again while it writes. Whatever it acknowledged must be there at the next start.
// npm run test:kill, or `npx tsx service/killTest.ts 500` for more rounds.
import { spawn } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import { clientOf, type ServiceClient } from './testing';

const usualRounds = 100;
const writers = 4;
/** A refreshed session, a name, a picture and a note. */
const writesPerTurn = 4;
const mostWritingMs = 600;
const startLimitMs = 60_000;
/** For the minutes of all notes whose runs were cut off. */
const runsLimitMs = 60_000;

/** What the service must still know of an account. */
interface Account {
  refreshToken: string;
  name: Remembered;
  /** In hexadecimal. */
  picture: Remembered;
  /** The title of the newest one. */
  note: Remembered;
}

/** A write without an answer may have happened or not; an acknowledged one has. */
interface Remembered {
  acknowledged: string;
  unanswered?: string;
}

/** Raises an error that names the first thing that was lost. Answers how many writes were acknowledged. */
export async function killRepeatedly(rounds: number): Promise<number> {
  const dataFolder = fs.mkdtempSync(path.join(os.tmpdir(), 'parlevo-kill-'));
  const accounts: Account[] = [];
  let writes = 0;
  for (let round = 0; round < rounds; round++) {
    // Every fourth one doesn't live to see its start: the files of a new folder are at risk then too.
    if (round % 4 === 0) await killWhileStarting(dataFolder);
    const { client, kill } = await startProcess(dataFolder);
    try {
      for (const account of accounts.slice(-writers)) await check(client, account);
      accounts.push(await register(client));
      const allWritten = accounts.slice(-writers).map(async (account) => {
        while (await write(client, account)) writes += writesPerTurn;
      });
      await wait(Math.random() * mostWritingMs);
      await kill();
      await Promise.all(allWritten);
    } finally {
      await kill();
    }
  }
  const { client, kill } = await startProcess(dataFolder);
  try {
    for (const account of accounts) await check(client, account);
    const timeout = Date.now() + runsLimitMs;
    for (const account of accounts)
      while (await isRunGoing(client, account)) {
        if (Date.now() > timeout) throw new Error('A run that was cut off hangs');
        await wait(50);
      }
  } finally {
    await kill();
  }
  fs.rmSync(dataFolder, { recursive: true });
  return writes;
}

async function register(client: ServiceClient): Promise<Account> {
  const { refreshToken, accessToken } = await client.signIn();
  const { body } = await client.call('GET /users/me', undefined, accessToken);
  return {
    refreshToken,
    name: { acknowledged: body.user.username },
    picture: { acknowledged: '' },
    note: { acknowledged: '' },
  };
}

/** One write of each kind; false once the service is gone. */
async function write(client: ServiceClient, account: Account): Promise<boolean> {
  const { name, picture, note } = account;
  try {
    const { body } = await client.call('POST /auth/refresh', { refresh_token: account.refreshToken });
    account.refreshToken = body.tokens.refreshToken;
    const send = async (remembered: Remembered, value: string, call: () => Promise<{ status: number }>) => {
      remembered.unanswered = value;
      const { status } = await call();
      if (status !== 200) throw new Error(`A write was refused with ${status}`);
      remembered.acknowledged = value;
    };
    const { accessToken } = body.tokens;
    const username = randomBytes(8).toString('hex');
    await send(name, username, () => client.call('PATCH /users/me', { username }, accessToken));
    const png = Buffer.concat([Buffer.from('89504e470d0a1a0a', 'hex'), randomBytes(20_000)]);
    const avatar = { data: png.toString('base64') };
    await send(picture, png.toString('hex'), () => client.call('PUT /users/me/avatar', avatar, accessToken));
    const title = randomBytes(8).toString('hex');
    const sources = [{ text: 'We will send the tickets to Tom by Friday.' }];
    await send(note, title, async () => {
      const created = await client.call('POST /moments', { title, sources }, accessToken);
      // Its run is most likely cut off.
      await client.call(`POST /moments/${created.body.moment.id}:process`, {}, accessToken);
      return created;
    });
    return true;
  } catch (error) {
    // A connection that breaks is what this is about; anything else is a fault.
    if (error instanceof TypeError) return false;
    throw error;
  }
}

async function check(client: ServiceClient, account: Account): Promise<void> {
  const refreshed = await client.call('POST /auth/refresh', { refresh_token: account.refreshToken });
  if (refreshed.status !== 200) throw new Error(`A session was lost: ${refreshed.body.code}`);
  account.refreshToken = refreshed.body.tokens.refreshToken;
  const { accessToken } = refreshed.body.tokens;
  const { body } = await client.call('GET /users/me', undefined, accessToken);
  settle('name', account.name, body.user.username);
  const picture = body.user.avatarUrl ? await fetch(body.user.avatarUrl) : undefined;
  if (picture && !picture.ok) throw new Error(`A picture was lost: ${picture.status}`);
  settle('picture', account.picture, picture ? Buffer.from(await picture.arrayBuffer()).toString('hex') : '');
  const list = await client.call('GET /moments?page.limit=1', undefined, accessToken);
  settle('note', account.note, list.body.moments?.[0].title ?? '');
}

async function isRunGoing(client: ServiceClient, account: Account): Promise<boolean> {
  const { body } = await client.call('POST /auth/refresh', { refresh_token: account.refreshToken });
  account.refreshToken = body.tokens.refreshToken;
  const list = await client.call('GET /moments?page.limit=100', undefined, body.tokens.accessToken);
  return (list.body.moments ?? []).some(({ status }: { status: string }) =>
    /PENDING|PROCESSING/.test(status),
  );
}

function settle(what: string, remembered: Remembered, found: string): void {
  if (found !== remembered.acknowledged && found !== remembered.unanswered)
    throw new Error(`An acknowledged ${what} was lost`);
  remembered.acknowledged = found;
  delete remembered.unanswered;
}

function spawnService(dataFolder: string) {
  const service = spawn(process.execPath, ['--import', 'tsx', 'service/main.ts'], {
    env: { ...process.env, PARLEVO_DATA: dataFolder, PARLEVO_PORT: '0' },
  });
  const ended = new Promise<void>((resolve) => service.on('exit', () => resolve()));
  return { service, kill: () => (service.kill('SIGKILL'), ended) };
}

async function killWhileStarting(dataFolder: string): Promise<void> {
  const { kill } = spawnService(dataFolder);
  await wait(300 + Math.random() * 500);
  await kill();
}

async function startProcess(
  dataFolder: string,
): Promise<{ client: ServiceClient; kill: () => Promise<void> }> {
  const { service, kill } = spawnService(dataFolder);
  let output = '';
  const origin = await new Promise<string>((resolve, reject) => {
    const fail = () => reject(new Error(`The service did not start again.\n${output}`));
    const timer = setTimeout(fail, startLimitMs);
    service.on('exit', fail);
    for (const stream of [service.stdout, service.stderr])
      stream.on('data', (text: Buffer) => {
        output += text;
        const [, address] = /Parlevo is ready: (\S+)/.exec(output) ?? [];
        if (!address) return;
        clearTimeout(timer);
        resolve(address);
      });
  });
  return { client: clientOf(origin), kill };
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  const rounds = Number(process.argv[2] ?? usualRounds);
  const writes = await killRepeatedly(rounds);
  console.log(
    `Killed ${rounds} times: all of ${writes} acknowledged writes were there, and every start worked.`,
  );
}
