// node tools/pictures/fruitfizz.mjs: draws the fruit, the candy and the bubbles of the skin `fruitfizz`.
// The results are committed; run it again after changing a drawing.
import fs from 'node:fs';

/**
 * Resolved from this module, so the script can be started from any directory. The slash at the end
 * is needed: without it `save` would replace `fruitfizz` in the path instead of writing into it.
 */
const folder = new URL('../../public/skins/fruitfizz/', import.meta.url);

/** Every fruit stands on a square of 96 units, lit from the upper left. */
function save(name, drawing, [width, height] = [96, 96]) {
  // `fill="none"` on the root is what lets the drawings leave it out on plain lines; a shape that
  // should be filled has to say so. The round caps turn lines of length 0.1, such as `v.1` and
  // `h.1`, into dots.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" fill="none" stroke-linecap="round" stroke-linejoin="round">${drawing}</svg>`;
  // Removes the line breaks and indentation of the templates. One space stays between numbers,
  // which path data need. An existing picture is overwritten; the folder has to be there already.
  fs.writeFileSync(new URL(`${name}.svg`, folder), `${svg.replace(/\s+/g, ' ').replaceAll('> <', '><')}\n`);
}

/**
 * One decimal, and as a number again so that 12.0 is written as 12.
 */
const round = (value) => Number(value.toFixed(1));

/**
 * Calls `draw` with an angle in degrees and the index, evenly spread over the circle, and joins
 * the results into one string. A count of 4 with start 20 gives 20, 110, 200 and 290.
 */
function around(count, draw, start = 0) {
  return Array.from({ length: count }, (_, index) => draw(start + (index / count) * 360, index)).join('');
}

/** A point at a distance from the centre; 0° is up. */
function at(degrees, distance, [x, y] = [48, 48]) {
  // Zero degrees would point right, hence the quarter turn back; y grows downwards, so angles run
  // clockwise and at(90, 10) is [58, 48]. Put into a template the pair becomes "58,48", which a
  // path reads as one point.
  const angle = ((degrees - 90) * Math.PI) / 180;
  return [round(x + distance * Math.cos(angle)), round(y + distance * Math.sin(angle))];
}

/**
 * The light spot is relative to the box of the shape that is filled, so several berries sharing
 * one gradient are each lit from their own upper left. The drawings reuse the ids `a` and `b`,
 * which works because each is a file of its own.
 */
function ripe(id, light, full, deep) {
  return `<radialGradient id="${id}" cx=".36" cy=".3" r=".8"><stop stop-color="${light}"/><stop offset=".5" stop-color="${full}"/><stop offset="1" stop-color="${deep}"/></radialGradient>`;
}

const shine = (d, width = 4, opacity = 0.75) =>
  `<path d="${d}" stroke="#fff" stroke-width="${width}" opacity="${opacity}"/>`;

/**
 * Grows from its base at x, y towards the right and slightly upwards; a turn near 180 sends it to
 * the left.
 */
const leaf = (x, y, turn, size = 1, colours = ['#7cc653', '#4f9c3f']) =>
  `<g transform="translate(${x} ${y}) rotate(${turn}) scale(${size})"><path d="M0 0C5-13 19-17 32-11 27 3 13 8 0 0Z" fill="${colours[0]}"/><path d="M1-.5C10-3 18-6 26-9" stroke="${colours[1]}" stroke-width="2"/></g>`;

/** The rounded pieces of a citrus slice. */
function segments(count, inner, outer, fill) {
  // Half of one segment's share of the circle, in degrees: 22.5 for eight segments.
  const half = 180 / count;
  return around(count, (turn) => {
    // One inner corner and two outer ones, pulled in by 5.5 degrees each. At radius 30 that leaves
    // a gap of about 5.8 units; the stroke of 4 in the same colour rounds the corners and narrows
    // it to about 1.8.
    const [a, b, c] = [at(turn, inner), at(turn - half + 5.5, outer), at(turn + half - 5.5, outer)];
    // Control point of the outer edge. The curve goes only half of the way towards it, so it has
    // to lie beyond `outer` for the edge to bulge.
    const bulge = at(turn, outer + 4);
    return `<path d="M${a}L${b}Q${bulge} ${c}Z" fill="${fill}" stroke="${fill}" stroke-width="4"/>`;
  });
}

/**
 * The tip points up at turn 0. Passing the angle of its place makes it point outwards, and 180
 * more makes it point to the centre.
 */
const pip = (x, y, turn, fill, size = 1) =>
  `<path transform="translate(${x} ${y}) rotate(${turn}) scale(${size})" d="M0-5C3-1 3.4 1 3.2 2.2a3.3 3.3 0 0 1-6.4 0C-3.4 1-3-1 0-5Z" fill="${fill}"/>`;

// The rind is made of circles around (48, 17), one on the other, cut to a rounded wedge by the
// clip. The differences of their radii are the widths of the bands: 3.5 of light green, then 5 of
// pale rind.
save(
  'watermelon',
  `<defs>${ripe('a', '#ff9a90', '#ff6b6b', '#f04a58')}<clipPath id="b"><path d="M41.5 9.5Q48-1 54.5 9.5L91 65Q95 72 89 76 48 104 7 76 1 72 5 65Z"/></clipPath></defs>
  <g clip-path="url(#b)"><path d="M0 0h96v96H0Z" fill="#2f9d63"/><circle cx="48" cy="17" r="69" fill="#7fd07a"/><circle cx="48" cy="17" r="65.5" fill="#f3fbd2"/><circle cx="48" cy="17" r="60.5" fill="url(#a)"/></g>
  ${[
    [48, 30, 0],
    [37, 45, 14],
    [59, 46, -14],
    [26, 61, 22],
    [48, 62, 0],
    [70, 61, -22],
  ]
    .map(([x, y, turn]) => pip(x, y, turn, '#6b2a32', 1.05))
    .join('')}
  ${shine('M37 24 21 49', 4.5, 0.6)}`,
);

save(
  'lemon',
  `<defs>${ripe('a', '#fff3a0', '#ffd93b', '#f2ac16')}</defs>
  ${leaf(56, 18, 4, 0.95)}
  <path transform="rotate(-38 46 54)" d="M2 54C7 51 10 47 14 41 26 21 66 21 78 41c4 6 7 10 12 13-5 3-8 7-12 13-12 20-52 20-64 0C10 61 7 57 2 54Z" fill="url(#a)"/>
  ${shine('M24 50C26 40 33 32 43 29', 5, 0.85)}${shine('M23 60v.1', 5, 0.85)}
  <path d="M58 66h.1M66 54h.1M48 72h.1M62 44h.1" stroke="#e79a0c" stroke-width="3" opacity=".55"/>`,
);

// Seeds sit every 20 degrees, alternately 23 and 19 from the centre. The pale rays start at 10
// degrees and so fall halfway between them; all of them share one path.
save(
  'kiwi',
  `<defs><radialGradient id="a"><stop offset=".2" stop-color="#e9f7a6"/><stop offset=".5" stop-color="#a8da45"/><stop offset="1" stop-color="#6fb22c"/></radialGradient></defs>
  <circle cx="48" cy="48" r="43" fill="#9a6a3d"/><circle cx="48" cy="48" r="39" fill="#d8ef8a"/><circle cx="48" cy="48" r="36.5" fill="url(#a)"/>
  <path d="${around(18, (turn) => `M${at(turn, 15)}L${at(turn, 32)}`, 10)}" stroke="#e4f59a" stroke-width="1.8" opacity=".7"/>
  ${around(18, (turn, index) => pip(...at(turn, index % 2 ? 19 : 23), turn, '#3d3220', 0.62))}
  <ellipse cx="48" cy="48" rx="11" ry="9.5" fill="#fbfbdc"/>
  ${shine('M18 40C21 30 28 22 37 19', 4.5)}`,
);

save(
  'strawberry',
  `<defs>${ripe('a', '#ff9a9a', '#ff5d6c', '#dd2f4d')}</defs>
  <path d="M48 92C34 92 9 62 10 40 11 24 27 18 48 22c21-4 37 2 38 18 1 22-24 52-38 52Z" fill="url(#a)"/>
  ${[
    [29, 41],
    [48, 45],
    [67, 41],
    [38, 57],
    [58, 57],
    [25, 56],
    [71, 56],
    [48, 71],
    [35, 72],
    [61, 72],
  ]
    .map(([x, y]) => pip(x, y, 0, '#ffe08a', 0.78))
    .join('')}
  <path d="M48 24C40 34 30 35 20 31c4-4 6-7 7-11-4-1-8-1-11 1 5-9 15-12 25-9-1-4 0-7 3-10l7 1c-1 4-1 6 0 9 10-3 20 0 25 9-3-2-7-2-11-1 1 4 3 7 7 11-10 4-18 3-24-7Z" fill="#5fb548" stroke="#5fb548" stroke-width="2"/>
  <path d="M48 20C42 26 36 28 30 28M48 20c6 6 12 8 18 8" stroke="#a5dc6d" stroke-width="2.5"/>
  ${shine('M17 47c1 8 4 15 9 22', 4.5, 0.65)}`,
);

/**
 * `crown` shifts the star up or down from the middle of the berry, negative being up. The berry is
 * filled from gradient `a`, which the drawing that uses it must define.
 */
const blueberry = (x, y, r, crown) => {
  // Each turn adds an outer point and, 36 degrees on, an inner one, ten in all. Every point begins
  // with L, so the first letter is cut off below to make room for the M.
  const points = around(
    5,
    (turn) => `L${at(turn, r * 0.42, [x, y + crown])}L${at(turn + 36, r * 0.2, [x, y + crown])}`,
  );
  return `<circle cx="${x}" cy="${y}" r="${r}" fill="url(#a)"/><path d="M${points.slice(1)}Z" fill="#3f3aa0" stroke="#3f3aa0" stroke-width="3"/>
  ${shine(`M${x - r * 0.68} ${y + r * 0.1}a${r * 0.7} ${r * 0.7} 0 0 1 ${round(r * 0.35)}-${round(r * 0.62)}`, 4, 0.75)}`;
};
// The larger berry is painted last and overlaps the two behind it.
save(
  'blueberry',
  `<defs>${ripe('a', '#a9b4ff', '#6c6ce7', '#4a43b8')}</defs>
  ${leaf(50, 26, -8, 1.1)}${leaf(46, 26, 190, 0.95, ['#94d361', '#5aa545'])}
  ${blueberry(66, 44, 22, -3)}${blueberry(28, 46, 22, -3)}${blueberry(48, 66, 25, -2)}`,
);

// The stems go down to y = 58 and 62, inside the circles, and are painted first so that the fruit
// hides their ends.
save(
  'cherry',
  `<defs>${ripe('a', '#ff8d99', '#e8324f', '#b3173a')}</defs>
  <path d="M27 58C30 38 42 20 62 10M69 62C70 42 68 24 62 10" stroke="#7c9a3c" stroke-width="4.5"/>
  ${leaf(60, 11, 176, 1.15)}<path d="M58 8.5 66 12" stroke="#8a6a3a" stroke-width="6"/>
  <circle cx="27" cy="68" r="21" fill="url(#a)"/><circle cx="70" cy="72" r="20" fill="url(#a)"/>
  <path d="M20 51q7 5 14 0M63 55q7 5 14 0" stroke="#9c1233" stroke-width="3"/>
  ${shine('M13 68c0-6 3-10 7-12', 4.5)}${shine('M57 72c0-6 3-9 6-11', 4.5)}`,
);

// The light rays use the same eight angles as the segments and so run down the middle of each.
save(
  'lime',
  `<defs>${ripe('a', '#e4ff9e', '#b9ea54', '#8fcf35')}</defs>
  <circle cx="48" cy="48" r="43" fill="#5cab35"/><circle cx="48" cy="48" r="38.5" fill="#f7ffd9"/>
  ${segments(8, 9, 30, '#b4e64f')}
  <path d="${around(8, (turn) => `M${at(turn, 17)}L${at(turn, 28)}`)}" stroke="#e9ffab" stroke-width="2.5"/>
  ${shine('M10 44C12 30 21 18 34 13', 4, 0.7)}`,
);

/**
 * Centres of the grapes, row by row from the top. Neighbours in a row are about 18 apart and 23
 * wide, so each overlaps the ones before it; the order decides which lies in front.
 */
const bunch = [
  [30, 34],
  [48, 31],
  [66, 34],
  [22, 49],
  [39, 48],
  [57, 48],
  [74, 49],
  [31, 64],
  [48, 64],
  [65, 64],
  [40, 78],
  [56, 78],
];
save(
  'grape',
  `<defs>${ripe('a', '#dcb2ff', '#a66be0', '#7440b4')}</defs>
  <path d="M48 24C48 16 50 10 55 5" stroke="#8a6a3a" stroke-width="5"/>${leaf(48, 20, 188, 1.1)}${leaf(51, 19, -2, 0.9, ['#94d361', '#5aa545'])}
  ${bunch.map(([x, y]) => `<circle cx="${x}" cy="${y}" r="11.5" fill="url(#a)"/>${shine(`M${x - 6} ${y}q.5-4 4-6`, 3, 0.7)}`).join('')}`,
);

// The clip repeats the outline of the body, because the crossing lines run beyond it. A new
// outline has to be entered in both places.
save(
  'pineapple',
  `<defs>${ripe('a', '#ffe585', '#ffc23a', '#ee8f1c')}<clipPath id="b"><path d="M48 34c20 0 28 12 28 28S66 93 48 93 20 78 20 62s8-28 28-28Z"/></clipPath></defs>
  <path d="M48 38C34 34 26 24 24 12c8 2 12 5 15 10-1-8 2-15 9-20 7 5 10 12 9 20 3-5 7-8 15-10-2 12-10 22-24 26Z" fill="#55a944" stroke="#55a944" stroke-width="2"/>
  <path d="M48 34V14M40 32C36 28 33 24 31 19M56 32c4-4 7-8 9-13" stroke="#a5dc6d" stroke-width="2.5"/>
  <path d="M48 34c20 0 28 12 28 28S66 93 48 93 20 78 20 62s8-28 28-28Z" fill="url(#a)"/>
  <path clip-path="url(#b)" d="M22 32 80 84M14 44 66 91M40 30 82 67M74 32 16 84M82 44 30 91M56 30 14 67" stroke="#dd7c14" stroke-width="2.5" opacity=".7"/>
  ${shine('M26 62c0-8 3-14 8-18', 4.5)}`,
);

// Nine seeds in an outer ring and four in an inner one, the latter started at 20 degrees; the
// extra half turn points their tips to the centre.
save(
  'passion',
  `<defs>${ripe('a', '#ffe27a', '#ffbf2e', '#f29a1a')}</defs>
  <circle cx="48" cy="48" r="43" fill="#7b3f86"/><circle cx="48" cy="48" r="38" fill="#fbe3ee"/><circle cx="48" cy="48" r="31" fill="url(#a)"/>
  ${around(9, (turn) => pip(...at(turn, 20), turn + 180, '#43302b', 0.95))}${around(4, (turn) => pip(...at(turn, 8), turn + 180, '#43302b', 0.85), 20)}
  ${shine('M10 44C12 30 21 18 34 13', 4, 0.55)}${shine('M24 45c1-7 5-12 10-15', 4, 0.8)}`,
);

// Wrapped in paper that is twisted at both ends.
const paper = (side) =>
  `<g transform="translate(60 45) scale(${side} 1)"><path d="M26-6C36-14 42-24 50-30c2 4 3 7 2 10 3-1 5 0 7 2-3 5-4 9-3 14 2 1 3 3 3 5s-1 4-3 5c-1 5 0 9 3 14-2 2-4 3-7 2 1 3 0 6-2 10C42 26 36 16 26 6Z" fill="#ffb3ac"/><path d="M32-3C40-8 45-14 49-20M33 0h20M32 3c8 5 13 11 17 17" stroke="#fff" stroke-width="2.5" opacity=".8"/></g>`;
// The second paper is the first one mirrored about x = 60. Both begin 26 from the centre, inside
// the ball of radius 31, which is painted over them and hides the joint.
save(
  'candy',
  `<defs>${ripe('a', '#ff9d95', '#ff6b6b', '#e8485b')}<clipPath id="b"><circle cx="60" cy="45" r="31"/></clipPath></defs>
  ${paper(1)}${paper(-1)}<circle cx="60" cy="45" r="31" fill="url(#a)"/>
  <g clip-path="url(#b)" stroke="#fff6e3" stroke-width="9"><path d="M44 8C34 28 34 62 44 82M64 8C56 28 56 62 64 82M84 8c-6 20-6 54 0 74" opacity=".92"/></g>
  <circle cx="60" cy="45" r="29.5" stroke="#c93a50" stroke-width="3" opacity=".35"/>
  ${shine('M38 40C40 31 47 24 56 22', 5, 0.95)}`,
  [120, 90],
);

// Repeated downwards without a seam: none crosses the edge.
const bubbles = [
  [30, 34, 13],
  [78, 62, 7],
  [52, 104, 9],
  [94, 128, 15],
  [22, 150, 6],
  [62, 182, 17],
  [100, 214, 6],
  [28, 232, 11],
  [76, 262, 9],
  [46, 296, 6],
  [92, 318, 12],
  [24, 336, 15],
  [64, 372, 8],
];
// The outline adds 1 to each radius, which counts when a bubble is moved towards an edge: the one
// at x = 24 with radius 15 begins at 8. In the highlight the minus signs also separate the
// numbers, so those values have to stay positive.
save(
  'bubbles',
  bubbles
    .map(
      ([x, y, r]) =>
        `<circle cx="${x}" cy="${y}" r="${r}" fill="#9fd2ff" fill-opacity=".22" stroke="#74b9ff" stroke-width="2" stroke-opacity=".75"/>${shine(`M${round(x - r * 0.6)} ${y}q0-${round(r * 0.5)} ${round(r * 0.5)}-${round(r * 0.6)}`, 2.5, 0.95)}`,
    )
    .join(''),
  [120, 400],
);
