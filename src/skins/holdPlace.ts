/**
 * Skins differ in how much room things take. What the user is at, or has in the middle of the window, stays where it is.
 * @returns call it when the page has changed
 */
export function holdPlace(): () => void {
  const { activeElement } = document;
  const element = activeElement?.matches('main *')
    ? activeElement
    : document.elementFromPoint(innerWidth / 2, innerHeight / 2);
  if (!element) return () => {};
  const { top } = element.getBoundingClientRect();
  return () => {
    if (!element.isConnected) return;
    const moved = element.getBoundingClientRect().top - top;
    scrollerOf(element).scrollBy({ top: moved, behavior: 'instant' });
  };
}

function scrollerOf(element: Element): Element {
  const parent = element.parentElement;
  if (!parent) return document.documentElement;
  const scrolls = /auto|scroll/.test(getComputedStyle(parent).overflowY);
  return scrolls && parent.scrollHeight > parent.clientHeight ? parent : scrollerOf(parent);
}
