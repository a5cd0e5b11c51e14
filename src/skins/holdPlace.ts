/**
 * Skins differ in how much room things take. What the user is looking at stays where it is.
 * @returns call it when the page has changed
 */
export function holdPlace(): () => void {
  const element = lookedAt();
  if (!element) return () => {};
  const { top } = element.getBoundingClientRect();
  return () => {
    const isShown = element.getClientRects().length > 0;
    if (!isShown) return;
    const moved = element.getBoundingClientRect().top - top;
    scrollerOf(element).scrollBy({ top: moved, behavior: 'instant' });
  };
}

/** What was pressed last, if it is still in view; otherwise what is in the middle of the window. */
function lookedAt(): Element | null {
  const pressed = document.activeElement;
  const top = pressed?.matches('main *') ? pressed.getBoundingClientRect().top : -1;
  const isInView = top >= 0 && top < innerHeight;
  return isInView ? pressed : document.elementFromPoint(innerWidth / 2, innerHeight / 2);
}

function scrollerOf(element: Element): Element {
  const parent = element.parentElement;
  if (!parent) return document.documentElement;
  const scrolls = /auto|scroll/.test(getComputedStyle(parent).overflowY);
  return scrolls && parent.scrollHeight > parent.clientHeight ? parent : scrollerOf(parent);
}
