import { useMatches } from 'react-router';

/** Which frame a page belongs in. A page without one is public and brings its own. */
export type RouteShell = 'app' | 'conference';

export interface RouteHandle {
  shell: RouteShell;
}

/** Of the deepest matched route that says one. */
export function useRouteShell(): RouteShell | undefined {
  return useMatches()
    .map(({ handle }) => (handle as RouteHandle | undefined)?.shell)
    .findLast(Boolean);
}
