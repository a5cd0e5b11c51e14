import { useEffect, useLayoutEffect, useState, type RefObject } from 'react';
import { scrollerAround } from '../../../core/ui/scrollerAround';

/** So far beyond its edges the list counts as seen: nobody scrolls into emptiness. */
const foresightPixels = 1500;

/** How high each element was when it was seen last, by key. Whoever comes back to a long list finds his place by them. */
const heights = new Map<string, number>();

interface SightOptions {
  key: string;
  /** Until it can be told. */
  isNear: boolean;
  /** In pixels, of an element that nobody has seen yet. */
  height: number;
}

/**
 * The height of an element that is far from what the user sees; undefined once it is near and needs its content. A list of
 * thousands then costs no more than a short one.
 */
export function useHeightWhileFar(
  element: RefObject<HTMLElement | null>,
  { key, isNear: isNearAtFirst, height }: SightOptions,
): number | undefined {
  const [isNear, setNear] = useState(isNearAtFirst);

  useEffect(() => {
    const observed = element.current!;
    const sight = new IntersectionObserver(
      (entries) => {
        const { isIntersecting, boundingClientRect } = entries.at(-1)!;
        heights.set(key, boundingClientRect.height);
        // Whoever is in there with the keyboard must not lose his place.
        setNear(isIntersecting || observed.contains(document.activeElement));
      },
      { root: scrollerAround(observed), rootMargin: `${foresightPixels}px 0px` },
    );
    sight.observe(observed);
    return () => sight.disconnect();
  }, [element, key]);

  // When the whole list goes, too: it may have grown since.
  useLayoutEffect(() => {
    const observed = element.current!;
    return () => void heights.set(key, observed.getBoundingClientRect().height);
  }, [element, key]);

  return isNear ? undefined : (heights.get(key) ?? height);
}
