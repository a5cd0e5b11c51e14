// A conference as its organiser plans it, publishes it and gives it its minutes.
import type { Page } from '@playwright/test';
import { talkOf } from '../service/demo/content/script';
import { clientOf } from '../service/testing';
import { organise } from './support/conference';
import { accessibilityFaults, widerThanWindow } from './support/look';
import { expect, test } from './support/service';
import { recordTalk } from './support/talks';

const talk = talkOf(`
Maya: The posts are white, and there are four hundred of them.
Tom: We decided to paint them every spring.
`);

/**
 * Long as a whole, and with a single word of more than thirty letters that has no space to break
 * at. It puts the narrow window further down to the test.
 */
const longTitle =
  'Vierhundert weiße Pfosten: was die Wegewartgemeinschaftsversammlung in vierzig Jahren über Farbe, Nebel und Geduld gelernt hat';

/**
 * Exact, as one name is often the beginning of another: “Publish” and “Publish conference”, “Add”
 * and “Add session”.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const field = (page: Page, name: string) => page.getByLabel(name, { exact: true });
/**
 * The heading matches by any part of its name, whatever the case. “White posts” also finds “Four
 * hundred white posts”, so a title must be distinctive enough among the sessions on the page.
 */
const session = (page: Page, title: string) =>
  page.getByRole('listitem').filter({ has: page.getByRole('heading', { name: title }) });

test('from the first session to its minutes', async ({ page, service, account }) => {
  const { call } = await organise(service, account, 'posts');
  await recordTalk(service, account, 'Posts in the fog', talk);
  // Asks the service itself and anew at each call, so that what the page claims can be held
  // against what is really given out.
  const visit = () => call('GET /conferences/posts/sessions');

  // Nobody has told the organiser where a draft is to be found.
  const own = page.getByRole('navigation', { name: 'My conferences' }).getByRole('link');
  await page.goto('/');
  await button(page, 'Account menu').click();
  await page.getByRole('menuitem', { name: 'Conferences' }).click();
  await expect(own).toHaveText('Atlantic Paths');
  // Starts from the address of a conference that isn't the organiser's. The navigation must still
  // lead from there to their own.
  await page.goto('/meetings/somebody-elses/manage');
  await own.click();
  await expect(page.getByText('This conference is a draft')).toBeVisible();
  await button(page, 'Add session').click();
  await button(page, 'Save').click();
  await expect(page.getByRole('alert')).toHaveText('Title and start time are required');
  // The focus has to be in the empty field, for the title is then typed with the bare keyboard and
  // would otherwise go nowhere.
  await expect(field(page, 'Title')).toBeFocused();
  await page.keyboard.type(longTitle);
  await field(page, 'Starts at').fill('2031-05-04T10:00');
  await field(page, 'Ends at').fill('2031-05-04T10:45');
  // Moving the start takes the end along and keeps the length: 45 minutes from 10:00 on May 4
  // become 09:00 to 09:45 on May 5.
  await field(page, 'Starts at').fill('2031-05-05T09:00');
  await expect(field(page, 'Ends at')).toHaveValue('2031-05-05T09:45');
  await button(page, 'Add').click();
  // Typed without choosing a field, so “Add” must have put the focus into the new one.
  await page.keyboard.type('Rui Tavares');
  expect(await accessibilityFaults(page)).toEqual([]);
  await button(page, 'Save').click();

  const posts = session(page, longTitle);
  await expect(posts).toContainText('Rui Tavares');
  await expect(posts).toContainText('Draft');
  await expect(posts.getByRole('button', { name: 'Start live recording' })).toBeDisabled();
  await button(page, 'Publish conference').click();
  await expect(page.getByText('Published', { exact: true })).toBeVisible();
  // Publishing the conference doesn't publish its sessions: this one is still a draft, so visitors
  // get none. An empty list may be left out of the answer, hence the fallback.
  expect((await visit()).body.sessions.sessions ?? []).toEqual([]);

  await posts.getByRole('button', { name: 'Publish' }).press('Enter');
  // The button changes its name under the finger. If it were replaced by another element, the
  // focus would be lost to whoever works by keyboard.
  await expect(posts.getByRole('button', { name: 'Unpublish' })).toBeFocused();
  expect((await visit()).body.sessions.sessions).toHaveLength(1);
  await posts.getByRole('button', { name: 'Start live recording' }).click();
  await expect(page).toHaveURL(/\?conference=posts&session=\d+/);
  await expect(button(page, 'Start recording')).toBeVisible();
  await expect(page.getByText(longTitle)).toBeVisible();
  await page.goBack();

  await posts.getByRole('button', { name: 'Attach minutes' }).click();
  expect(await accessibilityFaults(page, '[role=dialog]')).toEqual([]);
  // Only the beginning is fixed, as the name of this button may go on after the title.
  const record = page.getByRole('button', { name: /^Posts in the fog/ });
  await record.click();
  const question = page.getByRole('dialog', { name: 'Make “Posts in the fog” public?' });
  await expect(question).toContainText(`on the page of “${longTitle}”`);
  expect(await accessibilityFaults(page, '[role=dialog]')).toEqual([]);
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect(question).toBeHidden();
  // Cancelling must leave the service untouched, not just close the question. A session without
  // minutes doesn't carry the field at all, so it is undefined and not false.
  expect((await visit()).body.sessions.sessions[0].hasMinutes).toBeUndefined();
  // The list of records is still open after the cancelling, so the same record can be pressed
  // again at once.
  await record.click();
  await question.getByRole('button', { name: 'Attach minutes' }).click();
  await expect(page.getByText('Minutes attached')).toBeVisible();
  await expect(posts.getByRole('link', { name: 'View minutes' })).toBeVisible();

  await page.goto('/timeline');
  const recorded = page.getByRole('listitem').filter({ hasText: 'Posts in the fog' });
  await recorded.hover();
  await recorded.getByRole('button', { name: 'Delete' }).click();
  // Deleting the record in the timeline would take the minutes from the visitors too. The question
  // has to name the session concerned; it is cancelled here, because the steps below still need
  // the record attached.
  await expect(page.getByRole('dialog')).toContainText(
    `Visitors of the conference session “${longTitle}” can then no longer read its minutes.`,
  );
  await button(page, 'Cancel').click();
  await page.goBack();
  await page.setViewportSize({ width: 390, height: 844 });
  // At 390 pixels the long title has to break within the page and not widen it.
  expect(await widerThanWindow(page)).toBe(false);
  expect(await accessibilityFaults(page)).toEqual([]);

  await posts.getByRole('button', { name: 'Detach' }).click();
  await expect(page.getByText('No longer public. The record stays in your timeline.')).toBeVisible();
  await expect(posts.getByRole('button', { name: 'Attach minutes' })).toBeVisible();

  await button(page, 'Unpublish conference').click();
  const unpublishing = page.getByRole('dialog', { name: 'Unpublish “Atlantic Paths”?' });
  await unpublishing.getByRole('button', { name: 'Cancel' }).click();
  await expect(unpublishing).toBeHidden();
  // Still 200 after the cancelling, and 404 only after the yes below. The pair shows that the
  // answer to the question decides, not the first press.
  expect((await visit()).status).toBe(200);
  await button(page, 'Unpublish conference').click();
  await unpublishing.getByRole('button', { name: 'Unpublish conference' }).click();
  await expect(page.getByText('Conference is no longer public')).toBeVisible();
  expect((await visit()).status).toBe(404);

  await posts.getByRole('button', { name: 'Delete' }).click();
  await button(page, 'Cancel').click();
  await expect(posts).toBeVisible();
  await posts.getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await expect(page.getByText('No sessions yet')).toBeVisible();
});

test('a day far away is typed by its own clock, without repeating its date, and published at once', async ({
  page,
  service,
  account,
}) => {
  const { sessions } = await organise(service, account, 'far-east');
  await page.goto('/meetings/far-east/manage');
  await button(page, 'Edit conference').click();
  // The zone is set before the times: what is typed into the fields from here on is read by the
  // clock in Shanghai, not by that of the browser.
  await field(page, 'Time zone').selectOption('Asia/Shanghai');
  await field(page, 'Conference starts').fill('2031-05-04T09:00');
  expect(await accessibilityFaults(page, '[role=dialog]')).toEqual([]);
  await button(page, 'Save').click();
  await expect(page.getByText('Times in Asia/Shanghai')).toBeVisible();

  await button(page, 'Add session').last().click();
  await expect(page.getByText('Times in Asia/Shanghai')).toBeVisible();
  await field(page, 'Title').fill('White posts');
  await field(page, 'Starts at').fill('2031-05-04T07:00');
  await field(page, 'Ends at').fill('2031-05-04T07:45');
  await field(page, 'Room').fill('Harbour Hall');
  await button(page, 'Save').click();
  // Start and end are read as one text without a gap, 07:00 and 07:45.
  await expect(session(page, 'White posts')).toContainText('07:0007:45');
  await button(page, 'Add session').last().click();
  await field(page, 'Title').fill('Black posts');
  // Nobody has typed these times. The new session begins where the last one ended, 07:45, and
  // takes over its 45 minutes, which makes 08:30.
  await expect(field(page, 'Ends at')).toHaveValue('2031-05-04T08:30');
  await button(page, 'Save').click();

  await button(page, 'Publish 2 drafts').click();
  await expect(button(page, 'Unpublish')).toHaveCount(2);
  // Shanghai is eight hours ahead of UTC, so 07:00 on May 4 is 23:00 on May 3, and 07:45 is 23:45.
  // The second session has its room from the first. The array has to match in length, while fields
  // not named here are left unchecked.
  expect(await sessions()).toMatchObject([
    { title: 'White posts', startsAt: '2031-05-03T23:00:00Z', published: true },
    { title: 'Black posts', startsAt: '2031-05-03T23:45:00Z', room: 'Harbour Hall', published: true },
  ]);

  await button(page, 'Edit conference').click();
  const consequence = page.getByText('The sessions don’t move');
  await expect(field(page, 'Time zone')).toHaveValue('Asia/Shanghai');
  // Hidden while the zone is the saved one, and shown once another is chosen: the note belongs to
  // the change, not to the field.
  await expect(consequence).toBeHidden();
  await field(page, 'Time zone').selectOption('Asia/Tokyo');
  await expect(consequence).toBeVisible();
});

test('two organisers write on the same session: nothing is overwritten unseen', async ({
  page,
  context,
  service,
  account,
}) => {
  const { addSession, sessions } = await organise(service, account, 'two-desks');
  const id = await addSession({ title: 'White posts', startsAt: '2031-05-04T08:00:00Z' });
  // A tab of the same context shares the sign-in, so both desks belong to the same account.
  const other = await context.newPage();
  await other.goto('/meetings/two-desks/manage');
  await expect(session(other, 'White posts')).toBeVisible();
  // The form has to be open before the other desk saves. Loaded later, it would already hold the
  // new version, and there would be nothing to disagree about.
  await page.goto(`/meetings/two-desks/manage/sessions/${id}`);
  await field(page, 'Title').fill('Four hundred white posts');
  await field(page, 'Description').fill('And who paints them.');

  await session(other, 'White posts').getByRole('button', { name: 'Edit' }).click();
  await field(other, 'Title').fill('White posts in the fog');
  await field(other, 'Room').fill('Lighthouse');
  await button(other, 'Save').click();
  await expect(session(other, 'White posts in the fog')).toBeVisible();

  await button(page, 'Save').click();
  // The save is refused since the session has changed after this form was loaded. Until the
  // reload, the other desk's title and room stand.
  await expect(page.getByRole('alert')).toContainText('changed elsewhere');
  await button(page, 'Reload').click();
  // Reloading merges field by field. The room was changed only elsewhere and comes in, the
  // description only here and stays. The title was changed on both sides, so the typed one stays
  // in the field and the other is shown beside it to choose from.
  await expect(field(page, 'Room')).toHaveValue('Lighthouse');
  await expect(field(page, 'Description')).toHaveValue('And who paints them.');
  await expect(field(page, 'Title')).toHaveValue('Four hundred white posts');
  await expect(page.getByText('Saved elsewhere: White posts in the fog')).toBeVisible();
  await button(page, 'Use this').click();
  await button(page, 'Save').click();
  await expect(session(page, 'White posts in the fog')).toBeVisible();
  // The room and title from the other desk and the description from this one, all in one session:
  // neither side has lost a field that it alone had changed.
  expect(await sessions()).toMatchObject([
    { title: 'White posts in the fog', room: 'Lighthouse', description: 'And who paints them.' },
  ]);
});

test('what was typed outlives a lost network, a closed tab and a lost answer', async ({
  page,
  context,
  service,
  account,
}) => {
  const { sessions } = await organise(service, account, 'far-out');
  await page.goto('/meetings/far-out/manage/sessions/new');
  await field(page, 'Title').fill('White posts');
  await field(page, 'Starts at').fill('2031-05-04T10:00');
  await context.setOffline(true);
  await button(page, 'Save').click();
  await expect(page.getByRole('alert')).toContainText(/reach/);
  // Closed while still offline, so that the page has no chance to send its edits after all. What
  // comes back in the next tab must have been kept in the browser.
  await page.close();
  await context.setOffline(false);

  // The same context, since a new one would begin with an empty storage.
  const next = await context.newPage();
  await next.goto('/meetings/far-out/manage/sessions/new');
  await expect(next.getByText('Your unsaved edits are back')).toBeVisible();
  await expect(field(next, 'Title')).toHaveValue('White posts');

  const { orderFaults } = clientOf(service.origin);
  // More than once: the browser itself tries again.
  const lost = { path: '/api/v1/organizer/', method: 'POST', times: 9, lose: 'answer' } as const;
  await orderFaults({ calls: [lost] });
  await button(next, 'Save').click();
  await expect(next.getByRole('alert')).toBeVisible();
  // Lifts the fault, so that the second press gets its answer.
  await orderFaults({ clear: true });
  await button(next, 'Save').click();
  await expect(session(next, 'White posts')).toBeVisible();
  // The service may have stored the session although its answer never arrived. Saving again must
  // find that one and not add a second, so exactly one is left however often the request was sent.
  expect(await sessions()).toHaveLength(1);
});
