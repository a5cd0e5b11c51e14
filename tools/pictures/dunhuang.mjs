// node tools/pictures/dunhuang.mjs: draws the pictures of the Dunhuang skin into public/skins/dunhuang. Its ornaments repeat
// around a centre or along an edge, so a few lines here say more than thousands of coordinates. The results are committed.
import fs from 'node:fs';
import { chromium } from '@playwright/test';
import { chromiumPath } from '../chromium.mjs';
import { murals } from './dunhuangMurals.mjs';

const folder = 'public/skins/dunhuang';
fs.mkdirSync(folder, { recursive: true });

// Masks: only what is opaque counts, the skin gives the colour.
const line = 'fill="none" stroke="#000" stroke-linecap="round" stroke-linejoin="round"';
save('mandala.svg', svg(620, 620, `<g ${line} stroke-width="1.5">${mandala()}</g>`));

save('buddhas.svg', svg(80, 94, `<g ${line} stroke-width="1.3">${seatedBuddha()}</g>`));
for (const [place, turn] of Object.entries({
  'top-left': 0,
  'top-right': 90,
  'bottom-right': 180,
  'bottom-left': 270,
}))
  save(
    `corner-${place}.svg`,
    svg(30, 30, `<g ${line} stroke-width="1.2" transform="rotate(${turn} 15 15)">${corner()}</g>`),
  );
// Gold leaf and paint look the same by day and by night.
save('halo.svg', svg(380, 380, halo().replaceAll('#000', '#e3b25a')));
save('band.svg', svg(14, 64, band()));

const browser = await chromium.launch({ executablePath: chromiumPath() });
const page = await browser.newPage();
await page.addScriptTag({ content: `${crackle} ${grain} ${plaster} ${asWebp}` });
await saveTexture('crackle', 360, 22);
await saveTexture('grain', 140);
await saveTexture('plaster', 320, 240);
for (const [name, drawing] of Object.entries(murals)) await saveMural(name, drawing);
await browser.close();

function save(name, content) {
  fs.writeFileSync(`${folder}/${name}`, content);
}

function svg(width, height, content) {
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${content}</svg>\n`;
}

/** Copies of a figure that points up, around the centre. */
function around(centre, count, figure, offset = 0) {
  return Array.from(
    { length: count },
    (_, index) =>
      `<g transform="rotate(${round(((index + offset) * 360) / count)} ${centre} ${centre})">${figure}</g>`,
  ).join('');
}

function round(value) {
  return Math.round(value * 100) / 100;
}

/** A lotus petal between two radii, with a second outline inside. */
function petal(centre, inner, outer, width) {
  const at = (share) => centre - inner - (outer - inner) * share;
  const outline = (half, from, to) =>
    `M${centre} ${round(at(from))}C${centre - half} ${round(at(from + 0.18))} ${centre - half} ${round(at(0.66))} ${centre} ${round(at(to))}C${centre + half} ${round(at(0.66))} ${centre + half} ${round(at(from + 0.18))} ${centre} ${round(at(from))}Z`;
  return `<path d="${outline(width, 0, 1)}${outline(width * 0.5, 0.2, 0.78)}"/>`;
}

function ring(centre, radius, more = '') {
  return `<circle cx="${centre}" cy="${centre}" r="${radius}" ${more}/>`;
}

/** Beads on a circle: a dashed line whose dashes have no length. */
function beads(centre, radius, count, width) {
  const step = round((2 * Math.PI * radius) / count);
  return ring(centre, radius, `stroke-width="${width}" stroke-dasharray="0 ${step}"`);
}

function mandala() {
  const c = 310;
  const cloud = `<path d="M${c - 24} ${c - 222}c0-13 17-15 20-3 1-13 16-17 22-7 9-4 16 6 8 14M${c - 14} ${c - 221}a4.5 4.5 0 1 1 6 3M${c + 8} ${c - 223}a5.5 5.5 0 1 1 6 5"/>`;
  return [
    ring(c, 304),
    ring(c, 288),
    beads(c, 296, 72, 6),
    around(c, 32, petal(c, 254, 287, 27)),
    ring(c, 252),
    around(c, 18, cloud),
    ring(c, 208),
    around(c, 16, petal(c, 146, 196, 36)),
    around(c, 16, petalTip(c, 176, 207, 20), 0.5),
    ring(c, 144),
    beads(c, 137, 44, 5),
    ring(c, 130),
    around(c, 8, petal(c, 58, 118, 44)),
    around(c, 8, petalTip(c, 96, 129, 24), 0.5),
    ring(c, 56),
    around(c, 8, petal(c, 18, 54, 19)),
    ring(c, 16),
    ring(c, 6),
  ].join('');
}

/** What is seen of a petal behind two others. */
function petalTip(centre, from, to, half) {
  return `<path d="M${centre - half} ${centre - from}C${centre - half + 2} ${centre - to + 12} ${centre - 6} ${centre - to + 6} ${centre} ${centre - to}C${centre + 6} ${centre - to + 6} ${centre + half - 2} ${centre - to + 12} ${centre + half} ${centre - from}"/>`;
}

/** The flames around a painted saint: tongues that lean with the turn, beads, and a ring of petals. */
function halo() {
  const c = 190;
  const tongue = (size) =>
    `<path transform="translate(${c} ${c - 119}) scale(${size})" d="M-19 2C-25-20-6-28 0-42 4-53 12-62 25-66 18-54 23-44 22-32 21-18 15-8 15 2Z"/>`;
  const flames = around(c, 20, `${tongue(1)}${tongue(0.52)}`);
  const sparks = around(c, 20, `<path d="M${c + 4} ${c - 168}c-7-6-2-12 4-16 0 6 4 11-4 16Z"/>`, 0.5);
  return [
    `<g fill="#000" fill-opacity="0.42">${flames}</g><g ${line} stroke-width="1.5">${flames}</g>`,
    `<g fill="#000" fill-opacity="0.7">${sparks}</g>`,
    `<g ${line} stroke-width="1.6">${ring(c, 117)}${ring(c, 91)}${around(c, 24, petal(c, 93, 116, 15))}${beads(c, 83, 44, 4.4)}</g>`,
  ].join('');
}

/** One of a thousand: head in a halo, robe, crossed legs, on a lotus. */
function seatedBuddha() {
  return [
    '<path d="M40 8c15 0 25 12 25 27 0 14-5 25-11 32M40 8c-15 0-25 12-25 27 0 14 5 25 11 32"/>',
    '<circle cx="40" cy="26" r="12.5"/><path d="M34 25.5a6 7 0 1 0 12 0 6 6.6 0 0 0-12 0ZM36.6 19.6a3.5 3 0 0 1 6.8 0"/>',
    '<path d="M35 37c-9 2-13 9-14 21M45 37c9 2 13 9 14 21M36 38c1 7 8 11 13 20M44 38c-.6 3-2 5-4 7"/>',
    '<path d="M31 55c5 4 13 4 18 0M20 66c-5-5 1-10 8-8 8 2 16 2 24 0 7-2 13 3 8 8-10 5-30 5-40 0Z"/>',
    '<path d="M16 72c6 10 42 10 48 0M22 77c0 6 6 8 9 3M31 80c2 6 8 6 9 1 1 5 7 5 9-1M49 80c3 5 9 3 9-3"/>',
  ].join('');
}

/** A quarter of a flower in the corner. What lies further in stays free for the card's text. */
function corner() {
  const leaves = [18, 45, 72].map(
    (turn) => `<path transform="rotate(${turn - 45} 1 1)" d="M6 6c6-1 8.5 2 9.5 9.5C8 14.5 5 12 6 6Z"/>`,
  );
  return `<path d="M1 29V4a3 3 0 0 1 3-3H29M5.5 1a4.5 4.5 0 0 1-4.5 4.5"/>${leaves.join('')}<path d="M5.5 24h.01M24 5.5h.01" stroke-width="2.2"/>`;
}

/** The painted edge of a wall: half flowers in turn from both sides, between strings of pearls. */
function band() {
  const flower = (y, colours) =>
    [10, 7, 4, 1.8]
      .map((radius, index) => `<circle cx="0" cy="${y}" r="${radius}" fill="${colours[index]}"/>`)
      .join('');
  const day = ['#3e806a', '#f4e8d2', '#a82d22', '#e3b25a'];
  const night = ['#2e4860', '#f4e8d2', '#96582a', '#e3b25a'];
  return [
    '<path fill="#5a2a1c" d="M0 0h14v64H0z"/>',
    `<svg x="2.5" width="9" height="64">${flower(16, day)}<g transform="translate(9 0)">${flower(0, night)}${flower(32, night)}${flower(64, night)}</g>${flower(48, day)}</svg>`,
    '<path fill="none" stroke="#f0d9a8" stroke-width="1.7" stroke-linecap="round" stroke-dasharray="0 4" d="M1.2 2v62M12.8 2v62"/>',
  ].join('');
}

async function saveTexture(name, ...sizes) {
  const picture = await page.evaluate(
    ([name, sizes]) => {
      const texture = window[name](...sizes);
      return window.asWebp(texture.width, texture.height, (canvas) => canvas.putImageData(texture, 0, 0));
    },
    [name, sizes],
  );
  save(`${name}.webp`, Buffer.from(picture, 'base64'));
}

async function saveMural(name, drawing) {
  const picture = await page.evaluate(
    async (source) => {
      const image = new Image();
      image.src = source;
      await image.decode();
      return window.asWebp(520, 1170, (canvas) => {
        canvas.drawImage(image, 0, 0, 520, 1170);
        // Old paint has flaked off along the cracks.
        const flakes = new OffscreenCanvas(360, 360);
        flakes.getContext('2d').putImageData(window.crackle(360, 60, 1.8), 0, 0);
        canvas.globalCompositeOperation = 'destination-out';
        canvas.fillStyle = canvas.createPattern(flakes, 'repeat');
        canvas.fillRect(0, 0, 520, 1170);
      });
    },
    `data:image/svg+xml;base64,${Buffer.from(drawing).toString('base64')}`,
  );
  save(`${name}.webp`, Buffer.from(picture, 'base64'));
}

// What follows runs in the browser.

function asWebp(width, height, draw) {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  draw(canvas.getContext('2d'));
  return canvas.toDataURL('image/webp', 0.6).split(',')[1];
}

/** Fine cracks: where two of the scattered points are equally near. The tile wraps. */
function crackle(size, count, thickness = 1) {
  let seed = 7;
  const random = () => (seed = (seed * 16807) % 2147483647) / 2147483647;
  const points = Array.from({ length: count }, () => [random() * size, random() * size]);
  const image = new ImageData(size, size);
  const wave = (value, turns) => Math.sin((value / size) * turns * 2 * Math.PI);
  for (let y = 0; y < size; y++)
    for (let x = 0; x < size; x++) {
      const px = x + 5 * wave(y, 5) + 2 * wave(x + y, 11);
      const py = y + 5 * wave(x, 4) + 2 * wave(x - y, 13);
      let [first, second] = [Infinity, Infinity];
      for (const [qx, qy] of points) {
        const dx = Math.abs(px - qx) % size;
        const dy = Math.abs(py - qy) % size;
        const distance = Math.hypot(Math.min(dx, size - dx), Math.min(dy, size - dy));
        if (distance < first) [first, second] = [distance, first];
        else if (distance < second) second = distance;
      }
      const strength = Math.max(0, 1 - (second - first) / (1.2 * thickness));
      image.data.set([150, 88, 34, 255 * strength * (thickness > 1 ? 0.9 : 0.13)], 4 * (y * size + x));
    }
  return image;
}

function grain(size) {
  const image = new ImageData(size, size);
  for (let index = 0; index < size * size; index++) {
    const shade = Math.random() < 0.5 ? 20 : 255;
    image.data.set([shade, shade, shade, 25 * Math.floor(8 * Math.random() ** 2)], 4 * index);
  }
  return image;
}

/** Clay under the paint: noise in ever finer grids, each of which closes on itself. */
function plaster(width, height) {
  const image = new ImageData(width, height);
  const grids = [20, 40, 80].map((columns, index) => {
    const rows = (columns * 3) / 4;
    const values = Array.from({ length: columns * rows }, Math.random);
    const smooth = (t) => t * t * (3 - 2 * t);
    return (x, y) => {
      const [column, row] = [(x / width) * columns, (y / height) * rows];
      const [left, top] = [Math.floor(column), Math.floor(row)];
      const [across, down] = [smooth(column - left), smooth(row - top)];
      const at = (dx, dy) => values[((top + dy) % rows) * columns + ((left + dx) % columns)];
      const upper = at(0, 0) + (at(1, 0) - at(0, 0)) * across;
      const lower = at(0, 1) + (at(1, 1) - at(0, 1)) * across;
      return (upper + (lower - upper) * down - 0.5) / (1 + 0.5 * index);
    };
  });
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) {
      const height = grids.reduce((sum, grid) => sum + grid(x, y), 0);
      const shade = height > 0 ? [255, 246, 226] : [84, 50, 24];
      image.data.set([...shade, 24 * Math.min(10, Math.round(10 * Math.abs(height)))], 4 * (y * width + x));
    }
  return image;
}
