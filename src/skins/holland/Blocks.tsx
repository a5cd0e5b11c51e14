import { colour } from '../kit/Drawing';

type Block = readonly [x: number, y: number, width: number, height: number];

const paints = {
  black: colour('pv-line'),
  white: colour('pv-panel'),
  red: colour('pv-danger'),
  yellow: colour('hl-action'),
  blue: colour('pv-accent'),
};

/** Blocks by colour. The colours are laid in the order given: panes on black leave the rules between them. */
export type Composition = { readonly [paint in keyof typeof paints]?: readonly Block[] };

export function Blocks(composition: Composition) {
  return (Object.keys(composition) as (keyof typeof paints)[]).map((paint) => (
    <path
      key={paint}
      fill={paints[paint]}
      d={composition[paint]!.map(([x, y, width, height]) => `M${x} ${y}h${width}v${height}h${-width}z`).join(
        '',
      )}
    />
  ));
}
