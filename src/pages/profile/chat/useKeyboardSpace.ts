import { useEffect, type RefObject } from 'react';

/** A phone's keyboard covers the lower part of the page without changing its height: what lies beneath is left free. */
export function useKeyboardSpace(page: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const visible = window.visualViewport;
    const element = page.current;
    if (!visible || !element) return;
    function update(): void {
      // Enlarged by two fingers, the page is cut off at all sides.
      const isEnlarged = visible!.scale > 1.01;
      const covered = element!.getBoundingClientRect().bottom - visible!.offsetTop - visible!.height;
      element!.style.paddingBottom = isEnlarged || covered <= 0 ? '' : `${covered}px`;
    }
    visible.addEventListener('resize', update);
    visible.addEventListener('scroll', update);
    return () => {
      visible.removeEventListener('resize', update);
      visible.removeEventListener('scroll', update);
    };
  }, [page]);
}
