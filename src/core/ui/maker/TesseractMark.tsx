import { useEffect, useRef } from 'react';
import { runWhileVisible } from '../canvasLoop';
import { useReducedMotion } from '../reducedMotion';
import { tesseractAt, tesseractLayers } from './tesseract';
import './maker.css';

/** It turns so slowly that more would only cost. */
const pauseMs = 1000 / 30;

export function TesseractMark({ className = '' }: { className?: string }) {
  const reducedMotion = useReducedMotion();
  const drawing = useRef<SVGSVGElement>(null);
  const start = tesseractAt(0);

  useEffect(() => {
    if (reducedMotion) return;
    const paths = [...drawing.current!.querySelectorAll('path')];
    let seconds = 0;
    return runWhileVisible(drawing.current!, ({ elapsed }) => {
      seconds += elapsed / 1000;
      const layers = tesseractAt(seconds);
      for (const [index, path] of paths.entries()) path.setAttribute('d', layers[tesseractLayers[index]!]);
      return pauseMs;
    });
  }, [reducedMotion]);

  return (
    <svg
      ref={drawing}
      className={`pv-dcube ${className}`}
      viewBox="-50 -50 100 100"
      aria-hidden="true"
      focusable="false"
    >
      {tesseractLayers.map((layer) => (
        <path key={layer} className={`pv-dcube__${layer}`} d={start[layer]} />
      ))}
    </svg>
  );
}
