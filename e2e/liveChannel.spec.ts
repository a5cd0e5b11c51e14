// Speech on its way to the service and back as text, over a line that breaks.
import { clientOf } from '../service/testing';
import { expect, test as withService } from './support/service';
import { importInTab, serveSources } from './support/sources';

declare global {
  interface Window {
    live: typeof import('./support/liveInTab');
    speech: Awaited<ReturnType<typeof import('./support/liveInTab').speak>>;
  }
}

const test = withService.extend<object, { sources: string }>({
  sources: [
    async ({ service }, provide) => {
      const sources = await serveSources(service.origin);
      await provide(sources.origin);
      await sources.close();
    },
    { scope: 'worker' },
  ],
  baseURL: ({ sources }, provide) => provide(sources),
});

test('a connection that breaks and a session that gets lost cost no word, and none comes twice', async ({
  page,
  account: _account,
  service,
}) => {
  await page.goto('/info');
  await importInTab(page, '/e2e/support/liveInTab.ts', 'live');
  const { orderFaults } = clientOf(service.origin);
  const state = () => page.evaluate(() => window.speech.state());
  const spoken = (seconds: number) =>
    page.waitForFunction((least) => window.speech.state().spokenSec > least, seconds);
  const breakOff = () => orderFaults({ dropSockets: { path: '/api/v1/ws/realtime/', code: 1006 } });

  // "He was not an ill disposed young man", a pause, "He might even have been made amiable himself".
  await page.evaluate(async () => {
    window.speech = await window.live.speak('/service/speech/fixtures/reading.webm');
  });
  await spoken(2);
  await breakOff();
  await expect.poll(async () => (await state()).lines.length).toBeGreaterThan(0);
  await spoken(5.5);
  await orderFaults({ next: { 'live-not-resumable': 1 } });
  await breakOff();
  await spoken(8.5);
  // Whoever stops while the connection is lost isn't kept waiting for the last words.
  await expect.poll(async () => (await state()).status).toBe('live');
  const { momentId, transcriptPreview } = await page.evaluate(() => window.speech.stop());

  expect(transcriptPreview).toMatch(/^\S*\s?he was not an/i);
  expect(transcriptPreview.match(/he was not an/gi)).toHaveLength(1);
  expect(transcriptPreview.match(/he might even have been made/gi)).toHaveLength(1);
  const { moments, errors, isSoundLost } = await state();
  expect(moments).toEqual([momentId]);
  expect(errors).toEqual([]);
  expect(isSoundLost).toBe(false);
});
