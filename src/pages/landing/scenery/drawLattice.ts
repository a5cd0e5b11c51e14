import type { PromoPalette } from '../promoPalette';
import { latticeHash, type LatticeShape } from './latticeShape';

interface Point {
  x: number;
  y: number;
}

export interface Lens {
  centre: Point;
  /** Follows the centre. */
  anchor: Point;
  /** Where the pointer is going, and how fast, from 0 to 1. */
  direction: Point;
  speed: number;
  /** How much of the lens is there, from 0 to 1. */
  presence: number;
  /** Where the centre was in the last frames, newest first. */
  trail: Point[];
  shape: LatticeShape;
}

interface Node extends Point {
  /** From 0 in the middle to 1 at the rim. */
  away: number;
  weight: number;
  column: number;
  row: number;
}

type Paint = (channels: number[], opacity: number) => string;

const fullCircle = 2 * Math.PI;
const mostNodes = 28;
const nearestNodes = 6;
/** Squares of about the same opacity are filled together. */
const shades = 5;

export function drawLattice(
  context: CanvasRenderingContext2D,
  lens: Lens,
  palette: PromoPalette,
  { time, pulse }: { time: number; pulse: number },
): void {
  const { centre, shape, presence, speed } = lens;
  const radius = shape.radius * (0.7 + 0.3 * presence);
  const level = presence * (1 + pulse * 1.6);
  const paint: Paint = (channels, opacity) => `rgb(${channels.join(' ')} / ${opacity.toFixed(3)})`;
  context.save();
  if (palette.lit) context.globalCompositeOperation = 'lighter';

  const glow = context.createRadialGradient(centre.x, centre.y, 0, centre.x, centre.y, radius);
  glow.addColorStop(0, paint(palette.glow, 0.05 * level));
  glow.addColorStop(0.55, paint(palette.signalA, 0.018 * level));
  glow.addColorStop(1, paint(palette.glow, 0));
  context.fillStyle = glow;
  context.fillRect(centre.x - radius, centre.y - radius, 2 * radius, 2 * radius);

  const wobble = 0.06 + 0.05 * speed + 0.06 * pulse;
  const rim = outline(centre, 0.94 * radius, 0.0011 * time, wobble);
  context.save();
  context.clip(rim);
  drawDepth(context, lens, radius, palette, paint, time);
  context.restore();
  context.lineWidth = 1.1;
  context.strokeStyle = paint(palette.glow, 0.3 * level);
  context.stroke(rim);
  context.lineWidth = 0.8;
  context.strokeStyle = paint(palette.signalA, 0.1 * level);
  context.stroke(outline(centre, 0.99 * radius, 0.00099 * time + 0.6, 1.25 * wobble));

  drawFrames(context, lens, radius, palette, paint, time);
  drawArcs(context, lens, radius, palette, paint, time);
  const nodes = drawSquares(context, lens, radius, palette, paint, time);
  drawLinks(context, lens, nodes, palette, paint, time);
  drawTrail(context, lens, palette, paint);
  context.restore();
}

function outline(centre: Point, radius: number, phase: number, wobble: number): Path2D {
  const path = new Path2D();
  for (let step = 0; step < 40; step++) {
    const angle = (step / 40) * fullCircle;
    const wave = 0.5 * Math.sin(3 * angle + phase) + 0.28 * Math.sin(7 * angle - 1.7 * phase);
    const reach = radius * (1 + wobble * wave);
    path.lineTo(centre.x + Math.cos(angle) * reach, centre.y + Math.sin(angle) * reach * 0.93);
  }
  path.closePath();
  return path;
}

/** Rings are born ahead of the pointer, swell and fade. */
function drawDepth(
  context: CanvasRenderingContext2D,
  { centre, direction, speed, shape, presence }: Lens,
  radius: number,
  palette: PromoPalette,
  paint: Paint,
  time: number,
): void {
  const strength = shape.depth * presence;
  const ahead = radius * 0.5 * (0.3 + speed);
  const [x, y] = [centre.x + direction.x * ahead, centre.y + direction.y * ahead];
  context.lineWidth = 1;
  for (let ring = 0; ring < 5; ring++) {
    const age = (ring + ((0.00013 * time) % 1)) / 5;
    const reach = 1.25 * radius * age ** 2;
    context.strokeStyle = paint(palette.signalB, 0.2 * strength * Math.sin(Math.PI * age));
    context.beginPath();
    context.ellipse(x, y, reach, reach * 0.86, 0, 0, fullCircle);
    context.stroke();
  }
  context.strokeStyle = paint(palette.signalB, 0.1 * strength);
  context.beginPath();
  for (let spoke = 0; spoke < 12; spoke++) {
    const angle = 0.00006 * time + (spoke / 12) * fullCircle;
    const [cos, sin] = [Math.cos(angle) * radius, Math.sin(angle) * radius * 0.86];
    context.moveTo(x + 0.06 * cos, y + 0.06 * sin);
    context.lineTo(x + 1.35 * cos, y + 1.35 * sin);
  }
  context.stroke();
}

function drawFrames(
  context: CanvasRenderingContext2D,
  { centre, shape, presence }: Lens,
  radius: number,
  palette: PromoPalette,
  paint: Paint,
  time: number,
): void {
  const turn = 0.00016 * time;
  const corner = (reach: number, angle: number): [number, number] => [
    centre.x + Math.cos(angle) * reach * radius,
    centre.y + Math.sin(angle) * reach * radius * 0.93,
  ];
  const polygon = (corners: number, reach: number, angle: number, channels: number[], opacity: number) => {
    if (opacity < 0.002) return;
    context.strokeStyle = paint(channels, opacity);
    context.beginPath();
    for (let index = 0; index < corners; index++)
      context.lineTo(...corner(reach, angle + (index / corners) * fullCircle));
    context.closePath();
    context.stroke();
  };
  /** The last frame may be on its way in. */
  const shown = (ring: number) => Math.min(1, Math.max(0, shape.rings - ring)) * presence;
  polygon(6, 0.36, turn, palette.signalB, 0.2 * shown(0));
  polygon(6, 0.62, -0.72 * turn, palette.signalB, 0.15 * shown(1));
  polygon(3, 0.82, -1.6 * turn, palette.signalA, 0.13 * shown(2));
  context.strokeStyle = paint(palette.signalB, 0.09 * shown(1));
  context.beginPath();
  for (let strut = 0; strut < 6; strut++) {
    context.moveTo(...corner(0.36, turn + (strut / 6) * fullCircle));
    context.lineTo(...corner(0.62, -0.72 * turn + ((strut + 1) / 6) * fullCircle));
  }
  context.stroke();
}

function drawArcs(
  context: CanvasRenderingContext2D,
  { anchor, presence }: Lens,
  radius: number,
  palette: PromoPalette,
  paint: Paint,
  time: number,
): void {
  const turn = 0.00004 * time;
  for (const { wide, high, angle, opacity } of [
    { wide: 0.82, high: 0.3, angle: turn, opacity: 0.11 },
    { wide: 0.66, high: 0.52, angle: 1.9 - 0.62 * turn, opacity: 0.07 },
  ]) {
    context.strokeStyle = paint(palette.dust, opacity * presence);
    context.beginPath();
    context.ellipse(anchor.x, anchor.y, wide * radius, high * radius, angle, -1.15, 1.45);
    context.stroke();
  }
}

/** A field of squares that parts before the pointer; the strongest become nodes and are returned instead. */
function drawSquares(
  context: CanvasRenderingContext2D,
  { centre, direction, speed, presence, shape }: Lens,
  radius: number,
  palette: PromoPalette,
  paint: Paint,
  time: number,
): Node[] {
  const { cell } = shape;
  const parting = shape.part * radius * 0.2 * presence * (0.28 + 0.72 * speed);
  const pushing = shape.radial * radius * 0.16 * presence;
  const axisScale = 1 / Math.max(1, 0.4 * radius);
  const normal = { x: -direction.y, y: direction.x };
  const nodes: Node[] = [];
  const squares = Array.from({ length: shades }, () => new Path2D());
  const cellAt = (value: number) => Math.floor(value / cell);

  for (let column = cellAt(centre.x - radius); column <= cellAt(centre.x + radius); column++) {
    for (let row = cellAt(centre.y - radius); row <= cellAt(centre.y + radius); row++) {
      const middle = Math.hypot((column + 0.5) * cell - centre.x, (row + 0.5) * cell - centre.y) / radius;
      if (middle > 1 || latticeHash(column, row, 4) > Math.exp(-shape.falloff * middle)) continue;
      const [chanceX, chanceY] = [latticeHash(column, row, 1), latticeHash(column, row, 2)];
      const x = (column + 0.16 + 0.68 * chanceX) * cell;
      const y = (row + 0.16 + 0.68 * chanceY) * cell;
      const [dx, dy] = [x - centre.x, y - centre.y];
      const distance = Math.hypot(dx, dy);
      const away = distance / radius;
      if (away > 1) continue;

      const side = dx * normal.x + dy * normal.y;
      const envelope = Math.sin(Math.PI * away);
      const sideways = (side < 0 ? -1 : 1) * (parting / (1 + (side * axisScale) ** 2)) * envelope;
      const outward = (pushing * envelope) / Math.max(distance, 0.001);
      const place = { x: x + dx * outward + normal.x * sideways, y: y + dy * outward + normal.y * sideways };

      const weight = latticeHash(column, row, 6);
      const twinkle = 0.68 + 0.32 * Math.sin(0.0022 * time + fullCircle * chanceX);
      const opacity = presence * (0.04 + 0.42 * weight) * (0.3 + 0.7 * (1 - away) ** 2) * twinkle;
      if (opacity < 0.012) continue;
      const isNode =
        nodes.length < mostNodes && away < 0.86 && weight > 0.62 && latticeHash(column, row, 3) < 0.3;
      if (isNode) {
        nodes.push({ ...place, away, weight, column, row });
        continue;
      }
      const size = 0.55 + 1.9 * weight ** 2;
      const shade = Math.min(shades - 1, Math.floor(opacity * 10));
      squares[shade]!.rect(place.x - size / 2, place.y - size / 2, size, size);
    }
  }
  for (const [shade, path] of squares.entries()) {
    context.fillStyle = paint(palette.dust, 0.05 + 0.1 * shade);
    context.fill(path);
  }
  return nodes;
}

function drawLinks(
  context: CanvasRenderingContext2D,
  { shape, presence }: Lens,
  nodes: Node[],
  palette: PromoPalette,
  paint: Paint,
  time: number,
): void {
  const plain = new Path2D();
  for (const [index, node] of nodes.entries()) {
    for (const other of nodes.slice(index + 1, index + 1 + nearestNodes)) {
      const distance = Math.hypot(node.x - other.x, node.y - other.y);
      if (distance >= shape.link) continue;
      const chance = latticeHash(node.column + 31 * other.column, node.row + 17 * other.row, 7);
      if (chance >= 0.12) {
        plain.moveTo(node.x, node.y);
        plain.lineTo(other.x, other.y);
        continue;
      }
      // A warm one, on which a spark travels.
      const nearness = 0.1 + 0.34 * (1 - Math.max(node.away, other.away));
      const weight = (node.weight + other.weight) / 2;
      const opacity = presence * nearness * weight * (1 - distance / shape.link);
      context.lineWidth = 1.1;
      context.strokeStyle = paint(palette.warn, opacity);
      context.beginPath();
      context.moveTo(node.x, node.y);
      context.lineTo(other.x, other.y);
      context.stroke();
      const travelled = (0.00034 * time + 61 * chance) % 1;
      context.fillStyle = paint(palette.warn, Math.min(0.85, 3 * opacity));
      context.fillRect(
        node.x + (other.x - node.x) * travelled - 1,
        node.y + (other.y - node.y) * travelled - 1,
        2,
        2,
      );
    }
  }
  context.lineWidth = 0.7;
  context.strokeStyle = paint(palette.signalA, 0.13 * presence);
  context.stroke(plain);

  for (const { x, y, away, weight, column, row } of nodes) {
    const isWarm = latticeHash(column, row, 5) < 0.16;
    const nearness = 1 - away;
    const radius = (0.9 + 1.2 * nearness) * (0.6 + 0.7 * weight);
    const opacity = presence * (0.1 + 0.45 * nearness) * (0.4 + 0.6 * weight) * (isWarm ? 1.5 : 1);
    for (let layer = isWarm ? 3 : 1; layer >= 0; layer--) {
      context.fillStyle = paint(isWarm ? palette.warn : palette.signalA, opacity / (1 + 3.6 * layer));
      context.beginPath();
      context.arc(x, y, radius * (1 + 1.2 * layer), 0, fullCircle);
      context.fill();
    }
  }
}

function drawTrail(
  context: CanvasRenderingContext2D,
  { trail, presence, speed, direction }: Lens,
  palette: PromoPalette,
  paint: Paint,
): void {
  context.fillStyle = paint(palette.dust, presence * speed * 0.34);
  for (const [age, point] of trail.entries()) {
    const next = trail[age + 1];
    const fresh = 1 - age / (trail.length - 1);
    const opacity = presence * speed * fresh ** 2 * 0.5;
    if (!next || opacity < 0.01) break;
    context.lineWidth = 0.4 + 1.6 * fresh;
    context.strokeStyle = paint(palette.glow, opacity);
    context.beginPath();
    context.moveTo(point.x, point.y);
    context.lineTo(next.x, next.y);
    context.stroke();

    // Each keeps its side, and drifts away from the way as it ages.
    const aside = (latticeHash(Math.round(point.x), Math.round(point.y), 9) - 0.5) * (1 - fresh) * 26;
    context.fillRect(point.x - direction.y * aside - 0.6, point.y + direction.x * aside - 0.6, 1.2, 1.2);
  }
}
