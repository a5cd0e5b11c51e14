// Somebody's first minutes: welcome, first recording, and what Parlevo finds worth remembering.
import { clientOf } from '../service/testing';
import { SpeakerSubject } from '../src/schema/gen/common/v1/common_pb';
import { accessibilityFaults } from './support/look';
import { expect, test } from './support/recorder';
import { holdBack } from './support/slowNetwork';
import { userIdOf } from './support/talks';

const phone = '13900000001';
/**
 * It holds two things to find, a promise with a date and a person. The counts of 2 and then 1
 * below depend on that.
 */
const note = 'My colleague Anna Berg draws the map. I’ll send the map to Anna by Friday.';

// It is a long way.
test.setTimeout(240_000);

test('a newcomer is welcomed, records at once, and keeps what was found', async ({
  browser,
  service,
  recorder,
}) => {
  // This context is separate from the `page` fixture, so it needs its own address, language and
  // microphone permission. It is also why `page` is handed to the recorder here, and why the
  // context is closed at the end.
  const context = await browser.newContext({
    baseURL: service.origin,
    locale: 'en',
    permissions: ['microphone'],
  });
  const page = await context.newPage();
  await page.goto('/login');
  await page.getByRole('button', { name: 'Use phone number' }).click();
  await page.getByLabel('Phone').fill(phone);
  await page.getByRole('button', { name: 'Send code' }).click();
  await expect(page.getByText('Verification code sent')).toBeVisible();
  // The code is fetched only after the page has said it was sent; before that there might be none.
  await page.getByLabel('Verification code').fill(await clientOf(service.origin).codeSentTo(phone));
  await page.keyboard.press('Enter');

  const welcome = page.getByRole('dialog', { name: 'Welcome to Parlevo' });
  await expect(welcome.getByLabel('Your name')).toBeFocused();
  await page.keyboard.type('Ada');
  // Beside the sheet: what is typed stays.
  await page.mouse.click(10, 10);
  await expect(welcome.getByLabel('Your name')).toHaveValue('Ada');
  await welcome.getByRole('button', { name: 'Next' }).click();
  const voice = page.getByRole('dialog', { name: 'Let Parlevo learn your voice' });
  await expect(voice).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);
  await voice.getByRole('button', { name: 'Add it later in Settings' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(page.getByRole('heading', { name: /Ada/ })).toBeVisible();

  // Opened by keyboard, the dialog must put the focus on its main button. Escape then leaves it
  // without starting a recording.
  await page.getByRole('button', { name: 'Start recording' }).press('Enter');
  await expect(page.getByRole('button', { name: 'Continue to record' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toBeHidden();
  await recorder.record(2, page);
  await page.getByRole('link', { name: 'Timeline' }).click();
  // The recording goes on while another page is open. The link to it carries that in its name and
  // shows the running clock.
  const running = page.getByRole('link', { name: 'Record (recording)' });
  await expect(running).toContainText(/00:\d\d/);
  await running.click();
  await recorder.stop(page);

  await page.getByRole('button', { name: 'Text' }).click();
  await page.getByPlaceholder('Thoughts, key points').fill(note);
  await page.getByRole('button', { name: 'Save to timeline' }).click();
  const notice = page.getByRole('status', { name: 'New suggestions' });
  // The timeline shows the note, and with it what was found there.
  await expect(page.getByRole('heading', { name: 'Found in this moment' })).toBeVisible();
  await page.getByRole('link', { name: 'Record' }).click();
  await expect(notice).toContainText('2 found in this meeting');
  // It leaves the page to whoever speaks.
  await recorder.record(1, page);
  // The notice goes away for as long as the recording runs and is expected back after `stop`, as
  // the next steps show.
  await expect(notice).toBeHidden();
  await recorder.stop(page);
  // On a phone the page makes room for it, and nothing lies under it.
  const wideWindow = page.viewportSize()!;
  await page.setViewportSize({ width: 390, height: 844 });
  await expect(notice).toBeVisible();
  // The lower edge of the main area: at y 50 and 600 high it ends at 650, and the notice may not
  // begin above that.
  const endOfPage = async () => {
    const area = (await page.getByRole('main').boundingBox())!;
    return area.y + area.height;
  };
  expect(await endOfPage()).toBeLessThanOrEqual((await notice.boundingBox())!.y);
  await page.setViewportSize(wideWindow);
  await notice.getByRole('button', { name: 'Review' }).click();
  expect(await accessibilityFaults(page)).toEqual([]);
  // Each accepted suggestion leaves the notice: the count falls from 2 to 1, and after the second
  // the notice itself disappears.
  await notice.getByRole('button', { name: 'Add to to-dos' }).click();
  await expect(notice).toContainText('1 found in this meeting');
  await notice.getByRole('button', { name: 'Add to people' }).click();
  await expect(page.getByText('Suggestion accepted')).toBeVisible();
  await expect(notice).toBeHidden();

  // It was all said once.
  await page.reload();
  // An absent dialog passes `toBeHidden` at once, even on a blank page. The name in the sidebar
  // and the quiet network make sure the app has had its chance to open one.
  await expect(page.getByRole('complementary').getByText('Ada', { exact: true })).toBeVisible();
  await page.waitForLoadState('networkidle');
  await expect(page.getByRole('dialog')).toBeHidden();
  await context.close();
});

test('on a slow line the first recording comes before the first steps, which then wait for its end', async ({
  page,
  service,
  account,
  recorder,
}) => {
  // The account is new, and has never been asked.
  await page.evaluate(() => {
    // `Object.keys` gives a finished list, so removing entries meanwhile skips none. The page is
    // loaded anew below and then finds no trace of an earlier welcome.
    for (const key of Object.keys(localStorage)) if (key.includes('onboard_')) localStorage.removeItem(key);
  });
  // The hold must be in place before the page is opened, or the dialog's code could slip through.
  const arrive = await holdBack(page, /\/assets\/OnboardingDialog-.*\.js/);
  await page.goto('/');
  await recorder.record(1);
  // The wait begins before the file is released, since a response that has already passed wouldn't
  // be seen.
  const steps = page.waitForResponse(/\/assets\/OnboardingDialog-.*\.js/);
  arrive();
  await (await steps).finished();
  // The dialog's code is there by now. Recording on gives it time to open wrongly; checked
  // immediately, its absence would mean little.
  await recorder.speakUntil(3);
  await expect(page.getByRole('dialog')).toBeHidden();
  await recorder.stop();
  const voice = page.getByRole('dialog', { name: 'Let Parlevo learn your voice' });
  await expect(voice).toBeVisible();

  // A hall waits for the talk: two buttons that start a recording would be one too many.
  await page.goto('/?conference=harbour-days&session=1');
  // Again the page must have settled first, because the next check but one is for something that
  // does not appear.
  await page.waitForLoadState('networkidle');
  await expect(page.getByRole('heading', { level: 1 })).toBeVisible();
  await expect(voice).toBeHidden();
  // The steps were put off, not dropped: they come as soon as the page is left for another.
  await page.getByRole('link', { name: 'Timeline' }).click();
  await expect(voice).toBeVisible();

  // It was taught on another device.
  service.database
    .prepare(
      `INSERT INTO voiceprints (user_id, display_name, subject, created_at, updated_at) VALUES (?, 'Me', ?, 0, 0)`,
    )
    .run(userIdOf(service, account), SpeakerSubject.SELF);
  // The row was written straight into the database, so the client learns of it only by loading
  // again.
  await page.reload();
  await page.waitForLoadState('networkidle');
  await expect(page.getByRole('heading', { level: 1 })).toBeVisible();
  await expect(voice).toBeHidden();
});
