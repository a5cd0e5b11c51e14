// The maker's mark: a cube with a fourth dimension, turning slowly in a cloud of dust. As path data, one path a layer.
import { hypercubeEdges, innerVertices, outerVertices, projectHypercube, type Edge } from '../hypercube';

/** From back to front. */
export const tesseractLayers = [
  'dust-far',
  'dust-near',
  'shell',
  'shell-nodes',
  'gate-far',
  'core',
  'core-nodes',
  'gate-near',
] as const;
type TesseractLayer = (typeof tesseractLayers)[number];

const camera = { cam4: 2.45, cam3: 12, scale: 11.4 };
const fullCircle = 2 * Math.PI;
const goldenAngle = 2.3999632;

const motes = Array.from({ length: 13 }, (_, index) => ({
  radius: 20 + (24 * ((7 * index) % 13)) / 13,
  angle: goldenAngle * index,
  speed: (0.021 + 0.007 * (index % 5)) * (index % 2 ? -1 : 1),
  wobble: 1.5 + 0.9 * (index % 3),
  phase: 1.7 * index,
  isNear: index % 3 === 0,
}));

export function tesseractAt(seconds: number): Record<TesseractLayer, string> {
  const corners = projectHypercube(
    {
      // It swings through the fourth dimension, and turns through the others.
      xw: 0.12 * Math.sin((fullCircle * seconds) / 41),
      yz: 0.62 + (fullCircle * seconds) / 54,
      xy: 0.3 + (fullCircle * seconds) / 78,
    },
    camera,
  );
  const depthOf = ({ a, b }: Edge) => (corners[a]!.depth + corners[b]!.depth) / 2;
  const edges = (kind: Edge['kind']) => hypercubeEdges.filter((edge) => edge.kind === kind);
  const gate = edges('link');
  const middle = gate.reduce((sum, edge) => sum + depthOf(edge), 0) / gate.length;

  const lines = (some: readonly Edge[]) =>
    some
      .map(
        ({ a, b }) =>
          `M${short(corners[a]!.x)} ${short(corners[a]!.y)}L${short(corners[b]!.x)} ${short(corners[b]!.y)}`,
      )
      .join('');
  const nodes = (some: readonly number[]) => some.map((corner) => dot(corners[corner]!)).join('');
  const dust = (near: boolean) =>
    motes
      .filter(({ isNear }) => isNear === near)
      .map(({ radius, angle, speed, wobble, phase }) => {
        const distance = radius + wobble * Math.sin(0.32 * seconds + phase);
        const direction = angle + speed * seconds;
        return dot({ x: distance * Math.cos(direction), y: distance * Math.sin(direction) });
      })
      .join('');

  return {
    'dust-far': dust(false),
    'dust-near': dust(true),
    shell: lines(edges('inner')),
    'shell-nodes': nodes(innerVertices),
    'gate-far': lines(gate.filter((edge) => depthOf(edge) < middle)),
    core: lines(edges('outer')),
    'core-nodes': nodes(outerVertices),
    'gate-near': lines(gate.filter((edge) => depthOf(edge) >= middle)),
  };
}

/** The line's round ends make a dot of it. */
function dot({ x, y }: { x: number; y: number }): string {
  return `M${short(x)} ${short(y)}l.01 0`;
}

function short(value: number): string {
  return String(Math.round(100 * value) / 100);
}
