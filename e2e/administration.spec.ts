// The administration console, as the people use it who spend their days there.
import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { clientOf } from '../service/testing';
import { accessibilityFaults, widerThanWindow } from './support/look';
import { accessTokenOf, administrator, createAccount, expect, signIn, test } from './support/service';
import { holdBack } from './support/slowNetwork';

/**
 * Opens the console as the administrator and presses the tab's button. Playwright accepts part of
 * a name by default, so `exact` keeps a short tab name from matching a longer button. What a test
 * puts into the service before this call is there when the tab first loads.
 */
async function openTab(page: Page, name: string) {
  await signIn(page, administrator);
  await page.goto('/admin');
  await page.getByRole('button', { name, exact: true }).click();
}

const phone = { width: 390, height: 800 };

test('a hundred invite codes are issued, handed out in one go, and one is taken back', async ({
  page,
  context,
}) => {
  // Reading the clipboard from inside the page needs this permission; without it `readText()`
  // below would be refused.
  await context.grantPermissions(['clipboard-read', 'clipboard-write']);
  await openTab(page, '邀请码');
  await expect(page.getByText('还没有邀请码')).toBeVisible();
  // One above the upper limit. The total of 1 after the next attempt also shows that the refused
  // one issued nothing.
  await page.getByLabel('数量').fill('101');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert')).toContainText('签发数量需要是 1–100 的整数');
  await page.getByLabel('数量').fill('1');
  await page.keyboard.press('Enter');
  await expect(page.getByText('共 1 个')).toBeVisible();
  // Read while it is the only code, so `first()` can mean no other. The text later picks out this
  // code's own button among 101.
  const first = await page.getByTitle('点击复制').first().innerText();
  expect(await accessibilityFaults(page, '.pv-admin')).toEqual([]);

  // The upper limit itself is accepted: 1 from before and 100 now make the 101 awaited below.
  await page.getByLabel('数量').fill('100');
  await page.getByLabel('备注').fill('Spring fair');
  await page.keyboard.press('Enter');
  await expect(page.getByText('刚签发 100 个')).toBeVisible();
  await expect(page.getByRole('alert')).toBeHidden();
  await expect(page.getByText('共 101 个')).toBeVisible();

  await page.getByRole('button', { name: '全部复制' }).click();
  await expect(page.getByText('已复制')).toBeVisible();
  // One code per line, and just the new batch. The earlier code, a trailing line break or a
  // duplicate would each move the number of distinct lines away from 100.
  const copied = await page.evaluate(() => navigator.clipboard.readText());
  expect(new Set(copied.split('\n')).size).toBe(100);
  // The wait starts before the click, because a download that began earlier than the wait would be
  // missed. The file must equal the copied text plus one closing line break.
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: '导出' }).click();
  expect(await readFile(await (await download).path(), 'utf8')).toBe(`${copied}\n`);

  // The first one stands at the very end.
  const more = page.getByRole('button', { name: 'Load more' });
  await more.click();
  await expect(page.getByText('显示前 100')).toBeVisible();
  // The first press brought the list to 100 of 101, so it takes a second one to reach the last
  // code. After that nothing is left to load and the button goes.
  await more.click();
  await expect(more).toBeHidden();
  await page.getByRole('button', { name: `吊销 ${first}` }).click();
  // The button in the dialog bears the same word as those in the rows, hence the search within the
  // dialog.
  await page.getByRole('dialog').getByRole('button', { name: '吊销' }).click();
  await expect(page.getByText('已吊销').first()).toBeVisible();
  await page.getByLabel('只看还能用的').check();
  // 101 issued less the one taken back. Waiting for this total first makes sure the filtered list
  // has arrived before the next line looks for an absence.
  await expect(page.getByText('共 100 个')).toBeVisible();
  await expect(page.getByRole('button', { name: `吊销 ${first}` })).toBeHidden();
});

test('a user is found by phone, e-mail and name, and seen through his own eyes until one press', async ({
  page,
  service,
}) => {
  const { id } = service.users.create('Rosalind Achterberg', null, [
    { provider: 'phone', identifier: '13766554433' },
    { provider: 'email', identifier: 'rosa@tides.example' },
  ]);
  // A second user, so that a count of one below proves that the search leaves somebody out. The
  // late answer further down is about him too.
  service.users.create('Somebody else', null, []);
  await openTab(page, '用户');
  const field = page.getByRole('searchbox', { name: '搜索（手机号 / 邮箱 / 用户名）' });
  // Kept to the main area, so that list items elsewhere on the page don't enter the count.
  const found = page.getByRole('main').getByRole('listitem');
  const rosalind = page.getByRole('listitem').filter({ hasText: 'Rosalind Achterberg' });
  await expect(rosalind).toBeVisible();
  // Each address differs from what is stored: a country code, a space and a hyphen around the
  // digits 1376655, capitals in the e-mail, a small letter in the name. The spaces added around
  // them must not matter either.
  for (const address of ['+86 137-6655', 'ROSA@', 'achterberg']) {
    await field.fill(` ${address} `);
    await field.press('Enter');
    await expect(rosalind).toBeVisible();
    await expect(found).toHaveCount(1);
    // A search without a hit empties the list in between. Otherwise the hit for the next address
    // could be the one left over from the last.
    await field.fill('nobody');
    await field.press('Enter');
    await expect(page.getByText('没有匹配的用户')).toBeVisible();
  }

  // The answer to the first question arrives after that to the second.
  const answerFirst = await holdBack(page, '**/admin/users?query=Somebody*');
  // Set up before the question is sent, so that its answer can't slip by. It is awaited after the
  // release below.
  const late = page.waitForResponse('**/admin/users?query=Somebody*');
  await field.fill('Somebody');
  await field.press('Enter');
  await expect(rosalind).toBeHidden();
  await field.fill('rosa');
  await field.press('Enter');
  await expect(rosalind).toBeVisible();
  answerFirst();
  // Waits until the late answer has come in completely; checking sooner would prove nothing, as
  // the right list is already showing. Had the late answer replaced it, Somebody else would stand
  // there instead of Rosalind.
  await (await late).finished();
  await expect(found).toHaveCount(1);
  await expect(rosalind).toBeVisible();

  const download = page.waitForEvent('download');
  await rosalind.getByRole('button', { name: '导出 KG' }).click();
  expect((await download).suggestedFilename()).toBe(`kg-memory-audit-user-${id}.jsonl`);
  expect(await accessibilityFaults(page)).toEqual([]);

  await rosalind.getByRole('button', { name: '切换身份' }).click();
  // Narrowed to what is visible, since an expectation on a locator fails when several elements
  // match it.
  const banner = page.getByText('Viewing as Rosalind Achterberg').filter({ visible: true });
  await expect(banner).toBeVisible();
  await expect(page).toHaveURL('/');
  // Whoever looks through a user's eyes has a user's rights.
  await page.goto('/admin');
  await expect(page).toHaveURL('/');
  await page.goto('/settings');
  // `exact` keeps "Set" from matching "Settings". Seeing it first shows that the page is filled,
  // so the missing password button below is not just one that has yet to appear.
  await expect(page.getByRole('main').getByText('Set', { exact: true })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Change password' })).toBeHidden();
  // Some pages have no frame that could show it.
  await page.goto('/privacy');
  await expect(banner).toBeVisible();
  await page.setViewportSize(phone);
  await expect(banner).toBeVisible();
  await page.getByRole('button', { name: 'Exit' }).click();
  await expect(banner).toBeHidden();
  // The administrator's rights are back after the one press, without signing in again.
  await page.goto('/admin');
  await expect(page.getByRole('heading', { name: '管理台' })).toBeVisible();
});

test('feedback is worked off by keyboard, and nobody undoes what a colleague did', async ({
  page,
  service,
}) => {
  const { call } = clientOf(service.origin);
  const token = await accessTokenOf(service, administrator);
  const send = async (content: string) =>
    (await call('POST /feedback', { category: 'FEEDBACK_CATEGORY_BUG', content }, token)).body.feedback.id;
  // Sent in this order, one awaited after the other, so "third" is the oldest and `ids[0]` belongs
  // to it. The list shows them the other way round, with "first" on top.
  const ids = [await send('third'), await send('second'), await send('first')];
  await openTab(page, '反馈');
  const card = (text: string) => page.getByRole('listitem').filter({ hasText: text });
  const done = (text: string) => card(text).getByRole('button', { name: '标为已完成' });
  await expect(card('first')).toBeVisible();
  expect(await accessibilityFaults(page, '.pv-admin')).toEqual([]);

  await done('first').focus();
  await page.keyboard.press('ArrowDown');
  await expect(done('second')).toBeFocused();
  // Before the change and after it; a later answer would already tell what the colleague does next.
  const listRead = () => page.waitForResponse(/\/admin\/feedback\?/);
  // The second wait starts once the first has its answer. Two waits started together would both be
  // satisfied by the same answer.
  const listReadTwice = listRead().then(listRead);
  await page.keyboard.press('Enter');
  await listReadTwice;
  await expect(card('second')).toBeHidden();
  // The finished card takes its focused button with it. Focus has to move on to the next card, or
  // the keyboard user would lose his place.
  await expect(done('third')).toBeFocused();

  const colleague = { status: 'FEEDBACK_STATUS_HANDLING', handle_note: 'Mine' };
  // Changes the third card behind the page's back. The page still shows it as open, and its button
  // still has the focus for the Enter that follows.
  await call(`POST /admin/feedback/${ids[0]}:update`, colleague, token);
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert')).toContainText('刚被别人处理过');
  await expect(card('third')).toBeHidden();
  await page.getByRole('button', { name: '处理中', exact: true }).click();
  // The colleague's status and note are still there, so the late press did not overwrite them.
  await expect(card('third')).toContainText('备注：Mine');

  await page.getByRole('button', { name: '全部', exact: true }).click();
  await card('first').getByRole('button', { name: '标为不处理' }).click();
  // Under this filter a card stays in the list after its status changes, so the new status can be
  // read on the card itself.
  await expect(card('first')).toContainText('状态：不处理');
});

test('a full list is worked off from its end while new feedback comes in', async ({ page, service }) => {
  const { call } = clientOf(service.origin);
  const token = await accessTokenOf(service, administrator);
  const send = (content: string) =>
    call('POST /feedback', { category: 'FEEDBACK_CATEGORY_OTHER', content }, token);
  // Sent one by one, which makes number 1 the oldest, at the end of the list.
  for (let number = 1; number <= 50; number++) await send(`Report ${number}.`);
  await openTab(page, '反馈');
  // The full stop matters: without it "Report 1" would also match Report 10 to 19.
  const oldest = page.getByRole('listitem').filter({ hasText: 'Report 1.' });
  await expect(oldest).toBeVisible();
  // Arrives after the tab has read its list, so the page learns of it from the reading that
  // follows the change. The oldest report is by then the 51st, and marking it must still work
  // without an alert.
  await send('Just now');
  await oldest.getByRole('button', { name: '标为已完成' }).click();
  await expect(oldest).toBeHidden();
  await expect(page.getByRole('listitem').filter({ hasText: 'Just now' })).toBeVisible();
  await expect(page.getByRole('alert')).toBeHidden();
});

test('a skin is withdrawn, but not on an outdated view of it', async ({ page, service }) => {
  const { call } = clientOf(service.origin);
  const token = await accessTokenOf(service, administrator);
  await openTab(page, '主题');
  const form = page.getByRole('form', { name: 'country' });
  await expect(page.getByRole('form', { name: 'default' }).getByLabel('上架')).toBeDisabled();
  await form.getByLabel('上架').uncheck();
  const theme = { name: 'Barn', active: true };
  // A colleague saves version 2 while the form still rests on version 1 with an unsaved change.
  await call('PUT /admin/themes/country', { theme, expectedVersion: '1' }, token);
  await form.getByRole('button', { name: '保存' }).click();
  // The refused save leaves the administrator's choice in the form. It is given up when he presses
  // the button to load anew, which brings the colleague's name and tick.
  await expect(form.getByLabel('上架')).not.toBeChecked();
  await page.getByRole('alert').getByRole('button', { name: '重新载入' }).click();
  await expect(form.getByLabel('名称')).toHaveValue('Barn');
  await expect(form.getByLabel('上架')).toBeChecked();

  await form.getByLabel('上架').uncheck();
  await form.getByRole('button', { name: '保存' }).click();
  // Version 1 at the start, 2 by the colleague's call, 3 by this save.
  await expect(form).toContainText('v3');
  const { body } = await call('GET /themes?supportedThemeIds=country', undefined, token);
  // The answer may leave the field out when there is nothing to offer, which counts as an empty
  // list.
  expect(body.offerings ?? []).toEqual([]);
  expect(await accessibilityFaults(page, '.pv-admin')).toEqual([]);
});

test('a conference is created, changed by its organiser meanwhile, and handed over', async ({
  page,
  service,
}) => {
  // This `signIn` works on the service and hides the imported one within the test; `openTab` still
  // uses the imported one for the page.
  const { call, signIn } = clientOf(service.origin);
  const number = '13911112222';
  // Gives this number an account, so that it can be found as an organiser below.
  await signIn(number);
  const [organiser, successor] = [await createAccount(service, 'Ona'), await createAccount(service, 'Piet')];
  await page.setViewportSize(phone);
  await openTab(page, '会议');
  await expect(page.getByText('还没有会议')).toBeVisible();
  // Capitals and the space at the end are deliberate: the row further down must show the address
  // as `weekly-sync`.
  await page.getByLabel('会议标识').fill('Weekly-Sync ');
  await page.getByLabel('会议名称').fill('Weekly sync');
  // Waits until a single option is left before pressing Enter, so that the key can't take one from
  // an earlier, longer list.
  const choose = async (address: string) => {
    await page.getByRole('combobox', { name: '主办方账号' }).fill(address);
    await expect(page.getByRole('listbox').getByRole('option')).toHaveCount(1);
    await page.keyboard.press('Enter');
  };
  // Everybody can read the signature.
  await choose(number);
  await expect(page.getByRole('group', { name: '主办方账号' })).toContainText(number);
  // An account known by its phone number gets no proposed signature, as that would publish the
  // number. Ona's account below has a name to propose.
  await expect(page.getByLabel('主办方署名')).toHaveValue('');
  await page.getByRole('button', { name: '重新选择主办方' }).click();
  await choose(organiser.email);
  await expect(page.getByLabel('主办方署名')).toHaveValue('Ona');
  await page.getByLabel('时区').selectOption('Asia/Tokyo');
  expect(await widerThanWindow(page)).toBe(false);
  await page.getByRole('button', { name: '创建并指派' }).click();
  const row = page.getByRole('listitem').filter({ hasText: '/meetings/weekly-sync' });
  await expect(row).toContainText(organiser.email);

  const dialog = page.getByRole('dialog', { name: '会议归属' });
  // Used twice with the same steps: the first time the save meets the organiser's change, the
  // second time it goes through.
  const handOver = async () => {
    await row.getByRole('button', { name: '编辑' }).click();
    await dialog.getByRole('combobox').fill('Piet');
    await dialog.getByRole('option', { name: 'Piet' }).click();
    await dialog.getByRole('button', { name: '保存' }).click();
  };
  await row.getByRole('button', { name: '编辑' }).click();
  expect(await accessibilityFaults(page, '[role=dialog]')).toEqual([]);
  await dialog.getByRole('button', { name: 'Cancel' }).click();

  const token = await accessTokenOf(service, organiser);
  const { body } = await call('GET /organizer/conferences', undefined, token);
  const [{ conferenceId, etag, timeZone }] = body.conferences;
  expect(timeZone).toBe('Asia/Tokyo');
  // Writing with the current etag makes the conference newer than what the console has read, so
  // the first handover rests on an outdated state.
  const written = { name: 'Weekly sync', location: 'Harbour hall', expectedEtag: etag };
  expect((await call(`PUT /organizer/conferences/${conferenceId}`, written, token)).status).toBe(200);
  await handOver();
  await dialog.getByRole('button', { name: '重新载入' }).click();
  await expect(dialog).toBeHidden();
  await handOver();
  await expect(row).toContainText(successor.email);
  const mine = await call('GET /organizer/conferences', undefined, await accessTokenOf(service, successor));
  // The successor has exactly this one conference, and the place the organiser wrote in the
  // meantime has survived the handover.
  expect(mine.body.conferences).toMatchObject([{ location: 'Harbour hall' }]);
});

// Naming the `account` fixture is enough for Playwright to set it up, though its value isn't used.
test('a user without the right finds no way in', async ({ page, account: _account }) => {
  await page.goto('/admin');
  await expect(page).toHaveURL('/');
  await page.getByRole('button', { name: 'Account menu' }).click();
  // Waits for the open menu; before that, the entry for the console would be missing in any case.
  await expect(page.getByRole('menuitem', { name: 'Settings' })).toBeVisible();
  await expect(page.getByText('管理台')).toBeHidden();
});
