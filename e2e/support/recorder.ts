// A page that records: with a microphone that speaks, and segments of two seconds, so that a test needn't talk for minutes.
//
//   test('…', async ({ recorder, page }) => { await recorder.record(5); await recorder.stop(); … });
import path from 'node:path';
import type { BrowserContext, Page } from '@playwright/test';
import { startService, type RunningService } from '../../service/service';
import {
  recordingsOf,
  speakingBrowser,
  startRecording,
  stopRecording,
  type ArrivedRecording,
} from './equipment';
import { accessTokenOf, expect, test as withService, type Account } from './service';

export { expect } from './service';

/** The folder with the client and the speech, made before the first test. */
const equipment = () => process.env.PARLEVO_TEST_EQUIPMENT!;

export interface Recorder {
  /** Speaks for so long; the recording goes on. */
  record(seconds: number, on?: Page): Promise<void>;
  /** Goes on speaking until the clock shows so many seconds. */
  speakUntil(seconds: number, on?: Page): Promise<void>;
  /** Presses stop; what becomes of the recording shows later. */
  stop(on?: Page): Promise<void>;
  /** What the account has in the service. */
  recordings(of?: Account): Promise<ArrivedRecording[]>;
  /** One moment has all that was said, and no other moment came with it. */
  expectOne(leastSeconds: number, of?: Account): Promise<ArrivedRecording>;
}

interface TestFixtures {
  recorder: Recorder;
}

interface WorkerFixtures {
  /** Ends the service, as on a restart of its machine. Answers what starts it again, on the same data and address. */
  takeServiceAway: () => Promise<() => Promise<void>>;
}

export const test = withService.extend<TestFixtures, WorkerFixtures>({
  serviceSettings: [
    // oxlint-disable-next-line no-empty-pattern
    ({}, provide) => provide({ clientFolder: path.join(equipment(), 'client') }),
    { scope: 'worker' },
  ],

  takeServiceAway: [
    async ({ service }, provide) => {
      let running: RunningService = service;
      await provide(async () => {
        await running.close();
        return async () => {
          const settings = { ...service.settings, port: Number(new URL(service.origin).port) };
          running = await startService(settings, { print: () => {} });
        };
      });
      await running.close();
    },
    { scope: 'worker' },
  ],

  // oxlint-disable-next-line no-empty-pattern
  launchOptions: [({}, provide) => provide(speakingBrowser(equipment())), { scope: 'worker' }],

  recorder: async ({ page, service, account }, provide) => {
    const tokens = new Map<Account, Promise<string>>();
    const tokenOf = (of: Account) => {
      const token = tokens.get(of) ?? accessTokenOf(service, of);
      tokens.set(of, token);
      return token;
    };
    const recordings = async (of = account) => recordingsOf(service, await tokenOf(of));
    await provide({
      recordings,
      async record(seconds, on = page) {
        await startRecording(on);
        await speakUntil(seconds, on);
      },
      speakUntil: (seconds, on = page) => speakUntil(seconds, on),
      stop: (on = page) => stopRecording(on),
      async expectOne(leastSeconds, of) {
        await expect
          .poll(async () => (await recordings(of))[0]?.seconds, { timeout: 40_000 })
          .toBeGreaterThanOrEqual(leastSeconds);
        const arrived = await recordings(of);
        expect(arrived).toHaveLength(1);
        return arrived[0]!;
      },
    });
  },
});

async function speakUntil(seconds: number, page: Page): Promise<void> {
  await expect.poll(() => elapsed(page), { timeout: (seconds + 20) * 1000 }).toBeGreaterThanOrEqual(seconds);
}

async function elapsed(page: Page): Promise<number> {
  const clock = await page.locator('.pv-live-bar__clock').textContent();
  return (clock ?? '0').split(':').reduce((sum, part) => sum * 60 + Number(part), 0);
}

/** The page's process dies at once: nothing is put away, nothing is said. Answers a page in its place. */
export async function killPage(page: Page, context: BrowserContext): Promise<Page> {
  const next = await context.newPage();
  await page.goto('chrome://crash').catch(() => undefined);
  await page.close();
  return next;
}

/**
 * The browser has no room left for what is kept in this store.
 * @param afterMs since something was first kept there
 * @param refusals after so many there is room again
 */
export async function fillDisk(
  page: Page,
  store: 'parts' | 'segments' | 'recording-jobs',
  // The page gets it as JSON, which has no Infinity.
  { afterMs = 0, refusals = Number.MAX_SAFE_INTEGER } = {},
): Promise<void> {
  await page.addInitScript(
    (disk) => {
      const put = IDBObjectStore.prototype.put;
      let firstPutAt: number | undefined;
      IDBObjectStore.prototype.put = function (...given) {
        if (this.name === disk.store) {
          firstPutAt ??= performance.now();
          if (performance.now() - firstPutAt >= disk.afterMs && disk.refusals-- > 0)
            throw new DOMException('The disk is full', 'QuotaExceededError');
        }
        return put.apply(this, given);
      };
    },
    { store, afterMs, refusals },
  );
}
