// Pictures in the farm's colours; Sprite.tsx has the letters.
import { sprite } from './Sprite';

export const tomato = sprite(`
  ................
  .......MM.......
  ..LL...MM..LL...
  ..MLLLLMLLLLM...
  ...RMLLLLLLMRR..
  ..RrrrMLLMrrrrR.
  .RrffrrMMrrrrrR.
  .RrffrrrrrrrrrR.
  .RrfrrrrrrrrrrR.
  .RrrrrrrrrrrrrR.
  .RrrrrrrrrrrrrR.
  .RrrrrrrrrrrrRR.
  ..RrrrrrrrrrRR..
  ...RRrrrrrRRR...
  .....RRRRRR.....
  ................`);

export const stop = sprite(`
  ................
  ................
  ..DDDDDDDDDDDD..
  ..DffffffffrrD..
  ..DffrrrrrrrrD..
  ..DfrrrrrrrrrD..
  ..DfrrrrrrrrrD..
  ..DfrrrrrrrrrD..
  ..DfrrrrrrrrrD..
  ..DfrrrrrrrrrD..
  ..DrrrrrrrrrrD..
  ..DrrrrrrrrRRD..
  ..DRRRRRRRRRRD..
  ..DDDDDDDDDDDD..
  ................
  ................`);

const planter = `
  ........................
  ...........EE...........
  .......EE.EBBE.EE.......
  .......EBEBBBBEBE.......
  .......EBBBBBBBBE.......
  .......EBBBCCBBBE.......
  .......EBBCCCCBBE.......
  .......EBBCCCCBBE.......
  ........EBBCCBBE........
  .........GGGGGG.........
  ...........GG...........
  ..GGGGG....GG...........
  .GLLLggG...GG....GGGGG..
  .GLLggggG..GG...GggLLLG.
  .GLggggggG.GG..GggggLLG.
  ..GggggggggGG.GggggggLG.
  ...GGggggggGGGgggggggG..
  .....GGGGGGGGgggggGGG...
  ...........GGGGGGG......
  ...........GG...........
  ...........GG...........
  ...DDDDDDDDGGDDDDDDDD...
  .dddddddddddddddddddddd.
  .dhhhhhhhhhhhhhhhhhhhhd.
  .dooooooooooooooooooood.
  .dddddddddddddddddddddd.
  ..doooowoooowoooowoood..
  ..dhooowhooowhooowhood..
  ..doooowoooowoooowoood..
  ..dwwwwwwwwwwwwwwwwwwd..
  ...dddddddddddddddddd...
  ........................`;

export const bud = sprite(planter, { B: 'g', C: 'L', E: 'G' });
export const ripe = sprite(planter, { B: 'b', C: 'y', E: 'R' });

/** A sign on a post in the grass, with a flower on each side. */
export const signpost = sprite(`
  ................................
  ................................
  ...dddddddddddddddddddddddddd...
  ..dlllllllllllllllllllllllllld..
  ..dyyyyyyyyyyyyyyyyyyyyyyyyyyd..
  ..dhhhhhhhhhhhhhhhhhhhhhhhhhhd..
  ..dhwhhhhhhhhhhhhhhhhhhhhhhwhd..
  ..dhhhhpppppppppppppppppphhhhd..
  ..dhhhhpppppppppppppppppphhhhd..
  ..dhhhhhhhhhhhhhhhhhhhhhhhhhhd..
  ..dhhhhhhhhhhhhhhhhhhhhhhhhhhd..
  ..dhhhhpppppppppppphhhhhhhhhhd..
  ..dhhhhpppppppppppphhhhhhhhhhd..
  ..dhwhhhhhhhhhhhhhhhhhhhhhhwhd..
  ..dhhhhhhhhhhhhhhhhhhhhhhhhhhd..
  ..dwwwwwwwwwwwwwwwwwwwwwwwwwwd..
  ...dddddddddddddddddddddddddd...
  .............dowwwd.............
  .............dowwwd.............
  .............dowwwd.............
  .............dowwwd.............
  ....bb.......dowwwd.............
  ...bbbb......dowwwd......yy.....
  ...blbb......dowwwd.....yyyy....
  ....bb.......dowwwd.....ylyy....
  ....GG.......dowwwd......yy.....
  ..G.GG.......dowwwd......GG.G...
  ..GGGGLLggLLgdowwwdggLLggGGGG...
  .ggLggggggLggggggggggggLggggggg.
  .gggggggLggggggLgggggggggggLggg.
  .GGGGGGGGGGGGGGGGGGGGGGGGGGGGGG.
  ................................`);

export const wateringCan = sprite(`
  ........................
  ........................
  ........ddddd...........
  .......dd...dd..........
  ......dd.....dd.........
  ......d.......d.........
  .....ddddddddddd........
  .....dhhhhhhhhhd.....dd.
  .....dddddddddddd..dddd.
  .....dlhhhhhhhhdo.ddood.
  ..ddddlhhhhhhhhddddoddd.
  .dd..dlhhhhhhhhdhoddaa..
  .d...dhhhhhhhhhdddd..a..
  .d...dhhhhhhhhhdd...a...
  .dd..dhhhhhhhhhd...aa.a.
  ..ddddhhhhhhhhhd......a.
  .....dhhhhhhhhod....a...
  .....dooooooooood...aa..
  .....ddddddddddd.....L..
  ....................LG..
  ..ggLggggggLggggggggGgg.
  .gggggggLgggggggLggggGg.
  .GGGGGGGGGGGGGGGGGGGGGG.
  ........................`);

export const seed = sprite(`
  ................
  .qqqqqqqqqqqqqq.
  .qppppppLGppppq.
  .qpppppppGLLppq.
  .qpppppppGLpppq.
  .qppppdddddpppq.
  .qpppdddddddppq.
  .qpppdddddddppq.
  .qpppwwwwwwwppq.
  .qpppwowwwwwppq.
  .qpppwowwwwwppq.
  .qppppwwwwwpppq.
  .qpppppwwwppppq.
  .qppppppwpppppq.
  .qqqqqqqqqqqqqq.
  ................`);

/** Half as high as it is wide. */
export const emptySign = sprite(`
  .dddddddddddddddddddddddddddddd.
  dddddddddddddddddddddddddddddddd
  ddlllllllllllllllllllllllllllldd
  ddhhhhhhhhhhhhhhhhhhhhhhhhhhhhdd
  ddhhhhhhhhhhhhhhhhhhhhhhhhhhhhdd
  ddhhqqqqqqqqqqqqqqqqhhhhggghhhdd
  ddhhqqqqqqqqqqqqqqqqhhhhggghhhdd
  ddhhhhhhhhhhhhhhhhhhhhhhggghhhdd
  ddhhhhhhhhhhhhhhhhhhhhhhhhhhhhdd
  ddhhqqqqqqqqqqhhhhhhhhhhggghhhdd
  ddhhqqqqqqqqqqhhhhhhhhhhggghhhdd
  ddhhhhhhhhhhhhhhhhhhhhhhggghhhdd
  ddhhhhhhhhhhhhhhhhhhhhhhhhhhhhdd
  ddwwwwwwwwwwwwwwwwwwwwwwwwwwwwdd
  dddddddddddddddddddddddddddddddd
  .dddddddddddddddddddddddddddddd.`);

export const mark = sprite(`
  .dddddddddddddd.
  dddddddddddddddd
  ddlllllllllllldd
  ddlhhhhgghhhhhdd
  ddlhhhLggGhhhhdd
  ddlhhhLggGhhhhdd
  ddlhdhLggGhdhhdd
  ddlhdhLggGhdhhdd
  ddlhdhhgghhdhhdd
  ddlhhdhhhhdhhhdd
  ddlhhhddddhhhhdd
  ddlhhhhddhhhhhdd
  ddlhhhddddhhhhdd
  ddwwwwwwwwwwwwdd
  dddddddddddddddd
  .dddddddddddddd.`);
