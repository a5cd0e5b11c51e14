// node tools/pictures/pixfarm.mjs: draws the scenery of the skin `pixfarm`, by day and by night: the farm at the horizon and
// what grows in the grass. The results are committed; run it again after changing a drawing.
import fs from 'node:fs';

/**
 * Upper and lower case are different colours. The dot has no entry because `place` skips it. A
 * letter that a sprite uses but this table lacks leaves a hole by day and makes `shade` throw by
 * night.
 */
const colours = {
  d: '#3b2a1a', // dark wood
  w: '#9c5f2e',
  o: '#c98b4b',
  h: '#e0a34e',
  y: '#f3c85a',
  l: '#ffe3ad',
  p: '#fff4c6',
  r: '#c23b22', // barns, fruit
  R: '#962a1a',
  g: '#6b9b37',
  G: '#4e7a28',
  L: '#8dbd4c',
  s: '#8b9aa0', // stone and tin
  S: '#b6c3c4',
  m: '#79ab5a', // blades and petals in the grass, faint enough for words above them
  n: '#a3c97f',
  T: '#63401f',
  k: '#f3a6a0', // a muzzle, a petal
  W: '#fffdf2',
  Y: '#5d4326', // windows, lit by night
};
/** What isn't just darker by night. */
const moonlit = { Y: '#ffd873', m: '#27495a' };

/**
 * Each word is a row of pixels from top to bottom and each letter one pixel. Rows are split at
 * white space, so the indentation is free, but an empty pixel needs its dot or the rest of the row
 * slides to the left.
 */
const sprites = {
  barn: `
    ............dd............
    ..........ddRRdd..........
    ........ddRRRRRRdd........
    ......ddRRRRRRRRRRdd......
    ....ddRRRRRRRRRRRRRRdd....
    ..ddRRWWWWWWWWWWWWWWRRdd..
    .dRRWWrrrrrrrrrrrrrrWWRRd.
    .dWWrrrrrrWWWWWWrrrrrrWWd.
    ..drrrrrrrWYYYYWrrrrrrrd..
    ..drrrrrrrWYYYYWrrrrrrrd..
    ..drrrrrrrWWWWWWrrrrrrrd..
    ..drRrrRrrRrrRrrRrrRrrRd..
    ..drrrrWWWWWWWWWWWWrrrrd..
    ..drrrrWWRrrWWrrRWWrrrrd..
    ..drRrrWrWRrWWrRWrWrrRrd..
    ..drrrrWrrWRWWRWrrWrrrrd..
    ..drrrrWrrRWWWWRrrWrrrrd..
    ..drrrrWrRWRWWRWRrWrrrrd..
    ..drRrrWRWrrWWrrWRWrrRrd..
    ..drrrrWWrrrWWrrrWWrrrrd..`,
  silo: `
    ...dddd...
    ..dSSssd..
    .dSSssssd.
    .dddddddd.
    .dWSSSssd.
    .dWSSSssd.
    .dssssssd.
    .dWSSSssd.
    .dWSSSssd.
    .dssssssd.
    .dWSSSssd.
    .dWSSSssd.
    .dssssssd.
    .dWSSSssd.
    .dWSSSssd.
    .dWSSSssd.`,
  house: `
    ..............sss...
    ....ddddddddddssdd..
    ...dwwwwwwwwwwwwwwd.
    ..dwowwowwowwowwowd.
    .dwwwwwwwwwwwwwwwwwd
    .ddddddddddddddddddd
    ..dppppppppppppppd..
    ..dpYYpppdddppYYpd..
    ..dpYYpppdodppYYpd..
    ..dppppppdodpppppd..
    ..dlllllldodllllld..
    ..dlllllldodllllld..`,
  tree: `
    .....GGGG.....
    ...GGLLLLGG...
    ..GLLLLggggG..
    .GLLLggggggGG.
    .GLLgggrggggG.
    GLLggggggggGGG
    GLgggggggrggGG
    GggrgggggggGGG
    .GggggggggGGG.
    ..GGgggrGGGG..
    ....GGdwGG....
    ......dw......
    ......dw......
    .....ddww.....`,
  pine: `
    ....GG....
    ....gG....
    ...LgGG...
    ...LggG...
    ..LgggGG..
    ...LgGG...
    ..LgggGG..
    .LggggGGG.
    ..LgggGG..
    .LggggGGG.
    LgggggGGGG
    ....dw....
    ....dw....`,
  windmill: `
    .W..........W.
    .WW........WW.
    ..WW......WW..
    ...WWd..dWW...
    ....WWddWW....
    .....dWWd.....
    ....ddWWdd....
    ....WWddWW....
    ...WWppppWW...
    ..WWdppppdWW..
    .WWodppppdoWW.
    .W..dpYYpd..W.
    ....dpYYpd....
    ...dppppppd...
    ...dppppppd...
    ...dllddlld...
    ..dlllddllld..
    ..dlllddllld..`,
  cow: `
    .d.d..........
    .WWWdddddddd..
    .dWdWWddWWWWd.
    kkWdWWddWWdWWd
    kk.dWWWWWddWWd
    ...dWWWWWWWWW.
    ....Wd.k..Wd..
    ....dd....dd..`,
  sheep: `
    ...WWWWW..
    ddWWWWWWW.
    dSWWWWWWWW
    ddWWWWWWWW
    ..WWWWWWW.
    ...d...d..`,
  hen: `
    .r....
    yW...W
    .WWWWW
    .WWWW.
    ..yy..`,
  sunflower: `
    .yyy.
    yyTyy
    yTTTy
    yyTyy
    .yyy.
    ..G..
    .LG..
    ..GL.
    ..G..`,
  scarecrow: `
    ...wwww...
    ..wwwwww..
    ...pddp...
    ...pppp...
    horrrrrroh
    ..rrRRrr..
    ..rrrrrr..
    ..rr..rr..
    ....wd....
    ....wd....`,
  corn: `
    .yL.
    .yyL
    LyG.
    .LG.
    .GGL
    LGG.
    .GG.`,
  hay: `
    ...hhhh...
    .hhyyyyhh.
    hyyhhhyyyh
    hhhyyyhhhh
    ohhhhhhhho
    oohhhhhhoo`,
  pumpkin: `
    ..G...
    .hhhh.
    hohhoh
    hohhoh
    .hhhh.`,
  cloud: `
    .....WWWWW........
    ...WWWWWWWWW.WWW..
    .WWWWWWWWWWWWWWWW.
    WWWWWWWWWWWWWWWWWW`,
  moon: `
    ..pppp..
    .ppp....
    ppp.....
    ppp.....
    ppp.....
    pppp...p
    .pppppp.
    ..pppp..`,
  tuft: `
    m..m.
    m.m.m
    .mmm.`,
  blades: `
    m.m
    .m.`,
  daisy: `
    .n.
    nmn
    .n.`,
};

/** A canvas of letters' colours, which goes round at its sides. */
function canvas(width, height) {
  // A cell stays undefined until it is painted, and `save` leaves such cells out, so they are
  // transparent.
  const rows = Array.from({ length: height }, () => Array(width).fill());
  const paint = (x, y, colour) => {
    // Rows above or below the canvas are dropped, while columns wrap: with a width of 640, x = 642
    // lands on 2 and x = -3 on 637. The second remainder is needed because `%` keeps the minus
    // sign.
    if (rows[y]) rows[y][((x % width) + width) % width] = colour;
  };
  return {
    paint,
    /** Its lowest row stands on `ground`. */
    place(name, left, ground, night) {
      // Without the trim, the line break at the start would count as an empty first row.
      const picture = sprites[name].trim().split(/\s+/);
      picture.forEach((row, y) =>
        [...row].forEach((letter, x) => {
          if (letter === '.') return;
          // By night a letter in `moonlit` takes that colour as it is, and the others go through
          // `shade`.
          const colour = (night && moonlit[letter]) || shade(colours[letter], night);
          // The last row lands exactly on `ground`: a hen has 5 rows, so on ground 28 it fills
          // rows 24 to 28.
          paint(left + x, ground - picture.length + 1 + y, colour);
        }),
      );
    },
    save(file, unit) {
      // Collects one path per colour, made of bars one pixel high. Three equal cells from x = 5 in
      // row 2 become `M5 2h3v1H5z`. `unit` only enlarges the outer size; the viewBox keeps
      // counting in pixels.
      const bars = new Map();
      rows.forEach((row, y) => {
        for (let x = 0, end; x < width; x = end) {
          // Moves `end` to the first cell that differs or to the right side. The outer loop goes
          // on from there, so runs of empty cells are passed over too.
          for (end = x + 1; end < width && row[end] === row[x]; end++);
          if (row[x]) bars.set(row[x], `${bars.get(row[x]) ?? ''}M${x} ${y}h${end - x}v1H${x}z`);
        }
      });
      const paths = [...bars].map(([colour, d]) => `<path fill="${colour}" d="${d}"/>`).join('');
      fs.writeFileSync(
        `public/skins/pixfarm/${file}.svg`,
        `<svg xmlns="http://www.w3.org/2000/svg" width="${width * unit}" height="${height * unit}" viewBox="0 0 ${width} ${height}" shape-rendering="crispEdges">${paths}</svg>\n`,
      );
    },
  };
}

/** By night everything is half as bright, and bluer. */
function shade(colour, night) {
  if (!night) return colour;
  // Expects six hex digits: the pattern takes them in pairs and passes over the `#`.
  const channels = colour.match(/\w\w/g).map((channel) => parseInt(channel, 16));
  // The result stays between 12 and 151, so it always fits two digits, padded if need be:
  // `#fffdf2` becomes `#778492`, and black would become `#0c1a2c`.
  const darker = channels.map((channel, index) => Math.round(channel * 0.42 + [12, 26, 44][index]));
  return `#${darker.map((channel) => channel.toString(16).padStart(2, '0')).join('')}`;
}

/** A whole number below `limit` that looks like chance, and is the same on every run. */
function scattered(index, limit) {
  // Taking away the floor leaves a fraction from 0 up to but not including 1, also for negative
  // noise, so the result runs from 0 to `limit` - 1. The same index gives the same fraction, which
  // is why callers shift the index for y.
  const noise = Math.sin(index * 12.9898 + 4.1) * 43758.5453;
  return Math.floor((noise - Math.floor(noise)) * limit);
}

/**
 * Paints from back to front, since a later pixel replaces an earlier one: sky and hills, then moon
 * and stars or clouds, then the farm, and the grass last.
 */
function horizon(night) {
  const width = 640;
  const height = 32;
  const { paint, place, save } = canvas(width, height);
  // Adds up sine waves of the given size, number and shift. The number must be whole, so that the
  // line at x = 640 meets the one at 0 and the strip can repeat without a step.
  const wave = (x, ...parts) =>
    parts.reduce(
      (sum, [size, times, shift]) => sum + size * Math.sin((x / width) * 2 * Math.PI * times + shift),
      0,
    );
  const sky = night ? ['#13283a', '#183144', '#1d3a4f'] : ['#93d3e8', '#addfea', '#c8ebea'];
  for (let x = 0; x < width; x++) {
    // The waves add at most 4 here and 2.4 below, so `far` stays within 11 to 19 and `near` within
    // 19 to 23: the hills never cross.
    const far = Math.round(15 + wave(x, [2.5, 3, 0], [1.5, 7, 1]));
    const near = Math.round(21 + wave(x, [1.6, 4, 2], [0.8, 9, 0]));
    for (let y = 0; y < height; y++) {
      if (y < far) paint(x, y, sky[y < 6 ? 0 : y < 12 ? 1 : 2]);
      else if (y < near) paint(x, y, night ? '#24485a' : '#9ccb8c');
      else paint(x, y, night ? '#1f4250' : '#7fb35e');
    }
  }
  if (night) {
    // The shift by 500 keeps a star's height independent of its column. Every fourth star is
    // yellow.
    for (let star = 0; star < 110; star++)
      paint(scattered(star, width), scattered(star + 500, 14), star % 4 ? '#7f9aa8' : '#ffe9ae');
    // Placed without `night`, so the moon keeps its bright colours, and after the stars, so it
    // covers those behind it.
    place('moon', 172, 11);
  } else {
    for (const [x, y] of [
      [18, 6],
      [150, 5],
      [236, 9],
      [330, 5],
      [470, 8],
      [560, 5],
    ])
      place('cloud', x, y);
  }
  // Name, left column and the row it stands on. Where two overlap, the later one is in front.
  const things = [
    ['pine', 4, 23],
    ['pine', 13, 24],
    ['tree', 24, 25],
    ['silo', 44, 26],
    ['barn', 52, 27],
    ['hay', 80, 27],
    ['cow', 98, 27],
    ['tree', 122, 25],
    ['sheep', 140, 27],
    ['scarecrow', 186, 26],
    ['windmill', 236, 26],
    ['sheep', 256, 27],
    ['sheep', 270, 28],
    ['tree', 286, 25],
    ['pine', 300, 24],
    ['house', 322, 27],
    ['hen', 346, 28],
    ['hen', 355, 27],
    ['tree', 370, 26],
    ['cow', 392, 28],
    ['cow', 416, 26],
    ['pine', 440, 24],
    ['pine', 449, 25],
    ['pine', 460, 24],
    ['silo', 480, 26],
    ['barn', 488, 27],
    ['hay', 516, 27],
    ['windmill', 540, 26],
    ['tree', 566, 25],
    ['sheep', 590, 27],
    ['tree', 612, 25],
  ];
  for (const [name, x, ground] of things) place(name, x, ground, night);
  // Corn is 4 wide and set every 5 columns, sunflowers are 5 wide and set every 7, so gaps of one
  // and two columns remain.
  for (let x = 158; x < 184; x += 5) place('corn', x, 27, night);
  for (let x = 198; x < 230; x += 7) place('sunflower', x, 27, night);
  for (const x of [160, 170, 186, 200]) place('pumpkin', x, 30, night);
  // The grass in front, which goes over into the page's own.
  for (let x = 0; x < width; x++) {
    // The edge lies in row 29, 30 or 31, so the lowest row is grass everywhere. At x = 0 it is 30,
    // at x = 4 it is 31.
    const edge = 29 + ((x * 7) % 5 < 2 ? 0 : 1) + ((x * 3) % 11 < 3 ? 1 : 0);
    for (let y = edge; y < height; y++) paint(x, y, night ? '#1e3a4c' : '#86b665');
  }
  save(`horizon-${night ? 'night' : 'day'}`, 3);
}

function turf(night) {
  const side = 120;
  const { place, paint, save } = canvas(side, side);
  for (let index = 0; index < 20; index++) {
    // Index 0, 3, 6 and so on give a tuft, the others blades. What crosses a side comes in again
    // at the other one; the ground between stays transparent.
    place(index % 3 ? 'blades' : 'tuft', scattered(index, side), scattered(index + 100, side), night);
  }
  if (night)
    for (let index = 0; index < 6; index++)
      paint(scattered(index + 40, side), scattered(index + 70, side), '#6f7a63');
  else {
    for (const [x, y] of [
      [20, 30],
      [84, 62],
      [50, 104],
    ])
      place('daisy', x, y);
  }
  save(`turf-${night ? 'night' : 'day'}`, 4);
}

// Stands below the tables because `colours`, `moonlit` and `sprites` must have their values before
// anything is drawn. Writes four files into a folder that must already exist.
for (const night of [false, true]) {
  horizon(night);
  turf(night);
}
