// Everything that lies over the page (sheets, dialogs, menus) in opening order. Escape closes only the topmost; while
// a modal one is open, Tab stays inside the topmost of these and the page behind doesn't scroll. One stack for all, so
// that overlays may close in any order.
import { isEscape } from '../util/keys';

interface Overlay {
  element: HTMLElement;
  /** A dialog: it keeps the focus and stops the page behind it. Menus and popovers don't. */
  modal: boolean;
  /** What had the focus before, and gets it back. */
  opener: Element | null;
  onClose: () => void;
  /** While it is topmost. */
  closeOnEscape: boolean;
}

let stack: Overlay[] = [];
let lastClosed: Overlay | undefined;
let unlockPage: (() => void) | undefined;

/** Returns the function that takes the overlay from the stack again. */
export function openOverlay(options: Overlay): () => void {
  const overlay = { ...options, opener: lastingOpener(options.opener) };
  if (stack.length === 0) document.addEventListener('keydown', handleKey);
  stack = [...stack, overlay];
  lockPageWhileModal();
  // A frame later, when a field with autofocus has had its turn.
  const focusing = overlay.modal ? requestAnimationFrame(() => focusInside(overlay.element)) : 0;
  const back = closeOnBack(overlay.onClose);

  return () => {
    back?.destroy();
    cancelAnimationFrame(focusing);
    const wasTopmost = stack.at(-1) === overlay;
    stack = stack.filter((other) => other !== overlay);
    lastClosed = overlay;
    for (const other of stack) other.opener = lastingOpener(other.opener);
    if (stack.length === 0) document.removeEventListener('keydown', handleKey);
    lockPageWhileModal();
    if (wasTopmost) queueMicrotask(() => returnFocus(overlay));
  };
}

/** On a phone, the system's way back closes the topmost overlay instead of leaving the page. */
function closeOnBack(onClose: () => void): CloseWatcher | undefined {
  if (!('CloseWatcher' in window && matchMedia('(pointer: coarse)').matches)) return undefined;
  const watcher = new CloseWatcher();
  watcher.addEventListener('close', onClose);
  return watcher;
}

/** An overlay opened from another that has closed meanwhile goes back to where that one came from. */
function lastingOpener(opener: Element | null): Element | null {
  return lastClosed?.element.contains(opener) ? lastClosed.opener : opener;
}

function handleKey(event: KeyboardEvent): void {
  // A field inside may have used Escape for itself.
  if (isEscape(event) && !event.defaultPrevented) {
    event.preventDefault();
    const topmost = stack.at(-1);
    if (topmost?.closeOnEscape) topmost.onClose();
  } else if (event.key === 'Tab') {
    const topmostModal = stack.findLast((overlay) => overlay.modal);
    if (topmostModal) keepFocusInside(event, topmostModal.element);
  }
}

const focusable = ['a[href]', 'button', 'input', 'select', 'textarea', '[tabindex]']
  .map((selector) => `${selector}:not(:disabled, [tabindex="-1"])`)
  .join();

/** What Tab reaches inside the element, in order; hidden controls are left out. */
function focusableInside(element: HTMLElement): HTMLElement[] {
  return [...element.querySelectorAll<HTMLElement>(focusable)].filter((control) =>
    control.checkVisibility({ visibilityProperty: true }),
  );
}

function focusInside(element: HTMLElement): void {
  if (element.contains(document.activeElement)) return;
  const controls = focusableInside(element);
  // The close button stands first, but nobody opens a dialog to close it.
  const first = controls.find((control) => !control.hasAttribute('data-overlay-close')) ?? controls[0];
  // The overlay is still on its way in: scrolling to the control would jerk the page.
  (first ?? element).focus({ preventScroll: true });
}

function keepFocusInside(event: KeyboardEvent, element: HTMLElement): void {
  const controls = focusableInside(element);
  const first = controls[0] ?? element;
  const last = controls.at(-1) ?? element;
  const current = document.activeElement;
  const onNoControl = current === element || !element.contains(current);
  const leaves = onNoControl || current === (event.shiftKey ? first : last);
  if (!leaves) return;
  event.preventDefault();
  (event.shiftKey ? last : first).focus();
}

function returnFocus({ element, modal, opener }: Overlay): void {
  const current = document.activeElement;
  const isInside = element.contains(current);
  // Opened again at once, or another overlay has the focus by now.
  if (stack.some((other) => other.element === element || (!isInside && other.element.contains(current))))
    return;
  // A press beside a menu closes it and may have moved the focus already.
  const isLost = current === null || current === document.body;
  if (!modal && !isInside && !isLost) return;
  if (opener instanceof HTMLElement && opener.isConnected) opener.focus({ preventScroll: true });
}

function lockPageWhileModal(): void {
  const modalOpen = stack.some((overlay) => overlay.modal);
  if (modalOpen) unlockPage ??= lockPage();
  else {
    unlockPage?.();
    unlockPage = undefined;
  }
}

function lockPage(): () => void {
  const { style } = document.body;
  const { overflow, paddingRight } = style;
  const scrollbarWidth = window.innerWidth - document.documentElement.clientWidth;
  style.overflow = 'hidden';
  // The page keeps its width when its scroll bar goes.
  if (scrollbarWidth > 0) style.paddingRight = `${scrollbarWidth}px`;
  return () => Object.assign(style, { overflow, paddingRight });
}
