// The frame around the signed-in app: where its navigation stands, and what happens when a page can't be fetched.
import AxeBuilder from '@axe-core/playwright';
import type { Page } from '@playwright/test';
import { expect, test } from './support/service';

const navigation = (page: Page) => page.getByRole('navigation');

test('the navigation stands where the width has room for it', async ({ page, account }) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto('/timeline');
  await expect(page.getByText(account.email)).toBeVisible();
  await expect(page.getByRole('searchbox')).toBeVisible();

  await page.setViewportSize({ width: 1024, height: 800 });
  await expect(page.getByText(account.email)).toBeVisible();
  await expect(page.getByRole('searchbox')).toBeHidden();

  await page.setViewportSize({ width: 1023, height: 800 });
  await expect(page.getByText(account.email)).toBeHidden();
  await navigation(page).getByRole('link', { name: 'Chat' }).click();
  await expect(page).toHaveURL('/chat');

  await page.goto('/moments/7');
  await expect(navigation(page)).toBeHidden();
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await expect(page).toHaveURL('/timeline');
});

test('the search works from every page, the timeline included', async ({ page, account }) => {
  await page.goto('/');
  await expect(page.getByText(account.email)).toBeVisible();
  for (const text of ['budget', 'two words']) {
    await page.getByRole('searchbox').fill(text);
    await page.getByRole('searchbox').press('Enter');
    await expect(page).toHaveURL(`/timeline?q=${encodeURIComponent(text)}`);
  }
});

test('a new language reaches texts and page at once, and stays', async ({ page, account }) => {
  await page.goto('/');
  await page.getByText(account.email).click();
  await page.getByRole('combobox', { name: 'Language' }).selectOption('中文');
  await expect(page.locator('html')).toHaveAttribute('lang', 'zh-CN');
  await expect(page.getByRole('combobox', { name: '语言' })).toBeVisible();
  await page.reload();
  await expect(page.locator('html')).toHaveAttribute('lang', 'zh-CN');
});

test('signing out leads to the sign-in page, not to the product’s presentation', async ({
  page,
  account,
}) => {
  await page.goto('/');
  await page.getByText(account.email).click();
  await page.getByRole('menuitem', { name: 'Sign out' }).click();
  await expect(page).toHaveURL('/login');
  await page.goto('/');
  await expect(page).toHaveURL('/info');
});

test('a chosen dark skin colours the first frame, before any of the client has arrived', async ({ page }) => {
  await page.addInitScript(() => {
    localStorage.setItem('parlevo.skin', 'cyber');
    localStorage.setItem('parlevo.appearance', 'dark');
  });
  await page.route('**/*.js', (route) => route.abort());
  await page.goto('/login');
  await expect(page.locator('body')).toHaveCSS('background-color', 'rgb(4, 10, 8)');
});

test('feedback arrives with what the user wrote', async ({ page, account }) => {
  await page.goto('/');
  await expect(page.getByText(account.email)).toBeVisible();
  await page.getByRole('button', { name: 'Feedback' }).click();
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('Please describe the problem first')).toBeVisible();

  await page.getByLabel('Details').fill('  The clock is late  ');
  const sent = page.waitForRequest('**/feedback');
  await page.getByRole('button', { name: 'Submit' }).click();
  expect((await sent).postDataJSON()).toMatchObject({
    category: 'FEEDBACK_CATEGORY_BUG',
    content: 'The clock is late',
    contact: '',
    page: '/',
  });
  await expect(page.getByText('Got it, thank you!')).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();
});

test('a page that cannot be fetched reloads once, then says so with an issue id', async ({
  page,
  account,
}) => {
  await page.goto('/');
  await expect(page.getByText(account.email)).toBeVisible();
  let loads = 0;
  page.on('load', () => (loads += 1));
  // As after a deployment: the file is gone from the server.
  await page.route(/\/assets\/Layout-.*\.js/, (route) =>
    route.continue({ url: new URL('/assets/gone.js', page.url()).href }),
  );
  await page.goto('/timeline');
  await expect(page.getByRole('heading', { name: 'Something went wrong' })).toBeVisible();
  await expect(page.getByRole('button', { name: /^Issue ID [0-9a-f]{8}$/ })).toBeVisible();
  expect(loads).toBe(2);

  await page.unrouteAll();
  await page.getByRole('button', { name: 'Reload' }).click();
  await expect(page.getByText(account.email)).toBeVisible();
});

test('the frame, its menu and its dialog can be used without seeing them', async ({ page, account }) => {
  const faults = async () => {
    const { violations } = await new AxeBuilder({ page }).analyze();
    return violations.map(({ id, nodes }) => [id, ...nodes.map((node) => node.html)]);
  };
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.goto('/');
  await page.getByRole('button', { name: 'Account menu' }).click();
  await expect(page.getByText(account.email)).toBeVisible();
  expect(await faults()).toEqual([]);
  await page.keyboard.press('Escape');
  await expect(page.getByRole('menu')).toBeHidden();

  await page.getByRole('button', { name: 'Feedback' }).click();
  expect(await faults()).toEqual([]);
  await page.setViewportSize({ width: 390, height: 780 });
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toBeHidden();
  expect(await faults()).toEqual([]);
});

test.describe('on a touch screen', () => {
  test.use({ hasTouch: true });

  test('a tap opens the account menu and leaves it open', async ({ page, account }) => {
    await page.goto('/');
    await page.getByText(account.email).tap();
    // Longer than a menu takes to close by itself.
    await page.waitForTimeout(400);
    await expect(page.getByRole('menuitem', { name: 'Sign out' })).toBeVisible();
    await page.getByRole('heading', { name: 'Record' }).tap();
    await expect(page.getByRole('menu')).toBeHidden();
  });
});
