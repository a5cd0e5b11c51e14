import { useEffect, useRef } from 'react';
import { fitCanvas, runWhileVisible } from '../../../core/ui/canvasLoop';
import { watchDesignTokens } from '../../../core/ui/designTokens';
import { useReducedMotion } from '../../../core/ui/reducedMotion';
import { ambientSignal } from '../ambientSignal';
import { readPromoPalette } from '../promoPalette';
import { drawParticles } from './drawParticles';
import { createField, moteCount, moveField, type Field } from './particles';

export function ParticleField() {
  const canvas = useRef<HTMLCanvasElement>(null);
  const reducedMotion = useReducedMotion();

  useEffect(() => {
    const element = canvas.current!;
    const context = element.getContext('2d');
    if (!context) return;
    let field: Field | undefined;
    let palette = readPromoPalette();

    const draw = (time: number, elapsed: number) => {
      const { width, height, ratio } = fitCanvas(element);
      const isTimeline = ambientSignal.phase === 'orbit';
      // Another kind of screen; within one, the motes stay.
      if (!field || moteCount(field.width) !== moteCount(width))
        field = createField(width, height, isTimeline);
      Object.assign(field, { width, height });
      const pulse = ambientSignal.pulseAt(time);
      if (elapsed > 0) moveField(field, { pointer: ambientSignal.pointer, pulse, isTimeline }, elapsed);
      context.setTransform(ratio, 0, 0, ratio, 0, 0);
      drawParticles(context, field, palette, { time, pulse, intensity: ambientSignal.intensity });
    };

    const drawStill = () => draw(performance.now(), 0);
    const stopTokens = watchDesignTokens(() => {
      palette = readPromoPalette();
      if (reducedMotion) drawStill();
    });
    const size = new ResizeObserver(drawStill);
    if (reducedMotion) size.observe(element);
    const stopFrames = reducedMotion
      ? undefined
      : runWhileVisible(element, ({ time, elapsed }) => draw(time, elapsed));
    return () => {
      stopFrames?.();
      stopTokens();
      size.disconnect();
    };
  }, [reducedMotion]);

  return <canvas ref={canvas} className="pv-promo-layer" />;
}
