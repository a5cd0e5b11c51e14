// The arrow keys in a menu, as everybody who works without a mouse expects them.
import type { KeyboardEvent } from 'react';
import { flushSync } from 'react-dom';

const steps: Partial<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 };

/** For the element with the role "menu". */
export function moveInMenu(event: KeyboardEvent<HTMLElement>): void {
  const step = steps[event.key];
  if (!step) return;
  event.preventDefault();
  const rows = menuRows(event.currentTarget);
  const index = rows.indexOf(document.activeElement as HTMLElement);
  rows.at((index + step) % rows.length)?.focus();
}

/**
 * For the button that opens the menu: an arrow leads into it, to its nearest end.
 * @param area holds the menu once it is open
 */
export function enterMenu(event: KeyboardEvent, area: HTMLElement, open: () => void): void {
  const step = steps[event.key];
  if (!step) return;
  event.preventDefault();
  flushSync(open);
  menuRows(area)
    .at(step > 0 ? 0 : -1)
    ?.focus();
}

function menuRows(element: HTMLElement): HTMLElement[] {
  return [...element.querySelectorAll<HTMLElement>('[role^=menuitem]')];
}
