import { useCallback } from 'react';
import { useNavigate } from 'react-router';
import { useWideViewport } from './useMediaQuery';

/** Moves between the main pages. On a phone they don't pile up in the history: going back leaves them all. */
export function useTabNavigation(): (path: string) => void {
  const navigate = useNavigate();
  const isWide = useWideViewport();
  return useCallback(
    (path: string) => {
      const isOtherPage = path !== location.pathname;
      void navigate(path, { replace: !(isWide && isOtherPage) });
    },
    [navigate, isWide],
  );
}
