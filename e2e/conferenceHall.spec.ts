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
  const hall = await browser.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true });
  const visitor = await hall.newPage();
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
  await hall.setOffline(true);
  await recorder.speakUntil(10);
  await hall.setOffline(false);
  await recorder.stop();

  await expect(visitor.locator('.pv-final-summary')).toBeVisible({ timeout: 60_000 });
  await visitor.getByRole('button', { name: 'Transcript', exact: true }).click();
  await expect(visitor.locator('.pv-transcript-line', { hasText: /young man/i }).first()).toBeVisible();
  await hall.close();
});
