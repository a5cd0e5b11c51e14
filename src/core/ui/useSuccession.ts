import { useEffect, useRef, type RefObject } from 'react';

/**
 * For an area whose views take each other's place: the pressed button leaves with its view, and the focus with it. The area
 * then takes it, so that the keyboard goes on here, and a screen reader says where. Give the area `tabIndex={-1}` and a name.
 * @param scrolls for views that begin at their top, however far down the button was
 */
export function useSuccession<Area extends HTMLElement>(
  view: unknown,
  { scrolls = false } = {},
): RefObject<Area | null> {
  const area = useRef<Area>(null);
  const shown = useRef(view);
  useEffect(() => {
    if (Object.is(shown.current, view)) return;
    shown.current = view;
    const { activeElement: focused, body } = document;
    // Hidden with its view, the button keeps it for another moment.
    const isLost = focused === null || focused === body || !focused.checkVisibility();
    if (isLost) area.current?.focus({ preventScroll: !scrolls });
  }, [view, scrolls]);
  return area;
}
