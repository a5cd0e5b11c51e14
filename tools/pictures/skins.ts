// npx tsx tools/pictures/skins.ts: takes the small picture of each skin that the settings show. The results are committed.
import { mkdir, writeFile } from 'node:fs/promises';
import { routes } from '../../src/core/routes';
import { skinList } from '../../src/skins/registry';
import { openSampleClient } from './sampleClient';
import { asWebp } from './webp.mjs';

const client = await openSampleClient({ width: 1120, height: 700 });
/** Twice as large as on the page. */
const sheet = await client.browser.newPage({ viewport: { width: 512, height: 320 } });

for (const { id, appearances } of skinList) {
  const pictures: string[] = [];
  for (const appearance of appearances) {
    await client.setLook(id, appearance);
    pictures.push((await client.pictureOf(routes.record)).toString('base64'));
  }
  // By day, and from a slanting line on by night.
  await sheet.setContent(`<!doctype html><style>
    body { margin: 0 }
    img { position: absolute; width: 100% }
    img + img { clip-path: polygon(64% 0, 100% 0, 100% 100%, 48% 100%) }
  </style>${pictures.map((picture) => `<img src="data:image/png;base64,${picture}">`).join('')}`);
  await mkdir(`public/skins/${id}`, { recursive: true });
  await writeFile(`public/skins/${id}/preview.webp`, await asWebp(sheet, await sheet.screenshot(), 0.8));
}

await client.close();
