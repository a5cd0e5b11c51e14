import { useCallback, useSyncExternalStore } from 'react';

export function useMediaQuery(query: string): boolean {
  const subscribe = useCallback(
    (onChange: () => void) => {
      const list = matchMedia(query);
      list.addEventListener('change', onChange);
      return () => list.removeEventListener('change', onChange);
    },
    [query],
  );
  return useSyncExternalStore(subscribe, () => matchMedia(query).matches);
}

/** From here on pages have their side-by-side layout and the app its sidebar. The stylesheets use the same width. */
export function useWideViewport(): boolean {
  return useMediaQuery('(min-width: 1024px)');
}
