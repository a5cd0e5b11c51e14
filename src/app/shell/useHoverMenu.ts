// A menu that opens under the mouse and by press. On a touch screen a tap counts as both, so only a mouse hovers.
import { useEffect, useRef, useState, type FocusEvent, type PointerEvent, type RefObject } from 'react';
import { usePressOutside } from '../../core/ui/usePressOutside';

/** The pointer may cross the gap between trigger and menu. */
const closeDelayMs = 150;
/** Who presses right after the menu has opened under the mouse wants it open, not closed again. */
const pressStillOpensMs = 400;

/** `area` holds trigger and menu, and takes `handlers`. A press outside closes the menu; so does the focus that leaves. */
export function useHoverMenu(area: RefObject<HTMLElement | null>) {
  const [open, setOpen] = useState(false);
  const closing = useRef<ReturnType<typeof setTimeout>>(undefined);
  const openedByHoverAt = useRef(-Infinity);

  useEffect(() => () => clearTimeout(closing.current), []);

  usePressOutside(area, open, () => setOpen(false));

  return {
    open,
    show: () => setOpen(true),
    close: () => setOpen(false),
    toggle() {
      const justOpened = performance.now() - openedByHoverAt.current < pressStillOpensMs;
      setOpen(!open || justOpened);
    },
    handlers: {
      onPointerEnter({ pointerType }: PointerEvent) {
        if (pointerType !== 'mouse') return;
        clearTimeout(closing.current);
        if (!open) openedByHoverAt.current = performance.now();
        setOpen(true);
      },
      onPointerLeave({ pointerType }: PointerEvent) {
        // The list of a select box lies outside the page: choosing from it must not close the menu.
        if (pointerType !== 'mouse' || area.current?.querySelector('select:focus')) return;
        closing.current = setTimeout(() => setOpen(false), closeDelayMs);
      },
      onBlur({ relatedTarget }: FocusEvent) {
        // None when the whole window loses the focus, and will get it back.
        if (relatedTarget && !area.current?.contains(relatedTarget)) setOpen(false);
      },
    },
  };
}
