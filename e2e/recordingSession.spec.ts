// What happens to a session in another tab while people speak: their words arrive all the same, and in their own account.
import type { Page } from '@playwright/test';
import { clientOf } from '../service/testing';
import { expect, test } from './support/recorder';
import { createAccount, signIn, type Account } from './support/service';

test('a new password set in another tab does not disturb a recording', async ({
  page,
  service,
  account,
  recorder,
}) => {
  const { call } = clientOf(service.origin);
  await page.goto('/');
  await recorder.record(3);
  // As another tab does it: the new tokens then lie in the storage that the tabs share.
  const stored = await page.evaluate(() => localStorage.getItem('parlevo.refresh_token'));
  const renewed = await call('POST /auth/refresh', { refresh_token: stored });
  const change = { current_password: account.password, new_password: 'another password' };
  const { body } = await call('POST /auth/password/change', change, renewed.body.tokens.accessToken);
  await page.evaluate(
    (token) => localStorage.setItem('parlevo.refresh_token', token),
    body.tokens.refreshToken,
  );
  account.password = change.new_password;

  const lines = await page.locator('.pv-live-line').count();
  await expect.poll(() => page.locator('.pv-live-line').count(), { timeout: 30_000 }).toBeGreaterThan(lines);
  await recorder.speakUntil(8);
  await recorder.stop();
  await recorder.expectOne(7);
});

test('whoever signs in in another tab ends the recording, and its owner finds it', async ({
  page,
  context,
  service,
  account,
  recorder,
}) => {
  const bob = await createAccount(service);
  await page.goto('/');
  await recorder.record(4);

  const next = await context.newPage();
  await next.goto('/login');
  await next.evaluate(() => localStorage.removeItem('parlevo.refresh_token'));
  await next.goto('/login');
  await fillIn(next, bob);
  await expect(next.getByText(bob.username, { exact: true })).toBeVisible();
  await expect(page.getByText(bob.username, { exact: true })).toBeVisible();
  expect(await recorder.recordings(bob)).toEqual([]);

  await signIn(page, account);
  await page.goto('/');
  await recorder.expectOne(3);
  expect(await recorder.recordings(bob)).toEqual([]);
});

test('whoever signs out while people speak, and agrees to it, leaves nothing on the device', async ({
  page,
  account,
  recorder,
}) => {
  await page.goto('/');
  await recorder.record(3);
  await signOutAndDelete(page);
  await expect(page).toHaveURL(/login/);
  await expect.poll(() => page.evaluate(storedRecordings)).toEqual([]);

  await signIn(page, account);
  await page.goto('/');
  await page.getByRole('button', { name: 'Start recording' }).waitFor();
  expect((await recorder.recordings()).filter(({ seconds }) => seconds > 0)).toEqual([]);
});

test('a sign-out in another tab ends the recording, and its owner finds it', async ({
  page,
  context,
  account,
  recorder,
}) => {
  await page.goto('/');
  await recorder.record(4);
  const other = await context.newPage();
  await other.goto('/');
  await signOutAndDelete(other);
  await expect(page).toHaveURL(/login/);
  await signIn(page, account);
  await page.goto('/');
  await recorder.expectOne(4);
});

async function signOutAndDelete(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('menuitem', { name: 'Sign out' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Sign out and delete' }).click();
}

/** The names of the stores that hold anything. */
async function storedRecordings(): Promise<string[]> {
  const filled: string[] = [];
  for (const { name } of await indexedDB.databases()) {
    const opening = indexedDB.open(name!);
    const database = await new Promise<IDBDatabase>((resolve) => {
      opening.onsuccess = () => resolve(opening.result);
    });
    for (const store of database.objectStoreNames) {
      const counting = database.transaction(store).objectStore(store).count();
      const count = await new Promise<number>((resolve) => {
        counting.onsuccess = () => resolve(counting.result);
      });
      if (count > 0) filled.push(store);
    }
    database.close();
  }
  return filled;
}

async function fillIn(page: Page, { email, password }: Account): Promise<void> {
  await page.getByRole('button', { name: 'Use email and password' }).click();
  await page.getByLabel('Email').fill(email);
  await page.getByLabel('Password').fill(password);
  await page.keyboard.press('Enter');
}
