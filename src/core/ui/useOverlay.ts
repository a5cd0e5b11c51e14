import { useEffect, useEffectEvent, useInsertionEffect, useRef, type RefObject } from 'react';
import { openOverlay } from './overlayStack';

interface OverlayOptions {
  open: boolean;
  onClose: () => void;
  closeOnEscape?: boolean;
  /** A dialog keeps the focus and stops the page behind it; a menu or popover says false. */
  modal?: boolean;
}

/** Puts the element with the returned ref on the overlay stack while `open`. */
export function useOverlay<Panel extends HTMLElement>({
  open,
  onClose,
  closeOnEscape = true,
  modal = true,
}: OverlayOptions): RefObject<Panel | null> {
  const panel = useRef<Panel>(null);
  const opener = useRef<Element>(null);
  const close = useEffectEvent(onClose);

  // The only step before a field with autofocus inside the overlay takes the focus.
  useInsertionEffect(() => {
    if (open) opener.current = document.activeElement;
  }, [open]);

  useEffect(() => {
    if (!open || !panel.current) return;
    return openOverlay({
      element: panel.current,
      modal,
      opener: opener.current,
      onClose: () => close(),
      closeOnEscape,
    });
  }, [open, modal, closeOnEscape]);

  return panel;
}
