// The record page as people use it: the first recording, a long meeting that is read while it goes on, what else can be
// kept, and a conference session.
import type { BrowserContext, Page } from '@playwright/test';
import type { RunningService } from '../service/service';
import { workshop } from '../service/demo/content/workshop';
import { clientOf } from '../service/testing';
import { organise } from './support/conference';
import { accessibilityFaults, widerThanWindow } from './support/look';
import { holdLongMeeting } from './support/longMeeting';
import { expect, killPage, test } from './support/recorder';
import { accessTokenOf, type Account } from './support/service';
import { holdBack } from './support/slowNetwork';
import { recordTalk, userIdOf } from './support/talks';

// One worker: each would build the client anew.
test.describe.configure({ mode: 'default' });

/** A quiet machine takes 30 ms, one with all processors busy up to 80; drawing all lines anew takes several times as long. */
const mostTaskMs = 120;
/**
 * It is both the number of lines spoken during the trace and the place looked up in the sorted
 * tasks. With six lines, the sixth longest task is compared with the limit: up to five slow ones
 * are forgiven, but a page that redraws everything for each line has six and fails.
 */
const newLines = 6;

/**
 * A plain string matches any part of the name, whatever its case. Where names overlap, callers
 * pass a pattern with ^ or $, as for "Transcript".
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const transcript = (page: Page) => page.getByRole('region', { name: 'Live transcript' });
const notes = (page: Page) => page.getByRole('region', { name: 'Live notes' });

test('the first recording: refused, allowed, and never asked about again', async ({ page, recorder }) => {
  // The script runs before the page's own code, so the page never meets the real functions. While
  // window.microphone holds the name of an error, opening fails with it; undefined opens the real
  // device. Every load of the page starts again with "NotFoundError".
  await page.addInitScript(() => {
    const { mediaDevices, permissions } = navigator;
    // Bound to their objects, because the browser's methods throw when they are called without
    // them.
    const open = mediaDevices.getUserMedia.bind(mediaDevices);
    const query = permissions.query.bind(permissions);
    const refuse = (name: string) => Promise.reject(new DOMException('', name));
    mediaDevices.getUserMedia = (wanted) => (window.microphone ? refuse(window.microphone) : open(wanted));
    permissions.query = async (wanted) => {
      const status = await query(wanted);
      // "Only this time": the browser would ask again.
      const state = window.microphone === 'NotAllowedError' ? 'denied' : 'prompt';
      // The state is read through a getter that has no setter, so an assignment would not change
      // it. A property defined on the object itself hides the getter.
      return Object.defineProperty(status, 'state', { value: state });
    };
    window.microphone = 'NotFoundError';
  });
  await page.goto('/');
  await expect(page.getByText('No moments yet')).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);
  // Only one day can be reached by Tab; the arrow keys move on from there. The name of the day
  // that then has the focus must tell its date and its counts.
  await page.locator('.pv-activity__day[tabindex="0"]').focus();
  await page.keyboard.press('ArrowLeft');
  await expect(page.locator(':focus')).toHaveAccessibleName(/^\d{4}-.* · 0 records · 0 minutes$/);

  await button(page, 'Start recording').click();
  // The guide stays open while opening fails, with its reason in an alert and the focus back on
  // the button, so the next try is one key away. It fails twice here, for a missing device and for
  // a refusal, and then succeeds.
  const guide = page.getByRole('dialog', { name: 'Check recording access first' });
  await button(page, 'Continue to record').click();
  await expect(guide.getByRole('alert')).toHaveText(/No microphone detected. Connect one/);
  await expect(button(page, 'Continue to record')).toBeFocused();
  await page.evaluate(() => (window.microphone = 'NotAllowedError'));
  await button(page, 'Continue to record').click();
  await expect(guide.getByRole('alert')).toHaveText(/Open the site settings/);
  expect(await accessibilityFaults(page)).toEqual([]);
  await page.evaluate(() => (window.microphone = undefined));
  await button(page, 'Continue to record').click();
  await expect(transcript(page)).toContainText(/amiable|young man/i);
  // The button that was pressed is gone: a screen reader says what has become of the page.
  await expect(page.locator(':focus')).toHaveAccessibleName(/^Recording/);
  await recorder.stop();
  await expect(page.locator(':focus')).toHaveAccessibleName('Tap to record this moment');

  // Why it didn't begin stands there until the next try, however late one looks.
  await page.evaluate(() => (window.microphone = 'NotReadableError'));
  await button(page, 'Start recording').click();
  // The guide has done its work by now, so a failure to start is told on the page itself instead
  // of in the dialog.
  const failure = page.getByRole('main').getByRole('alert');
  await expect(failure).toHaveText(/Another program may be using it/);
  await page.evaluate(() => (window.microphone = undefined));

  // The next one doesn't wait for the last.
  await button(page, 'Start recording').click();
  await expect(failure).toBeHidden();
  await recorder.speakUntil(2);
  await recorder.stop();
  await button(page, /Saved to timeline.*View/).click();
  await expect(page).toHaveURL(/moments\/\d+/);
});

test('a muted microphone is noticed, and minutes that nobody will write are not promised', async ({
  page,
  recorder,
}) => {
  await page.addInitScript(() => {
    const { mediaDevices } = navigator;
    const open = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = async (wanted) => {
      const stream = await open(wanted);
      // A disabled track goes on running but delivers silence, as a mute key does. The function
      // always acts on the stream opened last, and every stream starts muted, so the second
      // recording below begins in silence too.
      window.mute = (isMuted) => (stream.getAudioTracks()[0]!.enabled = !isMuted);
      window.mute(true);
      return stream;
    };
  });
  const complaint = page.getByText(/We can’t hear anything from “.*Audio Input”. Is it muted/).first();
  // The tallest bar stands for the loudness shown: less than 10 pixels counts as silence, more
  // than 15 as a voice. The second is polled because the bars need a moment to rise once the sound
  // is back.
  const tallestBar = () =>
    page
      .locator('.pv-live-bar .pv-wave i')
      .evaluateAll((bars) => Math.max(...bars.map((bar) => bar.getBoundingClientRect().height)));
  await page.goto('/');
  await recorder.record(3);
  expect(await tallestBar()).toBeLessThan(10);
  await expect(complaint).toBeVisible();
  expect(await accessibilityFaults(page, '.pv-live-view')).toEqual([]);
  await recorder.stop();
  await expect(button(page, /Summarization failed.*no speech.*View/)).toBeVisible();
  await expect(page.getByText(/summarizing/)).toBeHidden();

  await recorder.record(1);
  // The complaint about the last recording must not be carried into this one. It has to be earned
  // again by silence, and it then shows on other pages too.
  await expect(complaint).toBeHidden();
  await page.getByRole('link', { name: 'Timeline' }).click();
  await expect(complaint).toBeVisible();
  await page.getByRole('link', { name: 'Record (recording)' }).click();
  await page.evaluate(() => window.mute(false));
  await expect(complaint).toBeHidden();
  await expect.poll(tallestBar).toBeGreaterThan(15);
  await recorder.stop();
});

test('a running recording is called one wherever it shows', async ({ page, recorder }) => {
  // A skin that draws its own microphone.
  await page.addInitScript(() => {
    // Set before the page loads, since the page is to start with this skin and with the sidebar
    // collapsed.
    localStorage['parlevo.skin'] = 'holland';
    localStorage['parlevo.sidebar_collapsed'] = '1';
  });
  // The name is matched exactly, which leaves out "Record (recording)". On the page of the moment
  // two links have this name, so one must be picked there: a click on a locator that finds two
  // fails.
  const back = page.getByRole('link', { name: 'Recording', exact: true });
  await page.goto('/');
  await recorder.record(2);
  await expect(page.locator('.pv-live-bar')).toContainText(/Microphone.*Audio Input/);
  await page.getByRole('link', { name: 'Timeline' }).click();
  await expect(page).toHaveTitle('● Recording · Timeline - Parlevo');
  await expect(page.locator('.pv-sidebar .pv-recording-dot')).toBeVisible();
  const row = page.locator('.pv-moment-timeline__row');
  await expect(row).toContainText('Being recorded');
  await expect(row).not.toContainText(/Generating|summarizing/);
  await row.hover();
  await row.getByRole('button', { name: 'Delete' }).click();
  await expect(page.getByRole('dialog')).toContainText('still being recorded');
  // The question is only looked at. The recording has to survive, as the remaining steps open it
  // and stop it.
  await button(page, 'Cancel').click();

  await row.getByRole('button', { name: /^Recording/ }).click();
  await expect(page.getByText('Summary generation in progress')).toBeHidden();
  await expect(back).toHaveCount(2);
  expect(await accessibilityFaults(page)).toEqual([]);
  await back.last().click();
  await recorder.stop();
  await expect(page.locator('.pv-recording-dot')).toBeHidden();
  await expect(page).toHaveTitle('Record - Parlevo');
});

test('a recording that begins without a network does not hide what was recorded before', async ({
  page,
  context,
  service,
  account,
  recorder,
}) => {
  const earlier = await recordTalk(service, account, 'Workshop', workshop);
  await page.goto(`/moments/${earlier}`);
  await expect(page.getByRole('heading', { name: 'Workshop' }).first()).toBeVisible();
  await context.setOffline(true);
  // Offline, the way leads through a link inside the page. Loading an address would need the
  // network.
  await page.getByRole('link', { name: 'Record' }).click();
  await recorder.record(2);
  // The wait begins before the network returns, or the answer could slip by unseen. The pattern
  // takes the list, "/moments" with or without a query, but not a single moment such as
  // "/moments/12". Only once this list has arrived could it have pushed the earlier row out.
  const listed = page.waitForResponse(
    (answer) => answer.request().method() === 'GET' && /\/moments(\?|$)/.test(answer.url()),
  );
  await context.setOffline(false);
  await listed;
  await recorder.stop();
  await expect(page.locator('.pv-recent__row')).toHaveCount(2);
});

test('the sound of the computer, shared without its sound, then without a microphone beside it', async ({
  page,
  recorder,
}) => {
  // Stands in for the browser's own window picker. A canvas gives a stream with a picture and no
  // sound. Once window.microphone is set, a silent audio track is added and the microphone fails
  // to open, so this one variable switches from the first case to the second.
  await page.addInitScript(() => {
    const screen = () => document.createElement('canvas').captureStream();
    navigator.mediaDevices.getDisplayMedia = async () => {
      const { stream } = new AudioContext().createMediaStreamDestination();
      return window.microphone ? new MediaStream([...screen().getTracks(), ...stream.getTracks()]) : screen();
    };
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = (wanted) =>
      window.microphone ? Promise.reject(new DOMException('', window.microphone)) : open(wanted);
  });
  await page.goto('/');
  await button(page, 'Audio · Mic only').press('ArrowDown');
  await page.keyboard.press('ArrowDown');
  await expect(page.getByRole('menuitemradio', { name: 'System only' })).toBeFocused();
  await page.keyboard.press('Enter');
  await button(page, 'Start recording').click();
  await button(page, 'Continue to record').click();
  await expect(page.getByText(/tick “Also share audio”/)).toBeVisible();
  // Sharing without sound records nothing, but the start button must be ready for another try.
  await expect(button(page, 'Start recording')).toBeEnabled();

  await page.evaluate(() => (window.microphone = 'NotFoundError'));
  await button(page, 'Audio · System only').click();
  await page.getByRole('menuitemradio', { name: 'Mic + system' }).click();
  await recorder.record(1);
  // With both sources chosen and no microphone, the recording goes on with the computer's sound
  // alone and says so. Nothing is connected to the shared audio track, hence the message that
  // nothing is playing.
  await expect(page.getByRole('main').getByRole('alert')).toHaveText(
    /Only what this computer plays is being recorded/,
  );
  await expect(page.getByText('Recording — nothing is playing on this computer')).toBeVisible();
  await recorder.stop();
});

test('three hours of a meeting, read while people go on', async ({ page, browser, recorder }) => {
  // Prepared before the page loads. The meeting already has 4000 lines and 300 notes when the page
  // first shows it, and the numbers below count on from there.
  const meeting = await holdLongMeeting(page);
  await page.goto('/');
  await recorder.record(1);
  const lineAt = (number: number) => transcript(page).getByText(`Line ${number}:`);
  await expect(lineAt(4000)).toBeInViewport();
  await expect(notes(page).getByText('Note 300,')).toBeInViewport();
  await meeting.say();

  await browser.startTracing(page, { categories: ['toplevel'] });
  for (let line = 0; line < newLines; line++) {
    await meeting.say();
    meeting.note();
  }
  // Before the test looks at the page itself, which takes longer than anything else.
  const taskMs = longTasks(await browser.stopTracing());
  // 4000 lines, one before the trace and six during it make 4007. The six notes that came along
  // bring those to 306.
  await expect(lineAt(4007)).toBeInViewport();
  test.info().annotations.push({ type: 'longest task', description: `${taskMs[0]} ms` });
  // A busy machine makes some task long. A page that draws every line anew has such a task for each new one.
  expect(taskMs[newLines - 1]).toBeLessThan(mostTaskMs);

  // A press on a note leads to its words, and they stay there.
  await notes(page).hover();
  // The wheel turns whatever lies under the pointer, which is why the pointer was put on the notes
  // first. It goes up, away from the newest note.
  await page.mouse.wheel(0, -9_000);
  const note = notes(page).getByText('Note 150,');
  await note.scrollIntoViewIfNeeded();
  await note.click();
  // First what lasts only a moment.
  await expect(page.locator('.pv-seg-flash')).toContainText('Line 1993:');
  await expect(lineAt(1993)).toBeInViewport();
  // Polled, because the pane may still be scrolling. One digit allows 0.05 on either side, so the
  // line's middle has to stand between 45 and 55 percent of the pane's height.
  await expect.poll(() => placeInPane(page, 1993)).toBeCloseTo(0.5, 1);
  const place = await placeInPane(page, 1993);
  await meeting.say();
  // The count shows that the new line has arrived; comparing places earlier would prove nothing.
  // Two digits then allow a shift of 0.005 of the pane, which is 4 pixels if it is 800 high.
  await expect(page.getByText('4008 lines')).toBeVisible();
  expect(await placeInPane(page, 1993)).toBeCloseTo(place, 2);
  // From there the keyboard goes on with the same note, not with the first of all.
  await page.keyboard.press('Tab');
  await expect(page.locator(':focus')).toContainText('Note 150,');

  // Back at the end, the transcript follows the newest words again, as the next line shows.
  await transcript(page).evaluate((pane) => pane.scrollTo(0, pane.scrollHeight));
  await meeting.say();
  await expect(lineAt(4009)).toBeInViewport();

  // Other pages don't disturb it.
  await page.getByRole('link', { name: 'Timeline' }).click();
  await expect(page).toHaveURL(/timeline/);
  await meeting.say();
  await page.getByRole('link', { name: 'Record (recording)' }).click();
  await expect(lineAt(4010)).toBeInViewport();
  await expect(notes(page).getByText('Note 306,')).toBeAttached();
  await recorder.stop();
});

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true });

  test('words and notes by touch', async ({ page, recorder }) => {
    const meeting = await holdLongMeeting(page, { lineCount: 90, noteCount: 30 });
    await page.goto('/');
    expect(await widerThanWindow(page)).toBe(false);
    await recorder.record(1);
    await expect(notes(page).getByText('Note 30,')).toBeInViewport();
    // Turned on its side and back, the phone shows the newest words and notes without a scroll.
    for (const [width, height] of [
      [844, 390],
      [390, 844],
    ]) {
      await page.setViewportSize({ width: width!, height: height! });
      await expect(transcript(page).getByText('Line 90:')).toBeInViewport();
      await expect(notes(page).getByText('Note 30,')).toBeInViewport();
    }
    // The tap brings the note's line into view and marks it. A line spoken just afterwards must
    // not pull the transcript away from it.
    await notes(page).getByText('Note 29,').tap();
    await expect(page.locator('.pv-seg-flash')).toBeInViewport();
    await meeting.say();
    await expect(page.locator('.pv-seg-flash')).toBeInViewport();
    await notes(page).getByRole('button', { name: 'Topic 3' }).tap();
    await expect(notes(page).getByText('Note 30,')).not.toBeInViewport();
    expect(await accessibilityFaults(page, '.pv-live-bar')).toEqual([]);
    await button(page, 'Stop recording').tap();
    await expect(button(page, 'Start recording')).toBeVisible();
  });
});

test('a note, a link and a file arrive once, whatever the network does', async ({ page, recorder }) => {
  /** The service has it, and the page doesn't know. */
  const loseAnswer = () =>
    page.route(
      '**/api/v1/moments',
      async (route) => {
        // The request reaches the service and is answered, and only then does the page see a
        // failed connection. This holds for one request, so each loss has to be ordered anew.
        await route.fetch();
        await route.abort();
      },
      { times: 1 },
    );
  // Sorted by character code, where capitals come before small letters: "Gloves…" stands before
  // "board.png" in the lists below.
  const titles = async () => (await recorder.recordings()).map(({ title }) => title).toSorted();
  const save = button(page, 'Save to timeline');
  await page.goto('/');

  await button(page, 'Text').click();
  await expect(save).toBeDisabled();
  await page.getByPlaceholder(/Thoughts/).fill('Gloves for the fog card');
  expect(await accessibilityFaults(page)).toEqual([]);
  // Another page doesn't cost it.
  await page.getByRole('link', { name: 'Timeline' }).click();
  // Loads the whole page anew, so the text has to be kept somewhere that outlives it.
  await page.goto('/');
  await button(page, 'Text').click();
  await loseAnswer();
  await save.click();
  await expect(page.locator('.pv-toast')).toBeVisible();
  await expect(page.getByPlaceholder(/Thoughts/)).toHaveValue('Gloves for the fog card');
  // A picture that comes meanwhile doesn't cost the text.
  await dropFile(page, 'board.png', 'image/png');
  await expect(page.getByText('Saved to timeline', { exact: true })).toBeVisible();
  await loseAnswer();
  await save.click();
  await expect(page.locator('.pv-toast__mark--error')).toBeVisible();
  await page.reload();
  await button(page, 'Text').click();
  await save.click();
  await expect(page).toHaveURL(/timeline/);
  // The note was sent three times: twice its answer was lost, and the last time came after a
  // reload. It must still be there only once, beside the picture.
  expect(await titles()).toEqual(['Gloves for the fog card', 'board.png']);

  await page.goto('/');
  await button(page, 'Text').click();
  await expect(page.getByPlaceholder(/Thoughts/)).toHaveValue('');
  await button(page, 'Link').click();
  await page.getByPlaceholder('https://…').fill('ftp://host/x');
  await expect(save).toBeDisabled();
  await page.getByPlaceholder('https://…').fill('example.com/declination');
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL(/timeline/);

  await page.goto('/');
  await dropFile(page, 'empty.txt', 'text/plain', '');
  await expect(page.getByText('This file is empty')).toBeVisible();
  await page.reload();
  await loseAnswer();
  await dropFile(page, 'reports.pdf', 'application/pdf');
  await expect(page.locator('.pv-toast')).toBeVisible();
  // Both drops carry the same name, content and date of change. The first one was stored although
  // its answer was lost, so this one must not add a second "reports.pdf".
  await dropFile(page, 'reports.pdf', 'application/pdf');
  await expect(page).toHaveURL(/timeline/);
  expect(await titles()).toEqual([
    'Gloves for the fog card',
    'board.png',
    'example.com/declination',
    'reports.pdf',
  ]);

  // Its "tomorrow" counts from the day on which it was recorded.
  await page.goto('/');
  const recordedAt = '2026-03-03T10:00:00Z';
  await dropFile(page, 'interview.mp3', 'audio/mpeg', 'content', new Date(recordedAt));
  await expect(page).toHaveURL(/timeline/);
  // The file's date of change has to become the time of the moment, not the time at which it was
  // dropped.
  expect(await recorder.recordings()).toContainEqual(
    expect.objectContaining({ title: 'interview.mp3', occurredAt: recordedAt }),
  );

  // On a phone, the list would begin with today.
  await page.setViewportSize({ width: 390, height: 844 });
  await page.goto('/');
  await dropFile(page, 'older.mp3', 'audio/mpeg', 'content', new Date(recordedAt));
  await expect(page).toHaveURL(/moments\/\d+$/);
  await expect(page.getByRole('heading', { name: 'older.mp3' })).toBeVisible();

  await page.goto('/');
  await button(page, 'Text').click();
  // More characters than a note may have. The page shortens the text and has to say so.
  await page.getByPlaceholder(/Thoughts/).fill('x'.repeat(100_001));
  await expect(page.getByText('its end was left out')).toBeVisible();
});

test('a note that is still on its way shows to whoever comes back, and saving it again makes no second one', async ({
  page,
  recorder,
}) => {
  // Keeps the request from getting through until goOn is called, so the note is still on its way
  // while the user leaves and comes back.
  const goOn = await holdBack(page, '**/api/v1/moments', 'POST');
  const save = button(page, 'Save to timeline');
  const onItsWay = page.locator('.pv-last-recording', { hasText: 'Processing and analyzing content' });
  await page.goto('/');
  await button(page, 'Text').click();
  await page.getByPlaceholder(/Thoughts/).fill('Gloves for the fog card');
  await save.click();
  await page.getByRole('link', { name: 'Timeline' }).click();
  await page.getByRole('link', { name: 'Record', exact: true }).click();
  await expect(onItsWay).toBeVisible();
  await button(page, 'Text').click();
  // Nothing was typed again: the draft is still in the field while its first save is pending. Both
  // saves are then let go together and must end in one moment.
  await save.click();
  goOn();
  await expect(page).toHaveURL(/timeline/);
  expect((await recorder.recordings()).map(({ title }) => title)).toEqual(['Gloves for the fog card']);
});

test('a picture gets a note, comes only where it is meant, and goes up while people speak', async ({
  page,
  recorder,
}) => {
  // Holds back the upload itself. The picture stays in progress through the whole recording below
  // until letGo is called.
  const letGo = await holdBack(page, '**/objects', 'POST');
  const picture = page.getByText('image.png');
  await page.goto('/');
  await page.getByRole('searchbox').focus();
  await pastePicture(page);
  await button(page, 'Image').click();
  await expect(button(page, /Pick an image/)).toBeFocused();
  await page.getByRole('searchbox').focus();
  await pastePicture(page);
  // A paste into the search field belongs to that field, even while the form for pictures is open.
  // Only with the focus in the form does the picture arrive.
  await expect(picture).toBeHidden();
  await button(page, /Pick an image/).focus();
  await pastePicture(page);
  await expect(picture).toBeVisible();
  await page.getByPlaceholder(/Thoughts/).fill('Tom prints the fog card by Friday');
  expect(await accessibilityFaults(page)).toEqual([]);
  // It waits for its note.
  await button(page, 'Text').click();
  await button(page, 'Image').click();
  await expect(picture).toBeVisible();
  await button(page, 'Save to timeline').click();
  await expect(page.getByText('Processing and analyzing content')).toBeVisible();

  await button(page, 'Audio').click();
  await recorder.record(2);
  letGo();
  // The message about the picture has to appear while the recording is still running.
  await expect(page.getByText('Saved to timeline, summarizing')).toBeVisible();
  await recorder.stop();
  await expect.poll(async () => (await recorder.recordings()).length).toBe(2);
  // The picture has taken its title from the note, and the note's words also serve as its
  // transcript.
  await button(page, /^Tom prints the fog/).click();
  await button(page, /^Transcript$/).click();
  await expect(page.locator('.pv-transcript')).toContainText('Tom prints the fog card by Friday');
});

test('a conference session from its address to its minutes', async ({ page, service, account, recorder }) => {
  const session = await planSession(service, account);
  await page.goto(session.address);
  await expect(page.getByText(session.title)).toBeVisible();
  // A session is recorded by sound only, so the other kinds of moment are not offered.
  await expect(button(page, 'Text')).toBeHidden();
  await recorder.record(6);
  const publicPage = page.getByRole('link', { name: 'View public page' });
  await expect(publicPage).toBeVisible();
  await page.getByRole('link', { name: 'Timeline' }).click();
  await page.getByRole('link', { name: 'Record (recording)' }).click();
  await expect(page.locator('.pv-live-conference')).toContainText(session.title);
  // Leaving the page and coming back must not lose the tie to the session: its title and public
  // address are still there.
  await expect(publicPage).toHaveAttribute('href', session.publicAddress);
  expect(await accessibilityFaults(page)).toEqual([]);
  await recorder.stop();
  await expect(button(page, /Saved to timeline.*View/)).toBeVisible();
  await expect(page.getByText('already live')).toBeHidden();
  // The minutes are written after the recording has stopped, so the session is asked again for up
  // to a minute until it has them.
  await expect.poll(async () => (await session.detail()).document, { timeout: 60_000 }).toBeDefined();
});

// Each entry breaks the page in its own way and returns the page on which the talk goes on: the
// same one after a reload, a new one after a crash. Everything after that must work alike for
// both.
for (const [mishap, beginAnew] of [
  [
    'is reloaded',
    async (page: Page) => {
      // Registered before the reload, so that a question whether to leave the page is answered
      // with yes and the reload goes through.
      page.on('dialog', (dialog) => void dialog.accept());
      await page.reload();
      return page;
    },
  ],
  [
    'dies',
    async (page: Page, context: BrowserContext) => {
      // The address has the form "/?conference=…&session=…". The slug is read before the page is
      // killed, and the new page finds its way back through the meeting's own page and the link it
      // offers.
      const slug = new URL(page.url()).searchParams.get('conference');
      const next = await killPage(page, context);
      await next.goto(`/meetings/${slug}/manage`);
      await expect(button(next, 'Continue live recording').first()).toBeVisible();
      await next.goto('/');
      await next.getByRole('link', { name: 'Continue live recording' }).click();
      return next;
    },
  ],
] as const)
  test(`a conference talk whose page ${mishap} goes on in its session, and its minutes have both parts`, async ({
    page,
    context,
    service,
    account,
    recorder,
  }) => {
    const session = await planSession(service, account);
    await page.goto(session.address);
    await recorder.record(6);
    await expect(page.getByRole('link', { name: 'View public page' })).toBeVisible();
    // The visitor comes before the mishap and never reloads, so whatever shows there at the end
    // has reached an open page.
    const visitor = await context.newPage();
    await visitor.goto(session.publicAddress);
    await expect(visitor.locator('.pv-live-transcript')).toContainText(/\w/);
    const next = await beginAnew(page, context);
    await expect(next.getByText('What you record now is added')).toBeVisible();
    await expect(next.getByText('already live')).toBeHidden();
    expect(await accessibilityFaults(next)).toEqual([]);
    await recorder.record(6, next);
    await expect(next.getByText('Public live session connected')).toBeVisible();
    await recorder.stop(next);

    const { call } = clientOf(service.origin);
    const accessToken = await accessTokenOf(service, account);
    // A missing transcript and one without segments both give an empty list, so the polls below
    // keep asking instead of failing on undefined.
    const linesOf = ({ segments = [] }: { segments?: { segmentId: string }[] } = {}) =>
      segments.map(({ segmentId }) => segmentId);
    const includes = 'includes=MOMENT_INCLUDE_EDITABLE_TRANSCRIPT';
    async function ownLines() {
      // Reversed to put the earlier part first. The session's transcript is compared line by line,
      // so the order counts.
      const parts = (await recorder.recordings()).toReversed();
      expect(parts).toHaveLength(2);
      return Promise.all(
        parts.map(async ({ id }) =>
          linesOf(
            (await call(`GET /moments/${id}?${includes}`, undefined, accessToken)).body.editableTranscript,
          ),
        ),
      );
    }
    // Both parts need lines before the comparison. Otherwise two empty transcripts would count as
    // equal.
    await expect
      .poll(async () => (await ownLines()).every((lines) => lines.length > 0), { timeout: 60_000 })
      .toBe(true);
    // Only the session is asked repeatedly; the recordings' own lines are fetched once, as the
    // expected value. With lines a, b in the first part and c in the second, the session must hold
    // exactly a, b, c.
    await expect
      .poll(async () => linesOf((await session.detail()).transcript), { timeout: 60_000 })
      .toEqual((await ownLines()).flat());
    await expect(visitor.locator('.pv-final-summary')).toBeVisible({ timeout: 60_000 });
    await button(visitor, /^Transcript$/).click();
    await expect(visitor.locator('.pv-transcript-line')).toHaveCount((await ownLines()).flat().length, {
      timeout: 60_000,
    });
  });

/**
 * These are types only. The values are put there by the scripts that the tests above add to the
 * page, each test setting just those it needs.
 */
declare global {
  interface Window {
    /** How opening it fails. */
    microphone: string | undefined;
    /** Its mute key. */
    mute: (isMuted: boolean) => void;
  }
}

/** Where a line stands in the transcript's window: 0 at the top, 1 at the bottom. */
function placeInPane(page: Page, line: number): Promise<number> {
  return transcript(page).evaluate((pane, text) => {
    const element = [...pane.querySelectorAll('.pv-live-line')].find((one) =>
      one.textContent.includes(text),
    )!;
    const { top, height } = element.getBoundingClientRect();
    const window = pane.getBoundingClientRect();
    // Measures the middle of the line. In a pane that starts at 100 and is 400 high, a line at 280
    // with a height of 40 gives (280 + 20 - 100) / 400 = 0.5.
    return (top + height / 2 - window.top) / window.height;
  }, `Line ${line}:`);
}

/** Of the page's main thread, the longest first, in milliseconds of processor time: on a busy machine the clock tells nothing. */
function longTasks(trace: Buffer): number[] {
  interface TraceEvent {
    name: string;
    pid: number;
    tid: number;
    tdur?: number;
    args: { name?: string };
  }
  const { traceEvents } = JSON.parse(trace.toString()) as { traceEvents: TraceEvent[] };
  // The names of threads come as events of their own. A thread's number is paired with its
  // process, because the same number may occur in another process.
  const mainThreads = traceEvents
    .filter(({ name, args }) => name === 'thread_name' && args.name === 'CrRendererMain')
    .map(({ pid, tid }) => `${pid} ${tid}`);
  // Events without processor time, or with none used, are left out.
  const tasks = traceEvents.filter(({ pid, tid, tdur }) => tdur && mainThreads.includes(`${pid} ${tid}`));
  // The trace counts in microseconds, so 35000 becomes 35. The comparison is given explicitly
  // because sort would otherwise order numbers as text.
  return tasks.map(({ tdur }) => tdur! / 1000).sort((one, other) => other - one);
}

/**
 * The default date is fixed, so dropping the same name twice is dropping the same file. The call
 * returns once the events are sent, not once the file is saved; callers wait for what the page
 * shows.
 */
async function dropFile(
  page: Page,
  name: string,
  type: string,
  content = 'content',
  changedAt = new Date(1),
) {
  await page.locator('.pv-record').evaluate(
    (target, { name, type, content, lastModified }) => {
      // Built inside the page, since such an object can't be handed over from the test. For the
      // same reason the date travels as a number.
      const dataTransfer = new DataTransfer();
      dataTransfer.items.add(new File([content], name, { type, lastModified }));
      // The same order as when someone drags a file in. The events bubble, so listeners further up
      // hear them too, and they can be cancelled, as a page does to accept a drop.
      for (const kind of ['dragover', 'drop'])
        target.dispatchEvent(new DragEvent(kind, { dataTransfer, bubbles: true, cancelable: true }));
    },
    { name, type, content, lastModified: changedAt.getTime() },
  );
}

/** As it comes from a screenshot, into the field that has the focus. */
async function pastePicture(page: Page): Promise<void> {
  // The caller must have set the focus first, since the event goes to whatever has it. A paste
  // made by script inserts nothing on its own, so what appears is the page's own doing.
  await page.evaluate(() => {
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File(['content'], 'image.png', { type: 'image/png' }));
    const pasted = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    document.activeElement!.dispatchEvent(pasted);
  });
}

/** Published, and going on now. */
async function planSession(service: RunningService, organiser: Account) {
  // Made from the organiser's id, so accounts don't get in each other's way. A second call for the
  // same account would ask for the same slug.
  const slug = `paths-${userIdOf(service, organiser)}`;
  const title = 'Four hundred white posts';
  const { addSession, publish } = await organise(service, organiser, slug);
  // Starts at this very moment, so it can be recorded at once. It is added before the conference
  // is published.
  const id = await addSession({ title, startsAt: new Date().toISOString() });
  await publish();
  // Calls made with this carry no access token, so the detail below is what anybody gets.
  const { call } = clientOf(service.origin);
  return {
    title,
    address: `/?conference=${slug}&session=${id}`,
    publicAddress: `/meetings/${slug}/sessions/${id}`,
    /** As visitors get it. */
    detail: async () => (await call(`GET /conferences/${slug}/sessions/${id}`)).body.detail,
  };
}
