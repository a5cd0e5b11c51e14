// A service, a browser whose microphone speaks, and pages that record under observation.
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { chromium, type Browser, type BrowserContext, type Page } from '@playwright/test';
import { startService, type RunningService } from '../../service/service';
import { readSettings } from '../../service/settings';
import {
  buildClient,
  recordingsOf,
  speakingBrowser,
  writeMicrophone,
  writeSpeech,
} from '../support/equipment';
import { accessTokenOf, createAccount, signIn } from '../support/service';
import { longTaskMs, loudness, pauseMs, watchRecorder } from './watcher';

/** On a machine with much else to do. */
const patienceMs = 120_000;

export interface Studio {
  browser: Browser;
  service: RunningService;
  /** A new user, signed in in a browser of his own. */
  enter(): Promise<Visitor>;
}

export interface Visitor {
  context: BrowserContext;
  /** On the page where one records. */
  page: Page;
  accessToken: string;
}

/**
 * @param microphone what it hears, again and again; a short reading unless given
 * @param segmentSeconds of the recordings; the usual minute unless given
 */
export async function withStudio<Result>(
  { microphone, segmentSeconds }: { microphone?: Int16Array; segmentSeconds?: number },
  work: (studio: Studio) => Promise<Result>,
): Promise<Result> {
  const folder = await mkdtemp(path.join(tmpdir(), 'parlevo-bench-'));
  const clientFolder = path.join(folder, 'client');
  await buildClient(clientFolder, segmentSeconds);
  await (microphone ? writeMicrophone(folder, microphone) : writeSpeech(folder));
  const settings = { ...readSettings({}), port: 0, dataFolder: path.join(folder, 'data'), clientFolder };
  const service = await startService(settings, { print: () => {} });
  const browser = await chromium.launch(speakingBrowser(folder));
  try {
    return await work({
      browser,
      service,
      async enter() {
        // The recordings' own code is imported into the page for some measures.
        const context = await browser.newContext({
          baseURL: service.origin,
          locale: 'en-GB',
          bypassCSP: true,
        });
        context.setDefaultTimeout(patienceMs);
        // The programs that strip the types off this file leave calls of it behind.
        await context.addInitScript('globalThis.__name = (named) => named');
        await context.addInitScript(watchRecorder, { loudness, pauseMs, longTaskMs });
        const account = await createAccount(service);
        const page = await context.newPage();
        await signIn(page, account);
        await page.goto('/');
        await page.getByRole('button', { name: 'Start recording' }).waitFor();
        return { context, page, accessToken: await accessTokenOf(service, account) };
      },
    });
  } finally {
    await browser.close();
    await service.close();
    await rm(folder, { recursive: true, force: true });
  }
}

/** Addresses of the sound of all moments that have any, newest first. */
export async function soundsOf(
  { service }: Studio,
  { accessToken }: Pick<Visitor, 'accessToken'>,
): Promise<string[]> {
  return (await recordingsOf(service, accessToken)).flatMap(({ address }) => address ?? []);
}

let downloads = 0;

export async function download({ service }: Studio, address: string): Promise<string> {
  const file = path.join(service.settings.dataFolder, `download-${++downloads}.webm`);
  const answer = await fetch(new URL(address, service.origin));
  await writeFile(file, Buffer.from(await answer.arrayBuffer()));
  return file;
}
