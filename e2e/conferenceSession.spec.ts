// A talk for those who sit in the hall: they read along on their phones, without an account, and stay for its minutes.
import { SpeakerSubject } from '../src/schema/gen/common/v1/common_pb';
import { createRecorder, readingSound } from '../service/live/testing';
import { clientOf } from '../service/testing';
import { organise } from './support/conference';
import { accessibilityFaults, widerThanWindow } from './support/look';
import { accessTokenOf, expect, test } from './support/service';

// The recorder of these tests leaves no sound behind that could be heard again.
test.use({ serviceSettings: { recorderPatienceSeconds: 2 } });

/**
 * How much of the sound is sent, and the same position at which each recording is stopped.
 */
const talkMs = 7500;

test('a visitor reads along, loses the network for a while, and reads the minutes when the talk is over', async ({
  browser,
  service,
  account,
}) => {
  const client = clientOf(service.origin);
  const slug = 'harbour-days';
  const conference = await organise(service, account, slug);
  const startsAt = new Date().toISOString();
  // Gets no recording. Its page is visited at the end to see that it is still in progress when the
  // other talk has its minutes.
  const first = await conference.addSession({ title: 'Tides for beginners', startsAt });
  const sessionId = await conference.addSession({ title: 'Reading the sea', startsAt, room: 'Harbour Hall' });
  const own = `/organizer/conferences/${conference.id}` as const;
  await conference.publish();

  const recorder = createRecorder(await readingSound());
  await recorder.connect(client, { accessToken: await accessTokenOf(service, account) });
  await expect.poll(() => recorder.momentId).toBeGreaterThan(0);
  const { momentId } = recorder;
  // Puts a finished line into the recording without any sound. The text is also the segment's id,
  // so each text has to be different within a recording. Another recorder can be given instead of
  // the first.
  const say = (text: string, { momentId } = recorder) =>
    service.areas.conferences.relay(momentId, {
      case: 'asrFinal',
      value: { segmentId: text, text, speaker: { displayName: 'Mei Lin', subject: SpeakerSubject.SELF } },
    });

  const hall = await browser.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true });
  // A random share of each pause between two attempts: here a short one.
  await hall.addInitScript(() => (Math.random = () => 0.01));
  const page = await hall.newPage();
  // Opened before the recording is attached, so that the page has to go live without being loaded
  // again.
  await page.goto(`/meetings/${slug}/sessions/${sessionId}`);
  await expect(page.getByText('In progress')).toBeVisible();
  await conference.call(`POST ${own}/sessions/${sessionId}:attach-moment`, { momentId });
  await expect(page.getByText('Live', { exact: true })).toBeVisible();
  await page.getByRole('button', { name: 'Transcript', exact: true }).click();

  say('Welcome to the harbour.');
  await recorder.send(0, talkMs);
  // A string matches any part of a line, whatever the case, which the count of lines with Tide
  // below relies on.
  const line = (words: string | RegExp) => page.locator('.pv-live-line__text', { hasText: words });
  await expect(line('Welcome to the harbour.')).toBeVisible();
  await expect(line(/he was not an/i)).toBeVisible();
  await expect(page.getByText('Mei Lin', { exact: true })).toBeVisible();
  // The speaker is marked as SELF, which is true for the organiser only: a visitor has to read the
  // name.
  await expect(page.getByText('Me', { exact: true })).toBeHidden();
  expect(await widerThanWindow(page)).toBe(false);
  expect(await accessibilityFaults(page)).toEqual([]);

  // The change needs the session's current etag, and the PUT sends the whole session back with
  // only the room changed.
  const { body: moved } = await conference.call(`GET ${own}`);
  const session = moved.sessions.sessions.find((one: { sessionId: string }) => one.sessionId === sessionId);
  await conference.call(`PUT ${own}/sessions/${sessionId}`, {
    session: { ...session, room: 'Lighthouse' },
    expectedEtag: session.etag,
  });
  // As when the phone is taken out of the pocket.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect(page.getByText('Lighthouse')).toBeVisible();
  await expect(line('Welcome to the harbour.')).toBeVisible();

  // Another phone isn't told that its connection is lost on the way.
  const other = await hall.newPage();
  // Before the page is opened, so that its timers run on the clock that the test moves.
  await other.clock.install();
  let connections = 0;
  let lost = 0;
  await other.routeWebSocket(/\/events$/, (socket) => {
    // Sockets are numbered from 1. As long as lost is 0, all messages pass. Setting it to the
    // current count silences the sockets opened so far without closing them, while a newer one
    // gets through.
    const number = ++connections;
    socket.connectToServer().onMessage((message) => number > lost && socket.send(message));
  });
  await other.goto(`/meetings/${slug}/sessions/${sessionId}`);
  await other.getByRole('button', { name: 'Transcript', exact: true }).click();
  await expect(other.getByText('Welcome to the harbour.')).toBeVisible();
  lost = connections;
  say('Please mind the steps.');
  // Once the first phone has the line, it has been sent, and the other phone can only get it over
  // a new connection.
  await expect(line('Please mind the steps.')).toBeVisible();
  await other.clock.runFor(31_000);
  await expect(other.getByText('Please mind the steps.')).toBeVisible();
  await other.clock.runFor(61_000);
  await expect(other.getByText('No new words for a while')).toBeVisible();
  await other.close();

  // Offline first, then the drop: the other way round the page could be connected again before the
  // network is gone.
  await hall.setOffline(true);
  await client.orderFaults({ dropSockets: { path: '/api/v1/ws/conferences/', code: 1006 } });
  say('The tide turns at noon.');
  const reconnecting = page.getByText('Connection lost, reconnecting…');
  await expect(reconnecting).toBeInViewport();
  await expect(page.getByRole('alert')).toContainText('The live connection was interrupted', {
    timeout: 60_000,
  });
  await hall.setOffline(false);
  // Exactly once: the line said during the break is fetched later, and those already shown must
  // not be added again.
  await expect(line('The tide turns at noon.')).toHaveCount(1);
  await expect(line('Welcome to the harbour.')).toHaveCount(1);
  await expect(page.getByRole('alert')).toBeHidden();
  await expect(reconnecting).toBeHidden();

  recorder.stop(talkMs);
  await expect(page.locator('.pv-final-summary')).toBeVisible({ timeout: 60_000 });
  await expect(page.getByText('Live', { exact: true })).toBeHidden();
  expect(await accessibilityFaults(page)).toEqual([]);
  await page.getByRole('button', { name: 'Transcript', exact: true }).click();
  await expect(
    page.locator('.pv-transcript-line', { hasText: /he might even have been made/i }),
  ).toBeVisible();

  // The organiser's machine had failed, and the talk goes on in a new recording.
  const second = createRecorder(await readingSound());
  await second.connect(client, { accessToken: await accessTokenOf(service, account) });
  await expect.poll(() => second.momentId).toBeGreaterThan(0);
  // Detached first, then attached to the new recording. The open page has to go from the minutes
  // back to a live talk.
  await conference.call(`POST ${own}/sessions/${sessionId}:detach-moment`);
  await conference.call(`POST ${own}/sessions/${sessionId}:attach-moment`, { momentId: second.momentId });
  // As when the phone is taken out of the pocket.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect(page.getByText('Live', { exact: true })).toBeVisible();
  await second.send(0, talkMs);
  await page.getByRole('button', { name: 'Transcript', exact: true }).click();
  await expect(line(/he was not an/i)).toBeVisible();
  await expect(line('Welcome to the harbour.')).toBeHidden();

  // It was the recording of another room, and the visitor has no network while the organiser puts it right.
  const third = createRecorder(await readingSound());
  await third.connect(client, { accessToken: await accessTokenOf(service, account) });
  await expect.poll(() => third.momentId).toBeGreaterThan(0);
  // Said before the attaching, so the visitor has to get all 500 as earlier lines on the way back.
  for (let number = 1; number <= 500; number++) say(`Tide ${number}`, third);
  await hall.setOffline(true);
  await client.orderFaults({ dropSockets: { path: '/api/v1/ws/conferences/', code: 1006 } });
  // Both steps happen while the phone is offline, so it hears of neither and has to notice on
  // return that the recording is another one.
  await conference.call(`POST ${own}/sessions/${sessionId}:detach-moment`);
  await conference.call(`POST ${own}/sessions/${sessionId}:attach-moment`, { momentId: third.momentId });
  await hall.setOffline(false);
  await expect(line('Tide 500')).toBeInViewport();
  // It would be more than 500 if lines of the first recording were left, since "The tide turns at
  // noon." contains the word too.
  await expect(line('Tide')).toHaveCount(500);
  await expect(line(/he was not an/i)).toBeHidden();
  // No longer attached, so its end must not end the talk on the page.
  second.stop(talkMs);
  await third.send(0, talkMs);
  third.stop(talkMs);
  await expect(page.locator('.pv-final-summary')).toBeVisible({ timeout: 60_000 });

  await page.getByRole('button', { name: 'Transcript', exact: true }).click();
  await page.getByRole('link', { name: 'Tides for beginners' }).click();
  await expect(page.getByRole('heading', { name: 'Tides for beginners' })).toBeVisible();
  expect(page.url()).toContain(`/sessions/${first}`);
  await expect(page.getByText('In progress')).toBeVisible();
  await page.goBack();
  // The page comes back with the transcript still chosen: nothing is clicked here.
  await expect(page.locator('.pv-transcript-line').first()).toBeVisible();
  await hall.close();
});
