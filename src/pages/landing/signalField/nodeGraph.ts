// The graph that grows out of the gate in the background's "stream": four columns of nodes, each generation of another
// kind. It is the same for all pixels, so it is worked out here once a frame, and the shader only draws it.
import { fraction, mix, smoothStep } from '../../../core/util/numbers';

/** In the shader's units: 1 is half the height of the window, (0, 0) its middle. */
type Place = [x: number, y: number];

export interface Stage {
  gateX: number;
  /** From here on the page's card covers the canvas. */
  cardEdge: number;
  /** What the columns are spread over. */
  span: number;
}

export function stageFor(aspect: number): Stage {
  const gateX = -Math.min(0.72, 0.34 * Math.max(aspect, 0.72));
  const cardEdge = Math.min(0.02, gateX + 0.78);
  return { gateX, cardEdge, span: Math.max(cardEdge - gateX, 0.62) };
}

/** Widths and radii are in pixels, so that everything stays crisp on every screen. */
export interface NodeGraph {
  lines: { from: Place; to: Place; halfWidth: number; strength: number }[];
  dots: { at: Place; radius: number; light: number; warm: boolean }[];
  /** Beads on a line: their light at rest, and what the passing stream adds. */
  chains: { from: Place; to: Place; beads: number; radius: number; light: number; surge: number }[];
}

/** At most so many of each are ever there at once; the shader keeps room for them. */
export const graphLimits = { lines: 64, dots: 32, chains: 16 };

const cycleSeconds = 13;
/** Two generations take turns: while one is at its brightest, the other is born unseen. */
const generations = [0, 1];
/** So many cycles pass before the graphs repeat (54 minutes); larger numbers would wear the hash out. */
const cyclesToRepeat = 251;
const columns = [0, 1, 2, 3] as const;
const lastColumn = 3;
const fullCircle = 2 * Math.PI;

/** `seed` from 0 to 1 decides which graphs this visit gets to see. */
export function nodeGraphAt(seconds: number, seed: number, stage: Stage): NodeGraph {
  const graph: NodeGraph = { lines: [], dots: [], chains: [] };
  for (const generation of generations) {
    const life = seconds / cycleSeconds + 0.5 * generation;
    const cycle = Math.floor(life) % cyclesToRepeat;
    const age = fraction(life);
    addGeneration(graph, {
      kind: kindOf(3 + 37 * hash(12.99 * cycle + 78.23 * generation + 31.7 * seed)),
      age,
      brightness: 0.5 - 0.5 * Math.cos(fullCircle * age),
      seconds,
      stage,
    });
  }
  return graph;
}

interface Generation {
  kind: Kind;
  /** From 0 to 1. */
  age: number;
  brightness: number;
  seconds: number;
  stage: Stage;
}

const archetypes = ['funnel', 'mergeTree', 'rails', 'ring', 'stairs'] as const;

interface Kind {
  seed: number;
  archetype: (typeof archetypes)[number];
  /** How far the last column is spread out. */
  convergence: number;
  shear: number;
  bow: number;
  /** 0: narrows column by column; 1: keeps its width up to the last one. */
  hold: number;
  jitter: number;
  rotation: number;
  /** Clusters of the stairs. */
  clusters: number;
  /** Nodes in each column. */
  counts: number[];
}

function kindOf(seed: number): Kind {
  const [a, b, c] = [hash(2.13 * seed + 4.4), hash(3.77 * seed + 8.8), hash(4.91 * seed + 1.6)];
  const archetype = archetypes[Math.floor(archetypes.length * fraction(137.31 * a))]!;
  const coin = fraction(91.73 * b);
  const clusters = fraction(57.13 * c) < 0.5 ? 2 : 3;
  const rails = coin < 0.5 ? 4 : 5;
  const shapes = {
    funnel: {
      hold: 0,
      jitter: 1,
      counts: columns.map((column) =>
        Math.floor(mix(4, 1.6, column / 3) + Math.round(hash(3.31 * seed + 6.71 * column + 1.9))),
      ),
    },
    mergeTree: { hold: 1, jitter: 0.45, counts: [5, 3, 2, 1] },
    rails: { hold: 1, jitter: 0.14, counts: [rails, rails, rails, 1] },
    ring: { hold: 0, jitter: 0.4, counts: [5, 4, 2, 1] },
    stairs: { hold: 0.35, jitter: 0.7, counts: [clusters + 2, clusters + 2, clusters, 1] },
  };
  return {
    seed,
    archetype,
    convergence: mix(0.14, 0.48, a),
    shear: 0.36 * (b - 0.5),
    bow: 0.3 * (c - 0.5),
    rotation: fullCircle * coin,
    clusters,
    ...shapes[archetype],
  };
}

function nodeAt({ kind, age, seconds, stage }: Generation, column: number, index: number): Place {
  const { gateX, span } = stage;
  const { seed, archetype, hold, jitter } = kind;
  const count = kind.counts[column]!;
  const chance = hash(11.3 * seed + 17.77 * column + 4.19 * index + 2.3);
  const along = column / lastColumn;
  const slot = (index + 0.5) / count;
  const across = slot - 0.5;
  const drift = 0.34 * span * age;
  let x: number;
  let y: number;
  if (archetype === 'ring') {
    const radius = mix(1, 0.06, along);
    const angle = 0.8 * fullCircle * across + 0.62 * column + kind.rotation;
    x = gateX + span * (0.2 + 0.185 * along + 0.135 * radius * Math.cos(angle)) + drift;
    y = 0.54 * radius * Math.sin(angle);
  } else {
    x = gateX + span * (0.03 + 0.125 * column + 0.05 * (chance - 0.5) * jitter) + drift;
    const narrowing = mix(along, smoothStep(0.7, 1, along), hold);
    const spread = mix(1.3, kind.convergence, narrowing) * mix(1, 0.88, hold);
    y = across * spread;
    if (archetype === 'stairs') {
      const groups = Math.min(kind.clusters, count);
      const step = (Math.floor(slot * groups) + 0.5) / groups - 0.5;
      y = step * spread + (across - step) * mix(0.95, 0, along);
      x += 0.095 * span * (step + 0.5) * (1 - 0.45 * along);
    }
  }
  y += 0.075 * (fraction(137.31 * chance) - 0.5) * jitter * (1 - 0.62 * along);
  y += kind.shear * along + 4 * kind.bow * along * (1 - along);
  y += 0.015 * (1 - 0.5 * along) * Math.sin(seconds * (0.26 + 0.3 * chance) + fullCircle * chance);
  return [x, y];
}

function addGeneration(graph: NodeGraph, generation: Generation): void {
  const { kind, age, brightness, seconds, stage } = generation;
  const { seed, counts, archetype } = kind;
  const nodes = columns.map((column) =>
    Array.from({ length: counts[column]! }, (_, index) => nodeAt(generation, column, index)),
  );
  const [first, , , last] = nodes as [Place[], Place[], Place[], Place[]];

  const addLine = (from: Place, to: Place, halfWidth: number, strength: number) =>
    graph.lines.push({ from, to, halfWidth, strength: strength * brightness });
  const addChain = (from: Place, to: Place, beads: number, radius: number, light: number, surge: number) =>
    graph.chains.push({ from, to, beads, radius, light: light * brightness, surge: surge * brightness });

  // Born at the gate, the lines to it stretch and are gone by mid-life.
  const lead = 1 - smoothStep(0.28, 0.75, age);
  if (lead > 0) {
    for (const node of first)
      addLine([stage.gateX + 0.004 * stage.span, 0.7 * node[1]], node, 0.5, 0.55 * lead);
  }

  for (const column of [0, 1, 2] as const) {
    const [sources, targets] = [nodes[column]!, nodes[column + 1]!];
    for (const [index, source] of sources.entries()) {
      const target = targets[Math.floor(((index + 0.5) / sources.length) * targets.length)]!;
      for (const [from, to] of legs(kind, source, target)) addLine(from, to, 0.62, 1);
    }
    if (archetype === 'rails') addLine(sources[0]!, sources.at(-1)!, 0.45, 0.44);
  }

  const warmIndex = Math.floor(hash(5.31 * seed + 9.9) * last.length);
  for (const [column, places] of nodes.entries()) {
    for (const [index, at] of places.entries()) {
      const warm = column === lastColumn && index === warmIndex;
      const chance = hash(6.7 * seed + 9.13 * column + 2.53 * index + 11.9);
      const phase = flowPhase(at[0], seconds);
      graph.dots.push({
        at,
        radius: 1.4 + 1.45 * column + 1.5 * chance + (warm ? 1.6 : 0),
        light:
          brightness *
          (warm ? 0.85 + 0.45 * flowWave(phase, 2.6) : 0.4 + 0.86 * flowWave(phase + 0.3 * chance, 2.6)),
        warm,
      });
    }
  }

  // One path through the graph is lit.
  const pathSeed = 7.93 * seed + 40.1;
  let reached = first[Math.floor(hash(pathSeed + 1.1) * first.length)]!;
  for (const column of [1, 2, 3]) {
    const chance = hash(pathSeed + 4.37 * column + 2.7);
    const next = nodes[column]![Math.floor(chance * counts[column]!)]!;
    const beads = Math.floor(4 + 4 * chance);
    const path = legs(kind, reached, next);
    for (const [leg, [from, to]] of path.entries()) {
      addLine(from, to, 0.5, 0.3);
      const onLeg = path.length === 1 ? beads : Math.max(2, Math.floor((leg === 0 ? 0.6 : 0.5) * beads));
      addChain(from, to, onLeg, 1.3, 0.3, 0.95);
    }
    reached = next;
  }

  for (const node of last) {
    const intoCard: Place = [Math.max(node[0] + 0.14 * stage.span, stage.cardEdge + 0.055), 0.55 * node[1]];
    addLine(node, intoCard, 0.6, 0.5);
    addChain(node, intoCard, 5, 1.25, 0.22, 1.05);
  }
}

/** Straight, but in the merge tree across and then up or down, so that siblings share a riser. */
function legs({ archetype }: Kind, from: Place, to: Place): [Place, Place][] {
  if (archetype !== 'mergeTree') return [[from, to]];
  const elbow: Place = [to[0], from[1]];
  return [
    [from, elbow],
    [elbow, to],
  ];
}

// The same three as in the shader.

function hash(value: number): number {
  return fraction(Math.sin(127.1 * value) * 43758.5453);
}

function flowPhase(x: number, seconds: number): number {
  return 0.5 * seconds - 0.8 * x;
}

function flowWave(phase: number, tail: number): number {
  const passed = fraction(phase);
  return smoothStep(0, 0.06, passed) * (1 - passed) ** tail;
}
