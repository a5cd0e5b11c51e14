// A talk from the organiser's console to its minutes: recorded in one browser, followed in another.
import { organise } from './support/conference';
import { expect, test } from './support/recorder';

test('an organiser publishes a talk, records it and ends it, while somebody in the hall reads along', async ({
  page,
  browser,
  service,
  account,
  recorder,
}) => {
  const slug = 'open-air';
  const conference = await organise(service, account, slug);
  const sessionId = await conference.addSession({
    title: 'A talk under trees',
    startsAt: new Date().toISOString(),
  });
  // A context of its own shares no cookies with the organiser's page, so this visitor is signed in
  // nowhere.
  const hall = await browser.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true });
  const visitor = await hall.newPage();
  // Opened while the conference is still a draft. This page isn't loaded again in the whole test,
  // so what it shows later has to reach the open page.
  await visitor.goto(`/meetings/${slug}/sessions/${sessionId}`);
  await expect(visitor.getByText('Conference not found or not published')).toBeVisible();

  await page.goto(`/meetings/${slug}/manage`);
  await page.getByRole('button', { name: 'Publish conference' }).click();
  await page.getByRole('button', { name: 'Publish', exact: true }).first().click();
  await expect(page.getByText('Published', { exact: true }).nth(1)).toBeVisible();
  await page.getByRole('button', { name: 'Start live recording' }).first().click();
  await recorder.record(6);

  // The phone comes out of the pocket.
  await visitor.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await visitor.getByRole('button', { name: 'Transcript', exact: true }).click();
  const words = visitor.locator('.pv-live-transcript');
  await expect(words).toContainText(/young man/i);
  // Without network while the recorder goes on speaking, so the page has to come back into a talk
  // that has moved on.
  await hall.setOffline(true);
  await recorder.speakUntil(10);
  await hall.setOffline(false);
  await recorder.stop();

  await expect(visitor.locator('.pv-final-summary')).toBeVisible({ timeout: 60_000 });
  // The minutes replace the live view, and the transcript has to be chosen again. Its lines are
  // now other elements than the live ones above.
  await visitor.getByRole('button', { name: 'Transcript', exact: true }).click();
  await expect(visitor.locator('.pv-transcript-line', { hasText: /young man/i }).first()).toBeVisible();
  await hall.close();
});

test('whoever takes a live talk from its audience is asked first, and its recorder learns of it', async ({
  page,
  context,
  service,
  account,
  recorder,
}) => {
  const conference = await organise(service, account, 'two-recorders');
  const startsAt = new Date().toISOString();
  const sessionId = await conference.addSession({ title: 'A talk under trees', startsAt });
  await conference.publish();
  const talk = async () =>
    (await conference.call(`GET /conferences/two-recorders/sessions/${sessionId}`)).body.detail.session;

  // Both devices are ready before the talk begins.
  const recordPage = `/?conference=two-recorders&session=${sessionId}`;
  // A page in the same context has the same account, so the refusal below is about the second
  // device and not about rights.
  const other = await context.newPage();
  for (const device of [page, other]) {
    await device.goto(recordPage);
    await expect(device.getByText('A talk under trees')).toBeVisible();
  }
  await recorder.record(2);
  await expect(page.getByText('Public live session connected')).toBeVisible();
  await recorder.record(2, other);
  await expect(other.getByText('This session is already live from another device.')).toBeVisible();
  await expect(other.getByRole('button', { name: 'Retry' })).toBeHidden();
  // Stopped here so that only the first recorder is left, which is the one that has to hear of the
  // steps below.
  await recorder.stop(other);

  const console = await context.newPage();
  await console.goto('/meetings/two-recorders/manage');
  const question = console.getByRole('dialog', {
    name: 'End “A talk under trees” for everyone who is following it?',
  });
  // Both actions ask the same question, and cancelling either leaves the talk live, as the service
  // confirms after the loop.
  for (const action of ['Detach', 'Unpublish']) {
    await console.getByRole('button', { name: action, exact: true }).click();
    await question.getByRole('button', { name: 'Cancel' }).click();
    await expect(question).toBeHidden();
  }
  expect(await talk()).toMatchObject({ live: true });
  await console.getByRole('button', { name: 'Detach' }).click();
  await question.getByRole('button', { name: 'Detach' }).click();
  await expect(console.getByText('No longer public. The record stays in your timeline.')).toBeVisible();
  // The field is absent when the talk isn't live, rather than false. The talk itself can still be
  // read, since detaching leaves it published.
  expect((await talk()).live).toBeUndefined();

  await expect(page.getByText('The public page no longer shows this recording')).toBeVisible();
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect(page.getByText('Public live session connected')).toBeVisible();
  expect(await talk()).toMatchObject({ live: true });

  // The recording page has attached the talk again, so the console starts the next steps from a
  // fresh load.
  await console.reload();
  const notShown = 'The public page no longer shows this recording';
  const connected = 'Public live session connected';
  // Each row undoes the one before, so the order matters: starting connected, the recording page
  // goes to not shown, connected, not shown, connected. Nobody presses Retry there this time.
  for (const [action, asked, told] of [
    ['Unpublish', 'End “A talk under trees” for everyone who is following it?', notShown],
    ['Publish', 'Make “A talk under trees” public while it is being recorded?', connected],
    ['Unpublish conference', 'Unpublish “Atlantic Paths”?', notShown],
    ['Publish conference', 'Make “Atlantic Paths” public while it is being recorded?', connected],
  ] as const) {
    await console.getByRole('button', { name: action, exact: true }).click();
    // The button in the dialog has the same name as the one that opened it, so the search stays
    // inside the dialog.
    await console.getByRole('dialog', { name: asked }).getByRole('button', { name: action }).click();
    await expect(page.getByText(told)).toBeVisible();
  }
  await recorder.stop();
});
