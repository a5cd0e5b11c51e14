/** What scrolls when the element is scrolled to; the page itself where nothing else does. */
export function scrollerAround(element: HTMLElement): Element {
  let parent = element.parentElement;
  while (parent && !/auto|scroll/.test(getComputedStyle(parent).overflowY)) parent = parent.parentElement;
  return parent ?? document.documentElement;
}
