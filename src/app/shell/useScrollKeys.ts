import { useEffect, type RefObject } from 'react';

const scrollKeys = new Set(['ArrowUp', 'ArrowDown', 'PageUp', 'PageDown', 'Home', 'End', ' ']);

/**
 * Browsers scroll what has the focus, and at first nothing has it, or a control of the frame. A key that scrolls then gives it
 * to the page area, and moves the page with the same press.
 */
export function useScrollKeys(area: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    function takeFocus(event: KeyboardEvent) {
      const { key, target, defaultPrevented } = event;
      const element = area.current;
      if (!scrollKeys.has(key) || defaultPrevented || !element || !(target instanceof Element)) return;
      const isFree = !element.contains(target) && target.matches(key === ' ' ? 'body, a' : 'body, a, button');
      if (!isFree && target !== element) return;
      // A page that is as high as its area scrolls within.
      const inner = element.querySelector<HTMLElement>('[data-scrolls-page]');
      (inner ?? element).focus({ preventScroll: true });
    }
    document.addEventListener('keydown', takeFocus);
    return () => document.removeEventListener('keydown', takeFocus);
  }, [area]);
}
