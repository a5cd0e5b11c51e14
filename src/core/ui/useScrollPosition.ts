import { useEffectEvent, useLayoutEffect, useRef, type RefObject } from 'react';
import { useLocation } from 'react-router';
import { useComesBack } from './useComesBack';

/** How far down each address was left. */
const positions = new Map<string, number>();

/**
 * A page that is opened anew begins at the top; who comes back to one finds it where it was.
 * @param area what scrolls, if it isn't the window
 */
export function useScrollPosition(area?: RefObject<HTMLElement | null>): void {
  const { pathname, search, hash } = useLocation();
  const address = pathname + search;
  const comesBack = useComesBack();
  const shownPath = useRef<string>(undefined);

  const arrive = useEffectEvent((element: HTMLElement) => {
    const isOtherPage = pathname !== shownPath.current;
    shownPath.current = pathname;
    const position = comesBack ? positions.get(address) : undefined;
    if (position !== undefined) return scrollAsItGrows(element, position);
    // Unless the address names a place on the page.
    if (isOtherPage && !hash) element.scrollTo({ top: 0, behavior: 'instant' });
  });

  useLayoutEffect(() => {
    const element = area ? area.current! : document.documentElement;
    // The window's scrolling is told to the document.
    const scrolled = area ? element : document;
    const stopScrolling = arrive(element);
    const remember = () => void positions.set(address, element.scrollTop);
    scrolled.addEventListener('scroll', remember, { passive: true });
    return () => {
      stopScrolling?.();
      scrolled.removeEventListener('scroll', remember);
    };
  }, [area, address]);
}

/** The page's code and content may still be on their way: follows it down until it reaches so far, or the user acts. */
function scrollAsItGrows(element: HTMLElement, position: number): () => void {
  const growth = new ResizeObserver(() => {
    element.scrollTo({ top: position, behavior: 'instant' });
    if (element.scrollTop > position - 1) stop();
  });
  const acts = ['wheel', 'touchstart', 'pointerdown', 'keydown'];
  function stop() {
    growth.disconnect();
    for (const act of acts) window.removeEventListener(act, stop);
  }
  growth.observe(element.lastElementChild!);
  for (const act of acts) window.addEventListener(act, stop, { passive: true });
  return stop;
}
