import type { CSSProperties } from 'react';

interface WaveformProps {
  /** How loud the last moments were, from 0 to 1, the newest first; none while nobody listens. */
  levels?: readonly number[];
  bars?: number;
  className?: string;
}

/** A row of bars as high as the sound is loud: in the middle what comes now, towards both ends what came before. */
export function Waveform({ levels, bars = 32, className = '' }: WaveformProps) {
  // For who wants no motion, in steps that a voice seldom crosses.
  const loudness = Math.ceil(Math.max(0, ...(levels ?? [])) * 3) / 3;
  return (
    <div
      className={`pv-wave ${levels ? 'on' : ''} ${className}`}
      style={{ '--pv-loudness': loudness } as CSSProperties}
      aria-hidden="true"
    >
      {Array.from({ length: bars }, (_, index) => {
        const fromMiddle = Math.floor(Math.abs(index - (bars - 1) / 2));
        return <i key={index} style={{ '--pv-level': levels?.[fromMiddle] ?? 0 } as CSSProperties} />;
      })}
    </div>
  );
}
