// The local service for whole-program tests: one for each worker, on a free port, with a data folder of its own.
//
//   import { expect, test } from './support/service';
//   test.use({ serviceSettings: { accessTokenSeconds: 3 } });
//   test('…', async ({ page, account }) => { await page.goto('/'); … });
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { test as base, type BrowserContext, type Page } from '@playwright/test';
import { startService, type RunningService } from '../../service/service';
import { readSettings, type Settings } from '../../service/settings';

export { expect } from '@playwright/test';

export interface Account {
  email: string;
  password: string;
  username: string;
}

interface TestFixtures {
  /** A new account, signed in on `page` from the next load on. */
  account: Account;
}

interface WorkerFixtures {
  /** Other settings than the usual ones, for all tests of a file. */
  serviceSettings: Partial<Settings>;
  service: RunningService;
}

export const test = base.extend<TestFixtures, WorkerFixtures>({
  serviceSettings: [{}, { scope: 'worker', option: true }],

  service: [
    async ({ serviceSettings }, provide) => {
      const dataFolder = await mkdtemp(path.join(tmpdir(), 'parlevo-e2e-'));
      const settings = { ...readSettings({}), faults: true, dataFolder, port: 0, ...serviceSettings };
      const service = await startService(settings, { print: () => {} });
      // The first account administers; the tests' own shall be like those of other users.
      await createAccount(service, administrator.username);
      await provide(service);
      await service.close();
      await rm(dataFolder, { recursive: true, force: true });
    },
    { scope: 'worker' },
  ],

  baseURL: ({ service }, provide) => provide(service.origin),

  account: async ({ page, service }, provide) => {
    const account = await createAccount(service);
    await signIn(page, account);
    await provide(account);
  },
});

export const administrator: Account = accountOf('Administrator');

let accountCount = 0;

/** Registers an account as its owner would, with the code from the outbox. */
export async function createAccount({ origin }: RunningService, username?: string): Promise<Account> {
  const account = accountOf(username ?? `User ${++accountCount}`);
  const { verificationId } = await post(`${origin}/api/v1/auth/email/send-code`, {
    email: account.email,
    scene: 'EMAIL_CODE_SCENE_REGISTER',
  });
  const outbox = await fetch(`${origin}/outbox`, { headers: { Accept: 'application/json' } });
  const messages = (await outbox.json()) as { to: string; code?: string }[];
  const code = messages.find(({ to }) => to === account.email)?.code;
  await post(`${origin}/api/v1/auth/email/register`, { ...account, code, verification_id: verificationId });
  return account;
}

/**
 * The page then holds what a sign-in of an earlier visit has left, and restores it with its next load. The account's first
 * steps have been taken.
 */
export async function signIn(page: Page, { email, password }: Account): Promise<void> {
  const answer = await page.request.post('/api/v1/auth/login', { data: { email, password } });
  const { tokens } = await answer.json();
  const { uid } = JSON.parse(Buffer.from(tokens.accessToken.split('.')[1], 'base64url').toString());
  await page.goto('/privacy');
  await page.evaluate(
    ([token, userId]) => {
      localStorage.setItem('parlevo.refresh_token', token);
      localStorage.setItem(`parlevo.onboard_dismissed.${userId}`, '1');
    },
    [tokens.refreshToken, uid] as const,
  );
}

/** What is opened in the context from then on belongs to this user, whose first steps have been taken. */
export async function startSession(
  context: BrowserContext,
  { sessions }: RunningService,
  userId: number,
): Promise<void> {
  const { refreshToken = '' } = sessions.start(userId);
  const stored = {
    'parlevo.refresh_token': refreshToken,
    [`parlevo.onboard_dismissed.${userId}`]: '1',
  };
  await context.addInitScript((values) => {
    for (const [name, value] of Object.entries(values)) localStorage[name] ??= value;
  }, stored);
}

/** For calls beside the page. */
export async function accessTokenOf({ origin }: RunningService, account: Account): Promise<string> {
  const { email, password } = account;
  const { tokens } = await post(`${origin}/api/v1/auth/login`, { email, password });
  return (tokens as unknown as { accessToken: string }).accessToken;
}

function accountOf(username: string): Account {
  const name = username.toLowerCase().replaceAll(' ', '.');
  return { username, email: `${name}@example.com`, password: `password of ${name}` };
}

async function post(address: string, body: object): Promise<Record<string, string>> {
  const response = await fetch(address, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  });
  const answer = (await response.json()) as Record<string, string>;
  if (!response.ok) throw new Error(`POST ${address} answered ${response.status}: ${JSON.stringify(answer)}`);
  return answer;
}
