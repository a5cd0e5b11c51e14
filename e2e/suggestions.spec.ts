// What Parlevo finds by itself: suggestions after a meeting, which one press makes real, and the picture of a month.
import type { Page } from '@playwright/test';
import { talkOf } from '../service/demo/content/script';
import { fillWithSampleData, type SampleData } from '../service/demo/demo';
import { clientOf } from '../service/testing';
import { accessibilityFaults, widerThanWindow } from './support/look';
import {
  accessTokenOf,
  administrator,
  expect,
  signIn,
  startSession,
  test as withService,
  type Account,
} from './support/service';
import { recordTalk, userIdOf } from './support/talks';

/**
 * The sample data is made once per worker and shared by its tests, so what one test accepts or
 * records is still there in the next. The tuple gives that fixture its worker scope and 120
 * seconds of its own.
 */
const test = withService.extend<{ maya: Page }, { sample: SampleData }>({
  sample: [
    async ({ service }, provide) => provide((await fillWithSampleData(service))!),
    { scope: 'worker', timeout: 120_000 },
  ],
  /** A tab of the one whom the sample data belongs to. */
  maya: async ({ context, service, sample }, provide) => {
    // The session belongs to the context, not to one tab: tabs that a test opens later through the
    // same context are Maya's as well.
    await startSession(context, service, sample.userId);
    await provide(await context.newPage());
  },
});
// One after the other: each further worker would make the sample data anew, which takes longer than the tests.
test.describe.configure({ mode: 'default' });

const eventStream = '/api/v1/ws/suggestions/events';
const mayasAccount: Account = { email: 'maya@hutbound.example', username: 'Maya Lindqvist', password: '' };

const ferryTalk = talkOf(`
Tom: The ferry had no network for forty minutes.
Maya: I'll call the ferry company by Friday.
`);

const harbourTalk = talkOf(`
Tom: The harbour office closes at four.
Maya: I'll write to the harbour office tomorrow.
`);

const suggestion = (page: Page, text: string | RegExp) =>
  page.getByRole('main').getByRole('listitem').filter({ hasText: text });

test('what a meeting brings appears in every tab, and so does what became of it', async ({
  maya,
  context,
  service,
}) => {
  const otherTab = await context.newPage();
  // Both lists must stand before the minutes are written. Otherwise the ferry suggestion could
  // come with the first load and would say nothing about the event stream.
  for (const tab of [maya, otherTab]) {
    await tab.goto('/suggestions');
    await expect(suggestion(tab, 'Lena Brandt').first()).toBeVisible();
  }
  expect(await accessibilityFaults(maya)).toEqual([]);

  // The connection is broken while the minutes are written.
  await clientOf(service.origin).orderFaults({ dropSockets: { path: eventStream, code: 1012 } });
  await recordTalk(service, mayasAccount, 'Ferry', ferryTalk);
  for (const tab of [maya, otherTab]) await expect(suggestion(tab, 'Call the ferry company')).toBeVisible();
  await expect(otherTab.getByRole('status', { name: 'New suggestions' })).toContainText(
    'found in this meeting',
  );

  const mayasNotice = maya.getByRole('status', { name: 'New suggestions' });
  await mayasNotice.getByRole('button', { name: 'Later' }).last().click();
  const row = suggestion(maya, 'Call the ferry company');
  // Enter instead of a click keeps this on the keyboard: when the accepted row goes, the focus has
  // to move on to a button of a remaining row, which is checked below.
  await row.getByRole('button', { name: 'Add to to-dos' }).press('Enter');
  await expect(maya.getByText('Suggestion accepted')).toBeVisible();
  await expect(row).toBeHidden();
  const next = suggestion(maya, '').first();
  await expect(next.getByRole('button', { name: /^Add to/ })).toBeFocused();
  await expect(suggestion(otherTab, 'Call the ferry company')).toBeHidden();

  // A moment shows its suggestions itself, also beside the timeline.
  await recordTalk(service, mayasAccount, 'Harbour', harbourTalk);
  const notice = otherTab.getByRole('status', { name: 'New suggestions' });
  await expect(notice).toBeVisible();
  // "Later" holds for what comes next, too.
  await expect(suggestion(maya, /harbour office/)).toBeVisible();
  // A hidden notice proves something only after the suggestion has arrived, hence the wait for the
  // row first. The other tab, where nobody pressed "Later", does show its notice.
  await expect(mayasNotice).toBeHidden();
  await otherTab.getByRole('link', { name: 'Timeline' }).click();
  await expect(otherTab.getByRole('region', { name: 'Harbour' })).toBeVisible();
  await expect(notice).toBeHidden();
  await expect(otherTab.getByRole('button', { name: 'Add to to-dos' })).toBeVisible();
});

test('several are accepted at once, and what could not be says why', async ({ maya, context, service }) => {
  // Listening starts before the page is opened, or the socket could open unnoticed. It ends with
  // the first frame that the client sends, so there is a connection in use to be dropped.
  const following = maya
    .waitForEvent('websocket', (socket) => socket.url().includes(eventStream))
    .then((socket) => socket.waitForEvent('framesent'));
  await maya.setViewportSize({ width: 390, height: 844 });
  await maya.goto('/suggestions');
  await maya.getByRole('button', { name: 'People', exact: true }).click();
  const people = ['Rui Tavares', 'Lena Brandt', 'Jonas Weller'];
  for (const name of people) await suggestion(maya, name).getByRole('checkbox').check();

  // Decided in another tab, while this one hears of nothing any more.
  await following;
  // 1000 is the normal closing of a socket, where the first test uses 1012, a restarting service.
  // Of the three people ticked here, one is then accepted elsewhere, so that two succeed and one
  // is refused.
  await clientOf(service.origin).orderFaults({ dropSockets: { path: eventStream, code: 1000 } });
  const otherTab = await context.newPage();
  await otherTab.goto('/suggestions');
  await otherTab.getByRole('button', { name: 'People', exact: true }).click();
  await suggestion(otherTab, 'Looks like Jonas Weller')
    .getByRole('button', { name: 'Add to people' })
    .click();
  // Without this wait the two acceptances of the same person would race, and all three might
  // succeed in the first tab.
  await expect(suggestion(otherTab, 'Looks like Jonas Weller')).toBeHidden();

  await maya.getByRole('button', { name: 'Accept', exact: true }).click();
  await expect(maya.getByText('2 suggestions accepted')).toBeVisible();
  await expect(maya.getByRole('status').filter({ hasText: 'Not accepted' })).toContainText(
    'Jonas WellerThis suggestion was already accepted',
  );
  expect(await accessibilityFaults(maya)).toEqual([]);
  expect(await widerThanWindow(maya)).toBe(false);
  await expect(maya.getByRole('checkbox', { name: 'All' })).toBeFocused();
  for (const name of people) await expect(suggestion(maya, `Looks like ${name}`)).toBeHidden();
});

test('a month shows what speaking served, and a slow answer belongs to its own month', async ({
  maya,
  service,
}) => {
  await maya.goto('/profile');
  const card = maya.getByRole('region', { name: 'Conversation mix' });
  await card.getByRole('button', { name: /^Connection/ }).click();
  await expect(card.getByText(/^Connection · /)).toBeVisible();
  await expect(card.getByRole('button', { name: 'Next month' })).toBeDisabled();

  const path = '/api/v1/profile/conversation-composition';
  await clientOf(service.origin).orderFaults({ calls: [{ path, times: 1, delayMs: 1000 }] });
  // The next request is answered a second late, while the clicks go on to a month twelve steps
  // back. The promise is made before them so that it catches that very request.
  const slowRequest = maya.waitForRequest((request) => request.url().includes(path));
  const back = card.getByRole('button', { name: 'Previous month' });
  for (let month = 0; month < 12; month++) await back.click();
  const nothing = card.getByText('No conversations to show for this month');
  await expect(nothing).toBeVisible();
  await (await slowRequest).response();
  // The same text again, now that the late answer is in: it must not put the numbers of a month
  // passed on the way in place of the one on show.
  await expect(nothing).toBeVisible();
  expect(await accessibilityFaults(maya, '.pv-composition')).toEqual([]);
});

test('an administrator who views a user hears of his suggestions; without any, the page leads to a recording', async ({
  page,
  service,
  account,
}) => {
  await signIn(page, administrator);
  const answer = await page.request.post(`/api/v1/admin/users/${userIdOf(service, account)}:impersonate`, {
    headers: { Authorization: `Bearer ${await accessTokenOf(service, administrator)}` },
    data: { reason: 'Help' },
  });
  const { accessToken, user } = await answer.json();
  const administratorId = userIdOf(service, administrator);
  // sessionStorage belongs to one tab and one origin, so the page must already be at the client,
  // where signing in has left it. The entry takes effect with the next load and is dated ten
  // minutes (600,000 ms) ahead.
  await page.evaluate(
    (impersonation) => sessionStorage.setItem('parlevo.impersonation', JSON.stringify(impersonation)),
    { accessToken, user, administratorId, expiresAt: Date.now() + 600_000 },
  );

  await page.goto('/suggestions');
  await expect(page.getByRole('main').getByRole('link', { name: 'Start recording' })).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);
  // The talk is recorded for the viewed account, not for the administrator, and the page isn't
  // loaded again: the suggestion has to come by itself.
  await recordTalk(service, account, 'Ferry', ferryTalk);
  await expect(suggestion(page, 'Call the ferry company')).toBeVisible();
});
