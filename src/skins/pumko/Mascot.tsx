const namedSizes = { sm: 72, md: 120, lg: 180 };
const smallestSize = 32;

interface MascotProps {
  /** What he does; he waves if nothing is said. */
  pose?: 'listening' | 'sleeping';
  /** In pixels, or by name. */
  size?: number | keyof typeof namedSizes;
  breathing?: boolean;
  /** As wide as its column, up to the size. */
  fluid?: boolean;
  eager?: boolean;
}

/** The ginger cat himself. */
export function Mascot({ pose, size = 'md', breathing = false, fluid = false, eager = false }: MascotProps) {
  const pixels = mascotPixelSize(size);
  const picture = `/skins/pumko/mascot/${pose ?? 'pumko'}`;
  return (
    <picture
      className={`pv-mascot ${breathing ? 'pv-mascot--animated' : ''}`}
      style={fluid ? { width: '100%', maxWidth: pixels } : { width: pixels }}
      aria-hidden="true"
    >
      <source srcSet={`${picture}.webp`} type="image/webp" />
      <img
        src={`${picture}.png`}
        alt=""
        width={pixels}
        height={pixels}
        loading={eager ? 'eager' : 'lazy'}
        decoding="async"
        draggable={false}
        // He is decoration: better none than the browser's sign for a missing picture.
        onError={({ currentTarget }) => (currentTarget.style.visibility = 'hidden')}
      />
    </picture>
  );
}

export function mascotPixelSize(size: NonNullable<MascotProps['size']>): number {
  return typeof size === 'number' ? Math.max(smallestSize, Math.round(size)) : namedSizes[size];
}
