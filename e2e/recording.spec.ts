// People speak, and something goes wrong. Whatever it is, their words arrive: once, in their account, in one moment.
import type { Page } from '@playwright/test';
import { clientOf } from '../service/testing';
import { expect, fillDisk, killPage, test } from './support/recorder';
import { accessTokenOf, createAccount, signIn } from './support/service';

/**
 * The tests let a page record, break the network, the service, the page, the disk or the session
 * at a chosen moment, and then ask what has arrived. Faults come from the context's offline
 * switch, orders to the service, routes that answer in its place, scripts added to the page and
 * pages that are killed. Full disks are set up before the page opens, and a network that was cut
 * comes back before the recording is expected. Where a page was killed, fewer seconds are asked
 * for than were spoken.
 */
const interruption = (page: Page) =>
  page.locator('.pv-last-recording', { hasText: 'nothing is being recorded' });

test('press, speak, stop: a moment with all that was said', async ({ page, recorder }) => {
  await page.goto('/');
  await recorder.record(7);
  // Either phrase will do, so the test does not hang on a single wording.
  await expect(page.locator('.pv-live-transcript')).toContainText(/amiable|young man/i);
  await recorder.stop();
  // Matches the beginning of the name alone, so the same locator fits while the moment is being
  // summarized and afterwards.
  const saved = page.getByRole('button', { name: /^Saved to timeline/ });
  await expect(saved).toBeVisible();
  const { id } = await recorder.expectOne(7);
  await expect.poll(async () => (await recorder.recordings())[0]!.status).toBe('MOMENT_STATUS_DONE');
  // There is no reload before this: the open page has to learn by itself that the summary is done.
  await expect(saved).not.toContainText('summarizing');
  await saved.click();
  await expect(page).toHaveURL(`/moments/${id}`);
});

test('without a network, from the middle to after the stop', async ({ page, context, recorder }) => {
  await page.goto('/');
  await recorder.record(3);
  await context.setOffline(true);
  await expect(page.getByText('Connection lost, reconnecting…')).toBeVisible();
  await expect(page.getByText('Recording — kept safe on this device')).toBeVisible();
  // The second half of the speech and the stop happen offline, so the six seconds expected below
  // include sound that had to wait on the device.
  await recorder.speakUntil(6);
  await recorder.stop();
  // For as long as it lasts, its owner knows where his words are.
  const whereabouts = page.locator('.pv-last-recording', { hasText: 'The recording is safe on this device' });
  await expect(whereabouts).toBeVisible({ timeout: 30_000 });
  await context.setOffline(false);
  await recorder.expectOne(6);
  // Once the recording has arrived, the notice would be wrong and has to go without a reload.
  await expect(whereabouts).toBeHidden();
});

test('a connection that is lost before the service has told which moment it has made', async ({
  page,
  context,
  service,
  recorder,
}) => {
  // Ordered once, and before the page opens, so that it is in place when the recording begins.
  await clientOf(service.origin).orderFaults({ next: { 'live-moment-unannounced': 1 } });
  await page.goto('/');
  await recorder.record(4);
  await context.setOffline(true);
  await recorder.speakUntil(6);
  await recorder.stop();
  // The button is back while the network is still gone: the stop must not wait for the service.
  await expect(page.getByRole('button', { name: 'Start recording' })).toBeVisible();
  await context.setOffline(false);
  await recorder.expectOne(6);
  await expect.poll(async () => (await recorder.recordings())[0]!.status).toBe('MOMENT_STATUS_DONE');
  // A page that was not told about its moment could make a second one for the same words, so the
  // count is checked again after the first is done.
  expect(await recorder.recordings()).toHaveLength(1);
});

test('a service that restarts while people speak, and again right after they stop', async ({
  page,
  recorder,
  takeServiceAway,
}) => {
  await page.goto('/');
  await recorder.record(3);
  // Answers the function that brings the service back, so the test decides how long it is away:
  // here from the third second to the fifth.
  const startAgain = await takeServiceAway();
  await expect(page.getByText('Connection lost, reconnecting…')).toBeVisible();
  await recorder.speakUntil(5);
  await startAgain();
  await expect(page.getByText('Live transcription connected')).toBeVisible();
  await recorder.speakUntil(7);
  await recorder.stop();
  // Takes the service away and brings it back at once, while the recording that has just stopped
  // is still to be saved.
  await (
    await takeServiceAway()
  )();
  const { id } = await recorder.expectOne(7);
  await expect.poll(async () => (await recorder.recordings())[0]!.status).toBe('MOMENT_STATUS_DONE');
  // The sound has arrived by now; this looks for words spoken in it, which have to outlast both
  // restarts as well.
  await page.goto(`/moments/${id}`);
  await expect(page.getByText(/young man/i).first()).toBeVisible();
});

test('a page that dies while people speak', async ({ page, context, recorder }) => {
  await page.goto('/');
  await recorder.record(7);
  // The test goes on in the page that killPage answers, which has to find what the dead one left
  // on the device.
  const next = await killPage(page, context);
  await next.goto('/');
  await expect(interruption(next)).toBeVisible();
  // The last second at most is lost with the page.
  await recorder.expectOne(5);
});

test('a page that dies before the service has said who is speaking', async ({
  page,
  context,
  service,
  recorder,
}) => {
  const { orderFaults } = clientOf(service.origin);
  // Ordered before the page opens, because it asks for its user while it loads. Until an answer
  // succeeds, it records without knowing the owner.
  await orderFaults({ calls: [{ path: '/api/v1/users/me', times: 20, status: 503 }] });
  await page.goto('/');
  await recorder.record(7);
  // Lifted before the next page opens, so that this one can learn who is signed in.
  await orderFaults({ clear: true });
  const next = await killPage(page, context);
  await next.goto('/');
  await recorder.expectOne(5);
});

test('a reload while people speak, and another while it is saved', async ({ page, recorder }) => {
  // Agrees to leave whenever the browser asks. With a listener in place, Playwright leaves the
  // answer to it, and an unanswered dialog would hold up the reload.
  page.on('dialog', (dialog) => void dialog.accept());
  await page.goto('/');
  await recorder.record(4);
  await page.reload();
  await expect(interruption(page)).toBeVisible();
  await recorder.expectOne(3);

  await recorder.record(4);
  await recorder.stop();
  await expect(interruption(page)).toBeHidden();
  // So soon that the last second may not be stored yet: the browser asks, and is told to go on.
  await page.reload();
  // Expects exactly two entries of at least three seconds, so a copy made by either reload would
  // not pass.
  await expect
    .poll(async () => (await recorder.recordings()).map(({ seconds }) => seconds >= 3))
    .toEqual([true, true]);
});

test('a second tab leaves a running recording alone', async ({ page, context, recorder }) => {
  await page.goto('/');
  await recorder.record(3);
  // Shares the context, and with it the stored parts of the recording that still runs. It must not
  // take them for something left behind.
  const second = await context.newPage();
  await second.goto('/');
  await second.getByRole('button', { name: 'Start recording' }).waitFor();
  await recorder.speakUntil(6);
  await recorder.stop();
  await recorder.expectOne(6);
});

test('a new version of the client that is put in place while people speak', async ({ page, recorder }) => {
  await page.goto('/');
  await recorder.record(2);
  // Makes the code of the settings page unavailable, as when a new build has replaced the old
  // files. The route has to stand before the first visit to that page.
  await page.route(/\/assets\/SettingsPage-.*/, (route) => route.fulfill({ status: 404 }));
  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('menuitem', { name: 'Settings' }).click();
  await expect(page.getByRole('alert')).toContainText('You can open this page after your recording');
  await page.getByRole('link', { name: 'Record' }).click();
  await recorder.speakUntil(6);
  await recorder.stop();
  await recorder.expectOne(6);
});

test('the tab that speaks dies, and another one that was open all the time brings its words home', async ({
  page,
  context,
  recorder,
}) => {
  // Opened before anything is recorded, so it cannot have found the recording when it loaded.
  const other = await context.newPage();
  await other.goto('/');
  await other.getByRole('button', { name: 'Start recording' }).waitFor();
  await page.goto('/');
  await recorder.record(5);
  // The page that killPage answers is closed at once; otherwise it could bring the words home in
  // place of the other tab.
  await (await killPage(page, context)).close();
  // Where nobody sees the pages, none of them is told that it comes to the front.
  await other.evaluate(() => dispatchEvent(new Event('focus')));
  await recorder.expectOne(3);
});

test('two recordings close behind each other both arrive', async ({ page, recorder }) => {
  await page.goto('/');
  await recorder.record(3);
  await recorder.stop();
  // Begins without waiting for the first recording to be saved, so the two may overlap in their
  // uploads.
  await recorder.record(4);
  await recorder.stop();
  await expect
    .poll(async () => (await recorder.recordings()).map(({ seconds }) => seconds >= 3), { timeout: 20_000 })
    .toEqual([true, true]);
});

test('a session that ends while people speak keeps their words for the next sign-in', async ({
  page,
  service,
  account,
  recorder,
}) => {
  const { orderFaults } = clientOf(service.origin);
  await page.goto('/');
  await recorder.record(3);
  // Both orders are needed: the access tokens expire, and the refresh that would replace them is
  // refused, so the page has to go to the sign-in.
  await orderFaults({
    expireAccessTokens: true,
    calls: [{ path: '/api/v1/auth/refresh', times: 20, status: 401, code: 'AUTH_TOKEN_INVALID' }],
  });
  await expect(page).toHaveURL(/login/, { timeout: 30_000 });
  await expect(page.getByRole('alert')).toContainText('The recording is safe on this device');
  await orderFaults({ clear: true });
  // Entries of zero seconds may exist, but none with sound may have arrived before the next
  // sign-in.
  expect((await recorder.recordings()).filter(({ seconds }) => seconds > 0)).toEqual([]);
  await signIn(page, account);
  await page.goto('/');
  await recorder.expectOne(3);
});

test('another user on the device neither gets nor destroys them', async ({
  page,
  service,
  account,
  recorder,
  context,
}) => {
  await page.goto('/');
  await recorder.record(4);
  const next = await killPage(page, context);
  const other = await createAccount(service);
  await signIn(next, other);
  await next.goto('/');
  await next.getByRole('button', { name: 'Start recording' }).waitFor();
  // Asks in the name of the other account. The sign-in of the first one below then shows that the
  // recording was not deleted either.
  expect(await recorder.recordings(other)).toEqual([]);
  await signIn(next, account);
  await next.goto('/');
  await recorder.expectOne(2);
});

test('signing out asks before it deletes what exists only here', async ({ page, context, recorder }) => {
  // Stops at the click on the menu item, because whether the question follows depends on what is
  // still on the device.
  const signOut = async () => {
    await page.getByRole('button', { name: 'Account menu' }).click();
    await page.getByRole('menuitem', { name: 'Sign out' }).click();
  };
  const question = page.getByRole('dialog', { name: 'Sign out before your recordings are uploaded?' });
  await page.goto('/');
  await recorder.record(3);
  // Asked in the middle of a recording; after Cancel it has to run on to the fourth second.
  await signOut();
  await question.getByRole('button', { name: 'Cancel' }).click();
  await recorder.speakUntil(4);

  await context.setOffline(true);
  await recorder.stop();
  await expect(page.getByRole('button', { name: 'Start recording' })).toBeVisible();
  // Asked a second time after the stop: without a network, the recording still exists on this
  // device alone.
  await signOut();
  await question.getByRole('button', { name: 'Cancel' }).click();

  await context.setOffline(false);
  await recorder.expectOne(4);
  // Nothing can be lost any more.
  await expect(async () => {
    // A round that came too early leaves the question open, and it would be in the way of the
    // menu. Cancelling it lets the next round try again, until signing out leads straight to the
    // login page.
    if (await question.isVisible()) await question.getByRole('button', { name: 'Cancel' }).click();
    await signOut();
    await expect(page).toHaveURL(/\/login/, { timeout: 2000 });
  }).toPass();
});

test('an upload that the service has given up', async ({ page, context, service, recorder }) => {
  const { orderFaults } = clientOf(service.origin);
  await page.goto('/');
  await recorder.record(5);
  // A single POST is answered as if the upload were unknown. Later ones reach the service, so a
  // new upload can succeed.
  await orderFaults({
    calls: [
      {
        path: '/api/v1/recording-uploads/',
        method: 'POST',
        times: 1,
        status: 404,
        code: 'RECORDING_UPLOAD_NOT_FOUND',
      },
    ],
  });
  await recorder.stop();
  await recorder.expectOne(5);
  // No further page was opened: the one that recorded has recovered by itself.
  expect(context.pages()).toHaveLength(1);
});

test('a recording that the service refuses: its owner knows where his words are', async ({
  page,
  recorder,
}) => {
  // Refuses for as long as the route stands, so trying again does not help the page until it is
  // removed below.
  await page.route('**/recording-uploads/**', (route) =>
    route.fulfill({ status: 400, json: { code: 'RECORDING_SEGMENT_INVALID', message: 'Invalid segment' } }),
  );
  await page.goto('/');
  await recorder.record(3);
  await recorder.stop();
  const whereabouts = page.locator('.pv-last-recording', { hasText: 'It is safe on this device' });
  await expect(whereabouts).toBeVisible();
  await page.unroute('**/recording-uploads/**');
  // The page starts afresh with a service that accepts again, and has to find the refused
  // recording still on the device.
  await page.reload();
  await recorder.expectOne(3);
  await expect(whereabouts).toBeHidden();
});

test('a service that has lost the whole recording gets it once more', async ({ page, recorder }) => {
  const isGone = {
    status: 404,
    json: { code: 'MOMENT_ASSET_NOT_FOUND', message: 'This file does not exist.' },
  };
  // Neither the moment that was announced nor one of its own can have it.
  let refusals = 2;
  // Fits /moments and /moments/12/sources at the end of an address. The method is tested first, so
  // that reading does not use up a refusal.
  await page.route(/\/moments(\/\d+\/sources)?$/, (route) =>
    route.request().method() === 'POST' && refusals-- > 0 ? route.fulfill(isGone) : route.continue(),
  );
  await page.goto('/');
  await recorder.record(4);
  await recorder.stop();
  await recorder.expectOne(4);
});

test('a moment that was deleted while its sound was on the way stays deleted', async ({
  page,
  service,
  account,
  recorder,
}) => {
  const client = clientOf(service.origin);
  await page.goto('/');
  await recorder.record(3);
  // Ordered before the stop, so that the moment already exists while its sound is still missing,
  // which leaves time to delete it.
  await client.orderFaults({ loseObjectStore: true });
  await recorder.stop();
  await expect.poll(async () => (await recorder.recordings()).length).toBe(1);
  const [announced] = await recorder.recordings();
  // Deleted through the service and not in the page, so the page has no click of its own to tell
  // it.
  await client.call(`DELETE /moments/${announced!.id}`, {}, await accessTokenOf(service, account));
  await client.orderFaults({ clear: true });
  // Deleted elsewhere, its sound gets a moment of its own: nobody has said that the recording should go.
  await page.reload();
  await recorder.expectOne(3);
});

// Runs twice, because the end of the microphone has to be noticed and saved even when the recorder
// is not on the screen.
for (const shown of ['Record', 'Timeline'])
  test(`a microphone that is pulled out ends the recording, and saves it, with ${shown} open`, async ({
    page,
    recorder,
  }) => {
    // Added before the page loads, so that the app gets the wrapped getUserMedia and the test can
    // end its tracks later by an event.
    await page.addInitScript(() => {
      // Bound to its object, because the browser refuses the call without it.
      const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
      navigator.mediaDevices.getUserMedia = async (constraints) => {
        const stream = await open(constraints);
        addEventListener('unplug', () => {
          for (const track of stream.getTracks()) {
            track.stop();
            // Stopping a track by script does not fire this event, so it is sent by hand, as if
            // the device had gone.
            track.dispatchEvent(new Event('ended'));
          }
        });
        return stream;
      };
    });
    await page.goto('/');
    await recorder.record(4);
    await page.getByRole('link', { name: shown }).click();
    await page.evaluate(() => dispatchEvent(new Event('unplug')));
    await expect(page.getByText('The microphone disconnected')).toBeVisible();
    await recorder.expectOne(4);
    // The user may have looked away, and goes on speaking.
    await page.getByRole('link', { name: 'Record', exact: true }).click();
    await expect(interruption(page)).toBeVisible();
    await page.reload();
    // Until now the notice has survived a change of page and a reload. Once closed, it must stay
    // away after the next reload.
    await interruption(page).getByRole('button', { name: 'Close' }).click();
    await expect(interruption(page)).toBeHidden();
    await page.reload();
    // Waits until the page shows something; before that, the notice would count as hidden simply
    // because nothing is drawn.
    await expect(page.getByText('Good')).toBeVisible();
    await expect(interruption(page)).toBeHidden();
  });

test('a disk without room', async ({ page, recorder }) => {
  // Without room for the parts, the recording depends on the open page, which is why the alert
  // asks to keep it open.
  await fillDisk(page, 'parts');
  await page.goto('/');
  await recorder.record(5);
  await expect(page.getByRole('alert')).toContainText('Keep it open and free up some space');
  await recorder.stop();
  await recorder.expectOne(5);
});

test('a disk that has no room for a moment, and a page that dies much later', async ({
  page,
  context,
  recorder,
}) => {
  // Refuses a single time, and for finished segments alone; the parts can still be stored. Seven
  // of the nine seconds must therefore outlast the page.
  await fillDisk(page, 'segments', { refusals: 1 });
  await page.goto('/');
  await recorder.record(9);
  const next = await killPage(page, context);
  await next.goto('/');
  await recorder.expectOne(7);
});

test('a disk without room and a network that goes, and then the page as well', async ({
  page,
  context,
  recorder,
}) => {
  await fillDisk(page, 'parts');
  await page.goto('/');
  await recorder.record(4);
  await context.setOffline(true);
  await recorder.stop();
  // The recording lies on this device as one file now.
  await expect
    .poll(() => page.evaluate(() => localStorage.getItem('parlevo.recording-recovery.jobs.v2')))
    .not.toBeNull();
  // The entry in localStorage is awaited first, since until then the recording may exist in this
  // page alone.
  await page.close();
  await context.setOffline(false);
  const next = await context.newPage();
  await next.goto('/');
  await recorder.expectOne(4);
});

test('no disk, no network: the page says that it must stay open, and uploads as soon as it can', async ({
  page,
  context,
  recorder,
}) => {
  await fillDisk(page, 'parts');
  // Closes the second place as well, so that neither the parts nor the recording as one file can
  // be kept.
  await fillDisk(page, 'recording-jobs');
  const tryToLeave = async () => {
    // Waits for the dialog together with the close that causes it, so that it cannot come
    // unnoticed. Dismissing it keeps the page, and the recording with it.
    const [asked] = await Promise.all([page.waitForEvent('dialog'), page.close({ runBeforeUnload: true })]);
    expect(asked.type()).toBe('beforeunload');
    await asked.dismiss();
  };
  await page.goto('/');
  await recorder.record(4);
  await context.setOffline(true);
  await recorder.stop();
  await expect(page.getByRole('button', { name: 'Start recording' })).toBeVisible();
  // The page still looks for a place to keep it.
  await tryToLeave();
  await expect(page.getByText('Do not refresh or close it until the upload is done')).toBeVisible({
    timeout: 40_000,
  });
  // The question has to come in both states: while the page still looks for a place, and after it
  // has said that it must stay open.
  await tryToLeave();
  await context.setOffline(false);
  await recorder.expectOne(4);
});

test('a disk that fills up, on a machine whose sound stands still', async ({ page, recorder }) => {
  await page.addInitScript(() => {
    // Without a sound output some browsers never start an audio context: the copy in memory is then empty.
    AudioContext.prototype.resume = () => new Promise(() => {});
    // The constructor suspends each new context, and the resume replaced above never settles, so
    // the sound stands still from beginning to end.
    window.AudioContext = class extends AudioContext {
      constructor(options?: AudioContextOptions) {
        super(options);
        void super.suspend();
      }
    };
  });
  // The disk takes parts at first and refuses later ones, so four of the nine seconds are asked
  // for.
  await fillDisk(page, 'parts', { afterMs: 6000 });
  await page.goto('/');
  await recorder.record(9);
  await recorder.stop();
  // What was stored before is the recording, not an empty file of the right length.
  const { sizeBytes } = await recorder.expectOne(4);
  expect(sizeBytes).toBeGreaterThan(20_000);
});
