import { prefersReducedMotion } from '../../core/ui/reducedMotion';
import { scrollerAround } from '../../core/ui/scrollerAround';

const glideMs = 350;
/** Above an element that is higher than the view: it is read from its beginning. */
const edgePixels = 16;

/**
 * Brings an element to the middle of what scrolls around it: straight to the edge of the view, however far that is, and
 * gliding from there. The browser's own smooth scrolling fixes its goal at the start, and misses it when lines on the way
 * take their real height only as they come near.
 */
export function glideToMiddle(element: HTMLElement): void {
  element.scrollIntoView({ block: 'nearest', behavior: 'instant' });
  const scroller = scrollerAround(element);
  const start = performance.now();
  let before = prefersReducedMotion() ? 1 : 0;

  function step(now: number) {
    const time = Math.min(1, Math.max(0, now - start) / glideMs);
    // Of the way that is left now, so that all of it is done at the end.
    const share = before === 1 ? 1 : 1 - ((1 - time) / (1 - before)) ** 3;
    scroller.scrollBy({ top: distanceFromMiddle(element, scroller) * share, behavior: 'instant' });
    before = time;
    if (time < 1) requestAnimationFrame(step);
  }
  step(start);
}

function distanceFromMiddle(element: HTMLElement, scroller: Element): number {
  const { top, height } = element.getBoundingClientRect();
  const edge = scroller === document.documentElement ? 0 : scroller.getBoundingClientRect().top;
  const shown = Math.min(height, scroller.clientHeight - 2 * edgePixels);
  return top + shown / 2 - edge - scroller.clientHeight / 2;
}
