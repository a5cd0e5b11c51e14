// The list of moments: found again by word, by day and by way back.
import { create } from '@bufbuild/protobuf';
import type { Page } from '@playwright/test';
import type { RunningService } from '../service/service';
import { MomentStatus, MomentType } from '../src/schema/gen/parlevo/v1/moment_pb';
import { TranscriptSegmentSchema } from '../src/schema/gen/summary/v1/transcript_pb';
import { accessibilityFaults, widerThanWindow } from './support/look';
import { expect, test, type Account } from './support/service';
import { userIdOf } from './support/talks';

/**
 * Drives the timeline page in a browser against a running service. Before each test, `fill` gives
 * the account 120 moments, one a day, so a title tells its age: "Meeting 0" is today's, "Meeting
 * 119" the oldest. The tests then search, open, rename and delete, and look at the result on the
 * page, in the address and in a second tab. Small locator functions find things: `moment` and
 * `found` look inside `list`, `title` inside `pane`. Window sizes matter, since a wide one shows a
 * moment beside the list and a phone's opens it on a page of its own.
 */
const dayMs = 24 * 60 * 60 * 1000;
/** More than two pages of the service. */
const momentCount = 120;
/** So long ago that no page which the list reads by itself holds it. */
const saidLongAgo = { title: 'Meeting 110', speaker: 'Tom Okafor', words: 'We plant saffron in the autumn.' };

test.beforeEach(({ service, account }) => fill(service, account));

/** One moment a day, at noon, up to today. */
function fill(service: RunningService, account: Account): void {
  // Writes straight to the service's areas, not through its calls, so no page has to be open yet.
  const { areas, database } = service;
  const userId = userIdOf(service, account);
  // Noon keeps clear of midnight. Whole days of 24 hours are taken off below, and across a change
  // of the clocks the result is 11:00 or 13:00, still on the wanted day.
  const today = new Date().setHours(12, 0, 0, 0);
  // `transaction` only wraps the function; the `()` at the end runs it. The moments are committed
  // together, or not at all if one fails.
  database.transaction(() => {
    // Counts down from 119 to 0, so the moments are created in the order in which they happened.
    for (let daysAgo = momentCount - 1; daysAgo >= 0; daysAgo--) {
      const title = `Meeting ${daysAgo}`;
      const occurredAt = today - daysAgo * dayMs;
      const moment = areas.moments.create({
        userId,
        title,
        type: MomentType.CONVERSATION,
        status: MomentStatus.DONE,
        occurredAt,
      });
      // One moment alone has the special words and a named speaker, so a search for either can
      // have just one right answer.
      const said =
        title === saidLongAgo.title
          ? { text: saidLongAgo.words, speaker: { displayName: saidLongAgo.speaker } }
          : { text: 'Nothing new.' };
      areas.runs.transcripts.keep(moment.id, [create(TranscriptSegmentSchema, { segmentId: '1', ...said })]);
      // `named` needs a summary that begins with "What". It matches part of a button's name, and
      // "Meeting 1 What" isn't part of "Meeting 11 What was said …", while "Meeting 1" alone would
      // be.
      areas.moments.change(moment.id, { summary: `What was said in ${title}`, transcriptRevision: 1 });
    }
  })();
}

const list = (page: Page) => page.getByRole('region', { name: 'Timeline' });
/** The button that opens it. */
const named = (page: Page, title: string) => page.getByRole('button', { name: `${title} What` });
const moment = (page: Page, title: string) => list(page).locator(named(page, title));
/** Found by what was said there, which it shows. */
const found = (page: Page) => list(page).getByRole('button', { name: /^Meeting 110 Tom Okafor: We plant/ });
const searchField = (page: Page) => list(page).getByRole('searchbox');
const pane = (page: Page) => page.locator('.pv-timeline__pane');
const title = (page: Page) => pane(page).getByRole('heading', { level: 2 }).first();

async function searchFromTopBar(page: Page, text: string) {
  const field = page.locator('.pv-topbar').getByRole('searchbox');
  await field.fill(text);
  await field.press('Enter');
}

test('a search from the top bar finds every word that was said, also a second time', async ({ page }) => {
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.goto('/');
  await searchFromTopBar(page, 'saffron');
  await expect(found(page).locator('mark')).toHaveText('saffron');
  await expect(moment(page, 'Meeting 0')).toBeHidden();
  // Nothing has been clicked yet: the pane turns to what the search found.
  await expect(title(page)).toHaveText(saidLongAgo.title);
  await expect(page.getByRole('searchbox')).toHaveCount(1);
  // No Enter here: the list's own field searches as soon as its text changes. The speaker's name
  // counts as well as the words, and the mark keeps the spelling of the text, not of the query.
  await searchField(page).fill('okafor');
  await expect(found(page).locator('mark')).toHaveText('Okafor');

  await searchField(page).fill('SAFFRON');
  await found(page).click();
  await expect(page).toHaveURL(/\/timeline\?id=\d+#words/);
  await expect(pane(page).getByText(saidLongAgo.words)).toBeInViewport();
  await expect(searchField(page)).toHaveValue('SAFFRON');
  // Leaves the timeline, so that the second search starts on another page and has to replace the
  // first one.
  await page.getByRole('link', { name: 'Record' }).click();
  await searchFromTopBar(page, 'xylophone');
  await expect(list(page).getByText('Nothing matches "xylophone"')).toBeVisible();
  await expect(searchField(page)).toHaveValue('xylophone');
});

test('on the first day there is one thing to do', async ({ page, service, account }) => {
  const { moments } = service.areas;
  const everything = {
    userId: userIdOf(service, account),
    query: '',
    type: MomentType.UNSPECIFIED,
    status: MomentStatus.UNSPECIFIED,
  };
  // `beforeEach` has already filled the account, so what it made is removed again before the page
  // is opened.
  service.database.transaction(() => moments.page(everything, momentCount, 0).forEach(moments.remove))();
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.goto('/timeline');
  const start = page.getByRole('main').getByRole('link', { name: 'Start recording' });
  await expect(start).toBeVisible();
  await expect(page.locator('.pv-empty')).toHaveCount(1);
  expect(await accessibilityFaults(page)).toEqual([]);
  await start.click();
  await expect(page).toHaveURL('/');
});

test('the moment beside the list follows the address, and goes when it is deleted', async ({
  page,
  context,
}) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto('/timeline');
  // With no id in the address, the pane shows the newest moment.
  await expect(title(page)).toHaveText('Meeting 0');
  // Faster than the page draws the first.
  const rows = [moment(page, 'Meeting 1'), moment(page, 'Meeting 2')];
  // The handles are fetched beforehand, so that both clicks happen within one call in the page.
  // Playwright's own `click` would go back and forth between them and give the page time to draw.
  // The later click has to win.
  const buttons = await Promise.all(rows.map((row) => row.elementHandle()));
  await page.evaluate((pressed) => pressed.forEach((button) => (button as HTMLElement).click()), buttons);
  await expect(pane(page).getByRole('button', { name: 'Meeting 2' }).first()).toBeVisible();
  // After a reload only the address can still tell which moment was chosen.
  await page.reload();
  await expect(pane(page).getByRole('button', { name: 'Meeting 2' }).first()).toBeVisible();
  await expect(moment(page, 'Meeting 2')).toHaveAttribute('aria-current', 'true');
  // By keyboard, the rest of the list doesn't lie between a moment and its minutes.
  await moment(page, 'Meeting 1').press('Enter');
  await expect(page.getByRole('region', { name: 'Meeting 1' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(moment(page, 'Meeting 1')).toBeFocused();
  await moment(page, 'Meeting 2').click();
  expect(await accessibilityFaults(page)).toEqual([]);

  // A tab of the same context shares its cookies and storage. It keeps Meeting 2 open while the
  // first tab deletes it.
  const otherTab = await context.newPage();
  await otherTab.goto('/timeline');
  await moment(otherTab, 'Meeting 2').click();
  await expect(pane(otherTab).getByRole('button', { name: 'Meeting 2' }).first()).toBeVisible();
  // `has` looks from each list item inwards, hence `named` and not `moment`: the latter starts at
  // the region around the list, which no item contains.
  const row = list(page)
    .getByRole('listitem')
    .filter({ has: named(page, 'Meeting 2') });
  await row.hover();
  await row.getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await expect(title(page)).toHaveText('Meeting 0');
  await expect(page).toHaveURL('/timeline');
  await expect(moment(page, 'Meeting 2')).toBeHidden();
  await expect(moment(otherTab, 'Meeting 2')).toBeHidden();
  // The tab that deleted goes to the newest moment; this one stays where it was and says that the
  // moment is gone.
  await expect(pane(otherTab).getByText('This moment doesn’t exist, or isn’t yours')).toBeVisible();

  // The way back must not lead to the address of the deleted moment.
  await page.goBack();
  await expect(page).not.toHaveURL(/id=/);
});

test('what another tab or device changes shows here too', async ({ page, context, service }) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto('/timeline');
  await moment(page, 'Meeting 2').click();
  await expect(title(page)).toHaveText('Meeting 2');
  const otherTab = await context.newPage();
  await otherTab.setViewportSize({ width: 1280, height: 800 });
  await otherTab.goto(page.url());
  await expect(title(otherTab)).toHaveText('Meeting 2');

  await pane(page).getByRole('button', { name: 'Edit', exact: true }).click();
  await pane(page).getByRole('textbox', { name: 'Edit' }).fill('Ferry');
  await page.keyboard.press('Enter');
  await expect(title(otherTab)).toHaveText('Ferry');
  // Renaming leaves the summary as it was, so the button's name still goes on with "What" and
  // `moment` finds it.
  await expect(moment(otherTab, 'Ferry')).toBeVisible();

  const id = Number(new URL(page.url()).searchParams.get('id'));
  // This change comes from neither tab. The page shows it once its window gets the focus, an event
  // that the test sends by itself.
  service.areas.moments.change(id, { title: 'Named on the phone' });
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(title(page)).toHaveText('Named on the phone');
});

test('every day can be reached, however long ago', async ({ page }) => {
  await page.goto('/timeline');
  await expect(moment(page, 'Meeting 0')).toBeVisible();
  await list(page).getByRole('button', { name: 'Calendar' }).click();
  for (let month = 0; month < 3; month++)
    await list(page).getByRole('button', { name: 'Previous month' }).click();
  const date = new Date();
  // Month and day are set in one step. Going from 31 May to February alone would give 31 February,
  // which rolls over into March.
  date.setMonth(date.getMonth() - 3, 15);
  // Between two noons a change of the clocks leaves an hour too many or too few, so 89.96 days are
  // rounded to 90. The 15th of three months ago is at most 108 days back, within the 120 that were
  // filled.
  const daysAgo = Math.round((new Date().setHours(12, 0, 0, 0) - date.setHours(12, 0, 0, 0)) / dayMs);
  // `nth` counts from 0, so 14 is the cell of the 15th.
  const day = list(page).locator('.pv-cal__cell').nth(14);
  await expect(day.locator('.is-marked')).toBeVisible();
  await day.click();
  await expect(moment(page, `Meeting ${daysAgo}`)).toBeVisible();
  await expect(list(page).getByRole('listitem')).toHaveCount(1);
  await list(page).getByRole('button', { name: 'All' }).click();
  await expect(moment(page, 'Meeting 0')).toBeVisible();
});

test('on a phone, the way back leads to where the list was', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 800 });
  await page.goto('/timeline');
  await expect(moment(page, 'Meeting 0')).toBeVisible();
  const area = page.locator('.pv-main');
  // Each scroll to the end may bring in another page and so move the end. The short time-out makes
  // a try fail quickly and scroll again, where the usual 20 seconds would be spent waiting.
  await expect(async () => {
    await area.evaluate((element) => element.scrollTo(0, element.scrollHeight));
    await expect(moment(page, 'Meeting 119')).toBeVisible({ timeout: 100 });
  }).toPass();
  const place = await moment(page, 'Meeting 118').boundingBox();
  await moment(page, 'Meeting 118').click();
  await expect(page).toHaveURL(/\/moments\/\d+$/);
  await page.goBack();
  await expect(moment(page, 'Meeting 118')).toBeInViewport();
  // A precision of -1 allows a difference of less than 5 pixels. It is polled because the list may
  // still be settling after the way back.
  await expect
    .poll(async () => (await moment(page, 'Meeting 118').boundingBox())!.y)
    .toBeCloseTo(place!.y, -1);
  expect(await widerThanWindow(page)).toBe(false);
  expect(await accessibilityFaults(page)).toEqual([]);

  // The header's own way back keeps a search as well.
  await area.evaluate((element) => element.scrollTo(0, 0));
  await searchField(page).fill('saffron');
  await found(page).click();
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await expect(searchField(page)).toHaveValue('saffron');
  await expect(found(page)).toBeVisible();
});

test('a list that could not be read can be tried again', async ({ page, context }) => {
  await context.route('**/api/v1/moments?*', (route) => route.abort());
  // Else the page would soon try again by itself, and take the button away.
  await context.route('**/api/v1/auth/config', (route) => route.abort());
  await page.goto('/timeline');
  const retry = list(page).getByRole('button', { name: 'Retry' });
  await expect(retry).toBeVisible();
  // Only the list may be read again. The other route stays blocked, so it's the button that brings
  // the moments.
  await context.unroute('**/api/v1/moments?*');
  await retry.click();
  await expect(moment(page, 'Meeting 0')).toBeVisible();
});
