// What Parlevo remembers of its user, and what the user changes in it, also from two windows.
import type { Page } from '@playwright/test';
import { calendarAround } from '../service/demo/calendar';
import { visitAs } from '../service/demo/calls';
import { workshop } from '../service/demo/content/workshop';
import { fillMemory } from '../service/demo/fillMemory';
import { clientOf } from '../service/testing';
import { accessibilityFaults, widerThanWindow } from './support/look';
import { expect, test } from './support/service';
import { recordTalk, userIdOf } from './support/talks';

/**
 * These helpers return locators, not elements. Each use looks the rows up anew, so a locator stays
 * good after a reload or a redraw. The window is a parameter because some tests drive two of them.
 */
const goals = (page: Page) => page.getByRole('region', { name: 'Goals' }).getByRole('listitem');
const people = (page: Page) => page.getByRole('region', { name: 'People who matter' }).getByRole('listitem');
const todos = (page: Page) => page.getByRole('region', { name: 'Upcoming to-dos' });
/**
 * Edit form, merge form and question before deleting are all found through this one, so a window
 * may have only one dialog open when it is used.
 */
const sheet = (page: Page) => page.getByRole('dialog');
const save = (page: Page) => sheet(page).getByRole('button', { name: 'Save' }).click();

/**
 * Looks in both lists at once, so the title must pick a single row among goals and people
 * together. Part of the text is enough, as in "Walk 500".
 */
async function edit(page: Page, title: string): Promise<void> {
  const row = goals(page).or(people(page)).filter({ hasText: title });
  await row.getByRole('button', { name: 'Edit' }).click();
}

test('the first day invites, and a goal whose answer was lost is there once', async ({
  page,
  account,
  service,
}) => {
  await page.goto('/profile');
  await expect(page.getByText(account.username).last()).toBeVisible();
  await expect(page.getByRole('main').getByRole('link', { name: 'Start recording' })).toBeVisible();
  await expect(page.getByRole('main').getByRole('link', { name: 'All suggestions' })).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);

  await page.getByRole('button', { name: 'What do you want to achieve?' }).click();
  await expect(sheet(page).getByPlaceholder('What do you want to achieve?')).toBeFocused();
  await page.keyboard.type('Learn to sail');
  // Escape closes the form without saving. What was typed must still come back after the reload,
  // and it is this same draft that gets saved below.
  await page.keyboard.press('Escape');
  await expect(sheet(page)).toBeHidden();
  await page.reload();
  await page.getByRole('button', { name: 'New goal' }).click();
  await expect(sheet(page).getByPlaceholder('What do you want to achieve?')).toHaveValue('Learn to sail');

  const { orderFaults } = clientOf(service.origin);
  // The order covers nine calls, more than the two presses of Save that follow, so both end in an
  // alert. Clearing it lets the third attempt through.
  await orderFaults({ calls: [{ path: '/api/v1/profile/goals', method: 'POST', times: 9, lose: 'answer' }] });
  await save(page);
  await expect(sheet(page).getByRole('alert')).toBeVisible();
  await save(page);
  await expect(sheet(page).getByRole('alert')).toBeVisible();
  await orderFaults({ clear: true });
  await page.reload();
  await page.getByRole('button', { name: 'New goal' }).click();
  await save(page);
  await expect(sheet(page)).toBeHidden();
  await expect(goals(page)).toHaveCount(1);
  await page.reload();
  // A list of one pattern also demands exactly one row. After the reload the rows come from the
  // service, so three attempts have left one goal there.
  await expect(goals(page)).toHaveText([/Learn to sail/]);
});

test.describe('with a memory', () => {
  // The promise is returned, so a test begins only when the memory is filled. The calendar is laid
  // around the present moment, which keeps "Was due" true on whatever day this runs.
  test.beforeEach(({ service, account }) =>
    fillMemory(visitAs(service, userIdOf(service, account)).call, calendarAround(new Date())),
  );

  test('two windows write on one goal, and neither loses a word', async ({ page, context }) => {
    const other = await context.newPage();
    await Promise.all([page, other].map((window) => window.goto('/profile')));
    // This form has to be open before the other window saves. Otherwise it would start from the
    // new text and there would be no conflict.
    await edit(page, 'Walk 500');
    await sheet(page).getByPlaceholder('What do you want').fill('Walk 600 kilometres');

    await edit(other, 'Walk 500');
    await sheet(other).getByPlaceholder('What do you want').fill('Walk to Porto');
    await sheet(other).getByPlaceholder('Details').fill('Along the coast');
    await save(other);
    await expect(goals(other).filter({ hasText: 'Along the coast' })).toBeVisible();

    // The first save is refused and the form merges. The title, changed in both windows, keeps the
    // words of this one and shows the other's beside it; the details, untouched here, take over
    // the other's. Only the second save writes.
    await save(page);
    await expect(sheet(page).getByRole('alert')).toContainText('changed elsewhere');
    await expect(sheet(page).getByText('Saved elsewhere: Walk to Porto')).toBeVisible();
    await expect(sheet(page).getByPlaceholder('What do you want')).toHaveValue('Walk 600 kilometres');
    await expect(sheet(page).getByPlaceholder('Details')).toHaveValue('Along the coast');
    await save(page);
    await expect(goals(page).filter({ hasText: 'Walk 600 kilometres' })).toContainText('Along the coast');

    // The other window knows nothing of that yet.
    const stale = goals(other).filter({ hasText: 'Walk to Porto' });
    // The press is refused because it rests on the old row. The refusal also brings the new title
    // into the list, which is why the next step can find the row under it.
    await stale.getByRole('button', { name: 'Mark as completed' }).click();
    await expect(other.getByRole('alert')).toContainText('changed elsewhere');
    const fresh = goals(other).filter({ hasText: 'Walk 600 kilometres' });
    await fresh.getByRole('button', { name: 'Mark as completed' }).click();
    await expect(fresh).toContainText('Completed');

    // Deleted while it is being edited, it can be saved anew.
    await edit(page, 'Learn to sail');
    await sheet(page).getByPlaceholder('Details').fill('In a small boat');
    // The button in the row only opens a question; the one in the dialog deletes. The row must be
    // gone before the first window saves, or that save would still find its goal.
    await goals(other).filter({ hasText: 'Learn to sail' }).getByRole('button', { name: 'Delete' }).click();
    await sheet(other).getByRole('button', { name: 'Delete' }).click();
    await expect(goals(other).filter({ hasText: 'Learn to sail' })).toBeHidden();
    await save(page);
    await expect(sheet(page)).toContainText('New goal');
    await save(page);
    await expect(goals(page).filter({ hasText: 'In a small boat' })).toBeVisible();
  });

  test('people are added, edited and merged; a slip on a to-do is taken back', async ({ page, context }) => {
    await page.goto('/profile');
    await page.getByRole('button', { name: 'Add person' }).click();
    await sheet(page).getByPlaceholder('Name', { exact: true }).fill('Elin Aasen');
    // The empty alias and the comma at the end are to be dropped: "Elin A., , the rescuer,"
    // becomes "Elin A., the rescuer", and the merge below adds "Elin" as a third.
    await sheet(page).getByPlaceholder('Aliases').fill('Elin A., , the rescuer,');
    // "Other" says nothing by itself, so Save stays disabled until the field for how they met is
    // filled.
    await sheet(page).getByRole('button', { name: 'Other' }).click();
    await expect(sheet(page).getByRole('button', { name: 'Save' })).toBeDisabled();
    await sheet(page).getByPlaceholder('How do you know').fill('Saved us in the fog');
    await save(page);
    const elin = people(page).filter({ hasText: 'Elin Aasen' });
    await expect(elin).toContainText('Saved us in the fog');

    await elin.getByRole('button', { name: 'Merge people' }).click();
    await sheet(page).getByRole('checkbox', { name: 'Elin' }).check();
    // Looked up inside the dialog, because the row has a button of the same name that merely opens
    // it.
    await sheet(page).getByRole('button', { name: 'Merge people' }).click();
    // "Elin" is also part of "Elin Aasen", so a count of one shows that the second person has
    // gone.
    await expect(people(page).filter({ hasText: 'Elin' })).toHaveCount(1);
    await edit(page, 'Elin Aasen');
    await expect(sheet(page).getByPlaceholder('Aliases')).toHaveValue('Elin A., the rescuer, Elin');
    await expect(sheet(page)).toContainText('Also recorded: Friend');
    await sheet(page).getByRole('button', { name: 'Cancel' }).click();

    const other = await context.newPage();
    await other.goto('/profile');
    const train = (window: Page) => todos(window).getByRole('listitem').filter({ hasText: 'Book the train' });
    // The other window must have loaded the to-do before it changes here. Otherwise it would get
    // the latest state and have nothing to be told.
    await expect(train(other)).toBeVisible();
    await train(page).getByRole('button', { name: 'Mark as done' }).click();
    await train(page).getByRole('button', { name: 'Mark as not done' }).click();
    // Waits for the second change to be through. The to-do then looks as before, yet the other
    // window's first press must be answered with "was changed"; its second one counts.
    await expect(train(page).getByRole('button', { name: 'Mark as done' })).toBeEnabled();
    await train(other).getByRole('button', { name: 'Mark as done' }).click();
    await expect(other.getByText('was changed')).toBeVisible();
    await train(other).getByRole('button', { name: 'Mark as done' }).click();
    await expect(train(other)).toBeHidden();
  });

  test('all to-dos can be reached: what comes later, what is late, and what is done', async ({
    page,
    service,
    account,
  }) => {
    const { call } = visitAs(service, userIdOf(service, account));
    // Neither has a due date, so they stand behind "Load more", after what is late.
    for (const title of ['Ask a lawyer', 'Sort the photos']) await call('createTodo', { content: { title } });
    await page.goto('/profile');
    const todo = (title: string) => todos(page).getByRole('listitem').filter({ hasText: title });
    await expect(todo('给陈立回信')).toContainText('Was due');
    await expect(todo('Ask a lawyer')).toBeHidden();
    await todos(page).getByRole('button', { name: 'Load more' }).click();
    await expect(todo('Ask a lawyer')).toBeVisible();
    await expect(todos(page).getByRole('button', { name: 'Load more' })).toBeHidden();

    await expect(todo('Resole the brown boots')).toBeHidden();
    await todos(page).getByText('Done', { exact: true }).click();
    // This is the only to-do that is done. Taking it back therefore removes the whole "Done" part,
    // and the to-do returns among those that are late.
    await todo('Resole the brown boots').getByRole('button', { name: 'Mark as not done' }).click();
    await expect(todos(page).getByText('Done', { exact: true })).toBeHidden();
    await expect(todo('Resole the brown boots')).toContainText('Was due');
    expect(await accessibilityFaults(page)).toEqual([]);
  });

  test('the radar shows what is on the user’s mind, by mouse, key and reader', async ({
    page,
    service,
    account,
  }) => {
    await recordTalk(service, account, 'Workshop', workshop);
    await page.setViewportSize({ width: 390, height: 844 });
    await page.goto('/profile');
    const axis = page.getByRole('button', { name: /: intensity \d+, mentioned/ });
    await axis.nth(1).focus();
    await page.keyboard.press('Enter');
    await expect(axis.nth(1)).toHaveAttribute('aria-pressed', 'true');
    // The label reads like "Sailing: intensity 3, mentioned …"; what stands before the first colon
    // is the topic, here "Sailing", and the heading must name the same one.
    const topic = (await axis.nth(1).getAttribute('aria-label'))!.split(':')[0]!;
    await expect(page.getByRole('heading', { name: `Thought trails · ${topic}` })).toBeVisible();
    expect(await widerThanWindow(page)).toBe(false);
    expect(await accessibilityFaults(page)).toEqual([]);
  });
});
