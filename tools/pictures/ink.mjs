// node tools/pictures/ink.mjs: paints the pictures of the ink skin into public/skins/ink: mountains in mist, the fibres of
// rice paper, a sheet's torn edge and a stroke of a half-dry brush. Chance, but the same at every run. The results are committed.
import fs from 'node:fs';
import { chromium } from '@playwright/test';
import { chromiumPath } from '../chromium.mjs';

/**
 * Relative to the current directory, so start the script from the root of the project.
 */
const folder = 'public/skins/ink';
fs.mkdirSync(folder, { recursive: true });

// These four need only hoisted functions. The landscape is different: `range` reads `width` and
// `height`, so it cannot be drawn before those constants are set.
save('fibres.svg', svg(420, 420, fibres()));
save('stroke.svg', svg(480, 96, dryStroke()));
// Colours are given as three numbers without `rgb()`, since `tornEdge` adds its own opacity to
// them.
save('edge-day.svg', svg(640, 640, tornEdge('251 250 245', '190 180 160')));
save('edge-night.svg', svg(640, 640, tornEdge('40 41 39', '92 92 86')));

const width = 2400;
const height = 760;
/**
 * A real browser is needed twice: to render the SVG filters and to encode the result as WebP.
 */
const browser = await chromium.launch({ executablePath: chromiumPath() });
const page = await browser.newPage({ viewport: { width, height } });
await page.setContent(
  `<style>body { margin: 0 } svg { display: block }</style>${svg(width, height, landscape())}`,
);
/**
 * Leaves the page transparent, so the picture holds only ink and takes on the colour of whatever
 * lies behind it.
 */
const picture = await page.screenshot({ omitBackground: true });
/**
 * This function runs inside the page and sees nothing of this module, which is why the picture is
 * handed over as a data URL. The way back carries plain values, so the bytes return as an ordinary
 * array.
 */
const webp = await page.evaluate(
  async (source) => {
    const image = new Image();
    image.src = source;
    await image.decode();
    // A wash has nothing fine to lose.
    const canvas = new OffscreenCanvas(image.width * 0.75, image.height * 0.75);
    // Scaled to three quarters, 1800 by 570.
    canvas.getContext('2d').drawImage(image, 0, 0, canvas.width, canvas.height);
    const file = await canvas.convertToBlob({ type: 'image/webp', quality: 0.6 });
    return Array.from(new Uint8Array(await file.arrayBuffer()));
  },
  `data:image/png;base64,${picture.toString('base64')}`,
);
fs.writeFileSync(`${folder}/mountains.webp`, Buffer.from(webp));
// Otherwise the browser process would stay behind.
await browser.close();

function save(name, content) {
  fs.writeFileSync(`${folder}/${name}`, content);
}

function svg(across, down, content) {
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${across}" height="${down}" viewBox="0 0 ${across} ${down}">${content}</svg>\n`;
}

/** Numbers from 0 to 1 that look like chance. */
function chance(seed) {
  // Each generator has its own state, so a change in one drawing leaves the others as they were.
  // The arithmetic stays within 32 bits; `>>> 0` makes the result unsigned, so 0 can come out but
  // 1 cannot.
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** A rough line from -1 to 1 that comes back to its start after `period`. */
function roughness(seed, period, octaves) {
  // The shifts are drawn once, here, so the returned function gives the same value for the same x.
  // `turns` must be whole numbers, or the line would not meet its start after a period. The
  // strengths add up: the result can come close to their sum, 31.8 for the mountains.
  const next = chance(seed);
  const waves = octaves.map(([turns, strength]) => [turns, strength, next() * 2 * Math.PI]);
  return (x) =>
    waves.reduce(
      (sum, [turns, strength, shift]) =>
        sum + strength * Math.sin((2 * Math.PI * turns * x) / period + shift),
      0,
    );
}

function path(points) {
  // Leaves the line open; a caller that wants a closed shape adds the Z. The plus sign drops a
  // trailing ".0".
  return `M${points.map(([x, y]) => `${+x.toFixed(1)} ${+y.toFixed(1)}`).join('L')}`;
}

/** Far mountains are pale and near ones dark; each is wet at its ridge and dissolves into the mist below. */
function landscape() {
  // Each peak is [centre, height, width], `foot` is the ground line and `ink` the opacity of the
  // whole range. Later ranges are painted over earlier ones, so the order runs from far to near.
  // The filters are defined once below, and `range` refers to them by id.
  const ranges = [
    { seed: 5, foot: 560, ink: 0.2, peaks: [[260, 250, 210], [560, 170, 170], [1330, 330, 230], [1620, 220, 200], [2240, 260, 240]] },
    { seed: 12, foot: 640, ink: 0.34, peaks: [[60, 300, 190], [400, 190, 150], [1080, 160, 210], [1850, 330, 170], [2060, 250, 150]] },
    { seed: 31, foot: 735, ink: 0.62, peaks: [[-20, 240, 190], [215, 330, 105], [345, 210, 120], [640, 70, 160], [1640, 120, 180], [2130, 270, 130], [2330, 390, 130]] },
  ]; // prettier-ignore
  return `
    <filter id="wash" x="-5%" y="-10%" width="110%" height="120%" color-interpolation-filters="sRGB">
      <feTurbulence type="fractalNoise" baseFrequency="0.012 0.02" numOctaves="5" seed="7" result="flow"/>
      <feDisplacementMap in="SourceGraphic" in2="flow" scale="26" xChannelSelector="R" yChannelSelector="G" result="bled"/>
      <feTurbulence type="fractalNoise" baseFrequency="0.009 0.014" numOctaves="6" seed="3"/>
      <feColorMatrix values="0 0 0 0 0  0 0 0 0 0  0 0 0 0 0  2.6 0 0 0 -0.45" result="pools"/>
      <feComposite in="bled" in2="pools" operator="arithmetic" k1="0.62" k2="0.5"/>
    </filter>
    <filter id="soft"><feGaussianBlur stdDeviation="14"/></filter>
    <filter id="softer"><feGaussianBlur stdDeviation="34"/></filter>
    ${ranges.map(range).join('')}
    ${boat(1120, 690)}
    ${birds()}`;
}

/**
 * Its index makes the ids of clip, gradient and mask unique within the one SVG.
 */
function range({ seed, foot, ink, peaks }, index) {
  const rough = roughness(seed, width, [
    [9, 10], [17, 8], [31, 6], [57, 4], [103, 2.4], [191, 1.4],
  ]); // prettier-ignore
  const heightAt = (x) =>
    Math.max(...peaks.map(([at, tall, wide]) => tall * Math.exp(-(Math.abs((x - at) / wide) ** 1.7))));
  // The highest peak at each x wins; they are not added up. The peak [260, 250, 210] is 250 high
  // at x = 260 and about 92 at a distance of 210.
  const ridge = [];
  // Starts and ends 60 outside the picture, which keeps the cut ends of the ridge out of sight.
  for (let x = -60; x <= width + 60; x += 5) {
    const tall = heightAt(x);
    // Below a height of 120 the roughness shrinks in proportion, to a quarter at 30, so flat
    // ground stays calm.
    ridge.push([x, foot - tall - rough(x) * Math.min(1, tall / 120)]);
  }
  const body = `${path(ridge)}L${width + 60} ${height + 80}L-60 ${height + 80}Z`;
  const line = path(ridge);
  // Strokes along the ridge from wide and blurred to thin make it darkest at the top, and the clip
  // keeps only their inner half. The clip sits inside the wash filter so that the cut edge bleeds
  // too; the mask lies outside it and fades the range out between 330 above its foot and 12 below.
  return `
    <clipPath id="body${index}"><path d="${body}"/></clipPath>
    <linearGradient id="mist${index}" gradientUnits="userSpaceOnUse" x1="0" x2="0" y1="${foot - 330}" y2="${foot + 12}">
      <stop stop-color="#fff"/><stop offset="0.55" stop-color="#fff" stop-opacity="0.62"/><stop offset="1" stop-color="#fff" stop-opacity="0"/>
    </linearGradient>
    <mask id="fade${index}" maskUnits="userSpaceOnUse" x="-60" y="0" width="${width + 120}" height="${height}">
      <rect x="-60" width="${width + 120}" height="${height}" fill="url(#mist${index})"/>
    </mask>
    <g mask="url(#fade${index})"><g filter="url(#wash)" opacity="${ink}"><g clip-path="url(#body${index})">
      <path d="${body}" fill-opacity="0.34"/>
      <path d="${line}" fill="none" stroke="#000" stroke-width="90" stroke-opacity="0.45" filter="url(#softer)"/>
      <path d="${line}" fill="none" stroke="#000" stroke-width="30" stroke-opacity="0.6" filter="url(#soft)"/>
      <path d="${line}" fill="none" stroke="#000" stroke-width="5" stroke-opacity="0.7"/>
      ${index === 0 ? '' : creases(seed, ridge, foot)}
    </g></g></g>`;
}

/** Strokes that run down from the ridge, as a brush held flat leaves them on rock. */
function creases(seed, ridge, foot) {
  // A seed of its own: with `seed` alone the strokes would repeat the numbers that shaped the
  // ridge.
  const next = chance(seed * 7);
  return ridge
    .filter(([, y]) => foot - y > 70 && next() < 0.5)
    .map(([x, y], index, all) => {
      // `all` is the filtered list, so the neighbours two places away are points that were kept;
      // at both ends the index is clamped.
      const slope = (all[Math.min(index + 2, all.length - 1)][1] - all[Math.max(index - 2, 0)][1]) / 30;
      // Between a quarter and three quarters of the height above the foot: 50 to 150 at a height
      // of 200. The lean is at most 0.3 of that to either side.
      const long = (foot - y) * (0.25 + next() * 0.5);
      const lean = Math.max(-0.6, Math.min(0.6, slope)) * long * 0.5;
      const from = y + 6 + next() * 50;
      return `<path d="M${x.toFixed(0)} ${from.toFixed(0)}q${(lean * 0.2).toFixed(0)} ${(long * 0.5).toFixed(0)} ${lean.toFixed(0)} ${long.toFixed(0)}" fill="none" stroke="#000" stroke-linecap="round" stroke-width="${(1.5 + next() * 5).toFixed(1)}" stroke-opacity="${(0.12 + next() * 0.3).toFixed(2)}"/>`;
    })
    .join('');
}

/**
 * Opacity of a fill is inherited, not multiplied: a path with its own value replaces the 0.7 of
 * the group.
 */
function boat(x, y) {
  return `<g transform="translate(${x} ${y})" fill-opacity="0.7">
    <path d="M-52 0c20 9 84 9 112-4-8 12-24 17-56 17S-44 10-52 0Z"/>
    <path d="M-14 2c0-15 8-21 20-21s19 7 19 19Z" fill-opacity="0.5"/>
    <path d="M-34 2l-3-23c4-4 8-4 10 0l2 23Z" fill-opacity="0.6"/><path d="M-42-21l10-9 11 9Z"/>
    <path d="M-60 22c30-4 80-4 132 1M-20 30c20-2 40-2 58 0" fill="none" stroke="#000" stroke-opacity="0.25" stroke-width="2.5" stroke-linecap="round"/>
  </g>`;
}

function birds() {
  return [
    [820, 250, 1],
    [872, 226, 0.8],
    [910, 258, 0.7],
    [968, 218, 0.55],
  ]
    .map(
      ([x, y, size]) =>
        `<path transform="translate(${x} ${y}) scale(${size})" d="M-22-7C-12-11-5-8 0 0 6-9 14-12 24-9 14-6 7-1 1 6-5 0-12-5-22-7Z" fill-opacity="0.42"/>`,
    )
    .join('');
}

/** Straw in the paper. Whole in the tile, which therefore has no seam. */
function fibres() {
  const next = chance(23);
  const straws = Array.from({ length: 54 }, () => {
    // Starts between 30 and 390 in a tile of 420. A straw is at most 21 long, so its ends stay
    // inside; longer ones need a wider margin.
    const [x, y] = [30 + next() * 360, 30 + next() * 360];
    const turn = next() * 2 * Math.PI;
    // Squaring favours short straws: 0.5 gives 7.5, not 12.
    const long = 3 + next() ** 2 * 18;
    const bend = (next() - 0.5) * long * 0.5;
    const [dx, dy] = [Math.cos(turn) * long, Math.sin(turn) * long];
    // The control point is the middle of the straw, moved sideways by `bend`.
    return `<path d="M${x.toFixed(1)} ${y.toFixed(1)}q${(dx / 2 - (dy * bend) / long).toFixed(1)} ${(dy / 2 + (dx * bend) / long).toFixed(1)} ${dx.toFixed(1)} ${dy.toFixed(1)}" stroke-opacity="${(0.25 + next() * 0.6).toFixed(2)}" stroke-width="${(0.4 + next() * 0.7).toFixed(1)}"/>`;
  });
  return `<g fill="none" stroke="#000" stroke-linecap="round">${straws.join('')}</g>`;
}

/** All hairs of the brush leave ink where it lands; towards the end one after the other runs dry. */
function dryStroke() {
  const next = chance(4);
  const hairs = Array.from({ length: 38 }, (_, index) => {
    // 38 hairs from y = 8 to about 87.6. They are at least 2.4 thick but only 2.15 apart, so they
    // merge where all are wet.
    const y = 8 + index * 2.15;
    // 0 in the middle of the brush, 1 at its outermost hairs.
    const side = Math.abs(index - 18.5) / 18.5;
    // Middle hairs begin at 6 to 11, the outermost at 32 to 37, which rounds the start of the
    // stroke.
    const from = 6 + 26 * side ** 3 + next() * 5;
    // Middle hairs end somewhere between 288 and 478, the outermost 40 earlier.
    const to = 478 - next() ** 0.7 * 190 - 40 * side ** 2;
    const sway = (next() - 0.5) * 2;
    return `<path d="M${from.toFixed(0)} ${y.toFixed(1)}q${((to - from) / 2).toFixed(0)} ${(-5 + sway).toFixed(1)} ${(to - from).toFixed(0)} ${sway.toFixed(1)}" stroke-width="${(2.4 + next() * 1.2).toFixed(1)}"/>`;
  });
  return `<g fill="none" stroke="#000" stroke-linecap="round">${hairs.join('')}</g>`;
}

/** What hangs over a sheet's border on all four sides. Corners take 12 units; what lies between them repeats. */
function tornEdge(paper, shade) {
  const size = 640;
  const sheet = (seed, inset, strength) => {
    // Quarter turns that carry the top side to the right, the bottom and the left, in this order.
    // (20, 7) becomes (633, 20), (620, 633) and (7, 620), so the four sides join into one outline.
    const turns = [([x, y]) => [x, y], ([x, y]) => [size - y, x], ([x, y]) => [size - x, size - y], ([x, y]) => [y, size - x]]; // prettier-ignore
    const outline = turns.flatMap((turn, number) => {
      // Each side has its own seed. The period, 616, is also the distance from the first step to
      // the last, so a side ends at the depth at which it began.
      const rough = roughness(seed + number, size - 24, [[2, 1.4], [5, 1.1], [11, 0.8], [23, 0.7], [47, 0.5], [83, 0.4]]); // prettier-ignore
      return Array.from({ length: 155 }, (_, step) => [
        20 + step * 4,
        inset + strength * rough(step * 4),
      ]).map(turn);
    });
    return `${path(outline)}Z`;
  };
  // The lower sheet is translucent and reaches 4 units further out, which leaves a frayed rim
  // around the solid one. The strengths add up to 4.9, so with an inset of 7 the line keeps at
  // least 2.1 from the border.
  return `<g stroke-linejoin="round"><path d="${sheet(3, 7, 1)}" fill="rgb(${paper} / 0.55)" stroke="rgb(${shade} / 0.5)" stroke-width="1.5"/><path d="${sheet(17, 11, 1)}" fill="rgb(${paper})"/></g>`;
}
