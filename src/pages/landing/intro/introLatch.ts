// The landing page's contents enter once the intro has played; these two know nothing else of each other.
import { prefersReducedMotion } from '../../../core/ui/reducedMotion';

let finished = false;
const waiting = new Set<() => void>();

/** Whether an intro plays, or is about to. */
export function introPending(): boolean {
  return !finished && !prefersReducedMotion();
}

/** Calls back when the intro has played; at once when there is none to wait for. Returns what takes the wish back. */
export function afterIntro(callback: () => void): () => void {
  if (!introPending()) {
    callback();
    return () => {};
  }
  waiting.add(callback);
  return () => waiting.delete(callback);
}

export function markIntroFinished(): void {
  finished = true;
  const callbacks = [...waiting];
  waiting.clear();
  for (const callback of callbacks) callback();
}
