import { easeOut } from '../../../core/ui/timeline';
import { graphEdges, graphNodes, hops, type GraphScene, type NodeId } from './askScript';

export interface GraphColours {
  accent: string;
  warn: string;
  ink: string;
  muted: string;
  grid: string;
  base: string;
}

interface Drawing {
  width: number;
  height: number;
  /** Nodes follow the pointer a little, the nearer ones more. */
  shift: { x: number; y: number };
  colours: GraphColours;
  font: string;
  labels: Record<NodeId, string>;
  /** How much everything shines up, from 0 to 1. */
  pulse: number;
}

const slowingDown = easeOut(3);

export function drawGraph(context: CanvasRenderingContext2D, scene: GraphScene, drawing: Drawing): void {
  const { width, height, shift, colours, pulse } = drawing;
  const glow = 1 + 0.5 * pulse;
  const margin = Math.min(58, Math.max(28, 0.1 * width));
  const places = Object.fromEntries(
    graphNodes.map(({ id, x, y }) => {
      const nearness = 0.35 + 0.65 * x;
      return [
        id,
        {
          x: margin + x * Math.max(1, width - 2 * margin) + shift.x * nearness,
          y: 26 + y * Math.max(1, height - 60) + shift.y * nearness,
        },
      ];
    }),
  ) as Record<NodeId, { x: number; y: number }>;

  const line = (from: { x: number; y: number }, to: { x: number; y: number }, share = 1) => {
    context.beginPath();
    context.moveTo(from.x, from.y);
    context.lineTo(from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share);
    context.stroke();
  };
  const circle = ({ x, y }: { x: number; y: number }, radius: number) => {
    context.beginPath();
    context.arc(x, y, radius, 0, 2 * Math.PI);
  };
  const colour = (channels: string, opacity: number) => `rgb(${channels} / ${Math.min(1, opacity)})`;

  context.clearRect(0, 0, width, height);
  context.lineCap = 'round';
  context.lineWidth = 1;
  for (const [a, b] of graphEdges) {
    context.strokeStyle = colour(colours.grid, (0.5 + 0.5 * Math.max(scene.light[a], scene.light[b])) * glow);
    line(places[a], places[b]);
  }

  if (scene.scan !== undefined) {
    context.lineWidth = 1.5;
    context.strokeStyle = colour(colours.accent, 0.32 * (1 - scene.scan));
    circle(places[hops[0]], slowingDown(scene.scan) * 0.9 * Math.max(width, height));
    context.stroke();
  }

  context.lineWidth = 2;
  context.strokeStyle = colour(colours.warn, 0.75 * glow);
  for (const [index, share] of scene.reach.entries())
    if (share > 0) line(places[hops[index]!], places[hops[index + 1]!], share);

  if (scene.beam > 0) {
    const from = places[hops.at(-1)!];
    const fading = context.createLinearGradient(0, 0, from.x, 0);
    fading.addColorStop(0, colour(colours.accent, 0));
    fading.addColorStop(1, colour(colours.accent, 0.45 * scene.beam));
    context.strokeStyle = fading;
    line(from, { x: 0, y: from.y });
  }

  for (const [index, ring] of scene.rings.entries()) {
    if (ring === undefined) continue;
    context.lineWidth = 1.2;
    context.strokeStyle = colour(colours.accent, 0.5 * (1 - ring));
    circle(places[hops[index]!], 5 + 22 * slowingDown(ring));
    context.stroke();
  }

  const size = width < 420 ? 10.5 : 12;
  context.font = `${size}px ${drawing.font}`;
  context.textAlign = 'center';
  context.lineJoin = 'round';
  for (const { id, y } of graphNodes) {
    const place = places[id];
    const light = scene.light[id];
    const radius = 2.6 + 3.4 * light;
    const halo = context.createRadialGradient(place.x, place.y, 0, place.x, place.y, 10 + 26 * light);
    halo.addColorStop(0, colour(colours.accent, 0.34 * light));
    halo.addColorStop(1, colour(colours.accent, 0));
    context.fillStyle = halo;
    circle(place, 10 + 26 * light);
    context.fill();
    context.fillStyle = light > 0.25 ? colour(colours.accent, 1) : colour(colours.muted, 0.7);
    circle(place, radius);
    context.fill();

    // Above the upper nodes, below the others; on a ground of its own, so that lines don't cross the letters.
    const above = y < 0.2;
    context.textBaseline = above ? 'bottom' : 'top';
    const labelY = place.y + (above ? -1 : 1) * (radius + 8);
    context.lineWidth = 4;
    context.strokeStyle = colour(colours.base, 0.85);
    context.strokeText(drawing.labels[id], place.x, labelY);
    context.fillStyle = colour(light > 0.35 ? colours.ink : colours.muted, 1);
    context.fillText(drawing.labels[id], place.x, labelY);
  }
}
