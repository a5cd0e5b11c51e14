import { useEffect, useEffectEvent } from 'react';
import { useUserReturn } from '../../../core/ui/useReturn';

/** Runs when the view is first shown, and whenever the user comes back to it. */
export function useEachVisit(visit: () => void): void {
  const begin = useEffectEvent(visit);
  useEffect(() => begin(), []);
  useUserReturn(visit);
}
