import { easeOut } from '../timeline';
import { mix } from '../../../core/util/numbers';
import { graphEdges, graphNodes, hops, type GraphScene, type NodeId } from './askScript';

/** What the stylesheet says about the graph. */
export interface GraphLook {
  accent: string;
  warn: string;
  ink: string;
  /** The brightest colour of the page, for what runs along a line. */
  spark: string;
  muted: string;
  grid: string;
  dust: string;
  base: string;
  font: string;
  /** Where the answer stands, as seen from the graph. */
  answer: 'beside' | 'above';
}

interface Drawing {
  width: number;
  height: number;
  /** Nodes follow the pointer a little, the nearer ones more. */
  shift: Place;
  look: GraphLook;
  labels: Record<NodeId, string>;
  /** How much everything shines up, from 0 to 1. */
  pulse: number;
  /** In milliseconds, for what never rests; a still picture has none. */
  time?: number;
}

interface Place {
  x: number;
  y: number;
}

const slowingDown = easeOut(3);
const fullCircle = 2 * Math.PI;

/** Places are shares of the drawing; a narrow one shows the first of them. */
const stars = Array.from({ length: 72 }, () => ({
  x: Math.random(),
  y: Math.random(),
  radius: mix(0.4, 1.3, Math.random()),
  opacity: mix(0.12, 0.42, Math.random()),
  phase: fullCircle * Math.random(),
}));

function starCount(width: number): number {
  return width < 480 ? 34 : width < 900 ? 52 : stars.length;
}

export function drawGraph(context: CanvasRenderingContext2D, scene: GraphScene, drawing: Drawing): void {
  const { width, height, shift, look, pulse, time } = drawing;
  const glow = 1 + 0.5 * pulse;
  const margin = Math.min(58, Math.max(28, 0.1 * width));
  const places = Object.fromEntries(
    graphNodes.map(({ id, x, y }) => {
      const nearness = 0.35 + 0.65 * x;
      return [
        id,
        {
          x: margin + x * Math.max(1, width - 2 * margin) + shift.x * nearness,
          // The lowest node leaves room for its label.
          y: 26 + y * Math.max(1, height - 36) + shift.y * nearness,
        },
      ];
    }),
  ) as Record<NodeId, Place>;

  const line = (from: Place, to: Place) => {
    context.beginPath();
    context.moveTo(from.x, from.y);
    context.lineTo(to.x, to.y);
    context.stroke();
  };
  const circle = ({ x, y }: Place, radius: number) => {
    context.beginPath();
    context.arc(x, y, radius, 0, fullCircle);
  };
  const colour = (channels: string, opacity: number) => `rgb(${channels} / ${Math.min(1, opacity)})`;
  /** `stops` are colours, evenly spread from the middle to the rim. */
  const shine = (place: Place, radius: number, stops: string[]) => {
    const light = context.createRadialGradient(place.x, place.y, 0, place.x, place.y, radius);
    for (const [index, stop] of stops.entries()) light.addColorStop(index / (stops.length - 1), stop);
    context.fillStyle = light;
    circle(place, radius);
    context.fill();
  };

  context.clearRect(0, 0, width, height);
  for (const { x, y, radius, opacity, phase } of stars.slice(0, starCount(width))) {
    const twinkle = time === undefined ? 0.7 : 0.55 + 0.45 * Math.sin(0.0011 * time + phase);
    context.fillStyle = colour(look.dust, opacity * twinkle);
    circle({ x: x * width + 0.4 * shift.x, y: y * height + 0.4 * shift.y }, radius);
    context.fill();
  }

  context.lineCap = 'round';
  context.lineWidth = 1;
  for (const [a, b] of graphEdges) {
    context.strokeStyle = colour(look.grid, (0.5 + 0.5 * Math.max(scene.light[a], scene.light[b])) * glow);
    line(places[a], places[b]);
  }

  if (scene.scan !== undefined) {
    context.lineWidth = 1.5;
    context.strokeStyle = colour(look.accent, 0.32 * (1 - scene.scan));
    circle(places[hops[0]], slowingDown(scene.scan) * 0.9 * Math.max(width, height));
    context.stroke();
  }

  context.lineWidth = 2;
  for (const [index, { share, grows }] of scene.lines.entries()) {
    if (share === 0) continue;
    const [from, to] = [places[hops[index]!], places[hops[index + 1]!]];
    const end = { x: mix(from.x, to.x, share), y: mix(from.y, to.y, share) };
    context.strokeStyle = colour(look.warn, 0.75 * glow);
    line(from, end);
    if (time === undefined) continue;
    // Sparks run along it, and a large one ahead while it grows.
    context.setLineDash([3, 7]);
    context.lineDashOffset = -0.05 * time;
    context.strokeStyle = colour(look.spark, 0.6 * glow);
    line(from, end);
    context.setLineDash([]);
    if (grows) shine(end, 9, [colour(look.spark, 0.9), colour(look.warn, 0.6), colour(look.warn, 0)]);
  }

  if (scene.beam > 0) {
    const from = places[hops.at(-1)!];
    const to = look.answer === 'beside' ? { x: 0, y: from.y } : { x: from.x, y: 0 };
    const fading = context.createLinearGradient(to.x, to.y, from.x, from.y);
    fading.addColorStop(0, colour(look.accent, 0));
    fading.addColorStop(1, colour(look.accent, 0.45 * scene.beam));
    context.strokeStyle = fading;
    line(from, to);
  }

  for (const [index, ring] of scene.rings.entries()) {
    if (ring === undefined) continue;
    context.lineWidth = 1.2;
    context.strokeStyle = colour(look.accent, 0.5 * (1 - ring));
    circle(places[hops[index]!], 5 + 22 * slowingDown(ring));
    context.stroke();
  }

  const size = width < 420 ? 10.5 : 12;
  context.font = `${size}px ${look.font}`;
  context.textAlign = 'center';
  context.lineJoin = 'round';
  for (const { id, y } of graphNodes) {
    const place = places[id];
    const light = scene.light[id];
    const radius = 2.6 + 3.4 * light;
    shine(place, 10 + 26 * light, [colour(look.accent, 0.34 * light), colour(look.accent, 0)]);
    context.fillStyle = light > 0.25 ? colour(look.accent, 1) : colour(look.muted, 0.7);
    circle(place, radius);
    context.fill();

    // Above the upper nodes, below the others; on a ground of its own, so that lines don't cross the letters.
    const above = y < 0.2;
    context.textBaseline = above ? 'bottom' : 'top';
    const labelY = place.y + (above ? -1 : 1) * (radius + 8);
    context.lineWidth = 4;
    context.strokeStyle = colour(look.base, 0.85);
    context.strokeText(drawing.labels[id], place.x, labelY);
    context.fillStyle = colour(light > 0.35 ? look.ink : look.muted, 1);
    context.fillText(drawing.labels[id], place.x, labelY);
  }
}
