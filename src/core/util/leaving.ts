// Some things live only as long as the page: a running recording, words that no storage would take. While there are any, the
// browser asks the user before it closes the page, and the client doesn't reload by itself.

type IsNeeded = () => boolean;

const needs = new Set<IsNeeded>();

/** Returns the function that ends it. */
export function askBeforeLeaving(isNeeded: IsNeeded): () => void {
  needs.add(isNeeded);
  return () => void needs.delete(isNeeded);
}

export function isPageNeeded(): boolean {
  return [...needs].some((isNeeded) => isNeeded());
}

// Unit tests run outside a page.
globalThis.addEventListener?.('beforeunload', (event) => {
  if (isPageNeeded()) event.preventDefault();
});
