// The client inside the desktop shell: recordings lie on the shell's disk until the service has them, and the shell's tray,
// its floating window and its quitting go through the client.
import { clientOf } from '../service/testing';
import { openDesktopShell, type DesktopShell } from './support/desktopShell';
import { expect, killPage, test, type Recorder } from './support/recorder';

/** The client listens to the shell. */
const ready = (shell: DesktopShell) =>
  expect.poll(() => shell.given('setAuthenticated').at(-1)).toEqual([true]);

/** In its moment, and the shell knows. */
async function expectArrived(shell: DesktopShell, recorder: Recorder, leastSeconds: number): Promise<void> {
  // Waits for the shell's own record first, then compares it with the service: same moment, same
  // size. The array has to match in length, so a second recording would fail here too.
  await expect.poll(() => shell.recordings('uploaded').length, { timeout: 40_000 }).toBe(1);
  const { id, sizeBytes } = await recorder.expectOne(leastSeconds);
  expect(shell.recordings()).toMatchObject([{ momentId: id, size: sizeBytes }]);
}

test('signed out, the shell may quit at once, and its tray leads to the sign-in page', async ({
  page,
  context,
}) => {
  // Set up on the context before the page opens, so that the client finds the shell when it
  // starts.
  const shell = await openDesktopShell(context);
  await page.goto('/privacy');
  await expect.poll(() => shell.given('setAuthenticated')).toEqual([[false]]);
  await shell.tell('startRecording');
  await expect(page).toHaveURL(/login/);
  // The tray's request leads to the sign-in page and must not have begun a recording on the way
  // there.
  expect(shell.given('beginActive')).toEqual([]);
  await shell.quit(page);
});

test('from the tray into the floating window, and from there into the timeline', async ({
  page,
  context,
  recorder,
}) => {
  const shell = await openDesktopShell(context);
  await page.goto('/timeline');
  // The shell speaks to the client only after this, or the request to record could come before
  // anybody listens.
  await ready(shell);
  await shell.tell('startRecording');
  await page.getByRole('button', { name: 'Stop recording' }).waitFor();
  await expect(page).toHaveURL('/');
  // The whole history is compared: inactive at the start, then active, and no repeated call
  // between.
  expect(shell.given('trayState')).toEqual([[{ active: false }], [{ active: true }]]);

  const shown = () => shell.given('updateWindow').at(-1)![0] as { lines: { text: string }[]; mode: string };
  await expect.poll(() => shown().lines[0]?.text).toMatch(/\w+ \w+/);
  expect(shown()).toMatchObject({ phase: 'recording', connectionState: 'connected', mode: 'transcript' });
  await page.getByRole('button', { name: 'Floating window' }).click();
  await expect.poll(() => shell.given('openWindow')[0]?.[1]).toEqual({ userInitiated: true });
  await page.getByRole('link', { name: 'Timeline' }).first().click();
  // Leaving the recording page opens the window a second time, unasked. Going on from the timeline
  // to the chat must not open it a third time.
  await expect.poll(() => shell.given('openWindow').length).toBe(2);
  await page.getByRole('link', { name: 'Chat' }).first().click();
  await expect(page).toHaveURL('/chat');
  expect(shell.given('openWindow')).toHaveLength(2);
  await shell.tell('windowAction', 'mode-summary');
  await expect.poll(() => shown().mode).toBe('summary');

  await shell.tell('windowAction', 'done');
  await expectArrived(shell, recorder, 3);
  expect(shell.given('closeWindow')).toHaveLength(1);
  expect(shell.given('trayState').at(-1)).toEqual([{ active: false }]);
});

test('what was recorded before the shell quits arrives at its next start, once', async ({
  page,
  context,
  recorder,
}) => {
  const shell = await openDesktopShell(context);
  await page.goto('/');
  await recorder.record(4);
  // The listing fails while the shell quits, and the recording has to be kept as pending all the
  // same.
  shell.fail('listPending');
  await shell.quit(page);
  expect(shell.recordings()).toMatchObject([{ state: 'pending', title: /^Recording · / }]);

  // It arrives, but the shell never hears of it.
  shell.fail('markUploaded');
  const second = await context.newPage();
  await second.goto('/');
  // The upload got through but couldn't be noted, so the client hands the recording back for
  // another try.
  await expect.poll(() => shell.given('markRetryable').length, { timeout: 40_000 }).toBe(1);
  await second.close();
  const third = await context.newPage();
  await third.goto('/');
  await expectArrived(shell, recorder, 4);
  // One upload over all the starts: the third finds the recording already in its moment and sends
  // nothing again.
  expect(shell.given('sendUpload')).toHaveLength(1);
});

test('a page that dies while people speak, and an answer that is lost on the way', async ({
  page,
  context,
  service,
  recorder,
}) => {
  const shell = await openDesktopShell(context);
  const { orderFaults } = clientOf(service.origin);
  await page.goto('/');
  await recorder.record(5);
  // The upload reaches the service and only its answer is lost, once. A repeated attempt must not
  // make a second recording, which the list of sizes at the end would show.
  await orderFaults({ calls: [{ path: '/api/v1/moment-assets/', times: 1, lose: 'answer' }] });
  const next = await killPage(page, context);
  await next.goto('/');
  await expect.poll(() => shell.recordings('uploaded').length, { timeout: 40_000 }).toBe(1);
  await expect
    .poll(async () => (await recorder.recordings()).map(({ sizeBytes }) => sizeBytes))
    .toEqual([shell.recordings()[0]!.size]);
});

test('a recording folder that is away, from the middle to after the stop, costs no word', async ({
  page,
  context,
  recorder,
}) => {
  const shell = await openDesktopShell(context);
  const complaint = page.getByText('The recording folder can’t be written to');
  await page.goto('/');
  await recorder.record(2);
  shell.fail('appendActive', 2);
  await expect(complaint).toBeVisible();
  await expect(complaint).toBeHidden();
  // Twice as many failures as before, so that the stop falls into the time when nothing can be
  // written.
  shell.fail('appendActive', 4);
  await expect(complaint).toBeVisible();
  await recorder.stop();
  await expectArrived(shell, recorder, 4);
  const { bytes: file } = shell.recordings()[0]!;
  // Each piece the client tried to append, the refused ones included, has to be found in the
  // finished file.
  for (const [, bytes] of shell.given('appendActive'))
    expect(file.includes(Buffer.from(bytes as Uint8Array))).toBe(true);
});

test('stopped without a network, it is on the computer until there is one, and the page says so', async ({
  page,
  context,
  recorder,
}) => {
  const shell = await openDesktopShell(context);
  const saved = page.getByText('Saved to timeline');
  await page.goto('/');
  await recorder.record(4);
  // Before the stop, so that the finished recording can't be sent at once.
  await context.setOffline(true);
  await recorder.stop();
  await expect(page.getByText('The recording is safe on this device')).toBeVisible({ timeout: 60_000 });
  await expect(saved).toBeHidden();
  await context.setOffline(false);
  await expectArrived(shell, recorder, 4);
  await expect(saved.first()).toBeVisible();
  // However often that happens, the shell doesn't give up.
  expect(shell.given('markRetryable')).toEqual([]);
});
