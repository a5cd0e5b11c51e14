// The product's mark (a ring, the last letter of its name) and the forms in which pages show it.
import { useId } from 'react';
import { SkinSlot } from './SkinSlot';

interface MarkProps {
  /** In pixels. */
  size?: number;
  className?: string;
}

/** Two half rings that interlock, each laid on a wider stroke that separates it from the one beneath. */
export function BrandMark({ size = 32, className }: MarkProps) {
  const id = useId().replace(/[^\w-]/g, '');
  const halves = [
    { name: 'back', path: 'M22.5 22.5A13.435 13.435 0 0 1 41.5 41.5', shadow: 0.42 },
    { name: 'front', path: 'M41.5 41.5A13.435 13.435 0 0 1 22.5 22.5', shadow: 0.48 },
  ];
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 64 64"
      fill="none"
      className={className}
      aria-hidden="true"
      focusable="false"
    >
      <defs>
        <linearGradient id={`${id}-back`} gradientUnits="userSpaceOnUse" x1="18" y1="18" x2="46" y2="46">
          <stop stopColor={colour('accent')} />
          <stop offset="0.56" stopColor={colour('depth')} />
          <stop offset="1" stopColor={colour('accent')} />
        </linearGradient>
        <linearGradient id={`${id}-front`} gradientUnits="userSpaceOnUse" x1="18" y1="46" x2="46" y2="18">
          <stop stopColor={colour('void')} />
          <stop offset="0.34" stopColor={colour('accent')} />
          <stop offset="0.68" stopColor={colour('void')} />
          <stop offset="1" stopColor={colour('void')} />
        </linearGradient>
        <filter id={`${id}-depth`} filterUnits="userSpaceOnUse" x="0" y="0" width="64" height="64">
          <feDropShadow
            dx="0"
            dy="0.9"
            stdDeviation="0.7"
            floodColor={colour('shadow')}
            floodOpacity="0.28"
          />
          <feDropShadow
            dx="0"
            dy="2.6"
            stdDeviation="2.1"
            floodColor={colour('shadow')}
            floodOpacity="0.18"
          />
        </filter>
      </defs>
      <g filter={`url(#${id}-depth)`} strokeLinecap="round" strokeLinejoin="round">
        {halves.map(({ name, path, shadow }) => (
          <g key={name}>
            <path d={path} stroke={colour('shadow')} strokeOpacity={shadow} strokeWidth="12.5" />
            <path d={path} stroke={`url(#${id}-${name})`} strokeWidth="10" />
          </g>
        ))}
      </g>
    </svg>
  );
}

function colour(part: 'accent' | 'depth' | 'void' | 'shadow'): string {
  return `rgb(var(--pv-brand-mark-${part}))`;
}

export function BrandFavicon({ size = 32, className }: MarkProps) {
  return <img src="/favicon.svg" alt="" width={size} height={size} className={className} />;
}

/** The mark as the active skin draws it. */
export function SkinBrandMark({ size = 30 }: { size?: number }) {
  return <SkinSlot name="brand.mark" size={size} fallback={<BrandMark size={size} />} />;
}

/** The product's name, its last letter drawn by the mark and still read out as a letter. */
export function BrandWordmark({
  className,
  markClassName = '',
}: {
  className?: string;
  markClassName?: string;
}) {
  return (
    <span className={className}>
      Parlev
      <span className={`pv-brand-o ${markClassName}`}>
        <BrandMark />
        <span className="pv-sr-only">o</span>
      </span>
    </span>
  );
}
