// What the intro shows at each moment: a cube with a fourth dimension assembles, opens, swallows a ring of dust and blows
// it out again, and the product's name comes in.
import { hypercubeEdges, innerVertices, projectHypercube, type Edge } from '../../../core/ui/hypercube';
import { during, easeIn, easeInOut, easeOut } from '../timeline';
import { clamp, mix } from '../../../core/util/numbers';

/** In seconds. */
export const gateLength = 3.38;
export const gatePulses = [
  { at: 2.45, strength: 0.7 },
  { at: 2.92, strength: 1 },
];

const scale = 128;
const camera = { cam4: 2.9, cam3: 6.5, scale };
const startPose = { xw: Math.PI, yz: 0.05, xy: 0.02 };
/** So many neighbours are on their way at once while the edges appear one after the other. */
const revealSpread = { outer: 3.4, inner: 3.4, link: 2.2 };

/** `depth` is 0 for the farthest and 1 for the nearest, `shown` grows to 1 while it appears. */
export interface GateLine {
  from: { x: number; y: number };
  to: { x: number; y: number };
  depth: number;
  shown: number;
}

export interface GateDot {
  x: number;
  y: number;
  radius: number;
  depth: number;
}

export interface GateScene {
  edges: Record<Edge['kind'], { lines: GateLine[]; opacity: number }>;
  nodes: { dots: GateDot[]; shown: number };
  dust: { dots: GateDot[]; opacity: number };
  /** Of the cube; it flies past the viewer. */
  zoom: number;
  glow: { scale: number; opacity: number };
  /** Of the whole intro, when it makes room for the page. */
  curtain: { scale: number; opacity: number };
}

export function gateSceneAt(time: number): GateScene {
  const corners = projectHypercube(
    {
      xw: startPose.xw + 1.22 * during(time, 0.72, 1.18, easeInOut(3)),
      yz: mix(startPose.yz, 0.48, during(time, 0, 2.3)),
      xy: mix(startPose.xy, 0.26, during(time, 0, 2.3)),
    },
    camera,
  );
  const assembled = {
    outer: during(time, 0, 0.82, easeOut(3)),
    inner: during(time, 0.3, 0.66, easeOut(3)),
    link: during(time, 0.58, 0.7, easeInOut(2)),
  };
  const faded = {
    outer: during(time, 1.8, 0.42, easeOut(3)),
    inner: during(time, 2.3, 0.36, easeOut(3)),
    link: during(time, 2.15, 0.38, easeOut(3)),
  };
  const edgesOf = (kind: Edge['kind']) => {
    const edges = edgesByReveal[kind];
    const depths = shares(edges.map(({ a, b }) => corners[a]!.depth + corners[b]!.depth));
    const lines = edges.map(({ a, b }, place) => ({
      from: corners[a]!,
      to: corners[b]!,
      depth: depths[place]!,
      shown: revealLevel(assembled[kind], place, edges.length, revealSpread[kind]),
    }));
    return { lines, opacity: 1 - faded[kind] };
  };
  const nodeDepths = shares(innerVertices.map((corner) => corners[corner]!.depth));
  const glowIn = during(time, 1.86, 0.48, easeOut(3));
  const glowOut = during(time, 2.28, 0.72, easeInOut(2));
  const leaving = during(time, 2.8, 0.58, easeInOut(3));
  return {
    edges: { outer: edgesOf('outer'), inner: edgesOf('inner'), link: edgesOf('link') },
    nodes: {
      dots: innerVertices.map((corner, index) => {
        const { x, y } = corners[corner]!;
        return { x, y, radius: 3.2 + 3.2 * nodeDepths[index]!, depth: nodeDepths[index]! };
      }),
      shown: assembled.inner,
    },
    dust: { dots: motes.map((mote) => moteAt(mote, time)), opacity: during(time, 0.1, 0.9, easeOut(2)) },
    zoom: mix(1, 5.2, during(time, 1.8, 0.82, easeIn(3))),
    glow: { scale: mix(0.25, 1, glowIn) + 0.55 * glowOut, opacity: glowIn * (1 - 0.7 * glowOut) },
    curtain: { scale: 1 + 0.14 * leaving, opacity: 1 - leaving },
  };
}

/** How much of an edge shows when the whole group has come as far as `progress`. */
export function revealLevel(progress: number, place: number, count: number, spread: number): number {
  return clamp((progress * (count + spread) - place) / spread, 0, 1);
}

/** From 0 for the smallest to 1 for the largest. */
function shares(values: number[]): number[] {
  const least = Math.min(...values);
  const range = Math.max(...values) - least || 1;
  return values.map((value) => (value - least) / range);
}

/** Edges appear from back to front, those between the cubes in a circle. */
export const edgesByReveal = (() => {
  const corners = projectHypercube(startPose, camera);
  const sum = ({ a, b }: Edge, side: 'x' | 'y' | 'depth') => corners[a]![side] + corners[b]![side];
  const key = (edge: Edge) => {
    const order = edge.kind === 'link' ? Math.atan2(sum(edge, 'y'), sum(edge, 'x')) : sum(edge, 'depth');
    // Some are equal but for the last digits, which differ between machines.
    return Math.round(order * 1e9);
  };
  const of = (kind: Edge['kind']) =>
    hypercubeEdges.filter((edge) => edge.kind === kind).toSorted((one, other) => key(one) - key(other));
  return { outer: of('outer'), inner: of('inner'), link: of('link') };
})();

interface Mote {
  angle: number;
  radius: number;
  size: number;
  /** Radians a second, like `blink`. */
  drift: number;
  phase: number;
  blink: number;
}

/** The same on every visit: the ring is composed, not scattered. */
export const motes: readonly Mote[] = (() => {
  let state = 20260820;
  const random = () => (state = (state * 1664525 + 1013904223) % 2 ** 32) / 2 ** 32;
  return Array.from({ length: 22 }, () => ({
    angle: random() * 2 * Math.PI,
    radius: (1.15 + random() * 2.6) * scale,
    size: 2.2 + random() * 3.6,
    drift: (random() - 0.5) * 0.34,
    phase: random() * 2 * Math.PI,
    blink: 0.7 + random() * 1.5,
  }));
})();

function moteAt({ angle, radius, size, drift, phase, blink }: Mote, time: number): GateDot {
  const drawnIn = during(time, 1.35, 0.55, easeIn(3));
  const blownOut = during(time, 1.86, 0.66, easeIn(3));
  const distance = radius * (1 - 0.52 * drawnIn) * (1 + 7 * blownOut);
  const direction = angle + drift * time + 0.85 * drawnIn;
  const twinkle = 0.45 + 0.55 * Math.sin(time * blink + phase);
  return {
    x: Math.cos(direction) * distance,
    y: Math.sin(direction) * distance * 0.9,
    radius: size,
    depth: clamp(twinkle * (1 - blownOut), 0, 1),
  };
}
