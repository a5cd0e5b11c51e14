// Some things live only as long as the page: a running recording, a file on its way, words that no storage would take. While
// there are any, the browser asks the user before it closes the page, and the client doesn't reload by itself.

type IsNeeded = () => boolean;
type Purpose = 'recording' | 'saving';

const needs = new Map<IsNeeded, Purpose>();

/** Returns the function that ends it. */
export function askBeforeLeaving(isNeeded: IsNeeded, purpose: Purpose = 'saving'): () => void {
  needs.set(isNeeded, purpose);
  return () => void needs.delete(isNeeded);
}

/** @param purpose any, unless given */
export function isPageNeeded(purpose?: Purpose): boolean {
  return [...needs].some(([isNeeded, own]) => (!purpose || own === purpose) && isNeeded());
}

// Unit tests run outside a page.
globalThis.addEventListener?.('beforeunload', (event) => {
  if (isPageNeeded()) event.preventDefault();
});
