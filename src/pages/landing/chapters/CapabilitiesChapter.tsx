import { useEffect, useRef, useState, type RefObject } from 'react';
import { useTranslation } from 'react-i18next';
import { ProductStrip } from '../../../core/ui/maker/ProductStrip';
import { prefersReducedMotion } from '../../../core/ui/reducedMotion';
import { playScript } from '../timeline';
import { capabilityTiles } from './capabilityTiles';
import { Chapter, ChapterTitle, enterAt } from './Chapter';
import './capabilitiesChapter.css';

/** As long as the light takes around the tile. */
const highlightSeconds = 2.4;

export function CapabilitiesChapter() {
  const { t } = useTranslation();
  const tiles = useRef<HTMLUListElement>(null);
  const highlighted = useHighlight(tiles);
  return (
    <Chapter id="more" className="pv-promo-more" pulse={0.6}>
      <div className="pv-promo-plate">
        <ChapterTitle of="more" />
      </div>
      <ul ref={tiles} className="pv-promo-caps">
        {capabilityTiles.map(({ id, icon }, index) => (
          <li
            key={id}
            className={`pv-promo-cap pv-promo-enter ${index === highlighted ? 'pv-promo-cap--on' : ''}`}
            style={enterAt(0.15 + 0.075 * index)}
          >
            <svg viewBox="0 0 24 24" width={28} height={28} aria-hidden="true">
              {icon}
            </svg>
            {t(`info.cap.${id}.title`)}
          </li>
        ))}
      </ul>
      <ProductStrip />
    </Chapter>
  );
}

/** One tile after the other, while they can be seen. */
function useHighlight(tiles: RefObject<HTMLElement | null>): number {
  const [index, setIndex] = useState(0);
  useEffect(() => {
    if (prefersReducedMotion()) return;
    return playScript(tiles.current!, {
      length: highlightSeconds * capabilityTiles.length,
      cues: capabilityTiles.map((_, tile) => ({ at: highlightSeconds * tile, run: () => setIndex(tile) })),
    });
  }, [tiles]);
  return index;
}
