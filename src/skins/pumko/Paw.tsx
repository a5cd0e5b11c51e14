import type { SVGProps } from 'react';

const pad =
  'M12 10.8c3 0 6.1 3.4 6.1 6.5 0 2.3-1.6 3.4-3.3 3.4-1.1 0-1.8-.4-2.8-.4s-1.7.4-2.8.4c-1.7 0-3.3-1.1-3.3-3.4 0-3.1 3.1-6.5 6.1-6.5Z';

const fourToes = [
  { x: 4.6, y: 11.2, turn: -24 },
  { x: 9.1, y: 6, turn: -7 },
  { x: 14.9, y: 6, turn: 7 },
  { x: 19.4, y: 11.2, turn: 24 },
];

const threeToes = [
  { x: 5.4, y: 9.4, turn: -24 },
  { x: 12, y: 5.6, turn: 0 },
  { x: 18.6, y: 9.4, turn: 24 },
];

/** The print that this cat leaves everywhere, on a grid of 24. */
export function Paw({ toes = 4, ...group }: { toes?: 3 | 4 } & SVGProps<SVGGElement>) {
  return (
    <g fill="currentColor" stroke="none" {...group}>
      <path d={pad} />
      {(toes === 4 ? fourToes : threeToes).map(({ x, y, turn }) => (
        <ellipse key={x} cx={x} cy={y} rx="2.2" ry="3" transform={`rotate(${turn} ${x} ${y})`} />
      ))}
    </g>
  );
}

/** A paw of another size, with its middle at (x, y). */
export function pawAt(x: number, y: number, scale: number): string {
  return `translate(${(x - 12 * scale).toFixed(1)} ${(y - 12 * scale).toFixed(1)}) scale(${scale})`;
}
