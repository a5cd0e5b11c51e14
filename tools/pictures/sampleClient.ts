// The client as it was built, with sample data: for pictures of its pages.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { chromium, type Browser, type Page, type ViewportSize } from '@playwright/test';
import { startSession } from '../../e2e/support/service';
import { fillWithSampleData, type SampleData } from '../../service/demo/demo';
import { startService } from '../../service/service';
import { readSettings } from '../../service/settings';
import type { SkinId } from '../../src/core/ui/skinIds';
import { pageLaunch } from '../chromium.mjs';
import { buildClient } from '../machine.mjs';

interface SampleClient {
  sample: SampleData;
  browser: Browser;
  page: Page;
  /** From then on. */
  setLook(skin: SkinId, appearance: 'light' | 'dark'): Promise<void>;
  /**
   * The address is a path, resolved against the origin of the service.
   */
  pictureOf(address: string): Promise<Buffer>;
  close(): Promise<void>;
}

/**
 * The caller must call `close` at the end, or the browser, the service and the temporary folder
 * remain.
 */
export async function openSampleClient(viewport: ViewportSize): Promise<SampleClient> {
  buildClient();
  const dataFolder = await mkdtemp(path.join(tmpdir(), 'parlevo-pictures-'));
  let sample: SampleData | undefined;
  // Port 0 lets the system choose a free port, so the address is known only from `service.origin`.
  // `sample` is set inside `fill`, and the `!` below relies on that having finished when the
  // service has started.
  const service = await startService(
    { ...readSettings({}), dataFolder, port: 0 },
    { print: () => {}, fill: async (prepared) => (sample = await fillWithSampleData(prepared)) },
  );
  const browser = await chromium.launch(pageLaunch);
  const page = await browser.newPage({ viewport, reducedMotion: 'reduce', baseURL: service.origin });
  page.setDefaultTimeout(120_000);
  // The session belongs to this page's context. A page opened with `browser.newPage` has its own
  // and doesn't share it.
  await startSession(page.context(), service, sample!.userId);
  return {
    sample: sample!,
    browser,
    page,
    async setLook(skin, appearance) {
      const look = { 'parlevo.skin': skin, 'parlevo.appearance': appearance };
      // Runs at each navigation before the page's own scripts, so the look shows from the next
      // `pictureOf` on, not in a page already open.
      await page.addInitScript((stored) => Object.assign(localStorage, stored), look);
    },
    async pictureOf(address) {
      await page.goto(address);
      await page.locator('main h2').first().waitFor();
      await page.waitForLoadState('networkidle');
      return page.screenshot();
    },
    async close() {
      // The browser goes first, then the service it talks to, and last the folder with the
      // service's data.
      await browser.close();
      await service.close();
      await rm(dataFolder, { recursive: true, force: true });
    },
  };
}
