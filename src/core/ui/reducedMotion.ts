// Whether the user asked the system for less motion. The stylesheet shortens animations by itself; scripts ask here.
import { useMediaQuery } from './useMediaQuery';

const query = '(prefers-reduced-motion: reduce)';

export function prefersReducedMotion(): boolean {
  return matchMedia(query).matches;
}

export function useReducedMotion(): boolean {
  return useMediaQuery(query);
}

/** Calls back on every change; returns the function that stops it. */
export function watchReducedMotion(onChange: (reduced: boolean) => void): () => void {
  const list = matchMedia(query);
  const notify = () => onChange(list.matches);
  list.addEventListener('change', notify);
  return () => list.removeEventListener('change', notify);
}
