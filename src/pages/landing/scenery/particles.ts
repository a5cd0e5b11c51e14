// Motes of dust that rise behind the page, and gather into a timeline while the conferences are presented.
import { followShare } from '../../../core/ui/canvasLoop';
import { fraction } from '../../../core/util/numbers';

export interface Mote {
  x: number;
  y: number;
  /** In pixels a millisecond. */
  vx: number;
  vy: number;
  radius: number;
  phase: number;
  seed: number;
  tone: 'dust' | 'signalA' | 'signalB';
}

export interface Field {
  width: number;
  height: number;
  motes: Mote[];
  /** How many of them are shown; the others wait for the timeline. */
  shown: number;
  /** From 0 to 1: how much the motes have become a timeline. */
  timeline: number;
  pointer: { x: number; y: number; presence: number };
}

export interface Surroundings {
  /** From 0 to 1 in the window. */
  pointer: { x: number; y: number; active: boolean };
  pulse: number;
  isTimeline: boolean;
}

/** What is left of every change after a second. */
const lag = 0.02;
/** Motes leave and come back out of sight. */
const edge = 12;

export function moteCount(width: number): number {
  return width < 600 ? 56 : width < 1000 ? 92 : 138;
}

export function createField(width: number, height: number, isTimeline: boolean): Field {
  const count = moteCount(width);
  const motes = Array.from({ length: 3 * count }, (_, index) => createMote(index, 3 * count, width, height));
  return {
    width,
    height,
    motes,
    shown: isTimeline ? motes.length : count,
    timeline: Number(isTimeline),
    pointer: { x: width / 2, y: height / 2, presence: 0 },
  };
}

function createMote(index: number, count: number, width: number, height: number): Mote {
  return {
    x: Math.random() * width,
    y: Math.random() * height,
    vx: (Math.random() - 0.5) * 0.016,
    vy: -0.004 - Math.random() * 0.014,
    radius: Math.random() > 0.9 ? 1.5 : 0.5 + Math.random() * 0.55,
    phase: Math.random() * 2 * Math.PI,
    seed: fraction(((index * 2654435761) % 1000) / 1000 + (index / (count - 1)) * 0.37),
    tone: index % 17 === 0 ? 'signalA' : index % 29 === 0 ? 'signalB' : 'dust',
  };
}

export function moveField(field: Field, { pointer, pulse, isTimeline }: Surroundings, elapsed: number): void {
  const { width, height, motes } = field;
  const share = followShare(lag, elapsed);
  const toward = (from: number, to: number) => from + (to - from) * share;
  field.timeline = toward(field.timeline, Number(isTimeline));
  field.shown = toward(field.shown, isTimeline ? motes.length : moteCount(width));
  field.pointer.x = toward(field.pointer.x, pointer.x * width);
  field.pointer.y = toward(field.pointer.y, pointer.y * height);
  field.pointer.presence = toward(field.pointer.presence, Number(pointer.active));

  const shown = shownMotes(field);
  for (const [index, mote] of shown.entries()) {
    mote.phase += elapsed * 0.0007;
    mote.x += (mote.vx + Math.sin(mote.phase) * 0.006) * elapsed;
    mote.y += (mote.vy + Math.cos(mote.phase * 0.8) * 0.004) * elapsed;

    const [dx, dy] = [mote.x - width / 2, mote.y - height / 2];
    const push = (pulse * elapsed * 0.05) / (Math.hypot(dx, dy) || 1);
    mote.x += dx * push;
    mote.y += dy * push;

    if (mote.y < -edge) {
      mote.y = height + edge;
      mote.x = Math.random() * width;
    } else if (mote.y > height + edge) mote.y = -edge;
    else if (mote.x < -edge) mote.x = width + edge;
    else if (mote.x > width + edge) mote.x = -edge;

    if (field.timeline > 0.001) {
      const side = index % 2 ? 1 : -1;
      const place = index / (shown.length - 1);
      const pull = Math.min(1, elapsed * 0.004) * field.timeline;
      mote.x += (width / 2 + side * (14 + mote.seed * Math.min(width * 0.34, 220)) - mote.x) * pull;
      mote.y += (height * (0.06 + 0.88 * place) - mote.y) * pull;
    }
  }
}

export function shownMotes({ motes, shown }: Field): Mote[] {
  return motes.slice(0, Math.round(shown));
}
