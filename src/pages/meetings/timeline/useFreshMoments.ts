import { useEffect, useEffectEvent } from 'react';
import type { MomentRecord } from '../../../api/records/moment';
import { useUserReturn } from '../../../core/ui/useReturn';

/** While minutes are being written that nobody follows here. */
const unfinishedMs = 5000;

/** Asks for what has changed when the page is looked at again, and while it waits. */
export function useFreshMoments(moments: readonly MomentRecord[], refresh: () => void): void {
  const isUnfinished = moments.some(({ status }) => status === 'pending' || status === 'processing');
  const look = useEffectEvent(() => {
    if (document.visibilityState === 'visible') refresh();
  });

  useUserReturn(refresh);

  useEffect(() => {
    if (!isUnfinished) return;
    const timer = setInterval(() => look(), unfinishedMs);
    return () => clearInterval(timer);
  }, [isUnfinished]);
}
