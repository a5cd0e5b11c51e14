// A cube with a fourth dimension, as lines on a plane: eight corners on this side of the fourth dimension, eight on the
// other, and an edge from each to its twin.

interface Angles {
  xw: number;
  yz: number;
  xy: number;
}

export interface Camera {
  /** Distance of the eye along the fourth dimension, and along the third. Too near, and corners fall behind it. */
  cam4: number;
  cam3: number;
  scale: number;
}

interface ProjectedCorner {
  x: number;
  y: number;
  /** How much the corner is magnified: larger is nearer. */
  depth: number;
}

export interface Edge {
  a: number;
  b: number;
  kind: 'outer' | 'inner' | 'link';
}

const defaultCamera: Camera = { cam4: 2.6, cam3: 3.6, scale: 1 };

/** Each bit of a corner's number says on which side of one dimension it lies. */
const corners = Array.from({ length: 16 }, (_, corner) =>
  [1, 2, 4, 8].map((bit) => (corner & bit ? 1 : -1)),
) as [x: number, y: number, z: number, w: number][];

export const outerVertices = [0, 1, 2, 3, 4, 5, 6, 7];
export const innerVertices = [8, 9, 10, 11, 12, 13, 14, 15];

export const hypercubeEdges: readonly Edge[] = corners.flatMap((_, a) =>
  [1, 2, 4, 8]
    .map((bit): Edge => ({ a, b: a ^ bit, kind: bit === 8 ? 'link' : a & 8 ? 'inner' : 'outer' }))
    .filter(({ b }) => b > a),
);

export function projectHypercube(angles: Angles, camera: Partial<Camera> = {}): ProjectedCorner[] {
  const { cam4, cam3, scale } = { ...defaultCamera, ...camera };
  return corners.map(([x0, y0, z0, w0]) => {
    const [x1, w] = rotate(x0, w0, angles.xw);
    const [y1, z] = rotate(y0, z0, angles.yz);
    const [x, y] = rotate(x1, y1, angles.xy);
    const nearness4 = cam4 / (cam4 - w);
    const nearness3 = cam3 / (cam3 - z * nearness4);
    const depth = nearness4 * nearness3;
    return { x: x * depth * scale, y: y * depth * scale, depth };
  });
}

function rotate(a: number, b: number, angle: number): [number, number] {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return [a * cos - b * sin, a * sin + b * cos];
}
