// node tools/pictures/lirelle.mjs: draws the ornaments of the skin `lirelle` into public/skins/lirelle/ornament. All of them
// grow from one line, the whip: it swings out, then rolls up. The results are committed; run it again after a change.
import fs from 'node:fs';

const folder = 'public/skins/lirelle/ornament';
fs.mkdirSync(folder, { recursive: true });

// Masks: only what is opaque counts, the skin gives the colour.
save('tendril', 210, 460, vine());
save('crown', 420, 84, mirrored(420, crown()));
save('rosette', 190, 190, `<g transform="translate(95 95)">${rosette()}</g>`);
save('halo', 124, 124, `<g transform="translate(62 62)">${halo()}</g>`);
save('blossom', 36, 36, `<g transform="translate(18 18)">${blossom()}</g>`);
save('wallpaper', 144, 208, wallpaper());
save('edge', 16, 120, edge());
// A border's picture can't take the skin's colour.
save('frame-day', 104, 104, frame(), '#8a6410');
save('frame-night', 104, 104, frame(), '#e8be5c');

function save(name, width, height, drawing, colour = '#000') {
  fs.writeFileSync(
    `${folder}/${name}.svg`,
    `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" fill="none" stroke="${colour}" stroke-linecap="round" stroke-linejoin="round">${drawing.replaceAll('$ink', colour)}</svg>\n`,
  );
}

/**
 * A line that starts at `x`, `y` towards `heading` (degrees, 0 to the right, 90 down), turns by `sway` evenly and by `roll`
 * more and more, and thins out on its way. `at(share)` is a place on it, for what grows there.
 */
function whip({ x, y, heading, length, sway = 0, roll = 0, width = 3, tip = 0.6, power = 3 }) {
  const steps = 240;
  const places = [{ x, y, heading }];
  for (let step = 1; step <= steps; step++) {
    const last = places.at(-1);
    const share = (step - 0.5) / steps;
    const turned = heading + sway * share + roll * share ** power;
    places.push({
      x: last.x + (length / steps) * Math.cos(radians(turned)),
      y: last.y + (length / steps) * Math.sin(radians(turned)),
      heading: turned,
    });
  }
  const kept = [0];
  for (let step = 1; step <= steps; step++) {
    const from = places[kept.at(-1)];
    const turned = Math.abs(places[step].heading - from.heading);
    if (turned > 26 || step - kept.at(-1) >= steps / 7 || step === steps) kept.push(step);
  }
  const side = (sign) =>
    kept.map((step) => {
      const { x, y, heading } = places[step];
      const half = (sign * (width + (tip - width) * (step / steps) ** 0.8)) / 2;
      return [x - half * Math.sin(radians(heading)), y + half * Math.cos(radians(heading))];
    });
  const path = `M${smooth(side(1))}L${smooth(side(-1).toReversed())}Z`;
  const at = (share) => places[Math.round(share * steps)];
  const end = places[steps];
  return {
    at,
    drawing: `<path d="${path}" fill="$ink" stroke="none"/>`,
    bud: (radius) =>
      `<circle cx="${round(end.x)}" cy="${round(end.y)}" r="${radius}" fill="$ink" stroke="none"/>`,
  };
}

/** A curve through all points. */
function smooth(points) {
  let path = points[0].map(round).join(' ');
  for (let i = 0; i < points.length - 1; i++) {
    const [before, from, to, after] = [
      points[i - 1] ?? points[i],
      points[i],
      points[i + 1],
      points[i + 2] ?? points[i + 1],
    ];
    const hold = (a, b, c, sign) => [b[0] + (sign * (c[0] - a[0])) / 6, b[1] + (sign * (c[1] - a[1])) / 6];
    path += `C${[hold(before, from, to, 1), hold(from, to, after, -1), to].flat().map(round).join(' ')}`;
  }
  return path;
}

function round(value) {
  return Number(value.toFixed(1));
}

function radians(degrees) {
  return (degrees * Math.PI) / 180;
}

function placed({ x, y, heading }, drawing, scale = 1, turn = 0) {
  return `<g transform="translate(${round(x)} ${round(y)}) rotate(${round(heading + turn)}) scale(${scale})">${drawing}</g>`;
}

/** Two halves with a vein of light between them, from the stalk to the right. */
function leaf() {
  return '<path d="M0 0C5-10 20-14 38-5 26-5 12-3 0 0Zm3 1c12-2 24-4 34-4C28 6 12 9 3 1Z" fill="$ink" stroke="none"/>';
}

/** A lily from the side, open to the right. */
function lily() {
  return `<g stroke-width="1.5"><path d="M0 0C10-9 26-10 40 0 26 10 10 9 0 0Z"/><path d="M0 0C4-14 16-19 28-22c9-2 13-10 8-13-4-2-7 3-4 5M0 0C4 14 16 19 28 22c9 2 13 10 8 13-4 2-7-3-4-5M22-8c6-4 11-7 14-14M22 8c6 4 11 7 14 14"/><path d="M8 0h22M40 0l12-5M40 0h14M40 0l12 5" stroke-width="1"/></g><g fill="$ink" stroke="none"><circle cx="53" cy="-5.5" r="1.8"/><circle cx="56" cy="0" r="1.8"/><circle cx="53" cy="5.5" r="1.8"/><path d="M-9 0C-5-5 2-6 6-4 3-1 3 1 6 4 2 6-5 5-9 0Z"/></g>`.replaceAll(
    '00"',
    '"',
  );
}

function vine() {
  const stem = whip({
    x: 48,
    y: -4,
    heading: 76,
    length: 470,
    sway: 62,
    roll: -180,
    power: 4,
    width: 5,
    tip: 2,
  });
  let drawing = stem.drawing + placed(stem.at(1), lily(), 1);
  // Where it grows, to which side, and how far.
  for (const [share, side, length, roll] of [
    [0.08, -1, 130, 470],
    [0.24, 1, 70, 430],
    [0.34, -1, 170, 500],
    [0.52, 1, 90, 450],
    [0.64, -1, 150, 480],
  ]) {
    const from = stem.at(share);
    const branch = whip({
      ...from,
      heading: from.heading + side * 14,
      length,
      sway: side * 50,
      roll: side * roll,
      width: 3,
      tip: 0.9,
    });
    drawing += branch.drawing + branch.bud(2.6) + placed(branch.at(0.34), leaf(), 0.8, side * -34);
  }
  for (const [share, turn] of [
    [0.16, 40],
    [0.44, -42],
    [0.72, 38],
    [0.9, -40],
  ])
    drawing += placed(stem.at(share), leaf(), 0.95, turn);
  return drawing;
}

/** The right half of something is its left half in a mirror. */
function mirrored(width, half) {
  return `<g id="a">${half}</g><use xlink:href="#a" href="#a" transform="matrix(-1 0 0 1 ${width} 0)"/>`;
}

function crown() {
  const outer = whip({
    x: 210,
    y: 12,
    heading: 158,
    length: 240,
    sway: 58,
    roll: -520,
    power: 7,
    width: 4,
    tip: 1,
  });
  const inner = whip({
    x: 206,
    y: 14,
    heading: 128,
    length: 104,
    sway: 60,
    roll: -430,
    power: 4,
    width: 3,
    tip: 1,
  });
  const small = whip({
    ...outer.at(0.42),
    heading: 140,
    length: 84,
    sway: 70,
    roll: -470,
    width: 2.4,
    tip: 0.9,
  });
  return [
    outer.drawing,
    outer.bud(3),
    inner.drawing,
    inner.bud(2.6),
    small.drawing,
    small.bud(2.2),
    placed(outer.at(0.3), leaf(), 0.7, -28),
    placed(outer.at(0.62), leaf(), 0.8, 26),
    placed({ x: 210, y: 14, heading: 90 }, lily(), 1.1),
  ].join('');
}

function ring(count, drawing, first = 0) {
  const [head, ...others] = Array.from({ length: count }, (_, i) => first + (i * 360) / count);
  const id = `r${Math.abs(hash(drawing))}`;
  return `<g id="${id}" transform="rotate(${head})">${drawing}</g>${others
    .map((turn) => `<use xlink:href="#${id}" href="#${id}" transform="rotate(${round(turn - first)})"/>`)
    .join('')}`;
}

function hash(text) {
  return [...text].reduce((sum, sign) => (sum * 31 + sign.charCodeAt(0)) | 0, 7);
}

function rosette() {
  const curl = whip({ x: 0, y: -50, heading: -60, length: 84, sway: 40, roll: 470, width: 2.6, tip: 0.9 });
  return [
    '<g stroke-width="1.8"><circle r="9"/><circle r="92" stroke-width="1.2"/><circle r="14" stroke-width="2.4" stroke-dasharray="0.1 4.3"/></g>',
    ring(
      8,
      '<path d="M0-17C-17-30-17-48 0-64 17-48 17-30 0-17Z" stroke-width="1.8"/><path d="M0-24v26" transform="translate(0 -26)" stroke-width="1.1"/>',
    ),
    ring(8, curl.drawing + curl.bud(2.2), 22.5),
  ].join('');
}

function halo() {
  const flame = whip({ x: 0, y: -33, heading: -84, length: 58, sway: 56, roll: 430, width: 2.8, tip: 0.9 });
  return [
    '<circle r="32.5" stroke-width="1.6"/>',
    ring(9, flame.drawing + flame.bud(1.5)),
    ring(9, '<path d="M0-35C-5-42-5-48 0-55 5-48 5-42 0-35Z" fill="$ink" stroke="none"/>', -8),
  ].join('');
}

/** Room for a sign of 15 pixels, and petals around it. */
function blossom() {
  return `<g stroke-width="1.1"><circle r="11.6"/>${ring(10, '<path d="M-3.6-11.2C-5-17.6 5-17.6 3.6-11.2"/>')}</g>`;
}

/** Lilies in a net of swinging lines; every second row is shifted by half. */
function wallpaper() {
  const flower = (x, y) =>
    `<g transform="translate(${x} ${y}) rotate(-90)">${lily()}<path d="M-9 0h-34M-14 0c-4-12-14-16-24-14 2 10 12 16 24 14ZM-14 0c-4 12-14 16-24 14 2-10 12-16 24-14Z" stroke-width="1.3"/></g>`;
  return `<g stroke-width="1.4"><path d="M72-4C72 30 0 52 0 104s72 74 72 108M72-4C72 30 144 52 144 104S72 178 72 212"/><path d="M66-4C64 26-6 50-6 104S64 182 66 212M78-4C80 26 150 50 150 104S80 182 78 212" stroke-width="0.8"/></g>${[
    [72, 112],
    [0, 8],
    [144, 8],
    [0, 216],
    [144, 216],
  ]
    .map(([x, y]) => flower(x, y))
    .join('')}`;
}

/** A stem beside the navigation, with a leaf in each bend. */
function edge() {
  return `<path d="M8 0C14 15 14 20 14 30S2 80 2 90s0 15 6 30" stroke-width="1.5"/>${placed({ x: 13, y: 42, heading: 125 }, leaf(), 0.44)}${placed({ x: 3, y: 102, heading: 50 }, leaf(), 0.44)}`;
}

/** A line around a card that leaves its edge before each corner and rolls up in it. */
function frame() {
  const curl = whip({
    x: 42,
    y: 0.8,
    heading: 176,
    length: 49,
    sway: -8,
    roll: -340,
    power: 5,
    width: 0.9,
    tip: 1.1,
  });
  const half = curl.drawing + curl.bud(1.2);
  const corner = `<g id="c">${half}<g transform="matrix(0 1 1 0 0 0)">${half}</g></g>`;
  const others = [90, 180, 270].map(
    (turn) => `<use xlink:href="#c" href="#c" transform="rotate(${turn} 52 52)"/>`,
  );
  return `<rect x="0.5" y="0.5" width="103" height="103" rx="9.5" stroke-opacity="0.6"/>${corner}${others.join('')}`;
}
