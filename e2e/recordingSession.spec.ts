// A session ends or changes, here or in another tab, while people speak or something is being saved. It arrives all the same, in
// their own account, and only what they agree to delete is deleted.
import type { Page } from '@playwright/test';
import { clientOf } from '../service/testing';
import { expect, test } from './support/recorder';
import { createAccount, signIn, type Account } from './support/service';
import { holdBack } from './support/slowNetwork';

test('a new password set in another tab does not disturb a recording', async ({
  page,
  service,
  account,
  recorder,
}) => {
  // These calls go from the test straight to the service, so the page under test learns of the new
  // tokens only through localStorage.
  const { call } = clientOf(service.origin);
  await page.goto('/');
  await recorder.record(3);
  // As another tab does it: the new tokens then lie in the storage that the tabs share.
  const stored = await page.evaluate(() => localStorage.getItem('parlevo.refresh_token'));
  const renewed = await call('POST /auth/refresh', { refresh_token: stored });
  const change = { current_password: account.password, new_password: 'another password' };
  const { body } = await call('POST /auth/password/change', change, renewed.body.tokens.accessToken);
  // A storage event is not fired in the document that makes the change, so the recording page gets
  // no signal here. It meets the new token when it next reads the storage.
  await page.evaluate(
    (token) => localStorage.setItem('parlevo.refresh_token', token),
    body.tokens.refreshToken,
  );
  // The account object has to keep step with the service, or a later sign-in with it would use the
  // old password.
  account.password = change.new_password;

  // The lines are counted after the password change. Going past that count shows that speech is
  // still being turned into text under the new tokens, and not just that earlier lines stayed on
  // the screen.
  const lines = await page.locator('.pv-live-line').count();
  await expect.poll(() => page.locator('.pv-live-line').count(), { timeout: 30_000 }).toBeGreaterThan(lines);
  await recorder.speakUntil(8);
  await recorder.stop();
  await recorder.expectOne(7);
});

test('other tabs know of a recording as long as it lasts, whatever ends it', async ({
  page,
  context,
  recorder,
}) => {
  // One tab is loaded before the recording starts and the other after it. The first has to hear of
  // the start, the second has to find a recording that is already under way.
  const early = await context.newPage();
  await early.goto('/');
  await page.goto('/');
  await recorder.record(3);
  await early.getByRole('link', { name: 'Timeline', exact: true }).click();
  const late = await context.newPage();
  await late.goto('/timeline');
  const recorded = (tab: Page) => tab.locator('[data-status="recording"]');
  await expect(recorded(late)).toBeVisible();
  await expect(recorded(early)).toBeVisible();
  // Without runBeforeUnload, close() skips the beforeunload handlers, so the recording ends here
  // without the page being asked.
  await page.close();
  await expect(recorded(late)).toBeHidden();
  await expect(recorded(early)).toBeHidden();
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
  // The first visit is there to reach the origin's localStorage. Once the token is removed, the
  // second visit loads the client without a session, and the login form can be used for Bob.
  await next.goto('/login');
  await next.evaluate(() => localStorage.removeItem('parlevo.refresh_token'));
  await next.goto('/login');
  await fillIn(next, bob);
  await expect(next.getByText(bob.username, { exact: true })).toBeVisible();
  // The recording tab must go over to Bob as well, and the next line checks that Alice's speech
  // was not filed in his account.
  await expect(page.getByText(bob.username, { exact: true })).toBeVisible();
  expect(await recorder.recordings(bob)).toEqual([]);

  // The owner returns in the very tab that recorded. Bob's list is read once more at the end,
  // because what was kept on the device could also go astray while it is being delivered.
  await signIn(page, account);
  await page.goto('/');
  await recorder.expectOne(3);
  expect(await recorder.recordings(bob)).toEqual([]);
});

test('whoever signs out while people speak, and agrees to it, leaves nothing, nor without a network', async ({
  page,
  context,
  account,
  recorder,
}) => {
  await page.goto('/');
  await recorder.record(3);
  await signOutAndDelete(page);
  await expect(page).toHaveURL(/login/);
  // Both places are checked: the stores in the browser and the list in the account. They are
  // polled, since reaching the login page does not prove that the deletion is complete.
  await expect.poll(() => page.evaluate(storedRecordings)).toEqual([]);
  await expect.poll(() => recorder.recordings()).toEqual([]);

  await signIn(page, account);
  await page.goto('/');
  await recorder.record(3);
  // The network is cut after something was recorded and before the sign-out, so the browser's
  // stores can be emptied at once while the service cannot yet be told.
  await context.setOffline(true);
  await signOutAndDelete(page);
  await expect(page).toHaveURL(/login/);
  await expect.poll(() => page.evaluate(storedRecordings)).toEqual([]);
  // The words that were heard before.
  expect(await recorder.recordings()).toHaveLength(1);
  await context.setOffline(false);

  // The service still holds one recording at this point. The consent given offline has to take
  // effect after the next sign-in, without a second question.
  await signIn(page, account);
  await page.goto('/');
  await expect.poll(() => recorder.recordings()).toEqual([]);
});

test('what its owner agrees to delete at a sign-out is deleted, in all tabs', async ({
  page,
  context,
  account,
  recorder,
}) => {
  await page.goto('/');
  await recorder.record(3);
  const second = await context.newPage();
  await second.goto('/');
  // The consent is given in a tab that records nothing. The recording tab has to follow it to the
  // login page, without the notice that promises the recording is kept.
  await signOutAndDelete(second);
  await expect(page).toHaveURL(/login/);
  await expect(page.getByText('The recording is safe on this device')).toBeHidden();
  await expect.poll(() => page.evaluate(storedRecordings)).toEqual([]);

  await signIn(page, account);
  await page.goto('/');
  await expect.poll(() => recorder.recordings()).toEqual([]);
});

test('whoever signs out is neither asked about the recording of another user nor deletes it', async ({
  page,
  service,
  account,
  recorder,
}) => {
  const { orderFaults } = clientOf(service.origin);
  await page.goto('/');
  await recorder.record(3);
  // With the access tokens expired and the renewal refused, the page cannot save its session. This
  // is an end that nobody agreed to, so the recording must be kept.
  await orderFaults({
    expireAccessTokens: true,
    calls: [{ path: '/api/v1/auth/refresh', times: 20, status: 401, code: 'AUTH_TOKEN_INVALID' }],
  });
  await expect(page.getByRole('alert')).toContainText('The recording is safe on this device');
  // The refusals have to be lifted before the next sign-in, or they could hit the new user's
  // session too.
  await orderFaults({ clear: true });

  await signIn(page, await createAccount(service));
  await page.goto('/');
  // signOut answers no dialog. If the new user were asked about the recording, the page would stay
  // where it is and the check for the login page would fail.
  await signOut(page);
  await expect(page).toHaveURL(/login/);

  await signIn(page, account);
  await page.goto('/');
  await recorder.expectOne(3);
});

test('a file on its way: nobody leaves it behind without being asked', async ({
  page,
  context,
  recorder,
}) => {
  // The upload stays pending until letGo is called, so everything up to that call happens while
  // the file is unsaved.
  const letGo = await holdBack(page, '**/objects', 'POST');
  await page.goto('/');
  await sendFile(page);

  // A new version of the client has been put in place.
  await page.route(/\/assets\/SettingsPage-.*/, (route) => route.fulfill({ status: 404 }));
  // Settings must not have been opened before: a module that is already loaded is not fetched
  // again, and the 404 would have no effect.
  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('menuitem', { name: 'Settings' }).click();
  await expect(page.getByRole('alert')).toContainText('once everything here is saved');

  const second = await context.newPage();
  await second.goto('/');
  // The second tab sends nothing itself, yet it has to ask too, since signing out there would end
  // the session of both. Cancelling keeps the upload going for the rest of the test.
  for (const tab of [page, second]) {
    await signOut(tab);
    const question = tab.getByRole('dialog', { name: 'Sign out before everything is saved?' });
    await expect(question).toContainText('A note or a file is still being saved');
    await question.getByRole('button', { name: 'Cancel' }).click();
  }
  // The wait for the dialog is set up before the close. Dismissing the dialog keeps the page open,
  // so the file can still arrive afterwards.
  const [asked] = await Promise.all([page.waitForEvent('dialog'), page.close({ runBeforeUnload: true })]);
  expect(asked.type()).toBe('beforeunload');
  await asked.dismiss();
  letGo();
  await expect.poll(async () => (await recorder.recordings()).map(({ title }) => title)).toEqual(['map.txt']);
});

test('a session that ends while a file is on its way: it arrives once its owner is back', async ({
  page,
  service,
  account,
  recorder,
}) => {
  const { orderFaults } = clientOf(service.origin);
  const letGo = await holdBack(page, '**/objects', 'POST');
  await page.goto('/');
  await sendFile(page);
  await orderFaults({
    expireAccessTokens: true,
    calls: [{ path: '/api/v1/auth/refresh', times: 20, status: 401, code: 'AUTH_TOKEN_INVALID' }],
  });
  // The page may hear of it before it asks for anything.
  await page
    .getByRole('link', { name: 'Timeline' })
    .click({ timeout: 5000 })
    .catch(() => undefined);
  // The click above may fail without harm: if the link has already gone, its error is dropped
  // after five seconds. Either way the page must end at the login.
  await expect(page).toHaveURL(/login/);
  await orderFaults({ clear: true });
  // The upload is let go while nobody is signed in. The form is then filled in without loading the
  // page anew.
  letGo();
  await fillIn(page, account);
  await expect.poll(async () => (await recorder.recordings()).map(({ title }) => title)).toEqual(['map.txt']);
});

test('a note that is being saved, or waits to be, is not deleted at a sign-out without a question', async ({
  page,
  account,
  recorder,
}) => {
  const note = page.getByPlaceholder(/Thoughts/);
  const write = async (text: string) => {
    await page.goto('/');
    await page.getByRole('button', { name: 'Text', exact: true }).click();
    await note.fill(text);
  };
  const question = page.getByRole('dialog', { name: 'Sign out before everything is saved?' });
  // The first half covers a note whose saving has begun: it is held back, the sign-out is
  // cancelled, and the note must still arrive.
  const letGo = await holdBack(page, '**/objects', 'POST');
  await write('Gloves for the fog card');
  await page.getByRole('button', { name: 'Save to timeline' }).click();
  await signOut(page);
  await question.getByRole('button', { name: 'Cancel' }).click();
  letGo();
  await expect(page).toHaveURL(/timeline/);
  expect(await recorder.recordings()).toHaveLength(1);

  // The second half covers a note that was typed but not saved. Leaving for the timeline takes it
  // off the screen, and the sign-out must ask about it all the same.
  await write('Ask Tom about the ferry');
  await page.getByRole('link', { name: 'Timeline' }).click();
  await signOut(page);
  await expect(question).toContainText('Something you wrote is not saved yet');
  await question.getByRole('button', { name: 'Sign out and delete' }).click();
  await expect(page).toHaveURL(/login/);
  await signIn(page, account);
  await page.goto('/');
  await page.getByRole('button', { name: 'Text', exact: true }).click();
  // The same user signs in again, so an empty field shows that the draft was deleted and not
  // merely hidden from somebody else.
  await expect(note).toHaveValue('');
});

async function sendFile(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'File', exact: true }).click();
  const file = { name: 'map.txt', mimeType: 'text/plain', buffer: Buffer.from('Four hundred white posts') };
  await page.locator('input[type=file]').setInputFiles(file);
  // Waiting for this text makes sure that the client has taken the file before the caller goes on.
  await expect(page.getByText('Processing and analyzing content')).toBeVisible();
}

/**
 * Stops after the click. Whether a question or the login page follows is for the caller to check.
 */
async function signOut(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('menuitem', { name: 'Sign out' }).click();
}

async function signOutAndDelete(page: Page): Promise<void> {
  await signOut(page);
  await page.getByRole('dialog').getByRole('button', { name: 'Sign out and delete' }).click();
}

/** The names of the stores that hold anything. */
async function storedRecordings(): Promise<string[]> {
  // page.evaluate sends this function to the browser as source text, so it must not use anything
  // declared outside it.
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
      // Empty stores are left out: with counts of 0 and 3, just the second name is returned. An
      // empty result therefore means that no records are left, though the databases themselves may
      // remain.
      if (count > 0) filled.push(store);
    }
    // A connection left open would block the client from deleting or upgrading the database.
    database.close();
  }
  return filled;
}

async function fillIn(page: Page, { email, password }: Account): Promise<void> {
  // Expects the login form to be on the screen already, and does not wait for the outcome of the
  // sign-in.
  await page.getByLabel('Email').fill(email);
  await page.getByLabel('Password').fill(password);
  await page.keyboard.press('Enter');
}
