// node tools/pictures/render.mjs: turns the drawings of this folder into the pictures that the client shows.
// The results are committed; run it again after changing a drawing.
import fs from 'node:fs';
import { chromium } from '@playwright/test';
import { chromiumPath } from '../chromium.mjs';
import { asWebp } from './webp.mjs';

/**
 * Without `height` a picture is square. `look` is a class set on the drawing, so `hall.svg` gives
 * two pictures.
 */
const pictures = [
  { drawing: 'parlevo.svg', size: 128, file: 'products/parlevo.png' },
  { drawing: 'lisbora.svg', size: 128, file: 'products/lisbora.png' },
  { drawing: 'og-cover.svg', size: 1024, file: 'og-cover.png' },
  { drawing: 'hall.svg', size: 1600, height: 900, file: 'landing/hall.webp' },
  { drawing: 'hall.svg', look: 'day', size: 1600, height: 900, file: 'landing/hall-light.webp' },
];

const interFile = 'node_modules/@fontsource-variable/inter/files/inter-latin-wght-normal.woff2';
/**
 * Put into the page as data, because a page filled by `setContent` has no address from which a
 * relative path could load.
 */
const interFont = `data:font/woff2;base64,${fs.readFileSync(interFile, 'base64')}`;

const browser = await chromium.launch({ executablePath: chromiumPath() });
const page = await browser.newPage();
for (const { drawing, look = '', size, height = size, file } of pictures) {
  const svg = fs.readFileSync(new URL(drawing, import.meta.url), 'utf8');
  // The window decides the size of the picture, as the drawing is stretched to its full width.
  await page.setViewportSize({ width: size, height });
  await page.setContent(`<style>
    @font-face { font-family: Inter; font-weight: 100 900; src: url(${interFont}) }
    body { margin: 0 } svg { display: block; width: 100vw }
  </style>${svg}`);
  // Otherwise the text could be drawn in a fallback font.
  await page.evaluate(() => document.fonts.ready);
  // Must follow `setContent`, which replaces the whole document and with it the class of the
  // drawing before.
  if (look) await page.evaluate((name) => document.querySelector('svg').classList.add(name), look);
  const picture = await page.screenshot({ omitBackground: true });
  // The screenshot is already a PNG, so only `.webp` files are converted.
  fs.writeFileSync(`public/${file}`, file.endsWith('.webp') ? await asWebp(page, picture) : picture);
}
await browser.close();
