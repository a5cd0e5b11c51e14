import { useCallback } from 'react';
import { useNavigate } from 'react-router';

/** Moves between the main tabs without piling them up in the history: going back leaves them all. */
export function useTabNavigation(): (path: string) => void {
  const navigate = useNavigate();
  return useCallback((path: string) => void navigate(path, { replace: true }), [navigate]);
}
