// The interface kit, in the workbench that shows all of it: by mouse, finger and keyboard, in every skin and language.
import { expect, test as base, type Page } from '@playwright/test';
import { languageCodes } from '../src/core/language/languages';
import type { SkinId } from '../src/core/ui/skinIds';
import { accessibilityFaults, brokenTexts, changeLook, skinLooks, widerThanWindow } from './support/look';
import { serveSources } from './support/sources';

// One server for all: a build leaves the workbench out, so its sources have to be served.
base.describe.configure({ mode: 'default' });

/**
 * The empty first type argument means no fixtures per test. `origin` is the one added here, and it
 * belongs to the worker, so tests that share a worker share its server.
 */
const test = base.extend<object, { origin: string }>({
  origin: [
    // oxlint-disable-next-line no-empty-pattern -- Playwright reads from the pattern what a fixture needs.
    async ({}, provide) => {
      const noService = 'http://localhost:9';
      const sources = await serveSources(noService);
      // `provide` comes back only when the worker is done with the fixture. The server therefore
      // stays up through its tests and is closed after them.
      await provide(sources.origin);
      await sources.close();
    },
    { scope: 'worker', timeout: 120_000 },
  ],
  // Overrides Playwright's own option, so a relative address such as `/gallery?…` goes to the
  // server started above. Asking for `origin` is also what gets that server started.
  baseURL: ({ origin }, provide) => provide(origin),
});

interface Look {
  skin?: SkinId;
  appearance?: 'light' | 'dark';
  lang?: string;
}

/**
 * Puts the look into the query and waits until the page wears it: first skin and language on
 * `html`, then the heading. Tests may use the controls as soon as this returns. The language is
 * compared by its beginning, so `en` accepts `en-US` as well.
 */
async function openGallery(page: Page, { skin = 'default', appearance = 'light', lang = 'en' }: Look = {}) {
  await page.goto(`/gallery?${new URLSearchParams({ view: 'specimens', skin, appearance, lang })}`);
  await expect(page.locator('html')).toHaveAttribute('data-skin', skin);
  await expect(page.locator('html')).toHaveAttribute('lang', new RegExp(`^${lang}`));
  await expect(page.getByRole('heading', { level: 1 })).toBeVisible();
}

/**
 * The exact name keeps a short word from matching longer labels that contain it. An action still
 * fails if two buttons bear the same name, so a caller who expects several has to choose one.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const dialogTitle = 'Tell us what is not working';

test('by mouse: a question over a dialog, and the toast that answers', async ({ page }) => {
  await openGallery(page);
  await button(page, 'Modal').click();
  const dialog = page.getByRole('dialog', { name: dialogTitle });
  await dialog.getByRole('button', { name: 'Delete' }).click();
  const question = page.getByRole('dialog', { name: 'Sign out before' });
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect(question).toBeHidden();
  // A ratio of 1 asks for the whole toast inside the window, not just an edge of it.
  await expect(page.getByRole('status').filter({ hasText: 'Cancel' })).toBeInViewport({ ratio: 1 });
  await expect(dialog).toBeVisible();
  // A click at bare coordinates lands on whatever lies there. This point near the window's corner
  // has to stay outside the dialog, or the dialog would not close.
  const besideTheDialog = { x: 5, y: 5 };
  await page.mouse.click(besideTheDialog.x, besideTheDialog.y);
  await expect(dialog).toBeHidden();

  const save = button(page, 'Save');
  // Boxes are measured from the window's edge. Scrolling first keeps the click from moving the
  // page between the two measurements.
  await save.scrollIntoViewIfNeeded();
  const size = await save.boundingBox();
  await save.click();
  await expect(save).toBeDisabled();
  // Position and size are both compared while the button is still disabled, so a busy button may
  // neither shrink nor push its neighbours.
  expect(await save.boundingBox()).toEqual(size);
  await expect(save).toBeEnabled();

  await button(page, 'System').click();
  await expect(button(page, 'System')).toHaveAttribute('aria-pressed', 'true');
});

test('by keyboard: every control shows where it is, and dialogs take and return the focus', async ({
  page,
}) => {
  await openGallery(page);
  await page.locator('#buttons button').first().focus();
  const unmarked: string[] = [];
  const controls = await page.locator('#buttons, #fields-and-choices').locator(focusable).count();
  // The first control already has the focus, so counting starts at 1: ten controls take nine
  // presses of Tab.
  for (let i = 1; i < controls; i += 1) {
    await page.keyboard.press('Tab');
    const [marked, html] = await page.evaluate(() => {
      // Either an outline or a shadow counts as a mark. Themes may use one or the other.
      const { outlineStyle, boxShadow } = getComputedStyle(document.activeElement!);
      return [outlineStyle !== 'none' || boxShadow !== 'none', document.activeElement!.outerHTML] as const;
    });
    if (!marked) unmarked.push(html);
  }
  // Comparing the collected markup with an empty list names all unmarked controls in one failure,
  // instead of stopping at the first.
  expect(unmarked).toEqual([]);

  const opener = button(page, 'Sheet');
  // `press` focuses the button before it sends the key. That makes it the element to which the
  // focus must return at the end.
  await opener.press('Enter');
  const sheet = page.getByRole('dialog', { name: dialogTitle });
  const field = sheet.getByLabel('Username');
  await expect(field).toBeFocused();
  // Tab leads from the field to the sheet's button, and Enter there opens the question on top of
  // the sheet.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  const question = page.getByRole('dialog', { name: 'Sign out before' });
  await expect(question.getByRole('button', { name: 'Cancel' })).toBeFocused();
  // Escape may close only the uppermost dialog. The sheet stays, and its button, which opened the
  // question, has the focus again.
  await page.keyboard.press('Escape');
  await expect(question).toBeHidden();
  await expect(sheet.getByRole('button')).toBeFocused();
  // From the button, Tab must come round to the field and not leave the sheet for the page behind
  // it.
  await page.keyboard.press('Tab');
  await expect(field).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(opener).toBeFocused();
});

/**
 * Disabled controls are left out because Tab skips them; counting them would make the loop press
 * too often.
 */
const focusable = ':is(button, input, select, textarea):enabled';

test.describe('on a phone', () => {
  // `tap` throws unless the context has touch, so this setting is needed by all tests in the
  // group.
  test.use({ viewport: { width: 360, height: 740 }, hasTouch: true });

  test('by finger: a sheet, a check box and a place in the recording', async ({ page }) => {
    await openGallery(page);
    await button(page, 'Sheet').tap();
    const sheet = page.getByRole('dialog', { name: dialogTitle });
    await expect(sheet).toBeInViewport({ ratio: 1 });
    // Halfway across the 360 pixels and near the top, a place the sheet must leave free for a tap
    // beside it to close it.
    await page.touchscreen.tap(180, 40);
    await expect(sheet).toBeHidden();

    const checkBox = page.getByRole('checkbox', { name: 'Confirm' });
    await checkBox.tap();
    // The tap toggles the box, so the specimen has to start out checked.
    await expect(checkBox).not.toBeChecked();
    const seek = page.getByRole('slider');
    const { width } = (await seek.boundingBox())!;
    // The position counts from the slider's own left edge. At a width of 300 the finger lands at
    // 298, just inside the right end.
    await seek.tap({ position: { x: width - 2, y: 10 } });
    expect(Number(await seek.inputValue())).toBeGreaterThan(240);
  });

  for (const lang of languageCodes) {
    test(`in ${lang}, tabs, buttons and chips keep to their line, and the page to its width`, async ({
      page,
    }) => {
      await openGallery(page, { lang });
      const short = '.pv-segmented__tab, .pv-button__content, .pv-chip, .pv-badge, .pv-mobile-nav-link';
      expect(await brokenTexts(page, short)).toEqual([]);
      expect(await widerThanWindow(page)).toBe(false);

      // The page has this name on more than one button as far as the test is concerned, so it
      // picks the last; its dialog brings labels that the first check could not see.
      await button(page, 'Confirm').last().tap();
      await expect(page.getByRole('dialog')).toBeVisible();
      expect(await brokenTexts(page, '[role=dialog] .pv-button__content')).toEqual([]);
    });
  }
});

test('every skin can be read and used by everyone', async ({ page }) => {
  // Triples the time limit, since a single test goes through all the looks.
  test.slow();
  await openGallery(page);
  for (const look of skinLooks) {
    const name = Object.values(look).join(' ');
    await changeLook(page, look);
    // A soft expectation records the failure and goes on, so one run reports on the remaining
    // looks too. The second argument tells which look failed.
    expect.soft(await accessibilityFaults(page), name).toEqual([]);

    await button(page, 'Modal').click();
    expect.soft(await accessibilityFaults(page, '[role=dialog]'), `${name}, dialog`).toEqual([]);
    await button(page, 'Cancel').click();
    // The dialog must be gone before the next round, or it would cover the button and be counted
    // in the check of the whole page.
    await expect(page.getByRole('dialog')).toBeHidden();
  }
});
