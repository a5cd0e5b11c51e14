// Speaking into a note: by mouse, by keyboard, and with all the ways to let go. The microphone is never left on.
import { fromBinary, toBinary } from '@bufbuild/protobuf';
import type { Page } from '@playwright/test';
import { clientOf } from '../service/testing';
import { StreamDictationResponseSchema as Response } from '../src/schema/gen/dictation/v1/dictation_pb';
import { expect, test } from './support/recorder';

/** Counts the microphones that are open. */
async function watchMicrophones(page: Page): Promise<() => Promise<number>> {
  await page.addInitScript(() => {
    const tracks: MediaStreamTrack[] = [];
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (constraints) => {
      const stream = await open(constraints);
      tracks.push(...stream.getTracks());
      return stream;
    };
    Object.assign(window, {
      openMicrophones: () => tracks.filter(({ readyState }) => readyState === 'live').length,
    });
  });
  return () => page.evaluate('openMicrophones()');
}

/** The made-up microphone says nothing that would have to be refined, so its original words come without their last full stop. */
async function changeOriginalWords(page: Page): Promise<void> {
  await page.routeWebSocket(/ws\/dictation/, (client) => {
    const service = client.connectToServer();
    service.onMessage((message) => {
      const response = fromBinary(Response, message as Buffer);
      const { event } = response;
      if (event.case === 'completed') event.value.rawText = event.value.rawText.replace(/\.$/, '');
      client.send(Buffer.from(toBinary(Response, response)));
    });
  });
}

test('what is said while the button is held becomes the note', async ({ page, service, recorder }) => {
  const openMicrophones = await watchMicrophones(page);
  await changeOriginalWords(page);
  // Without an answer there is no dictation, but only until it is asked for again.
  await page.route('**/dictation/capabilities', (route) => route.abort(), { times: 1 });
  const isRefused = page.waitForEvent('requestfailed', (request) => request.url().includes('/dictation/'));
  await page.goto('/');
  await isRefused;
  await page.getByRole('button', { name: 'Text', exact: true }).click();
  const note = page.locator('textarea');
  await note.fill('Page 1:');
  const idle = page.getByRole('button', { name: 'Hold to dictate' });
  const recording = page.getByRole('button', { name: 'Release to finish' });
  const save = page.getByRole('button', { name: 'Save to timeline' });

  await idle.click();
  await expect(page.locator('.pv-toast')).toHaveText('Hold to dictate');

  await idle.hover();
  await page.mouse.down();
  await recording.waitFor();
  await expect(note).toHaveValue(/young man/i);
  await expect(save).toBeDisabled();
  await page.mouse.up();
  await expect.poll(openMicrophones).toBe(0);
  await idle.waitFor();
  await expect(note).toHaveValue(/^Page 1: He was .*\.$/);
  const useOriginal = page.getByRole('button', { name: 'Use original words' });
  const refined = await note.inputValue();
  await note.fill('');
  await expect(useOriginal).toBeHidden();
  // What was typed since stays.
  await note.fill(`${refined} Typed.`);
  await useOriginal.click();
  await expect(note).toHaveValue(/^Page 1: he was .*[a-z] Typed\.$/i);

  // Pulled off the button, it is forgotten.
  await idle.hover();
  await page.mouse.down();
  await recording.waitFor();
  await page.mouse.move(5, 5);
  await idle.waitFor();
  expect(await openMicrophones()).toBe(0);
  await page.mouse.up();

  // As a screen reader presses: without holding.
  await idle.dispatchEvent('click');
  await recording.waitFor();
  await recording.dispatchEvent('click');
  await idle.waitFor();
  expect(await openMicrophones()).toBe(0);

  await idle.focus();
  await page.keyboard.down('Space');
  await recording.waitFor();
  await clientOf(service.origin).orderFaults({ dropSockets: { path: '/api/v1/ws/dictation', code: 1011 } });
  await expect(page.getByText('Voice input was disconnected')).toBeVisible();
  expect(await openMicrophones()).toBe(0);
  await page.keyboard.up('Space');
  await expect(idle).toBeFocused();

  await page.keyboard.down('Space');
  await recording.waitFor();
  await page.getByRole('button', { name: 'Link', exact: true }).dispatchEvent('click');
  await expect.poll(openMicrophones).toBe(0);
  expect(await recorder.recordings()).toEqual([]);
});
