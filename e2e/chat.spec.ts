// Asking one's own memory: what it answers can be followed up, stopped and deleted, and gets lost nowhere.
import type { Page } from '@playwright/test';
import { workshop } from '../service/demo/content/workshop';
import { clientOf } from '../service/testing';
import { accessibilityFaults, widerThanWindow } from './support/look';
import { expect, test } from './support/service';
import { recordTalk } from './support/talks';

/**
 * Used both for the route that cuts the network in the browser and for the delays ordered from the
 * service.
 */
const stream = '/api/v1/profile/chat:stream';

const field = (page: Page) => page.getByRole('textbox', { name: 'Ask your past self' });
const conversation = (page: Page) => page.getByRole('log');
const list = (page: Page) => page.getByRole('navigation', { name: 'Chats' });
const thinking = (page: Page) => conversation(page).getByText('Recalling…');

/**
 * Returns once the question is sent, without waiting for an answer, so that a test can step in
 * while it is still on its way.
 */
async function ask(page: Page, question: string) {
  await field(page).fill(question);
  await field(page).press('Enter');
}

// Wide enough for the list of chats to stand beside the conversation. At 390 pixels a test has to
// open it with a button first.
test.beforeEach(({ page }) => page.setViewportSize({ width: 1280, height: 800 }));

test('an answer survives a broken connection and leads to the words that were said', async ({
  page,
  service,
  account,
}) => {
  const { orderFaults } = clientOf(service.origin);
  const momentId = await recordTalk(service, account, 'Finding the way in fog', workshop);
  await page.goto('/chat');
  await expect(page.getByRole('heading', { name: 'What would you like to remember?' })).toBeVisible();
  await expect(page.getByRole('button', { name: /^What have I said about/ }).first()).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);

  await orderFaults({ next: { 'chat-breaks': 1 } });
  await ask(page, 'What did Elin say about the declination?');
  const source = conversation(page).getByRole('link', { name: /^1: Finding the way in fog/ });
  const statements = conversation(page).getByRole('listitem');
  // Exactly one: what came before the break must not appear a second time when the answer is
  // resumed.
  await expect(statements.filter({ hasText: 'The second idea is declination' })).toHaveCount(1);
  await conversation(page)
    .getByText(/^\d+ sources$/)
    .click();
  expect(await accessibilityFaults(page)).toEqual([]);

  await page.setViewportSize({ width: 390, height: 844 });
  expect(await widerThanWindow(page)).toBe(false);
  expect(await accessibilityFaults(page)).toEqual([]);
  await source.click();
  // The part after `#` leads to a place within the moment. The next lines check that the spoken
  // line there has the focus and is in view.
  await expect(page).toHaveURL(new RegExp(`/moments/${momentId}#`));
  const line = page.locator('[data-transcript-line]', { hasText: 'The second idea is declination' });
  await expect(line).toBeFocused();
  await expect(line).toBeInViewport();
  await page.goBack();
  await expect(source).toBeVisible();

  // Typed but not sent, it must still be there after a reload.
  await field(page).fill('Half a question');
  await page.reload();
  await expect(field(page)).toHaveValue('Half a question');

  // Makes the question fail in the browser before it reaches the service.
  await page.route(`**${stream}`, (route) => route.abort());
  await ask(page, 'A question without a network');
  await expect(conversation(page).getByRole('alert')).toBeVisible();
  // At first the failed question stands in the conversation and the field is empty. After the
  // reload it is back in the field, so it needn't be typed again.
  await expect(field(page)).toHaveValue('');
  await page.reload();
  await expect(field(page)).toHaveValue('A question without a network');
});

test('an answer belongs to its question, and can be stopped', async ({ page, service, account }) => {
  const { orderFaults } = clientOf(service.origin);
  await recordTalk(service, account, 'Finding the way in fog', workshop);
  await page.goto('/chat');
  // Three seconds leave time to move to a new chat and back while the answer is pending.
  await orderFaults({ calls: [{ path: stream, times: 1, delayMs: 3000 }] });
  await ask(page, 'Who is Elin Aasen?');
  await expect(thinking(page)).toBeVisible();
  await list(page).getByRole('button', { name: 'New chat' }).click();
  // The new chat must not show the waiting that belongs to another conversation.
  await expect(thinking(page)).toBeHidden();
  await list(page)
    .getByRole('button', { name: /^Who is Elin/ })
    .click();
  await expect(conversation(page).getByText('This is what I found')).toBeVisible();

  // Long enough that the answer can't arrive before the button is pressed. The delay holds for one
  // call, so the retry below is answered without it.
  await orderFaults({ calls: [{ path: stream, times: 1, delayMs: 10_000 }] });
  await ask(page, 'What did we decide?');
  await page.getByRole('button', { name: 'Stop answering' }).click();
  await expect(thinking(page)).toBeHidden();
  await conversation(page).getByRole('button', { name: 'Retry' }).click();
  // One from the first question and one from the retry; the stopped attempt leaves none behind.
  await expect(conversation(page).getByText('This is what I found')).toHaveCount(2);

  await orderFaults({ next: { 'chat-fails': 1 } });
  await ask(page, 'And Tom?');
  await expect(conversation(page).getByRole('alert')).toContainText('This failure was ordered.');
  await conversation(page).getByRole('button', { name: 'Retry' }).click();
  await expect(conversation(page).getByRole('alert')).toBeHidden();
  // Lower than the last answer, which a conversation that is opened shows to its end.
  await page.setViewportSize({ width: 1280, height: 400 });
  await page.reload();
  await list(page)
    .getByRole('button', { name: /^Who is Elin/ })
    .click();
  // Each question once, however often it was asked.
  await expect(conversation(page).locator('[data-question]')).toHaveCount(3);
  // The line with the sources closes an answer. Seeing the last one in the low window shows that
  // the conversation opened at its end.
  await expect(
    conversation(page)
      .getByText(/^\d+ sources$/)
      .last(),
  ).toBeInViewport();
});

test('conversations that can’t be read are said to be missing, not gone', async ({
  page,
  account: _account,
}) => {
  await page.goto('/chat');
  await ask(page, 'Who is Elin Aasen?');
  await expect(list(page).getByRole('listitem')).toHaveCount(1);
  // The answer has to be finished before the reload, which would otherwise interrupt it.
  await expect(thinking(page)).toBeHidden();

  const sessions = '**/api/v1/profile/chat/sessions*';
  // Routes stay in force across a reload, so the list fails from the start of the new page.
  await page.route(sessions, (route) => route.abort());
  // Else the page would soon try again by itself, and take the button away.
  await page.route('**/api/v1/auth/config', (route) => route.abort());
  await page.reload();
  const missing = page.getByText('Earlier chats can’t be loaded right now');
  await expect(missing).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);
  await page.setViewportSize({ width: 390, height: 844 });
  await expect(missing).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);

  // The other route stays blocked, so it is the press on the button that brings the list back.
  await page.unroute(sessions);
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect(missing).toBeHidden();
  await page.getByRole('button', { name: 'Chat history' }).click();
  await expect(list(page).getByRole('listitem')).toHaveCount(1);
});

test('two tabs show the same conversations', async ({ page, context, service, account }) => {
  await recordTalk(service, account, 'Finding the way in fog', workshop);
  await page.goto('/chat');
  await ask(page, 'Who is Elin Aasen?');
  await expect(conversation(page).getByText('This is what I found')).toBeVisible();

  // A page of the same context shares the sign-in, as a second tab of the same browser would.
  const other = await context.newPage();
  await other.goto('/chat');
  const row = list(other).getByRole('listitem').filter({ hasText: 'Who is Elin' });
  // A row also holds the button that deletes the chat; the first one opens it.
  await row.getByRole('button').first().click();
  await ask(other, 'And Tom?');
  await expect(
    conversation(other)
      .getByText(/^Tom Okafor|^Tom/)
      .first(),
  ).toBeVisible();
  // Sends the event that a browser fires when one returns to a tab. On it the first page reads the
  // conversation again and finds the question asked in the other.
  const comeBack = () => page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await comeBack();
  await expect(conversation(page).getByText('And Tom?')).toBeVisible();

  const { orderFaults } = clientOf(service.origin);
  const deletion = '/api/v1/profile/chat/sessions/';
  // Refuses a single deletion. The row must outlast the failure, because the second press needs
  // it, and that one goes through.
  await orderFaults({ calls: [{ path: deletion, method: 'DELETE', times: 1, status: 503 }] });
  await row.getByRole('button', { name: 'Delete chat' }).click();
  await expect(other.getByText('This failure was ordered.')).toBeVisible();
  await row.getByRole('button', { name: 'Delete chat' }).click();
  await expect(row).toBeHidden();

  // What was said is gone; the question begins anew.
  await ask(page, 'What did we decide?');
  // The answer from before the deletion would make it two. The first tab still had the deleted
  // conversation open when it asked.
  await expect(conversation(page).getByText('This is what I found')).toHaveCount(1);
  await expect(conversation(page).getByText('And Tom?')).toBeHidden();
});
