// Correcting what was heard: whatever happens meanwhile, nothing that was typed is lost.
import type { Page } from '@playwright/test';
import { talkOf } from '../service/demo/content/script';
import { waymarkSurvey } from '../service/demo/content/talks';
import { clientOf } from '../service/testing';
import { accessibilityFaults, widerThanWindow } from './support/look';
import { expect, test } from './support/service';
import { recordTalk } from './support/talks';

/**
 * Three turns that two tests share and address by position: 0 is the ferry, 1 the harbour master,
 * 2 the coast path. Another turn in between would shift those indexes and the expected lists.
 */
const talk = talkOf(`
Maya: The ferry leaves at nine.
Tom: I will ring the harbour master.
Maya: We decided to take the coast path.
`);

/**
 * Locators are looked up anew at each use. After a row is inserted or deleted, the same index
 * therefore means whatever stands there now.
 */
const fields = (page: Page) => page.getByRole('textbox', { name: 'What was said' });
/**
 * These paragraphs belong to the transcript as it is read, not to the editor, so they are compared
 * after a save.
 */
const lines = (page: Page) => page.locator('.pv-transcript-line > p');
const save = (page: Page) => page.getByRole('button', { name: 'Save', exact: true });
const saved = (page: Page) => page.getByRole('heading', { name: 'Transcript saved' });
/**
 * Names match as substrings regardless of case, so without `exact` this would also find the button
 * 'Edit transcript'.
 */
const openTranscript = (page: Page) => page.getByRole('button', { name: 'Transcript', exact: true }).click();

async function edit(page: Page, momentId: number): Promise<void> {
  await page.goto(`/moments/${momentId}`);
  await openTranscript(page);
  await page.getByRole('button', { name: 'Edit transcript' }).click();
}

// The edits touch both ends of the transcript, where an off-by-one would show, and pass through a
// switch of tabs and a refused save before they are kept.
test('lines are corrected, added and deleted in a talk of several pages', async ({
  page,
  service,
  account,
}) => {
  const survey = waymarkSurvey(501);
  const id = await recordTalk(service, account, 'Survey', survey);
  await edit(page, id);
  await expect(save(page)).toBeDisabled();
  await fields(page).first().fill('Before everything else.');
  // Index 1 is the second row. Once it is gone, the row that was third takes that index, and that
  // is the one expected to have the focus.
  await page.getByRole('button', { name: 'Delete' }).nth(1).click();
  // The next line has the focus, so that one can go on with the keys.
  await expect(fields(page).nth(1)).toBeFocused();
  // Each new row goes directly below row 0 and pushes the earlier ones down: 'three', then 'two'
  // above it, then 'one'. Typed in reverse, they read one, two, three. The typing goes to the
  // focused element, so it also proves that a new row takes the focus.
  for (const text of ['three', 'two', 'one']) {
    await page.getByRole('button', { name: 'Insert below' }).first().click();
    await page.keyboard.type(text);
  }
  // The unsaved rows have to survive a visit to another tab: the final comparison expects what was
  // typed before it.
  await page.getByRole('button', { name: 'Summary', exact: true }).click();
  await openTranscript(page);
  const lastRow = page.locator('.pv-editor-row').last();
  await lastRow.scrollIntoViewIfNeeded();
  await lastRow.getByRole('textbox').fill('After everything else.');
  // The new last row is left empty on purpose. It makes the first save fail, and the focus must
  // then go to the row at fault.
  await page.getByRole('button', { name: 'Insert below' }).last().click();
  await save(page).click();
  await expect(page.getByRole('alert')).toContainText('A segment is empty');
  await expect(fields(page).last()).toBeFocused();
  await page.getByRole('button', { name: 'Delete' }).last().click();
  expect(await accessibilityFaults(page, '.pv-editor')).toEqual([]);

  await save(page).click();
  await expect(saved(page)).toBeVisible();
  await page.getByRole('button', { name: 'Not now' }).click();
  // Replacing the text of the first and last rows changes no count. One row was deleted, three
  // were added, and the empty one came and went: with 100 segments, 100 - 1 + 3 = 102. Waiting for
  // the count also matters for the next line, because `allTextContents` reads at once without
  // retrying.
  await expect(lines(page)).toHaveCount(survey.segments.length + 2);
  const texts = await lines(page).allTextContents();
  expect(texts.slice(0, 4)).toEqual(['Before everything else.', 'one', 'two', 'three']);
  expect(texts.at(-1)).toBe('After everything else.');
});

test('a mistake in the middle of a long talk is corrected where it was read', async ({
  page,
  service,
  account,
}) => {
  const id = await recordTalk(service, account, 'Survey', waymarkSurvey(501));
  await page.goto(`/moments/${id}`);
  await openTranscript(page);
  const mistake = page.getByText('Number 123?', { exact: true });
  await mistake.scrollIntoViewIfNeeded();
  await page.getByRole('button', { name: 'Edit transcript' }).click();
  // Both conditions must hold for the same element, which leaves out other places that show these
  // words. The search goes by the old text, so the locator is meant for use before the correction.
  const field = page.locator('.pv-editor-row textarea').and(page.getByText('Number 123?', { exact: true }));
  // The test does no scrolling after it opens the editor, so the editor itself has to open at the
  // line that was being read.
  await expect(field).toBeInViewport();
  await field.fill('Number 124?');
  await save(page).click();
  await page.getByRole('button', { name: 'Not now' }).click();
  // The same holds on the way back: after saving, the reader is still at the corrected line.
  // `first()` keeps a second occurrence of the words from failing the strict lookup.
  await expect(page.getByText('Number 124?', { exact: true }).first()).toBeInViewport();
  await page.getByRole('button', { name: 'Summary', exact: true }).click();
  const isOld = page.getByText('The transcript was corrected after this summary was written.');
  await expect(isOld).toBeVisible();
  // The button is sought inside the notice. In the dialog, `exact` is needed because 'Regenerate'
  // is also the beginning of 'Regenerate summary'.
  await isOld.getByRole('button', { name: 'Regenerate summary' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Regenerate', exact: true }).click();
  await expect(page.getByText('Summary generated')).toBeVisible();
  await expect(isOld).toBeHidden();
});

/** How far the line that one reads is off its place, at most, while one scrolls up. */
function leapOnTheWayUp(page: Page): Promise<number> {
  // All of this runs inside the browser, so that scrolling and measuring aren't separated by round
  // trips to the test.
  return page.locator('.pv-main').evaluate(async (scroller) => {
    const step = 300;
    let farthest = 0;
    // `top` only counts the steps and isn't read back from the scroller. From 1000 it takes 1000,
    // 700 and 400, and stops at 100.
    for (let top = scroller.scrollTop; top > step; top -= step) {
      // The line in the middle of the window stands for the one being read. If the point falls
      // between rows there is no line, and that step isn't measured.
      const line = document.elementFromPoint(innerWidth / 2, innerHeight / 2)!.closest('.pv-editor-row');
      const before = line?.getBoundingClientRect().top ?? 0;
      scroller.scrollBy({ top: -step, behavior: 'instant' });
      // Three frames let the page render and correct its position before the line is measured
      // again.
      for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
      // Scrolling up by 300 px should move the line down by exactly 300. From 100 it should arrive
      // at 400; found at 412, it has leapt by 12.
      if (line) farthest = Math.max(farthest, Math.abs(line.getBoundingClientRect().top - before - step));
    }
    return farthest;
  });
}

test('on the way up through long lines, what one reads stays in sight', async ({
  page,
  service,
  account,
}) => {
  const line = `Maya: ${'After rain the path along the coast is closed for a day. '.repeat(3)}\n`;
  await edit(page, await recordTalk(service, account, 'Path', talkOf(line.repeat(200))));
  // The measuring walks up from wherever the page is scrolled to. Started at the top, its loop
  // wouldn't run once, and the result 0 would pass without proving anything.
  await page.locator('.pv-editor-row').last().scrollIntoViewIfNeeded();
  await expect(fields(page).last()).toBeInViewport();
  expect(await leapOnTheWayUp(page)).toBeLessThan(5);
});

test('another window was quicker: both keep their words', async ({ page, context, service, account }) => {
  const id = await recordTalk(service, account, 'Ferry', talk);
  const other = await context.newPage();
  await edit(page, id);
  // Both editors are open before either one saves, so both start from the same transcript.
  await edit(other, id);
  // The edits collide in row 0 only. Row 1 is changed here alone, row 2 in the other window alone.
  await fields(page).nth(0).fill('The ferry leaves at ten.');
  await fields(page).nth(1).fill('I will call the harbour master.');
  await fields(other).nth(0).fill('The ferry leaves at noon.');
  await fields(other).nth(2).fill('We decided to take the ridge.');
  await save(other).click();
  await expect(saved(other)).toBeVisible();

  await save(page).click();
  await expect(page.getByRole('alert')).toContainText('The transcript changed elsewhere');
  // The refusal must leave this window's own words in the fields.
  await expect(fields(page).nth(0)).toHaveValue('The ferry leaves at ten.');
  // Reopening joins both versions: row 2 comes from the other window, row 1 stays as typed here,
  // and row 0 shows the other wording beside one's own.
  await page.getByRole('button', { name: 'Reopen with my edits' }).click();
  await expect(fields(page).nth(2)).toHaveValue('We decided to take the ridge.');
  await expect(page.getByText('Saved elsewhere: The ferry leaves at noon.')).toBeVisible();
  // This settles row 0 in favour of 'noon', which is why 'ten' is absent from the final list.
  await page.getByRole('button', { name: 'Use this' }).click();
  await save(page).click();
  await page.getByRole('button', { name: 'Not now' }).click();
  await expect(lines(page)).toHaveText([
    'The ferry leaves at noon.',
    'I will call the harbour master.',
    'We decided to take the ridge.',
  ]);
});

test('a speaker gets his name while his words are being corrected', async ({
  page,
  context,
  service,
  account,
}) => {
  // Speaker 2 says more, about 420 characters against about 240. The first name given below must
  // replace 'Speaker 2', so this proportion matters.
  const interview = talkOf(`
Speaker 1: Was the path open all summer?
Speaker 2: ${'After heavy rain the path along the coast is closed. '.repeat(8)}
Speaker 1: And the ferry? ${'Did it come when it rained, and when it snowed? '.repeat(4)}
`);
  const id = await recordTalk(service, account, 'Interview', interview);
  await edit(page, id);
  await fields(page).nth(0).fill('Was the path open all year?');

  const other = await context.newPage();
  await other.goto(`/moments/${id}`);
  await other.getByRole('button', { name: 'Create speaker' }).click();
  const sheet = other.getByRole('dialog');
  // The sheet is found anew at each use, so the helper serves the second speaker's dialog as well.
  const giveName = async (name: string) => {
    await sheet.getByRole('textbox').fill(name);
    await sheet.getByRole('button', { name: 'Create' }).click();
  };
  await giveName('Anna Vidal');
  // The name may stand in several places, some of them not displayed, hence the filter before
  // `first()`.
  const named = (tab: Page) =>
    tab.getByRole('main').getByText('Anna Vidal').filter({ visible: true }).first();
  await expect(named(other)).toBeVisible();
  await expect(other.getByText('Speaker 2')).toHaveCount(0);
  await openTranscript(other);
  await expect(named(other)).toBeVisible();
  // Also who speaks less.
  await other.getByRole('button', { name: 'Speaker 1' }).first().click();
  await giveName('Tom Berg');
  // The name is beside the paragraph, not in it, so the check steps up to the enclosing transcript
  // line.
  await expect(lines(other).first().locator('..')).toContainText('Tom Berg');

  // The speakers were named after this editor was opened. The save must neither be refused for
  // that nor undo the name.
  await save(page).click();
  await page.getByRole('button', { name: 'Not now' }).click();
  await expect(lines(page).first()).toHaveText('Was the path open all year?');
  await expect(named(page)).toBeVisible();
});

test('corrections outlive a lost network, a closed tab and a lost answer', async ({
  page,
  context,
  service,
  account,
}) => {
  const id = await recordTalk(service, account, 'Ferry', talk);
  await edit(page, id);
  // The editor is already open; only what follows has to do without the network.
  await context.setOffline(true);
  await fields(page).nth(0).fill('The ferry leaves at ten.');
  await page.getByRole('button', { name: 'Insert below' }).first().click();
  await page.keyboard.type('Bring a coat.');
  await save(page).click();
  await expect(page.getByRole('alert')).toContainText(/reach/);
  await expect(fields(page).nth(1)).toHaveValue('Bring a coat.');
  // The edits must be kept somewhere that outlives the tab. The next page belongs to the same
  // context and so shares its local storage.
  await page.close();
  // The connection returns only after the tab is closed, so that the old page can't deliver the
  // edits itself.
  await context.setOffline(false);

  const next = await context.newPage();
  await next.setViewportSize({ width: 390, height: 844 });
  await next.goto(`/moments/${id}`);
  // Nothing presses 'Edit transcript' here: the draft alone has to bring the editor back.
  await openTranscript(next);
  await expect(next.getByText('Your unsaved edits are back')).toBeVisible();
  await expect(fields(next).nth(0)).toHaveValue('The ferry leaves at ten.');
  expect(await widerThanWindow(next)).toBe(false);

  const { orderFaults } = clientOf(service.origin);
  // More than once: the browser itself tries again.
  const lost = { path: '/api/v1/summary/runs/', method: 'PATCH', times: 9, lose: 'answer' } as const;
  await orderFaults({ calls: [lost] });
  await save(next).click();
  await expect(next.getByRole('alert')).toBeVisible();
  // Orders that are left over would spoil the next save too.
  await orderFaults({ clear: true });
  // The same edits are sent a second time. 'Bring a coat.' must still appear once in the list
  // below, not twice.
  await save(next).click();
  await expect(saved(next)).toBeVisible();
  await next.getByRole('button', { name: 'Not now' }).click();
  await expect(lines(next)).toHaveText([
    'The ferry leaves at ten.',
    'Bring a coat.',
    'I will ring the harbour master.',
    'We decided to take the coast path.',
  ]);
  // What is saved is no draft any more.
  await next.reload();
  await openTranscript(next);
  // A remaining draft would have opened the editor, as it did above, instead of offering this
  // button.
  await expect(next.getByRole('button', { name: 'Edit transcript' })).toBeVisible();
});
