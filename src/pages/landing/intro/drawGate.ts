import type { PromoPalette } from '../promoPalette';
import type { GateDot, GateLine, GateScene } from './gateScene';

/** The drawing reaches this far from its middle; it goes on beyond its edges. */
const reach = 500;
/** Of the window's shorter side. */
const share = 0.84;

/** How a kind of line looks: each value at the back of the cube, and what nearness adds. */
interface Stroke {
  width: [back: number, nearer: number];
  opacity: [back: number, nearer: number];
  dashes?: number[];
}

const strokes = {
  light: {
    outer: { width: [2.3, 1.7], opacity: [0.22, 0.3], dashes: [30, 16] },
    link: { width: [4, 2.6], opacity: [0.72, 0.28] },
    inner: { width: [3.4, 2.2], opacity: [0.62, 0.38] },
  },
  dark: {
    outer: { width: [1.5, 1.2], opacity: [0.16, 0.26], dashes: [18, 14] },
    link: { width: [2.8, 2.2], opacity: [0.72, 0.28] },
    inner: { width: [2.2, 1.7], opacity: [0.5, 0.5] },
  },
} satisfies Record<string, Record<keyof GateScene['edges'], Stroke>>;

/** `width` and `height` in the units of the context. */
export function drawGate(
  context: CanvasRenderingContext2D,
  { width, height }: { width: number; height: number },
  scene: GateScene,
  palette: PromoPalette,
): void {
  const look = strokes[palette.lit ? 'dark' : 'light'];
  const colour = (channels: number[]) => `rgb(${channels.join(' ')})`;
  context.clearRect(0, 0, width, height);
  context.save();
  context.translate(width / 2, height / 2);
  const scale = (share * Math.min(width, height)) / (2 * reach);
  context.scale(scale, scale);
  context.lineCap = 'round';

  context.fillStyle = colour(palette.dust);
  drawDots(context, scene.dust.dots, (depth) => depth * scene.dust.opacity * (palette.lit ? 0.85 : 0.5));

  context.scale(scene.zoom, scene.zoom);
  const { outer, link, inner } = scene.edges;
  context.strokeStyle = colour(palette.edge);
  drawLines(context, outer.lines, outer.opacity, look.outer);
  context.strokeStyle = colour(palette.signalA);
  if (palette.lit) {
    context.shadowColor = `rgb(${palette.glow.join(' ')} / 0.55)`;
    context.shadowBlur = 10;
  }
  drawLines(context, link.lines, link.opacity, look.link);
  context.shadowBlur = 0;
  context.strokeStyle = context.fillStyle = colour(palette.signalB);
  drawLines(context, inner.lines, inner.opacity, look.inner);
  drawDots(context, scene.nodes.dots, (depth) => scene.nodes.shown * inner.opacity * (0.5 + 0.5 * depth));
  context.restore();
}

function drawLines(
  context: CanvasRenderingContext2D,
  lines: GateLine[],
  groupOpacity: number,
  { width, opacity, dashes = [] }: Stroke,
): void {
  context.setLineDash(dashes);
  for (const { from, to, depth, shown } of lines) {
    context.globalAlpha = groupOpacity * shown * (opacity[0] + opacity[1] * depth);
    if (context.globalAlpha === 0) continue;
    context.lineWidth = width[0] + width[1] * depth;
    context.beginPath();
    context.moveTo(from.x, from.y);
    context.lineTo(to.x, to.y);
    context.stroke();
  }
}

function drawDots(
  context: CanvasRenderingContext2D,
  dots: GateDot[],
  opacityAt: (depth: number) => number,
): void {
  for (const { x, y, radius, depth } of dots) {
    context.globalAlpha = opacityAt(depth);
    context.beginPath();
    context.arc(x, y, radius, 0, 2 * Math.PI);
    context.fill();
  }
}
