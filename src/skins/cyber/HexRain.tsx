import { useEffect, useRef } from 'react';
import { fitCanvas, runWhileVisible } from '../../core/ui/canvasLoop';
import { designTokenHex, watchDesignTokens } from '../../core/ui/designTokens';
import { useReducedMotion } from '../../core/ui/reducedMotion';

const digits = '0123456789ABCDEF';
const cell = 14;
/** Between two rows. Slow enough to read in front of it, and to cost next to nothing. */
const pause = 160;

/** Hexadecimal digits that fall behind the page. */
export function HexRain() {
  const canvas = useRef<HTMLCanvasElement>(null);
  const still = useReducedMotion();
  useEffect(() => (still ? undefined : startRain(canvas.current!)), [still]);
  return (
    <div className="pv-ambience pv-cyber-ambience" aria-hidden="true">
      <canvas ref={canvas} />
      <i className="pv-cyber-ambience__scanlines" />
    </div>
  );
}

function startRain(canvas: HTMLCanvasElement): (() => void) | undefined {
  const context = canvas.getContext('2d');
  if (!context) return undefined;
  let accent = designTokenHex('--pv-accent');
  /** Where each column's next digit goes; above the window at first, each as far as chance will have it. */
  let rows: number[] = [];

  const stopWatching = watchDesignTokens(() => {
    accent = designTokenHex('--pv-accent');
  });
  const stopRain = runWhileVisible(canvas, () => {
    const { width, height, ratio, changed } = fitCanvas(canvas);
    if (changed || rows.length === 0) {
      context.setTransform(ratio, 0, 0, ratio, 0, 0);
      context.font = `${cell}px "Cascadia Code", ui-monospace, Consolas, monospace`;
      rows = Array.from({ length: Math.ceil(width / cell) }, () =>
        Math.floor((Math.random() * -height) / cell),
      );
    }
    // What fell before fades into the page, whatever its colour.
    context.globalCompositeOperation = 'destination-out';
    context.fillStyle = 'rgb(0 0 0 / 0.06)';
    context.fillRect(0, 0, width, height);
    context.globalCompositeOperation = 'source-over';
    context.fillStyle = accent;
    rows = rows.map((row, column) => {
      context.fillText(digits[Math.floor(Math.random() * 16)]!, column * cell, row * cell);
      const startsAgain = row * cell > height && Math.random() > 0.975;
      return startsAgain ? 1 : row + 1;
    });
    return pause;
  });
  return () => {
    stopRain();
    stopWatching();
  };
}
