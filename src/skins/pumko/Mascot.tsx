const namedSizes = { sm: 72, md: 120, lg: 180 };
const smallestSize = 32;

interface MascotProps {
  /** In pixels, or by name. */
  size?: number | keyof typeof namedSizes;
  breathing?: boolean;
  /** As wide as its column, up to the size. */
  fluid?: boolean;
  eager?: boolean;
}

/** The ginger cat himself. */
export function Mascot({ size = 'md', breathing = false, fluid = false, eager = false }: MascotProps) {
  const pixels = mascotPixelSize(size);
  return (
    <picture
      className={`pv-mascot ${breathing ? 'pv-mascot--animated' : ''}`}
      style={fluid ? { width: '100%', maxWidth: pixels } : { width: pixels }}
      aria-hidden="true"
    >
      <source srcSet="/skins/pumko/mascot/pumko.webp" type="image/webp" />
      <img
        src="/skins/pumko/mascot/pumko.png"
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
