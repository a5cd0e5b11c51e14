// Small signs, each a few blocks. A yellow or white one stands on black, so that it has an edge on any ground.
import type { Composition } from './Blocks';

const speech: Composition = { blue: [[2, 3, 20, 13]], black: [[6, 16, 5, 5]] };

/** On a grid of 24. */
export const navSigns = {
  record: {
    red: [[8, 2, 8, 11]],
    black: [
      [4, 9, 2, 8],
      [18, 9, 2, 8],
      [4, 15, 16, 2],
      [11, 17, 2, 3],
      [7, 20, 10, 2],
    ],
  },
  timeline: {
    black: [
      [2, 2, 6, 6],
      [2, 9, 6, 6],
      [2, 16, 6, 6],
      [10, 4, 12, 2],
      [10, 11, 12, 2],
      [10, 18, 12, 2],
    ],
    blue: [[3.2, 3.2, 3.6, 3.6]],
    yellow: [[3.2, 10.2, 3.6, 3.6]],
    red: [[3.2, 17.2, 3.6, 3.6]],
  },
  chat: speech,
  profile: {
    black: [
      [6, 1, 12, 11],
      [3, 14, 18, 8],
    ],
    yellow: [[8, 3, 8, 7]],
  },
} as const satisfies { [item: string]: Composition };

export const microphone: Composition = {
  red: [[8, 1, 8, 11]],
  black: [
    [4, 8, 2, 8],
    [18, 8, 2, 8],
    [4, 14, 16, 2],
    [11, 16, 2, 4],
  ],
  yellow: [[5, 20, 14, 3]],
};

export const momentSigns = {
  conversation: speech,
  note: {
    black: [[4, 2, 16, 20]],
    white: [
      [6, 4, 12, 4],
      [6, 10, 12, 4],
      [6, 16, 12, 4],
    ],
  },
  image: {
    black: [[2, 4, 20, 16]],
    yellow: [
      [4, 6, 16, 5],
      [4, 11, 7, 7],
    ],
  },
  file: { black: [[4, 2, 16, 20]], red: [[6, 4, 12, 5]], white: [[6, 11, 12, 9]] },
  link: { black: [[1, 8, 22, 8]], blue: [[3, 10, 8, 4]], yellow: [[13, 10, 8, 4]] },
  feed: {
    red: [[2, 14, 7, 7]],
    blue: [[10, 2, 5, 19]],
    black: [[16, 8, 7, 13]],
    yellow: [[18, 10, 3, 9]],
  },
  reflection: { black: [[2, 2, 20, 20]], white: [[4, 4, 16, 16]], blue: [[12, 4, 8, 8]] },
} as const satisfies { [kind: string]: Composition };

/** On a grid of 15, one unit a pixel. */
export const summarySigns: { [kind: string]: Composition } = {
  todo: {
    yellow: [[0, 0, 15, 15]],
    black: [
      [3, 4, 9, 2],
      [3, 9, 6, 2],
    ],
  },
  decisions: { red: [[1, 1, 13, 13]] },
  meeting_overview: {
    black: [
      [0, 1, 15, 3],
      [0, 11, 10, 3],
    ],
    blue: [[0, 6, 15, 3]],
  },
  questions: { blue: [[3, 0, 9, 9]], black: [[6, 11, 3, 4]] },
  knowledge_points: {
    black: [
      [0, 6, 4, 9],
      [11, 3, 4, 12],
    ],
    yellow: [[5, 0, 5, 15]],
  },
  examples: { black: [[0, 0, 15, 15]], blue: [[4, 4, 7, 7]] },
  risks_issues: {
    red: [
      [6, 0, 3, 10],
      [6, 12, 3, 3],
    ],
  },
  conflicts: { red: [[0, 0, 7, 15]], yellow: [[8, 0, 7, 15]] },
  timeline: {
    black: [
      [1, 0, 2, 15],
      [3, 1, 8, 3],
      [3, 11, 6, 3],
    ],
    yellow: [[3, 6, 11, 3]],
  },
  quotes: {
    black: [
      [0, 2, 6, 6],
      [3, 8, 3, 4],
    ],
    yellow: [
      [8, 2, 6, 6],
      [11, 8, 3, 4],
    ],
  },
  speakers: {
    black: [
      [1, 0, 5, 5],
      [0, 6, 7, 9],
    ],
    blue: [
      [9, 4, 5, 4],
      [8, 9, 7, 6],
    ],
  },
  full_content: {
    black: [[0, 0, 15, 15]],
    blue: [[2, 2, 11, 3]],
    yellow: [[2, 6, 11, 3]],
    red: [[2, 10, 11, 3]],
  },
};
