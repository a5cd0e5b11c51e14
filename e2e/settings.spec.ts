// The settings: each change shows at once and says that it is kept, or why not, on whatever device or tab it was made.
import type { Locator, Page } from '@playwright/test';
import { clientOf } from '../service/testing';
import { accessibilityFaults, widerThanWindow } from './support/look';
import { accessTokenOf, createAccount, expect, signIn, startSession, test } from './support/service';

const picture = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==',
  'base64',
);

/** A card of the page, by the heading above it. */
const section = (page: Page, name: string) => page.getByRole('region', { name, exact: true });

async function expectKept(page: Page): Promise<void> {
  await expect(page.getByRole('status').filter({ hasText: 'Saved' })).toBeVisible();
}

/** A wrong value is told at its field, where somebody who can't see the page hears of it too. */
async function expectError(field: Locator, text: string | RegExp): Promise<void> {
  await expect(field).toHaveAccessibleDescription(text);
}

test('an account gets a name, a picture, a phone and another password', async ({
  page,
  account,
  service,
}) => {
  const { call, codeSentTo } = clientOf(service.origin);
  await page.goto('/settings');
  const own = section(page, 'Account');

  await own.getByRole('button', { name: account.username }).click();
  await page.keyboard.press('Control+A');
  await page.keyboard.type('Runa Dahl');
  await page.keyboard.press('Enter');
  await expectKept(page);
  await expect(own.getByRole('button', { name: 'Runa Dahl' })).toBeFocused();
  await expect(page.getByRole('complementary').getByText('Runa Dahl', { exact: true })).toBeVisible();

  const files = own.locator('input[type=file]');
  await files.setInputFiles({ name: 'large.png', mimeType: 'image/png', buffer: Buffer.alloc(3_000_000) });
  await expect(own.getByRole('alert')).toHaveText('Avatar must be under 2MB');
  await files.setInputFiles({ name: 'small.png', mimeType: 'image/png', buffer: picture });
  await expect(own.getByRole('img', { name: 'Runa Dahl' }).locator('img')).toBeVisible();
  await expect(own.getByRole('alert')).toBeHidden();

  const takenPhone = '13955550001';
  await clientOf(service.origin).signIn(takenPhone);
  const phone = '13955550002';
  await own.getByRole('button', { name: 'Link phone' }).click();
  const sheet = page.getByRole('dialog');
  const code = sheet.getByLabel('Verification code');
  await expect(sheet.getByLabel('Phone')).toBeFocused();
  await page.keyboard.type(phone);
  await sheet.getByRole('button', { name: 'Send code' }).click();
  await expect(sheet.getByRole('button', { name: /Resend in \d+s/ })).toBeDisabled();
  // Who looks for the code elsewhere still finds how long to wait.
  await page.keyboard.press('Escape');
  await expect(sheet).toBeHidden();
  await own.getByRole('button', { name: 'Link phone' }).click();
  await expect(sheet.getByRole('button', { name: /Resend in \d+s/ })).toBeDisabled();
  const sent = await codeSentTo(phone);
  await sheet.getByLabel('Phone').fill(phone);
  await code.fill(sent === '111111' ? '222222' : '111111');
  await sheet.getByRole('button', { name: 'Link', exact: true }).click();
  await expectError(code, 'The verification code is incorrect.');
  expect(await accessibilityFaults(page, '[role=dialog]')).toEqual([]);
  await code.fill(sent);
  await expectError(code, '');
  await page.keyboard.press('Enter');
  await expect(sheet).toBeHidden();
  await expect(own.getByText(phone)).toHaveCount(2);
  await expect(own.getByRole('button', { name: 'Link phone' })).toBeHidden();

  await own.getByRole('button', { name: 'Change password' }).click();
  await page.keyboard.type('not it');
  await sheet.getByLabel('New password').fill('a new password');
  await page.keyboard.press('Enter');
  await expectError(sheet.getByLabel('Current password'), 'The current password is incorrect.');
  await sheet.getByLabel('Current password').fill(account.password);
  await page.keyboard.press('Enter');
  await expect(page.getByText('Password changed')).toBeVisible();
  const { email } = account;
  expect((await call('POST /auth/login', { email, password: 'a new password' })).status).toBe(200);
});

test('who came by phone links an e-mail address, which no other account may have', async ({
  page,
  service,
}) => {
  const { codeSentTo, signIn: signInByPhone } = clientOf(service.origin);
  const other = await createAccount(service);
  const { userId } = await signInByPhone();
  await startSession(page.context(), service, userId);
  await page.goto('/settings');
  const own = section(page, 'Account');
  await expect(own.getByText('Password')).toBeHidden();
  await own.getByRole('button', { name: 'Link email' }).click();

  const sheet = page.getByRole('dialog');
  const address = sheet.getByLabel('Email');
  const link = sheet.getByRole('button', { name: 'Link', exact: true });
  await address.fill(other.email);
  await sheet.getByLabel('Password').fill('a long password');
  await sheet.getByLabel('Verification code').fill('123456');
  // Nothing was sent to that address yet.
  await expect(link).toBeDisabled();
  await sheet.getByRole('button', { name: 'Send code' }).click();
  await expect(page.getByText('Verification code sent')).toBeVisible();
  await sheet.getByLabel('Verification code').fill(await codeSentTo(other.email));
  await link.click();
  await expectError(address, 'This email address is already linked to another account.');
});

test('two tabs and a new device: hotwords, skin and language stay in step', async ({
  page,
  context,
  browser,
  account,
  service,
}) => {
  const { call } = clientOf(service.origin);
  const accessToken = await accessTokenOf(service, account);
  await call('POST /users/me/hotwords', { phrase: 'Skarhytta' }, accessToken);
  await page.goto('/settings');
  const other = await context.newPage();
  await other.goto('/settings');
  const words = section(page, 'Hotwords');
  const otherWords = section(other, 'Hotwords');
  await expect(otherWords.getByText('Skarhytta')).toBeVisible();

  async function rename(list: Locator, from: string, to: string) {
    const row = list.getByRole('listitem').filter({ hasText: from });
    await row.hover();
    await row.getByRole('button', { name: 'Edit' }).click();
    await list.getByRole('listitem').getByRole('textbox').fill(to);
    await list.page().keyboard.press('Enter');
  }
  await rename(words, 'Skarhytta', 'Skårhytta');
  await expectKept(page);
  await rename(otherWords, 'Skarhytta', 'Skar hut');
  await expect(other.getByText('This hotword was changed elsewhere.')).toBeVisible();
  await expect(otherWords.getByText('Skårhytta')).toBeVisible();

  await words.getByPlaceholder('A name or term').fill('ＳＫÅＲhytta');
  await page.keyboard.press('Enter');
  await expectError(words.getByPlaceholder('A name or term'), 'This hotword is already in your list.');
  await words.getByPlaceholder('A name or term').fill('Lyngen');
  await page.keyboard.press('Enter');
  await expect(words.getByText('2/100')).toBeVisible();

  // A choice that changes nothing says so.
  const lightOnly = section(page, 'Skin').getByText('This skin has a light look only');
  await expect(lightOnly).toBeVisible();
  await section(page, 'Skin').getByRole('button', { name: 'Ink Traces' }).click();
  await expectKept(page);
  await expect(lightOnly).toBeHidden();
  await section(page, 'Skin').getByLabel('Appearance').selectOption('dark');
  for (const tab of [page, other]) {
    await expect(tab.locator('html')).toHaveAttribute('data-skin', 'ink');
    await expect(tab.locator('html')).toHaveAttribute('data-appearance', 'dark');
  }
  await section(page, 'Preferences').getByLabel('Language').selectOption('fr');
  await expect(other.getByRole('main').getByRole('heading', { name: 'Réglages' })).toBeVisible();

  const phone = await browser.newContext({
    baseURL: service.origin,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    locale: 'en',
  });
  const onPhone = await phone.newPage();
  await signIn(onPhone, account);
  await onPhone.goto('/');
  await expect(onPhone.locator('html')).toHaveAttribute('data-skin', 'ink');
  await expect(onPhone.locator('html')).toHaveAttribute('data-appearance', 'dark');
  await onPhone.goto('/settings');
  await expect(section(onPhone, 'Hotwords').getByText('Lyngen')).toBeVisible();
  expect(await accessibilityFaults(onPhone)).toEqual([]);
  expect(await widerThanWindow(onPhone)).toBe(false);
  await phone.close();
});

test('a voice is taught, and while the service is away the page says so', async ({
  page,
  account: _account,
}) => {
  await page.context().grantPermissions(['microphone']);
  const lists = /\/(voiceprints|hotwords|themes)/;
  await page.route(lists, (route) => route.abort());
  // Else the page would soon try again by itself, and take the buttons away.
  await page.route('**/api/v1/auth/config', (route) => route.abort());
  await page.goto('/settings');
  await expect(page.getByRole('alert')).toHaveCount(3);
  await expect(section(page, 'Skin').getByText('Available on this build').first()).toBeVisible();
  await page.unroute(lists);
  for (const name of ['Voiceprints', 'Hotwords', 'Skin'])
    await section(page, name).getByRole('button', { name: 'Retry' }).click();
  await expect(page.getByRole('alert')).toHaveCount(0);
  await page.unrouteAll();

  const voices = section(page, 'Voiceprints');
  await voices.getByRole('button', { name: 'Add voiceprint' }).click();
  const sheet = page.getByRole('dialog');
  await sheet.getByRole('button', { name: 'Start recording' }).click();
  await expect(sheet.getByText('05s')).toBeVisible();
  await sheet.getByRole('button', { name: 'Stop' }).click();
  await sheet.getByPlaceholder('Who is this?').fill('Alex');
  await sheet.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Voiceprint added')).toBeVisible();
  const alex = voices.getByRole('listitem').filter({ hasText: 'Alex' });
  await alex.getByRole('button', { name: 'Other' }).click();
  await expect(page.getByText('Identity updated')).toBeVisible();
  await alex.getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await expect(alex).toBeHidden();
});
