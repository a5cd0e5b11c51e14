// node tools/pictures/pumko.mjs: turns the drawing of the ginger cat into the pictures that his skin shows. The results are
// committed; run it again after changing the drawing.
import fs from 'node:fs';
import { chromium } from '@playwright/test';
import { chromiumPath } from '../chromium.mjs';

/** Four times as large as he ever sits on a page. */
const size = 720;

/** By what he does there; the drawing has a class for each. */
const pictures = { waving: 'pumko', listening: 'listening', sleeping: 'sleeping' };

const drawing = fs.readFileSync(new URL('pumko.svg', import.meta.url), 'utf8');
const browser = await chromium.launch({ executablePath: chromiumPath() });
const page = await browser.newPage();
for (const [pose, name] of Object.entries(pictures)) {
  const posed = Buffer.from(drawing.replace('<svg', `<svg class="${pose}"`)).toString('base64');
  for (const format of ['webp', 'png']) {
    const address = await page.evaluate(
      async ({ source, size, format }) => {
        const image = new Image(size, size);
        image.src = source;
        await image.decode();
        const canvas = Object.assign(document.createElement('canvas'), { width: size, height: size });
        canvas.getContext('2d').drawImage(image, 0, 0, size, size);
        return canvas.toDataURL(`image/${format}`, 0.86);
      },
      { source: `data:image/svg+xml;base64,${posed}`, size, format },
    );
    fs.writeFileSync(
      `public/skins/pumko/mascot/${name}.${format}`,
      Buffer.from(address.split(',')[1], 'base64'),
    );
  }
}
await browser.close();
