import { useEffect, useRef, useState } from 'react';
import { fitCanvas, followShare, runWhileVisible } from '../../../core/ui/canvasLoop';
import { watchDesignTokens } from '../../../core/ui/designTokens';
import { prefersReducedMotion } from '../../../core/ui/reducedMotion';
import { ambientPhases, ambientSignal } from '../ambientSignal';
import { readPromoPalette } from '../promoPalette';
import { drawLattice, type Lens } from './drawLattice';
import { latticeShapeAt } from './latticeShape';

/** What is left of the way to the pointer after a second; of slower changes. */
const lag = 0.002;
const slowLag = 0.08;
/** A pointer that rests so long is at work with what lies below it. */
const restMs = 900;
const trailLength = 20;
/** While there is nothing to draw, it looks for the pointer now and then. */
const sleepMs = 90;
const faintest = 0.004;
/** The pointer's speed that counts as full, in pixels a millisecond. */
const fullSpeed = 1.1;

/** A lens of fine structure that follows the pointer over the background. */
export function PointerLattice() {
  const [still] = useState(prefersReducedMotion);
  return still ? null : <MovingLattice />;
}

function MovingLattice() {
  const canvas = useRef<HTMLCanvasElement>(null);

  useEffect(() => {
    const element = canvas.current!;
    const context = element.getContext('2d');
    if (!context) return;
    let palette = readPromoPalette();
    let form = ambientPhases.indexOf(ambientSignal.phase);
    let seen = { x: ambientSignal.pointer.x, y: ambientSignal.pointer.y };
    let restedFor = restMs;
    const velocity = { x: 0, y: 0 };
    const lens: Lens = {
      centre: { x: 0, y: 0 },
      anchor: { x: 0, y: 0 },
      direction: { x: 1, y: 0 },
      speed: 0,
      presence: 0,
      trail: [],
      shape: latticeShapeAt(form),
    };

    const stopFrames = runWhileVisible(element, ({ time, elapsed }) => {
      const { pointer } = ambientSignal;
      const pulse = ambientSignal.pulseAt(time);
      const moved = Math.hypot(pointer.x - seen.x, pointer.y - seen.y) > 0.0005 || pulse > 0.05;
      seen = { x: pointer.x, y: pointer.y };
      restedFor = moved ? 0 : restedFor + elapsed;
      const isWanted = pointer.active && restedFor < restMs;
      const isAsleep = lens.presence < faintest;
      if (isAsleep && !isWanted) return sleepMs;

      const { width, height, ratio } = fitCanvas(element);
      const target = { x: pointer.x * width, y: pointer.y * height };
      if (isAsleep) {
        lens.centre = { ...target };
        lens.anchor = { ...target };
        lens.trail = [];
      }
      const share = followShare(lag, elapsed);
      const slowShare = followShare(slowLag, elapsed);
      const { centre, anchor } = lens;
      const step = { x: (target.x - centre.x) * share, y: (target.y - centre.y) * share };
      centre.x += step.x;
      centre.y += step.y;
      anchor.x += (centre.x - anchor.x) * 0.35 * slowShare;
      anchor.y += (centre.y - anchor.y) * 0.35 * slowShare;
      if (elapsed > 0) {
        velocity.x += (step.x / elapsed - velocity.x) * share;
        velocity.y += (step.y / elapsed - velocity.y) * share;
      }
      const speed = Math.hypot(velocity.x, velocity.y);
      lens.speed += (Math.min(1, speed / fullSpeed) - lens.speed) * share;
      if (speed > 0.02) {
        const x = lens.direction.x + (velocity.x / speed - lens.direction.x) * slowShare;
        const y = lens.direction.y + (velocity.y / speed - lens.direction.y) * slowShare;
        const length = Math.hypot(x, y) || 1;
        lens.direction = { x: x / length, y: y / length };
      }
      // It comes quickly and goes slowly.
      lens.presence += isWanted ? (1 - lens.presence) * share : -lens.presence * 0.5 * slowShare;
      lens.trail = [{ ...centre }, ...lens.trail.slice(0, trailLength - 1)];
      form += (ambientPhases.indexOf(ambientSignal.phase) - form) * slowShare;
      lens.shape = latticeShapeAt(form);

      context.setTransform(ratio, 0, 0, ratio, 0, 0);
      context.clearRect(0, 0, width, height);
      if (lens.presence >= faintest) drawLattice(context, lens, palette, { time, pulse });
    });
    const stopTokens = watchDesignTokens(() => (palette = readPromoPalette()));
    return () => {
      stopFrames();
      stopTokens();
    };
  }, []);

  return <canvas ref={canvas} className="pv-promo-layer" />;
}
