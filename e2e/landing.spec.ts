// What Parlevo is, told to whoever hears of it first.
import type { Page } from '@playwright/test';
import { accessibilityFaults, widerThanWindow } from './support/look';
import { createAccount, expect, test } from './support/service';
import { holdBack } from './support/slowNetwork';

/**
 * The ids of the page's sections, in the order in which the tests scroll through them.
 */
const chapters = ['hero', 'summary', 'ask', 'conference', 'more', 'closing'];

/**
 * Scrolls without animation, then waits for the class that marks the chapter as entered. The
 * pattern finds it among other classes, where a plain string would have to match the whole
 * attribute.
 */
async function readChapter(page: Page, id: string) {
  await page.locator(`#${id}`).evaluate((section) => section.scrollIntoView({ behavior: 'instant' }));
  await expect(page.locator(`#${id}`)).toHaveClass(/is-entered/);
}

test('a newcomer sees the film, then the sign-in page, and Back leads out', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  // Gives the history an entry to return to. Back must lead from the sign-in page straight here,
  // so neither the film nor the redirect may leave an entry of its own.
  await page.goto('/privacy');
  await page.goto('/');
  await expect(page.locator('.pv-gate__cube')).toBeVisible();
  await expect(page).toHaveURL('/login');
  await page.goBack();
  await expect(page).toHaveURL('/privacy');
});

// `account` is named only so that Playwright sets it up; its value is not needed.
test('a restored session comes in time, however slow it is', async ({ page, account: _account }) => {
  // Has to be in place before the page loads, or the refresh could be answered already. Until
  // `answer` is called, the film must show and the address must not change to the sign-in page.
  const answer = await holdBack(page, '**/auth/refresh');
  await page.goto('/info');
  await expect(page.locator('.pv-promo')).toBeVisible();
  await expect(page).toHaveURL('/info');
  answer();
  await expect(page.getByRole('heading', { name: 'Meetings without the note-taking' })).toBeVisible();
  // Nothing moves, and all that the demos show is there.
  await expect(page.locator('.pv-promo-fallback')).toBeAttached();
  await expect(page.locator('#ask')).toContainText('settled on linking only the schedule');
});

test('without a connection, the chapters say why they are missing, and come with it', async ({
  page,
  context,
  service,
}) => {
  // Creates the account without signing the page in, which is then done through the form.
  const { email, password } = await createAccount(service);
  // The film's code is there since the first visit.
  await page.goto('/');
  await page.getByLabel('Email').fill(email);
  await page.getByLabel('Password').fill(password);
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: 'Add it later in Settings' }).click();
  await page.getByRole('button', { name: 'Account menu' }).click();
  // Goes offline only once the app is running. The menu item changes the page from within, while
  // loading an address would fail in the browser itself.
  await context.setOffline(true);
  await page.getByRole('menuitem', { name: 'About Parlevo' }).click();
  await expect(page.getByRole('alert')).toContainText('Parlevo can’t be reached');
  // Nothing is clicked after this: the page has to notice the connection and fetch the chapters by
  // itself.
  await context.setOffline(false);
  await expect(page.getByRole('heading', { name: 'Meetings without the note-taking' })).toBeVisible();
});

test('whoever turns the page dark goes on reading where he is', async ({ page, account: _account }) => {
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  await page.goto('/info');
  // The film plays here because motion is allowed, and it must be out of the way before a chapter
  // can be scrolled to.
  await page.getByRole('button', { name: 'Skip' }).click();
  await readChapter(page, 'ask');
  const place = await page.evaluate(() => scrollY);
  await page.getByRole('button', { name: 'Switch to dark' }).click();
  // The button's new name shows that the change is through, so the checks below look at the dark
  // page.
  await expect(page.getByRole('button', { name: 'Switch to light' })).toBeVisible();
  // The film must not start over when the colours change, nor may the page jump, which the exact
  // comparison of the scroll position would show.
  await expect(page.locator('.pv-gate')).toHaveCount(0);
  expect(await page.evaluate(() => scrollY)).toBe(place);
});

test('six chapters, light and dark, wide and narrow, in English and Chinese', async ({
  page,
  account: _account,
}) => {
  await page.goto('/info');
  // Each chapter is entered first, so that the accessibility check finds them all in their final
  // state.
  for (const id of chapters) await readChapter(page, id);
  expect(await accessibilityFaults(page)).toEqual([]);

  await page.getByRole('button', { name: 'Switch to dark' }).click();
  await page.getByRole('combobox', { name: 'Language' }).selectOption('zh');
  await page.setViewportSize({ width: 390, height: 844 });
  // Waits for the Chinese text, since widths measured before it arrives would be those of the
  // English page.
  await expect(page.getByRole('heading', { level: 1 })).toHaveText(/开会，不用再记笔记/);
  for (const id of chapters) {
    await readChapter(page, id);
    // Measured chapter by chapter, as entering one may change how far its content reaches.
    expect(await widerThanWindow(page)).toBe(false);
  }
  expect(await accessibilityFaults(page)).toEqual([]);
});
