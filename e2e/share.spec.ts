// A moment that is shown to others by a link: without an account they see what is shared, and only that.
import { talkOf } from '../service/demo/content/script';
import { accessibilityFaults, widerThanWindow } from './support/look';
import { expect, test } from './support/service';
import { recordTalk } from './support/talks';

/** Wider than a phone, and nowhere to break it. */
const address = `https://coast.example/${'way'.repeat(30)}`;
const talk = talkOf(`
Maya: Good morning. Today we decide how people get to the coast path of ${address}.
Tom: The ferry had no network for forty minutes, and nobody on board knew where to get off.
Maya: We decided to print the way on the ticket.
Tom: I'll call the ferry company by Friday.
`);

test('whoever has the link reads minutes and words, for as long as it is valid', async ({
  page,
  browser,
  service,
  account,
}) => {
  const id = await recordTalk(service, account, 'Ferry', talk);
  await page.goto(`/moments/${id}`);
  await page.getByRole('button', { name: 'Like', exact: true }).click();
  await page.reload();
  await expect(page.getByRole('button', { name: 'Like', exact: true })).toHaveAttribute(
    'aria-pressed',
    'true',
  );

  await page.getByRole('button', { name: 'Share', exact: true }).click();
  await page.getByRole('button', { name: /Send to friends/ }).click();
  await page.getByRole('button', { name: 'Done' }).click();
  // Whoever doesn't use WeChat finds a plain link at once.
  await page.getByTitle('Share', { exact: true }).click();
  await page.getByRole('button', { name: 'Copy link' }).click();
  const link = await page.getByRole('textbox', { name: 'Share' }).inputValue();
  expect(await accessibilityFaults(page, '[role=dialog]')).toEqual([]);

  const away = await browser.newContext({ viewport: { width: 390, height: 844 } });
  const stranger = await away.newPage();
  await stranger.goto(link);
  await expect(stranger.getByRole('heading', { name: 'Ferry', level: 1 })).toBeVisible();
  expect(await widerThanWindow(stranger)).toBe(false);
  expect(await accessibilityFaults(stranger)).toEqual([]);
  const task = stranger.locator('.pv-source-jump', { hasText: /ferry company/i }).first();
  await task.getByRole('button', { name: 'Jump to transcript' }).press('Enter');
  await expect(stranger.locator('.pv-seg-flash')).toHaveText(
    "Tom Okafor: I'll call the ferry company by Friday.",
  );

  service.database.prepare('UPDATE shares SET expires_at = 1').run();
  await stranger.reload();
  await expect(stranger.getByRole('alert')).toHaveText('This link does not exist or has expired.');
  await expect(stranger.getByText('Ferry')).toBeHidden();
  await away.close();
});
