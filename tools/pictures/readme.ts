// npx tsx tools/pictures/readme.ts: takes the pictures of README.md from the sample data. The results are committed.
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { chromium } from '@playwright/test';
import { startSession } from '../../e2e/support/service';
import { fillWithSampleData, type SampleData } from '../../service/demo/demo';
import { startService } from '../../service/service';
import { readSettings } from '../../service/settings';
import { routes } from '../../src/core/routes';
import type { SkinId } from '../../src/core/ui/skinIds';
import { pageLaunch } from '../chromium.mjs';
import { buildClient } from '../machine.mjs';
import { asWebp } from './webp.mjs';

const size = { width: 1280, height: 800 };
const shownSkins: [SkinId, 'light' | 'dark'][] = [
  ['country', 'light'],
  ['dunhuang', 'light'],
  ['fruitfizz', 'light'],
  ['cyber', 'dark'],
  ['ink', 'light'],
  ['pixfarm', 'light'],
];

buildClient();
const dataFolder = await mkdtemp(path.join(tmpdir(), 'parlevo-pictures-'));
let sampleData: SampleData | undefined;
const service = await startService(
  { ...readSettings({}), dataFolder, port: 0 },
  { print: () => {}, fill: async (prepared) => (sampleData = await fillWithSampleData(prepared)) },
);
const browser = await chromium.launch(pageLaunch);
const page = await browser.newPage({ viewport: size, reducedMotion: 'reduce', baseURL: service.origin });
const { userId, moments, conference } = sampleData!;
await startSession(page.context(), service, userId);

await keep('live', await pictureOf(routes.conferenceSession(conference.slug, conference.liveSessionId)));
await keep('minutes', await pictureOf(routes.moment(moments.workshop)));
await keep('skins', await tiles(shownSkins));

await browser.close();
await service.close();
await rm(dataFolder, { recursive: true, force: true });

async function pictureOf(address: string): Promise<Buffer> {
  await page.goto(address);
  await page.waitForLoadState('networkidle');
  return page.screenshot();
}

/** The record page in each of these looks, three beside each other. */
async function tiles(looks: typeof shownSkins): Promise<Buffer> {
  const pictures: string[] = [];
  for (const [skin, appearance] of looks) {
    await page.evaluate((look) => Object.assign(localStorage, look), {
      'parlevo.skin': skin,
      'parlevo.appearance': appearance,
    });
    pictures.push((await pictureOf(routes.record)).toString('base64'));
  }
  const sheet = await browser.newPage({ viewport: size, baseURL: service.origin });
  await sheet.setContent(`<!doctype html><style>
    body { display: grid; grid-template-columns: repeat(3, 1fr); gap: 8px; margin: 0 }
    img { width: 100%; border-radius: 8px }
  </style>${pictures.map((picture) => `<img src="data:image/png;base64,${picture}">`).join('')}`);
  return sheet.locator('body').screenshot({ omitBackground: true });
}

async function keep(name: string, picture: Buffer): Promise<void> {
  await writeFile(`docs/${name}.webp`, await asWebp(page, picture, 0.85));
}
