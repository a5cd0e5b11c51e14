import type { ReactNode } from 'react';

/**
 * What ink, paper and stone do to an edge. Figures and the stylesheet name these filters by their ids; where they are not in
 * the page, as before signing in, everything is drawn plainly.
 */
export function InkFilters() {
  return (
    <svg className="ik-defs" width="0" height="0" style={{ position: 'absolute' }} aria-hidden="true">
      <defs>
        {/* The edge of a brush stroke, rough and bleeding a little. */}
        <Roughened id="ik-nib" reach={30} frequency="0.42" octaves={2} seed={9} scale={1.35}>
          <feGaussianBlur stdDeviation="0.3" />
          <feComponentTransfer>
            <feFuncA type="linear" slope="1.5" intercept="-0.06" />
          </feComponentTransfer>
        </Roughened>
        {/* Ink that spreads in wet paper. */}
        <Roughened id="ik-diffuse" reach={45} frequency="0.021 0.028" octaves={4} seed={23} scale={24}>
          <feGaussianBlur stdDeviation="0.75" />
        </Roughened>
        {/* A torn edge of paper. */}
        <Roughened id="ik-deckle" reach={8} frequency="0.004 0.016" octaves={3} seed={41} scale={3} />
        {/* The chipped edge of a seal. */}
        <Roughened id="ik-seal" reach={25} frequency="0.16" octaves={3} seed={17} scale={2.2} />
      </defs>
    </svg>
  );
}

interface RoughenedProps {
  id: string;
  /** How far it draws beyond the figure, in hundredths of its size. */
  reach: number;
  frequency: string;
  octaves: number;
  seed: number;
  scale: number;
  children?: ReactNode;
}

function Roughened({ id, reach, frequency, octaves, seed, scale, children }: RoughenedProps) {
  const [start, length] = [`-${reach}%`, `${100 + 2 * reach}%`];
  return (
    <filter id={id} x={start} y={start} width={length} height={length} colorInterpolationFilters="sRGB">
      <feTurbulence
        type="fractalNoise"
        baseFrequency={frequency}
        numOctaves={octaves}
        seed={seed}
        result="grain"
      />
      <feDisplacementMap
        in="SourceGraphic"
        in2="grain"
        scale={scale}
        xChannelSelector="R"
        yChannelSelector="G"
      />
      {children}
    </filter>
  );
}
