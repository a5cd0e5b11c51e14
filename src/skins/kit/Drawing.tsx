import type { SVGProps } from 'react';

interface DrawingProps extends SVGProps<SVGSVGElement> {
  /** The units that it is drawn in: a square's side, or width and height. */
  grid: number | readonly [width: number, height: number];
  /** Its width in pixels; without one it fills its box. */
  size?: number;
}

/** A picture of a skin: decoration, never read out. Takes a pen, or whatever else an SVG element knows. */
export function Drawing({ grid, size, ...svg }: DrawingProps) {
  const [width, height] = typeof grid === 'number' ? [grid, grid] : grid;
  return (
    <svg
      width={size ?? '100%'}
      height={size && (size * height) / width}
      viewBox={`0 0 ${width} ${height}`}
      fill="none"
      aria-hidden="true"
      focusable="false"
      {...svg}
    />
  );
}

/** The line of a skin that draws with a soft pen. */
export function roundPen(width: number, stroke = 'currentColor') {
  return { stroke, strokeWidth: width, strokeLinecap: 'round', strokeLinejoin: 'round' } as const;
}

/** The line of a skin that draws with a ruler. */
export function sharpPen(width: number, strokeLinecap: 'butt' | 'square' = 'butt') {
  return { stroke: 'currentColor', strokeWidth: width, strokeLinecap, strokeLinejoin: 'miter' } as const;
}

/** A colour of the active skin: `colour('cs-mint', 0.5)`. */
export function colour(name: string, opacity = 1): string {
  return opacity === 1 ? `rgb(var(--${name}))` : `rgb(var(--${name}) / ${opacity})`;
}
