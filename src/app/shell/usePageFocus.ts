import { useEffect, useRef, type RefObject } from 'react';

/**
 * A new page takes the focus: the keyboard goes on in the page rather than in the navigation or nowhere, and a screen reader
 * says which page it is.
 */
export function usePageFocus(area: RefObject<HTMLElement | null>, pageKey: string): void {
  const shown = useRef(pageKey);
  useEffect(() => {
    if (shown.current === pageKey) return;
    shown.current = pageKey;
    const element = area.current!;
    const focused = document.activeElement;
    // From the last page; nothing would be read out if it simply kept it.
    if (focused === element) element.blur();
    // The page may have a field that is ready to be written in, and a dialog may still be open above it.
    else if (element.contains(focused) || focused?.closest('[role=dialog]')) return;
    element.focus({ preventScroll: true });
  }, [area, pageKey]);
}
