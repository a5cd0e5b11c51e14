import type { ReactNode, SVGProps } from 'react';
import { clamp } from '../../core/util/numbers';

/** The player's rail as a drawing of 260 by 18 units, stretched to whatever room it has. */
export function Rail({ progress, children }: { progress: number; children: (played: number) => ReactNode }) {
  return (
    <svg
      className="pv-drawn-rail"
      viewBox="0 0 260 18"
      preserveAspectRatio="none"
      fill="none"
      strokeLinecap="round"
      aria-hidden="true"
    >
      {children(clamp(progress, 0, 1))}
    </svg>
  );
}

interface BeadProps extends SVGProps<SVGPathElement> {
  x: number;
  y?: number;
}

/** A knob, as wide as its stroke. A line without length shows only its round ends, and stays round in a stretched drawing. */
export function Bead({ x, y = 9, ...stroke }: BeadProps) {
  return <path d={`M${x} ${y}h.01`} {...stroke} />;
}

interface ProgressStrokeProps extends SVGProps<SVGPathElement> {
  d: string;
  played: number;
}

/** The first part of a line. Nothing at the start, where round ends would leave a dot. */
export function ProgressStroke({ played, ...path }: ProgressStrokeProps) {
  return played === 0 ? null : (
    <path pathLength={1} strokeDasharray={1} strokeDashoffset={1 - played} {...path} />
  );
}
