// npx tsx tools/pictures/readme.ts: takes the pictures of README.md from the sample data. The results are committed.
import { writeFile } from 'node:fs/promises';
import { routes } from '../../src/core/routes';
import type { SkinId } from '../../src/core/ui/skinIds';
import { openSampleClient } from './sampleClient';
import { asWebp } from './webp.mjs';

const size = { width: 1280, height: 800 };
/**
 * The order here is the order in the sheet: six looks fill two rows of three.
 */
const shownSkins: [SkinId, 'light' | 'dark'][] = [
  ['country', 'light'],
  ['dunhuang', 'light'],
  ['fruitfizz', 'light'],
  ['cyber', 'dark'],
  ['ink', 'light'],
  ['pixfarm', 'light'],
];

const client = await openSampleClient(size);
const { moments, conference } = client.sample;

// These two come before the tiles, because `setLook` holds for every later picture and would
// change their look.
await keep(
  'live',
  await client.pictureOf(routes.conferenceSession(conference.slug, conference.liveSessionId)),
);
await keep('minutes', await client.pictureOf(routes.moment(moments.workshop)));
await keep('skins', await tiles(shownSkins));

await client.close();

/** The record page in each of these looks, three beside each other. */
async function tiles(looks: typeof shownSkins): Promise<Buffer> {
  const pictures: string[] = [];
  // One after the other, since all looks share the client's one page.
  for (const look of looks) {
    await client.setLook(...look);
    pictures.push((await client.pictureOf(routes.record)).toString('base64'));
  }
  // A page of its own, with the pictures inside as data URLs, so it has to fetch nothing.
  const sheet = await client.browser.newPage({ viewport: size });
  await sheet.setContent(`<!doctype html><style>
    body { display: grid; grid-template-columns: repeat(3, 1fr); gap: 8px; margin: 0 }
    img { width: 100%; border-radius: 8px }
  </style>${pictures.map((picture) => `<img src="data:image/png;base64,${picture}">`).join('')}`);
  // Takes the body, not the window: each tile is about 421 by 263, so two rows are some 535 high
  // instead of 800. The gaps and round corners stay transparent.
  return sheet.locator('body').screenshot({ omitBackground: true });
}

async function keep(name: string, picture: Buffer): Promise<void> {
  await writeFile(`docs/${name}.webp`, await asWebp(client.page, picture, 0.85));
}
