// The painted walls of the Dunhuang skin: heavenly musicians on their scarves, clouds, falling flowers; below, the deer of
// nine colours among its hills on one wall, a lotus pond on the other. 640 by 1440 units, by day and by night.

const day = {
  line: '#4a2216',
  skin: '#c98f6c',
  chalk: '#fbf0dc',
  gold: '#d99a35',
  cinnabar: '#a82d22',
  crimson: '#7a221e',
  ochre: '#96582a',
  malachite: '#3e806a',
  deep: '#20544a',
  azure: '#2e5a80',
  lapis: '#1c284e',
};
/**
 * Holds the same eleven keys as `day`. The drawings look colours up by key, so a key added to one
 * palette belongs in the other too; a missing one would end up as the word "undefined" in the
 * picture. The outline turns from dark to light here.
 */
const night = {
  line: '#f6dea8',
  skin: '#d9a680',
  chalk: '#f4e8d2',
  gold: '#f0bd5e',
  cinnabar: '#d0503c',
  crimson: '#a63a34',
  ochre: '#c07c40',
  malachite: '#58a88a',
  deep: '#3a8070',
  azure: '#5a8cb8',
  lapis: '#4660a0',
};

/**
 * Runs once at import and yields finished SVG strings under four keys: `mural-a-day`,
 * `mural-b-day`, `mural-a-night` and `mural-b-night`. The functions below are hoisted and can be
 * called from here, but the two palettes are constants and have to stay above this line.
 */
export const murals = Object.fromEntries(
  Object.entries({ day, night }).flatMap(([time, paint]) => [
    [`mural-a-${time}`, wall(deerWall(paint))],
    [`mural-b-${time}`, wall(pondWall(paint))],
  ]),
);

/**
 * The round caps and joins are set on the root and inherited by the shapes inside, so no drawing
 * has to repeat them.
 */
function wall(content) {
  return `<svg xmlns="http://www.w3.org/2000/svg" width="640" height="1440" viewBox="0 0 640 1440" stroke-linecap="round" stroke-linejoin="round">${content}</svg>`;
}

/**
 * The order of the list is the order of painting. The second row of hills comes after the deer,
 * and its highest peaks begin at 1330 - 64 * 0.8, about 1279, while the legs end at 1176 + 96 *
 * 1.3, about 1301; where the two meet, the hills lie in front.
 */
function deerWall(paint) {
  return [
    place(canopy(paint), 320, 110, 1.1),
    ...petals(paint, 26, 5),
    place(apsara(paint, paint.malachite, paint.cinnabar), 292, 420, 1.22),
    place(cloud(paint, paint.azure), 470, 610, 1.1),
    place(cloud(paint, paint.malachite), 130, 236, 0.8),
    place(apsara(paint, paint.lapis, paint.malachite), 350, 800, 0.98, true),
    place(cloud(paint, paint.ochre), 150, 930, 0.9),
    hills(paint, 1120, [1, 0.9]),
    place(deer(paint), 312, 1176, 1.3),
    hills(paint, 1330, [0.8, 1]),
  ].join('');
}

/**
 * Seed 11 instead of 5 scatters the same number of flowers differently from the deer wall. The
 * pond is painted last because its waves have to cover whatever reaches below the water line.
 */
function pondWall(paint) {
  return [
    place(cloud(paint, paint.malachite), 420, 90, 1),
    place(cloud(paint, paint.ochre), 170, 170, 0.8),
    ...petals(paint, 26, 11),
    place(apsara(paint, paint.azure, paint.ochre), 350, 380, 1.22, true),
    place(cloud(paint, paint.azure), 160, 590, 1.05),
    place(apsara(paint, paint.cinnabar, paint.azure), 290, 770, 1.02),
    place(cloud(paint, paint.malachite), 480, 960, 0.9),
    pond(paint),
  ].join('');
}

/**
 * Scales the figure about its own origin first and then moves that origin to x, y. Outlines are
 * scaled along with it. Mirroring negates only the horizontal scale: the hand of an apsara at x =
 * -140 lands at 350 + 137 = 487 when she is placed mirrored at 350 with scale 0.98.
 */
function place(figure, x, y, scale, mirrored = false) {
  return `<g transform="translate(${x} ${y}) scale(${mirrored ? -scale : scale} ${scale})">${figure}</g>`;
}

/** A brush stroke through the points, as wide at each as it says: scarves, limbs, stems. */
function stroke(points, fill, outline, outlineWidth = 1.6) {
  // Points along the curve as [x, y, width]. Four given points make three pieces of ten samples
  // and the end point, 31 in all.
  const samples = [];
  for (let index = 0; index < points.length - 1; index++) {
    // A piece needs one neighbour on either side. At the ends the index is clamped, so the first
    // or last point stands in for its own missing neighbour.
    const [before, from, to, after] = [-1, 0, 1, 2].map(
      (step) => points[Math.min(points.length - 1, Math.max(0, index + step))],
    );
    // Stops at t = 0.9, because t = 1 would be the first sample of the next piece and appear
    // twice.
    for (let part = 0; part < 10; part++) {
      const t = part / 10;
      // The width runs through the same spline as x and y, so a stroke swells and tapers as
      // smoothly as it bends.
      samples.push(from.map((_, axis) => spline(before[axis], from[axis], to[axis], after[axis], t)));
    }
  }
  // No later piece supplies the very last point, so it is added here; without it the tip would be
  // cut short.
  samples.push(points.at(-1));
  // Turns each sample into two points, one on either side of the curve.
  const sides = samples.map(([x, y, width], index) => {
    const [previous, next] = [
      samples[Math.max(0, index - 1)],
      samples[Math.min(samples.length - 1, index + 1)],
    ];
    // The direction is taken from the sample before to the one after; at the two ends the sample
    // itself replaces the missing one.
    const [dx, dy] = [next[0] - previous[0], next[1] - previous[1]];
    // Half the width divided by the length of the direction. With direction (3, 4) and width 10
    // this is 5 / 5 = 1, and the side points lie at (-4, 3) and (4, -3), each 5 away. The minimum
    // of 0.2 matters because the spline can swing below zero near a fine tip, which would swap the
    // sides; `|| 1` prevents a division by zero when both neighbours coincide.
    const reach = Math.max(width, 0.2) / 2 / (Math.hypot(dx, dy) || 1);
    return [
      [x - dy * reach, y + dx * reach],
      [x + dy * reach, y - dx * reach],
    ];
  });
  // Down one side and back along the other, so that closing the path gives one filled shape.
  // Without the reversal the outline would cross itself.
  const edge = [...sides.map(([left]) => left), ...sides.map(([, right]) => right).toReversed()];
  const d = edge.map(([x, y]) => `${x.toFixed(1)} ${y.toFixed(1)}`).join('L');
  return `<path d="M${d}Z" fill="${fill}" stroke="${outline}" stroke-width="${outlineWidth}"/>`;
}

/**
 * A Catmull-Rom spline for one coordinate: it passes through `from` at t = 0 and through `to` at t
 * = 1, and the outer two values only shape the bend. Evenly spaced values stay even: 0, 10, 20, 30
 * at t = 0.5 give 15.
 */
function spline(before, from, to, after, t) {
  return (
    0.5 *
    (2 * from +
      (to - before) * t +
      (2 * before - 5 * from + 4 * to - after) * t * t +
      (3 * from - before - 3 * to + after) * t ** 3)
  );
}

/** She flies to the left: head high, legs trailing upwards, the scarf in long waves above and behind her. */
function apsara(paint, skirt, scarf) {
  // Skirt and scarf come as arguments so that each figure can be dressed differently; the rest is
  // taken from the palette. The farthest tip lies at x = 286: placed at 292 with scale 1.22 it
  // reaches about 641, the very edge of the wall, so a larger scale would crop it.
  const { line, skin, gold, chalk } = paint;
  return [
    // The scarf behind the body, with its pointed ends.
    stroke(
      [
        [-104, -46, 8],
        [-70, -118, 15],
        [10, -128, 17],
        [70, -92, 15],
        [130, -122, 16],
        [196, -168, 13],
        [236, -128, 10],
        [262, -176, 2],
      ],
      scarf,
      line,
    ),
    stroke(
      [
        [-104, -46, 8],
        [-150, 6, 14],
        [-132, 66, 16],
        [-62, 92, 15],
        [0, 78, 14],
        [56, 108, 14],
        [122, 96, 11],
        [168, 124, 2],
      ],
      scarf,
      line,
    ),
    stroke(
      [
        [60, -14, 8],
        [120, 34, 12],
        [182, 22, 13],
        [226, -34, 11],
        [286, -40, 2],
      ],
      gold,
      line,
    ),
    // Feet, skirt and its hem, which flutters past them.
    stroke(
      [
        [150, -54, 13],
        [188, -84, 10],
        [206, -92, 4],
      ],
      skin,
      line,
    ),
    stroke(
      [
        [6, 12, 40],
        [48, 26, 50],
        [96, 8, 46],
        [140, -40, 38],
        [172, -96, 26],
        [186, -130, 3],
      ],
      skirt,
      line,
      2,
    ),
    stroke(
      [
        [16, 24, 4],
        [60, 30, 5],
        [108, 4, 5],
        [148, -48, 4],
        [176, -108, 2],
      ],
      chalk,
      'none',
    ),
    stroke(
      [
        [10, 2, 3],
        [52, 10, 4],
        [94, -10, 4],
        [132, -54, 2],
      ],
      gold,
      'none',
    ),
    // Body and arms: one reaches forward with a lotus, one holds the scarf.
    stroke(
      [
        [-52, -62, 20],
        [-44, -38, 34],
        [-26, -14, 27],
        [4, 10, 36],
      ],
      skin,
      line,
      2,
    ),
    stroke(
      [
        [-34, -46, 12],
        [0, -58, 11],
        [22, -90, 9],
        [14, -112, 6],
      ],
      skin,
      line,
    ),
    stroke(
      [
        [-56, -44, 12],
        [-84, -16, 11],
        [-122, -22, 9],
        [-140, -32, 6],
      ],
      skin,
      line,
    ),
    `<path d="M-154-34c-8-4-12-12-10-20 6 2 9 5 11 9 0-7 3-12 7-16 5 4 7 9 7 16 3-4 6-7 12-9 2 9-2 16-10 20Z" fill="${paint.cinnabar}" stroke="${line}" stroke-width="1.5"/>`,
    `<path d="M-66-50c8 10 24 10 32-2" fill="none" stroke="${gold}" stroke-width="5"/>`,
    `<path d="M-18 4c10-2 24 4 30 18" fill="none" stroke="${gold}" stroke-width="6"/>`,
    // Head with halo and high knot.
    `<circle cx="-62" cy="-92" r="40" fill="${paint.malachite}" fill-opacity="0.55" stroke="${line}" stroke-width="1.6"/>`,
    `<circle cx="-62" cy="-92" r="31" fill="${gold}" fill-opacity="0.6" stroke="${line}" stroke-width="1.2"/>`,
    `<path d="M-82-94c-4-22 8-36 22-36 18 0 26 16 21 36Z" fill="${paint.lapis}"/>`,
    `<ellipse cx="-58" cy="-134" rx="9" ry="11" fill="${paint.lapis}"/>`,
    `<path d="M-80-98c0-14 9-20 19-20s18 8 17 22c-1 15-9 24-19 24-9 0-17-9-17-26Z" fill="${skin}" stroke="${line}" stroke-width="1.6"/>`,
    `<path d="M-77-96c3-3 7-3 9-1M-62-97c3-3 7-3 10 0M-70-92c-2 4-3 6-1 7M-71-80c3 2 6 2 9 0" fill="none" stroke="${line}" stroke-width="1.6"/>`,
    `<path d="M-82-112c12-8 28-8 40 0" fill="none" stroke="${gold}" stroke-width="5"/>`,
  ].join('');
}

/** Curls at its head, and a tail that says which way it drifts. */
function cloud(paint, colour) {
  // A disc with a chalk spiral, drawn around its own centre. The three curls are painted after the
  // tail and cover its blunt, thick beginning.
  const curl = (x, y, size) =>
    `<g transform="translate(${x} ${y}) scale(${size})"><circle r="22" fill="${colour}" stroke="${paint.line}" stroke-width="2"/><path d="M-13 4a13 13 0 1 1 13 13 8 8 0 0 1-7-12 5 5 0 0 1 8 2" fill="none" stroke="${paint.chalk}" stroke-width="3"/></g>`;
  return [
    stroke(
      [
        [-20, 14, 22],
        [40, 20, 26],
        [92, 8, 16],
        [140, 18, 9],
        [196, 2, 1],
      ],
      colour,
      paint.line,
      2,
    ),
    stroke(
      [
        [10, 20, 3],
        [60, 20, 5],
        [110, 12, 3],
        [150, 14, 1],
      ],
      paint.chalk,
      'none',
    ),
    curl(28, -4, 0.8),
    curl(-34, 4, 0.86),
    curl(-4, -16, 1.06),
  ].join('');
}

/**
 * The same count and start give the same flowers on every run, so the murals don't change between
 * builds.
 */
function petals(paint, count, start) {
  let seed = start;
  // Multiplies and takes the remainder; the products stay far below 2 ** 53 and are therefore
  // exact. The start must not be 0 or a multiple of the modulus, since the state would then stay
  // at 0 and all flowers would fall on one spot.
  const random = () => (seed = (seed * 16807) % 2147483647) / 2147483647;
  // Throws the first number away: from a small start it is close to 0, for instance 5 * 16807 /
  // 2147483647, about 0.00004.
  random();
  const colours = [paint.cinnabar, paint.azure, paint.malachite, paint.gold];
  return Array.from({ length: count }, (_, index) => {
    const leaf = `<path d="M0-3c-6-5-5-13 0-14 5 1 6 9 0 14Z"/>`;
    const leaves = [0, 72, 144, 216, 288]
      .map((turn) => `<g transform="rotate(${turn})">${leaf}</g>`)
      .join('');
    const flower = `<g fill="${colours[index % 4]}" stroke="${paint.line}" stroke-width="1">${leaves}<circle r="3.5" fill="${paint.chalk}"/></g>`;
    // Three numbers per flower, drawn in the order x, y, scale. x lies between 30 and 610, y
    // between 60 and 1060, the scale between 0.6 and 1.2. One more draw anywhere in here would
    // move the flowers that follow.
    return place(flower, 30 + 580 * random(), 60 + 1000 * random(), 0.6 + 0.6 * random());
  });
}

function canopy(paint) {
  // Every second tassel is 14 longer. A short thread runs from 30 to 64 and its ball, centred at
  // 70 with radius 7, begins at 63, so the two touch; change both numbers together.
  const tassels = [-150, -100, -50, 0, 50, 100, 150].map(
    (x, index) =>
      `<path d="M${x} 30v${34 + 14 * (index % 2)}" stroke="${paint.gold}" stroke-width="4"/><circle cx="${x}" cy="${70 + 14 * (index % 2)}" r="7" fill="${paint.cinnabar}"/>`,
  );
  // Each scallop is 40 wide and starts 10 left of its x. With steps of 40 they join without gaps,
  // from -160 to 160.
  const scallops = [-150, -110, -70, -30, 10, 50, 90, 130].map(
    (x, index) =>
      `<path d="M${x - 10} 16h40c0 26-14 32-20 32s-20-6-20-32Z" fill="${[paint.malachite, paint.azure, paint.cinnabar][index % 3]}" stroke="${paint.line}" stroke-width="1.6"/>`,
  );
  // Tassels first, then scallops, then the roof: each layer hides the upper ends of the one
  // before.
  return [
    ...tassels,
    ...scallops,
    `<path d="M-164 18C-120-2-92-22-78-52c40-16 116-16 156 0 14 30 42 50 86 70Z" fill="${paint.crimson}" stroke="${paint.line}" stroke-width="2"/>`,
    `<path d="M-134 6C-60-8 60-8 134 6M-88-38c50-14 126-14 176 0" fill="none" stroke="${paint.gold}" stroke-width="5"/>`,
    `<path d="M0-56c-16-10-14-30 0-44 14 14 16 34 0 44Z" fill="${paint.gold}" stroke="${paint.line}" stroke-width="2"/>`,
  ].join('');
}

function deer(paint) {
  const { chalk, line, cinnabar, ochre } = paint;
  // Position and colour of each spot on the finished coat. They don't follow the strokes, so a
  // change to the body or the neck means moving them as well.
  const spots = [
    [-40, -8, ochre],
    [-12, 4, paint.malachite],
    [16, -10, cinnabar],
    [44, 2, paint.azure],
    [0, -20, paint.gold],
    [64, -14, ochre],
    [-62, -24, paint.malachite],
    [32, 12, paint.gold],
  ];
  // The far legs and the tail come before the trunk, which hides where they begin; the near legs,
  // neck and head come after it. The near legs also end 4 units lower, at 96 instead of 92, which
  // sets them in front.
  return [
    stroke(
      [
        [-56, 10, 18],
        [-62, 42, 11],
        [-54, 66, 8],
        [-58, 92, 9],
      ],
      chalk,
      line,
      2,
    ),
    stroke(
      [
        [62, 8, 22],
        [74, 42, 12],
        [63, 66, 8],
        [69, 92, 9],
      ],
      chalk,
      line,
      2,
    ),
    stroke(
      [
        [76, -20, 8],
        [96, -34, 9],
        [104, -26, 2],
      ],
      chalk,
      line,
      2,
    ),
    stroke(
      [
        [-40, -2, 40],
        [-4, 0, 50],
        [36, -4, 50],
        [70, -6, 36],
      ],
      chalk,
      line,
      2.4,
    ),
    stroke(
      [
        [-34, 14, 18],
        [-34, 46, 12],
        [-25, 70, 8],
        [-29, 96, 9],
      ],
      chalk,
      line,
      2,
    ),
    stroke(
      [
        [46, 12, 22],
        [50, 46, 13],
        [39, 70, 8],
        [44, 96, 9],
      ],
      chalk,
      line,
      2,
    ),
    stroke(
      [
        [-30, -4, 44],
        [-58, -34, 30],
        [-76, -76, 20],
        [-84, -98, 18],
      ],
      chalk,
      line,
      2.4,
    ),
    stroke(
      [
        [-74, -104, 18],
        [-96, -98, 18],
        [-116, -84, 9],
      ],
      chalk,
      line,
      2.2,
    ),
    stroke(
      [
        [-72, -110, 8],
        [-54, -124, 9],
        [-46, -122, 2],
      ],
      chalk,
      line,
      1.6,
    ),
    `<path d="M-80-112c-4-20 6-34 2-56M-78-132c-14-6-18-18-18-28M-76-146c10-4 16-12 18-22M-70-112c8-16 24-20 28-40M-56-130c12 0 22-6 26-14" fill="none" stroke="${ochre}" stroke-width="6"/>`,
    `<circle cx="-94" cy="-101" r="2.6" fill="${line}"/>`,
    ...spots.map(([x, y, colour]) => `<circle cx="${x}" cy="${y}" r="6" fill="${colour}"/>`),
    `<path d="M-70-46c10-2 18-8 24-18" fill="none" stroke="${cinnabar}" stroke-width="6"/>`,
  ].join('');
}

/** Rows of round peaks, one colour beside the other, each with a lighter rim. */
function hills(paint, base, [first, second]) {
  // `base` also chooses the first colour, through its remainder by 5: 1120 and 1330 both leave 0
  // and start with malachite, 1122 would start with azure. It has to be a whole number that is not
  // negative, or the lookup finds no colour.
  const colours = [paint.malachite, paint.ochre, paint.azure, paint.crimson, paint.deep];
  const peak = (x, y, size, colour) =>
    `<g transform="translate(${x} ${y}) scale(${size})"><path d="M-86 90C-66 10-30-64 0-64s66 74 86 154Z" fill="${colour}" stroke="${paint.line}" stroke-width="2"/><path d="M-58 60C-42 0-20-44 0-44s42 44 58 104M-34 66C-24 20-12-16 0-16s24 36 34 82" fill="none" stroke="${paint.chalk}" stroke-opacity="0.6" stroke-width="4"/></g>`;
  // Seven peaks 108 apart run from -4 to 644, past both edges of the wall. A peak is 172 wide at
  // full size and 138 at 0.8, so neighbours overlap and the right one covers the left. Odd ones
  // stand 30 lower and take the second size.
  return [0, 1, 2, 3, 4, 5, 6]
    .map((index) =>
      peak(
        index * 108 - 4,
        base + 30 * (index % 2),
        index % 2 ? second : first,
        colours[(index + (base % 5)) % 5],
      ),
    )
    .join('');
}

function pond(paint) {
  const waves = [0, 1, 2, 3, 4, 5].flatMap((row) =>
    Array.from({ length: 9 }, (_, index) => {
      // Odd rows shift by half a wave, 42. Nine waves then still span the wall: even rows from -42
      // to 714, odd ones from -84 to 672. Each row is 42 high and rests on the tops of the next,
      // and the last runs out below the edge.
      const [x, y] = [index * 84 - (row % 2) * 42, 1230 + row * 42];
      return `<g transform="translate(${x} ${y})" stroke="${paint.line}" stroke-width="1.6"><path d="M-42 42a42 42 0 1 1 84 0Z" fill="${row % 2 ? paint.azure : paint.deep}"/><path d="M-28 42a28 28 0 1 1 56 0M-14 42a14 14 0 1 1 28 0" fill="none" stroke="${paint.chalk}" stroke-opacity="0.6" stroke-width="3"/></g>`;
    }),
  );
  // The stem is painted first, then the petals in pairs from the outside inwards; the upright one
  // comes last and lies on top.
  const lotus = (colour) =>
    [
      stroke(
        [
          [0, 10, 6],
          [6, 90, 7],
          [-4, 170, 7],
        ],
        paint.malachite,
        paint.line,
      ),
      ...[-62, 62, -34, 34, 0].map(
        (turn) =>
          `<path transform="rotate(${turn})" d="M0 14C-30-6-26-56 0-84c26 28 30 78 0 98Z" fill="${colour}" stroke="${paint.line}" stroke-width="2"/><path transform="rotate(${turn})" d="M0-6c-12-12-12-34 0-52 12 18 12 40 0 52Z" fill="${paint.chalk}" fill-opacity="0.55"/>`,
      ),
    ].join('');
  const leaf = `<path d="M-80 0c10-34 40-50 80-50s70 16 80 50c-26 16-134 16-160 0Z" fill="${paint.malachite}" stroke="${paint.line}" stroke-width="2"/><path d="M0-46v50M0-46l-46 46M0-46l46 46" stroke="${paint.chalk}" stroke-opacity="0.6" stroke-width="3"/>`;
  // The waves follow the flowers and leaves because they hide the stems: the tallest lotus reaches
  // down to 1110 + 170 * 1.15, about 1305, well below the water line at 1230.
  return [
    place(lotus(paint.cinnabar), 330, 1110, 1.15),
    place(lotus(paint.gold), 130, 1180, 0.85),
    place(lotus(paint.crimson), 530, 1190, 0.8),
    place(leaf, 220, 1250, 1),
    place(leaf, 470, 1270, 0.9),
    ...waves,
  ].join('');
}
