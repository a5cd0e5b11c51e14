// A moment that is read: from its minutes to the very words and their sound, while it is made and when something is missing.
import type { Page } from '@playwright/test';
import { talkOf } from '../service/demo/content/script';
import { workshop } from '../service/demo/content/workshop';
import { pdfOf } from '../service/demo/files/pdf';
import { drawMap } from '../service/demo/files/picture';
import { wavOf } from '../service/demo/files/speech';
import { createMomentWriter } from '../service/demo/momentWriter';
import { clientOf } from '../service/testing';
import { MomentStatus, MomentType, SourceType } from '../src/schema/gen/parlevo/v1/moment_pb';
import { accessibilityFaults, widerThanWindow } from './support/look';
import { expect, test } from './support/service';
import { recordTalk, storeFile, userIdOf } from './support/talks';

const ferry = talkOf(`
Maya: Good morning. Today we decide how people get to the coast path.
Tom: The ferry had no network for forty minutes, and nobody on board knew where to get off.
Maya: We decided to print the way on the ticket.
Tom: I'll call the ferry company by Friday.
`);

const hour = 3600;
/**
 * `exact` counts for names given as strings only. Playwright ignores it for a regular expression,
 * which has to bring its own anchors.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const title = (page: Page) => page.getByRole('heading', { level: 2 }).first();
const minutes = (page: Page) => page.locator('.pv-final-summary');
/**
 * Finds the entry of the minutes by a part of its text and returns the button within it. Several
 * entries may hold the same words; the first one wins.
 */
const jumpFrom = (page: Page, text: string) =>
  page
    .locator('.pv-source-jump', { hasText: text })
    .first()
    .getByRole('button', { name: 'Jump to transcript' });
const heardSeconds = (page: Page) =>
  page.locator('audio').evaluate((audio: HTMLAudioElement) => audio.currentTime);
const isPlaying = (page: Page) => page.locator('audio').evaluate((audio: HTMLAudioElement) => !audio.paused);

/** As coarse as a browser still plays it: an hour has its weight. */
const silenceRate = 4000;
/**
 * A new Int16Array is all zeros, which is silence. An hour makes 4000 × 3600 = 14.4 million
 * samples of two bytes each, about 28.8 MB.
 */
const silence = (seconds: number) => wavOf(new Int16Array(silenceRate * seconds), silenceRate);

/** The present minutes go only after a yes. */
async function makeAnew(page: Page): Promise<void> {
  await button(page, 'Regenerate summary').click();
  // The first press has only opened the question. The old minutes must still stand behind it, or
  // they would be lost to somebody who then says no.
  await expect(minutes(page)).toBeVisible();
  await page.getByRole('dialog').getByRole('button', { name: 'Regenerate', exact: true }).click();
}

test('an item of the minutes leads to its words, and they are heard', async ({ page, service, account }) => {
  const id = await recordTalk(service, account, 'Workshop', workshop, silence(600));
  // 791 and 792 pixels are the two sides of the step from one column to two. A change of that
  // width in the layout has to be followed here.
  await page.setViewportSize({ width: 791, height: 900 });
  await page.goto(`/moments/${id}`);
  const columns = page.locator('.pv-final-summary-column');
  await expect(columns).toHaveCount(1);
  await page.setViewportSize({ width: 792, height: 900 });
  await expect(columns).toHaveCount(2);
  expect(await accessibilityFaults(page)).toEqual([]);

  // Evidence shows what was said, and leads nowhere.
  const evidence = minutes(page)
    .getByRole('button', { name: /View evidence/ })
    .first();
  await evidence.click();
  // The summary is still the chosen view after the press, unlike after the jump below, which
  // flashes a line of the transcript.
  await expect(button(page, 'Summary')).toHaveAttribute('aria-pressed', 'true');

  await jumpFrom(page, 'Call the mapping agency').press('Enter');
  const line = page.locator('.pv-seg-flash');
  await expect(line).toContainText("I'll call the mapping agency tomorrow.");
  // Turns the script's milliseconds into the seconds that `currentTime` counts, so 90000 becomes
  // 90. Words that no segment of the workshop contains make this throw, so a changed script shows
  // up here at once.
  const startOf = (words: string) =>
    Number(workshop.segments.find(({ text }) => text.includes(words))!.startMs) / 1000;
  // The player stands there, silent until it is asked.
  await expect.poll(() => heardSeconds(page)).toBeCloseTo(startOf("I'll call the mapping agency"));
  // Checked only once the player has reached the line: the jump moves the position but must not
  // start the sound.
  expect(await isPlaying(page)).toBe(false);
  const question = 'Who tells people when a bridge is gone?';
  const laterLine = page.locator('.pv-transcript-line', { hasText: question });
  await laterLine.getByRole('button', { name: /^\d\d:\d\d$/ }).click();
  await expect.poll(() => isPlaying(page)).toBe(true);
  // At least, not close to: the recording is already running, so the position moves on between two
  // looks.
  await expect.poll(() => heardSeconds(page)).toBeGreaterThanOrEqual(startOf(question));
  await expect(button(page, 'Pause playback')).toBeInViewport();
  await button(page, 'Pause playback').click();
  expect(await isPlaying(page)).toBe(false);
  expect(await accessibilityFaults(page)).toEqual([]);
});

test('words that are still on their way are waited for', async ({ page, service, account }) => {
  const decision = 'We decided to print the way on the ticket.';
  const beforeIt = Array.from({ length: 500 }, (_, index) => `Tom: Map ${index} looks fine.`);
  const id = await recordTalk(
    service,
    account,
    'Long',
    talkOf([...beforeIt, `Maya: ${decision}`].join('\n')),
  );
  // The first three GET requests for the runs are each held up for two seconds, which leaves time
  // to press the jump before everything is there.
  await clientOf(service.origin).orderFaults({
    calls: [{ path: '/api/v1/summary/runs', method: 'GET', times: 3, delayMs: 2000 }],
  });
  await page.goto(`/moments/${id}`);
  await jumpFrom(page, 'print the way on the ticket').press('Enter');
  await expect(button(page, 'Transcript')).toHaveAttribute('aria-pressed', 'true');
  // Editing is not offered while words are still missing. That it is hidden here and visible at
  // the end shows that the jump was made before the transcript was complete, and was remembered
  // until its line came.
  await expect(button(page, 'Edit transcript')).toBeHidden();
  await expect(page.locator('.pv-seg-flash')).toContainText(decision);
  await expect(page.locator('.pv-seg-flash')).toBeInViewport();
  await expect(button(page, 'Edit transcript')).toBeVisible();
});

test('a recording that was heard to its end stays silent when its address changes', async ({
  page,
  service,
  account,
}) => {
  // One second of silence, so that the recording soon reaches its end by itself.
  const id = await recordTalk(service, account, 'Ferry', ferry, silence(1));
  let readings = 0;
  // Gives the recording another address at each reading of the moment: the second answer ends its
  // `downloadUrl` in `&reading=2`. The pattern stops before the closing quote, so the JSON stays
  // whole. The counter goes up before the text is built, so no two answers share a number.
  await page.route(`**/api/v1/moments/${id}?*`, async (route) => {
    const response = await route.fetch();
    readings += 1;
    const body = (await response.text()).replace(/("downloadUrl":"[^"]*)/, `$1&reading=${readings}`);
    await route.fulfill({ response, body });
  });
  await page.goto(`/moments/${id}`);
  await button(page, 'Play recording').click();
  await expect(button(page, 'Pause playback')).toBeVisible();
  // Nobody presses pause. The play button comes back because the second of sound is over, and the
  // rest of the test needs that state.
  await expect(button(page, 'Play recording')).toBeVisible();
  const address = await page.locator('audio').getAttribute('src');
  await makeAnew(page);
  await expect(page.locator('audio')).not.toHaveAttribute('src', address!);
  // Waits until the new address has brought sound, since a player that wrongly starts could do so
  // only then. `loadeddata` may have fired before the listener is added, hence the look at
  // `readyState` first. Should both resolve, the second has no effect.
  await page.locator('audio').evaluate(
    (audio: HTMLAudioElement) =>
      new Promise((resolve) => {
        if (audio.readyState >= audio.HAVE_CURRENT_DATA) resolve(undefined);
        audio.addEventListener('loadeddata', resolve);
      }),
  );
  expect(await isPlaying(page)).toBe(false);
});

test('an hour is at hand by mouse, touch and keys, and goes on while the minutes are made anew', async ({
  page,
  browser,
  service,
  account,
}) => {
  const id = await recordTalk(service, account, 'Ferry', ferry, silence(hour));
  // 90000 milliseconds are 90 seconds, so the player starts out at 1:30. The parameter stays in
  // the address and counts again after the reload further down.
  await page.goto(`/moments/${id}?start_ms=90000`);
  const times = page.locator('.pv-player__time');
  const position = page.getByRole('slider', { name: 'Playback position' });
  // Position and length are two texts in one element and are read without a gap: 1:30 and 60:00.
  await expect(times).toHaveText('1:3060:00');
  const rail = page.locator('.pv-player__rail');
  const { width } = (await rail.boundingBox())!;
  // The middle of the rail is the middle of the hour, 1800 seconds or 30:00. The click position
  // counts from the rail's own corner.
  await rail.click({ position: { x: width / 2, y: 9 } });
  await expect(times).toContainText('30:00');
  await position.press('ArrowRight');
  await position.press('PageUp');
  // From 30:00 the two keys together add 65 seconds. The spoken value is checked, which is what a
  // screen reader announces.
  await expect(position).toHaveAttribute('aria-valuetext', '31:05 / 60:00');

  await button(page, 'Play recording').click();
  // 31:05 is 1865 seconds. Anything beyond it shows that the sound runs, and runs from the place
  // that the keys chose.
  await expect.poll(() => heardSeconds(page)).toBeGreaterThan(1865);
  const address = await page.locator('audio').getAttribute('src');
  await makeAnew(page);
  await expect(page.getByText('Summary generated')).toBeVisible();
  expect(await isPlaying(page)).toBe(true);
  // The address has to stay the same while the recording plays, since a new `src` would make the
  // audio element load afresh and lose its place.
  expect(await page.locator('audio').getAttribute('src')).toBe(address);
  await button(page, 'Pause playback').click();

  // The address has expired by the time that somebody listens.
  await page.route('**/files/**', (route) => route.fulfill({ status: 403 }), { times: 1 });
  // The route above refuses one request for the file with 403 and then lets the others through.
  // The player has to recover from that single refusal without a second press.
  await page.reload();
  await button(page, 'Play recording').click();
  // The address still asks for 90 seconds, so a position beyond them means that the start survived
  // the refusal as well.
  await expect.poll(() => heardSeconds(page)).toBeGreaterThan(90);
  expect(await isPlaying(page)).toBe(true);

  // Cookies and local storage go along to the second context, so the phone is signed in as the
  // same account without passing the login page.
  const storageState = await page.context().storageState();
  const phone = await browser.newContext({
    baseURL: service.origin,
    storageState,
    hasTouch: true,
    isMobile: true,
    viewport: { width: 390, height: 844 },
  });
  const touched = await phone.newPage();
  await touched.goto(`/moments/${id}`);
  const box = (await touched.locator('.pv-player__rail').boundingBox())!;
  await expect(touched.locator('.pv-player__time')).toHaveText('0:0060:00');
  // A tap takes coordinates of the viewport, unlike the click with a position above, so the corner
  // of the rail is added. A quarter of the hour is 900 seconds, 15:00.
  await touched.touchscreen.tap(box.x + box.width / 4, box.y + box.height / 2);
  await expect(touched.locator('.pv-player__time')).toHaveText('15:0060:00');
  expect(await widerThanWindow(touched)).toBe(false);
  await phone.close();
});

test('minutes grow on the page, and another moment shows no word of them', async ({
  page,
  service,
  account,
}) => {
  // Triples the time limit, as the test holds up a run and an answer on purpose.
  test.slow();
  const { orderFaults } = clientOf(service.origin);
  const first = await recordTalk(service, account, 'Workshop', workshop);
  await recordTalk(service, account, 'Ferry', ferry);
  await page.goto(`/moments/${first}`);
  await minutes(page).waitFor();
  // Ordered before the run begins and taken back only after the reload, so that both looks at the
  // live notes fall into an unfinished run.
  await orderFaults({ next: { 'run-waits': 1000 } });
  await makeAnew(page);
  await expect(page.getByRole('progressbar')).toBeVisible();
  const notes = page.getByRole('region', { name: 'Live notes' });
  await expect(notes).toContainText('Elin Aasen has led the mountain rescue team');
  await expect(minutes(page)).toBeHidden();
  expect(await accessibilityFaults(page)).toEqual([]);

  // Back on its page, it goes on where it was.
  await page.reload();
  await expect(notes).toContainText('Elin Aasen has led the mountain rescue team');
  // Lets the run come to its end. Without this the minutes would not be there for the next check.
  await orderFaults({ clear: true });
  await expect(minutes(page)).toBeVisible();
  await expect(notes).toBeHidden();

  // Two presses in a row, and the answer to the first comes last.
  await page.goto('/');
  await orderFaults({ calls: [{ path: `/api/v1/moments/${first}?`, times: 1, delayMs: 1500 }] });
  // The wait is set up before the press, or the request could be gone before anybody listens for
  // it.
  const asked = page.waitForRequest((request) => request.url().includes(`/moments/${first}?`));
  await button(page, 'Workshop').click();
  // Holds the promise of the delayed answer without awaiting it here. Awaiting it now would let
  // the first moment finish loading before the second is opened, and the two would no longer
  // overtake each other.
  const late = (await asked).response();
  await page.goBack();
  await button(page, 'Ferry').click();
  await expect(title(page)).toHaveText('Ferry');
  await late;
  // The same check as before the wait, now with the late answer in: it must not replace the moment
  // that was opened after it.
  await expect(title(page)).toHaveText('Ferry');
  await expect(page.locator('.pv-moment')).not.toContainText('Elin');
});

test('its title is changed, and kept while the service is away', async ({ page, service, account }) => {
  const id = await recordTalk(service, account, 'Ferry', ferry);
  await page.goto(`/moments/${id}`);
  await button(page, 'Ferry').click();
  const field = page.getByRole('textbox', { name: 'Edit' });
  // Only the first PATCH gets a 503. The second Enter therefore goes through, with the title still
  // in the field and nothing typed again.
  await clientOf(service.origin).orderFaults({
    calls: [{ path: '/api/v1/moments', method: 'PATCH', times: 1, status: 503 }],
  });
  await field.fill('Tickets');
  await field.press('Enter');
  await expect(page.getByRole('alert')).toBeVisible();
  await expect(field).toHaveValue('Tickets');
  await field.press('Enter');
  await expect(title(page)).toHaveText('Tickets');
  await button(page, 'Edit').click();
  await field.fill('Something else');
  // Escape drops what was typed, and the title saved before stays.
  await field.press('Escape');
  await expect(title(page)).toHaveText('Tickets');
});

test('an attachment that was looked at opens for nobody once its reader has signed out', async ({
  page,
  service,
  account,
}) => {
  const userId = userIdOf(service, account);
  const asset = await storeFile(service, userId, {
    name: 'payslip.png',
    mimeType: 'image/png',
    type: SourceType.IMAGE,
    content: drawMap(1),
  });
  const status = MomentStatus.UPLOADED;
  const id = createMomentWriter(service, userId).bare({
    title: 'Payslip',
    occurredAt: new Date(),
    type: MomentType.IMAGE,
    status,
    asset,
  });
  await page.goto(`/moments/${id}`);
  // As with any event, the wait for the new tab comes before the click that opens it.
  const opened = page.waitForEvent('popup');
  await page.getByRole('link', { name: /payslip\.png/ }).click();
  const tab = await opened;
  await tab.waitForURL(/payslip\.png/);
  const address = tab.url();
  // The tab moves on to another page, so that the file lies behind it in the history. Going back
  // after the sign-out then tests that the browser doesn't bring it up again from its own memory.
  await tab.goto('/privacy');

  await page.getByText(account.email).click();
  await page.getByRole('menuitem', { name: 'Sign out' }).click();
  await expect(page).toHaveURL('/login');
  // `page.request` shares the cookies of the page, so this asks as the browser would after the
  // sign-out. The two checks below ask the same of the tab, once by its history and once by the
  // address itself.
  await expect.poll(async () => (await page.request.get(address)).status()).toBe(403);
  expect((await tab.goBack())?.status()).toBe(403);
  expect((await tab.goto(address))?.status()).toBe(403);
});

test('whatever a moment holds or lacks, its page says so', async ({ page, service, account }) => {
  const { orderFaults } = clientOf(service.origin);
  const userId = userIdOf(service, account);
  const write = createMomentWriter(service, userId);
  // The common ground of the moments below. Each spreads it first and then sets its own fields, so
  // a later `type` or `status` replaces the one from here.
  const bare = { occurredAt: new Date(), type: MomentType.FILE, status: MomentStatus.UPLOADED };
  const picture = await storeFile(service, userId, {
    name: 'coast.png',
    mimeType: 'image/png',
    type: SourceType.IMAGE,
    content: drawMap(1),
  });
  const pdf = await storeFile(service, userId, {
    name: 'route.pdf',
    mimeType: 'application/pdf',
    type: SourceType.PDF,
    content: pdfOf(['Harbour']),
  });
  // Returns a locator, which looks again at each use. `sketch`, `book` and `scan` all mean the
  // moment now on the page, so each has to be checked before the next one is opened.
  const open = async (id: number) => {
    await page.goto(`/moments/${id}`);
    await expect(page.locator('.pv-moment__loading')).toBeHidden();
    return page.locator('.pv-moment');
  };

  const sketch = await open(write.bare({ ...bare, title: 'Sketch', type: MomentType.IMAGE, asset: picture }));
  await expect(sketch.getByRole('link', { name: /coast\.png/ })).toHaveAttribute('href', /\/files\//);
  await expect(button(page, 'Generate summary')).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);

  const book = await open(write.bare({ ...bare, title: 'Route book', asset: pdf }));
  await expect(book).toContainText('This moment contains an attachment');
  // The PDF has the same status as the picture above, yet no summary is offered for it.
  await expect(button(page, 'Generate summary')).toBeHidden();

  const message = 'This PDF contains no text.';
  // `retryable: false` is what keeps the retry button away. The next moment fails without any such
  // error, and there the button has to appear.
  const processingError = { code: 'MOMENT_PDF_WITHOUT_TEXT', message, retryable: false, traceId: '' };
  const failed = { ...bare, status: MomentStatus.FAILED, asset: pdf };
  const scan = await open(write.bare({ ...failed, title: 'Scan', processingError }));
  await expect(scan).toContainText(message);
  await expect(button(page, 'Retry')).toBeHidden();
  await open(write.bare({ ...failed, title: 'Again' }));
  await expect(button(page, 'Retry')).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);

  write.text({
    title: 'Huts',
    occurredAt: new Date(),
    type: MomentType.LINK,
    text: 'Weather',
    uri: 'https://example.org/huts',
  });
  await write.finish();
  await page.goto('/');
  // The link is found by its title on the start page, since the test keeps no id from writing it.
  await button(page, 'Huts').click();
  await expect(page.getByRole('link', { name: /example\.org/ })).toHaveAttribute(
    'href',
    'https://example.org/huts',
  );
  await button(page, 'Transcript').click();
  await expect(page.locator('.pv-transcript')).toContainText('Weather');

  const gone = write.bare({ ...bare, title: 'Gone' });
  await orderFaults({
    calls: [
      { path: `/api/v1/moments/${gone}`, times: 1, status: 503 },
      // Else the page would soon try again by itself, and take the button away.
      { path: '/api/v1/auth/config', times: 100, status: 503 },
    ],
  });
  const away = await open(gone);
  await expect(away).toContainText('Failed to load');
  expect(await accessibilityFaults(page)).toEqual([]);
  // The 503 for this moment was ordered for one request only, so the retry gets an answer although
  // the fault on the configuration still stands.
  await button(page, 'Retry').click();
  await expect(title(page)).toHaveText('Gone');
  await orderFaults({ clear: true });
  // Takes the moment out of the service's own store, behind the back of the page. The address that
  // has just worked now leads to nothing, and the page must say so instead of offering another
  // retry as for a failure.
  service.areas.moments.remove(service.areas.moments.find(gone)!);
  await expect(await open(gone)).toContainText('This moment doesn’t exist, or isn’t yours');
  expect(await accessibilityFaults(page)).toEqual([]);
});
