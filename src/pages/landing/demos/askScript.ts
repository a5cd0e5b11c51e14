// A question to a past meeting, and how its answer is found: what there is to see follows from the seconds alone.
import { during, easeOut } from '../timeline';
import { clamp } from '../../../core/util/numbers';

/** What Parlevo remembers of the meeting. Places are shares of the drawing. */
export const graphNodes = [
  { id: 'transcript', label: 'transcriptCol', x: 0.34, y: 0.04 },
  { id: 'witness', label: 'speakerA', x: 0.03, y: 0.3 },
  { id: 'meeting', label: 'source1', x: 0.33, y: 0.45 },
  { id: 'decision', label: 'source2', x: 0.66, y: 0.17 },
  { id: 'action', label: 'action', x: 0.93, y: 0.49 },
  { id: 'owner', label: 'speakerB', x: 0.69, y: 0.83 },
  { id: 'risk', label: 'risk', x: 0.2, y: 0.86 },
] as const;
export type NodeId = (typeof graphNodes)[number]['id'];

export const graphEdges: readonly (readonly [NodeId, NodeId])[] = [
  ['transcript', 'meeting'],
  ['transcript', 'decision'],
  ['witness', 'meeting'],
  ['meeting', 'decision'],
  ['meeting', 'risk'],
  ['meeting', 'owner'],
  ['decision', 'action'],
  ['action', 'owner'],
  ['risk', 'owner'],
];

/** The way that the search takes. */
export const hops = ['meeting', 'decision', 'action', 'owner'] as const satisfies readonly NodeId[];

/** In seconds. */
export const askTimes = {
  question: 0.1,
  scan: 0.72,
  firstHop: 1.1,
  hopEvery: 0.55,
  answer: 1.8,
  typing: 2.15,
};
const lettersPerSecond = 26;
const lineSeconds = 0.42;
const restSeconds = 3.5;

export function typingSeconds(letters: number): number {
  return clamp(letters / lettersPerSecond, 1.8, 3.6);
}

export function citationTime(letters: number): number {
  return askTimes.typing + typingSeconds(letters) + 0.35;
}

export function askLength(letters: number): number {
  return citationTime(letters) + restSeconds;
}

export function hopTime(index: number): number {
  return askTimes.firstHop + askTimes.hopEvery * index;
}

export interface GraphScene {
  /** From 0.1 for one that rests to 1 for one that was found. */
  light: Record<NodeId, number>;
  /** From each hop to the next: how much of the line is drawn, and whether a spark is drawing it. */
  lines: { share: number; grows: boolean }[];
  /** Rings that spread where something was just found, from 0 to 1; a ring that is over is none. */
  rings: (number | undefined)[];
  scan: number | undefined;
  /** From the last hop to the answer. */
  beam: number;
}

export function graphSceneAt(seconds: number, length: number): GraphScene {
  // At its end, all that was found goes out again.
  const staying = clamp((length - seconds) / 0.6, 0, 1);
  const found = (index: number) => during(seconds, hopTime(index), 0.7, easeOut(3)) * staying;
  const spread = (start: number, time: number) => {
    const share = (seconds - start) / time;
    return share >= 0 && share <= 1 ? share : undefined;
  };
  const light = Object.fromEntries(graphNodes.map(({ id }) => [id, 0.1])) as GraphScene['light'];
  for (const [index, id] of hops.entries()) light[id] = 0.1 + 0.9 * found(index);
  return {
    light,
    lines: hops.slice(1).map((_, index) => {
      const grown = during(seconds, hopTime(index), lineSeconds);
      return { share: grown * staying, grows: grown > 0 && grown < 1 };
    }),
    rings: hops.map((_, index) => spread(hopTime(index), 0.76)),
    scan: spread(askTimes.scan, 1.2),
    beam: during(seconds, hopTime(hops.length - 1), 0.9, easeOut(3)) * staying,
  };
}
