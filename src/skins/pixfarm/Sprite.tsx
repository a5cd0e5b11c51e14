// Pictures written as they look: one letter for a pixel's colour, a dot for none.
import { Drawing } from '../kit/Drawing';

const colours: { readonly [letter: string]: string } = {
  '#': 'currentColor',
  d: 'var(--pixfarm-wood-dark)',
  w: 'var(--pixfarm-wood-mid)',
  o: 'var(--pixfarm-wood)',
  h: 'var(--pixfarm-honey)',
  y: 'var(--pixfarm-gold)',
  l: 'var(--pixfarm-gold-light)',
  p: 'var(--pixfarm-paper)',
  q: 'var(--pixfarm-paper-deep)',
  g: 'var(--pixfarm-grass)',
  G: 'var(--pixfarm-grass-dark)',
  b: 'var(--pixfarm-berry)',
  a: 'var(--pixfarm-water)',
  // Of the tomato alone, and of what stands beside it.
  r: '#d94f3d',
  f: '#f0745f',
  R: '#8f2d20',
  L: '#6cb04d',
  M: '#4f8f3a',
  D: '#3a2d21',
};

export interface Sprite {
  width: number;
  height: number;
  /** One path for each colour, of bars as long as the colour runs. */
  paths: readonly (readonly [colour: string, d: string])[];
}

/** `recoloured` gives letters another colour: the same flower, ripe. */
export function sprite(picture: string, recoloured: { readonly [letter: string]: string } = {}): Sprite {
  const rows = picture.trim().split(/\s+/);
  const paths = new Map<string, string>();
  rows.forEach((row, y) => {
    for (const { 0: bar, index: x } of row.matchAll(/([^.])\1*/g)) {
      const letter = recoloured[bar[0]!] ?? bar[0]!;
      paths.set(letter, `${paths.get(letter) ?? ''}M${x} ${y}h${bar.length}v1h-${bar.length}z`);
    }
  });
  return {
    width: rows[0]!.length,
    height: rows.length,
    paths: [...paths].map(([letter, d]) => [colours[letter]!, d]),
  };
}

/**
 * A sprite whose pixels are all equally large: small ones may stand a pixel over their box, for a line thinner than a pixel
 * would be lost. Without a size it fills its box.
 */
export function Pixels({ of: { width, height, paths }, size }: { of: Sprite; size?: number }) {
  // Each picture has a margin of one unit on all sides.
  const wanted = size ? size / (width - 2) : 1;
  const unit = wanted < 2 ? Math.max(1, Math.floor(wanted * 2) / 2) : Math.floor(wanted);
  const shown = size ? size / unit : width;
  const margin = Math.floor(((width - shown) / 2) * unit) / unit;
  return (
    <Drawing
      grid={[shown, (shown * height) / width]}
      viewBox={`${margin} ${(margin * height) / width} ${shown} ${(shown * height) / width}`}
      size={size}
      shapeRendering="crispEdges"
      overflow="visible"
    >
      {paths.map(([colour, d]) => (
        <path key={colour} d={d} fill={colour} />
      ))}
    </Drawing>
  );
}
