import type { PromoPalette } from '../promoPalette';
import { shownMotes, type Field } from './particles';

interface Moment {
  /** On the clock of the animation frames. */
  time: number;
  pulse: number;
  intensity: number;
}

/** A mote near the pointer is linked to these many of the next ones at most. */
const neighbours = 12;

export function drawParticles(
  context: CanvasRenderingContext2D,
  field: Field,
  palette: PromoPalette,
  { time, pulse, intensity }: Moment,
): void {
  const { width, height, pointer, timeline } = field;
  const isSmall = width < 600;
  const linkReach = (isSmall ? 68 : 92) * (0.85 + intensity * 0.3);
  const pointerReach = isSmall ? 110 : 168;
  const colour = (channels: number[], opacity: number) =>
    `rgb(${channels.join(' ')} / ${opacity.toFixed(3)})`;
  context.clearRect(0, 0, width, height);

  const glow = ({ x, y }: { x: number; y: number }, radius: number, stops: [number, string][]) => {
    const light = context.createRadialGradient(x, y, 0, x, y, radius);
    for (const [place, stop] of stops) light.addColorStop(place, stop);
    context.fillStyle = light;
    context.fillRect(x - radius, y - radius, 2 * radius, 2 * radius);
  };

  if (pointer.presence > 0.01)
    glow(pointer, pointerReach, [
      [0, colour(palette.glow, 0.05 * pointer.presence)],
      [0.45, colour(palette.signalA, 0.02 * pointer.presence)],
      [1, colour(palette.glow, 0)],
    ]);

  if (timeline > 0.02) {
    const line = context.createLinearGradient(0, 0, 0, height);
    line.addColorStop(0, colour(palette.signalA, 0));
    line.addColorStop(0.5, colour(palette.signalA, 0.24 * timeline));
    line.addColorStop(1, colour(palette.signalA, 0));
    context.fillStyle = line;
    context.fillRect(width / 2, 0.04 * height, 1, 0.92 * height);
  }

  const motes = shownMotes(field);
  for (const [index, mote] of motes.entries()) {
    const away = Math.hypot(mote.x - pointer.x, mote.y - pointer.y);
    const nearness = Math.max(0, 1 - away / pointerReach) * pointer.presence;
    const twinkle = (0.5 + 0.5 * Math.sin(time * 0.0009 + mote.phase * 3)) * 0.07;
    const opacity = 0.09 + twinkle + nearness * 0.45 + timeline * 0.16 + pulse * 0.2;
    context.fillStyle = colour(palette[mote.tone], opacity);
    context.beginPath();
    context.arc(mote.x, mote.y, mote.radius + 0.5 * nearness, 0, 2 * Math.PI);
    context.fill();

    if (mote.tone !== 'dust' || nearness > 0.35) {
      const reach = 6 + 9 * nearness;
      glow(mote, reach, [
        [0, colour(palette[mote.tone], 0.04 + 0.12 * nearness)],
        [1, colour(palette[mote.tone], 0)],
      ]);
    }
    if (nearness <= 0.18) continue;
    context.lineWidth = 0.7;
    for (const [step, other] of motes.slice(index + 1, index + 1 + neighbours).entries()) {
      const distance = Math.hypot(mote.x - other.x, mote.y - other.y);
      if (distance >= linkReach) continue;
      const channels = (2 * index + step + 1) % 5 === 0 ? palette.signalB : palette.signalA;
      context.strokeStyle = colour(channels, nearness * 0.18 * (1 - distance / linkReach));
      context.beginPath();
      context.moveTo(mote.x, mote.y);
      context.lineTo(other.x, other.y);
      context.stroke();
    }
  }
}
