import { useMatches } from 'react-router';
import type { Page } from './pages';

/** The row of the page that the address leads to; none while it leads elsewhere. */
export function useCurrentPage(): Page | undefined {
  return useMatches().at(-1)?.handle as Page | undefined;
}
