import { useEffect, useEffectEvent } from 'react';
import type { MomentRecord } from '../../../api/records/moment';

/** While minutes are being written that nobody follows here. */
const unfinishedMs = 5000;

/** The service doesn't call when a moment has changed: the page asks when it is looked at again, and while it waits. */
export function useFreshMoments(moments: readonly MomentRecord[], refresh: () => void): void {
  const isUnfinished = moments.some(({ status }) => status === 'pending' || status === 'processing');
  const look = useEffectEvent(() => {
    if (document.visibilityState === 'visible') refresh();
  });

  useEffect(() => {
    const onLook = () => look();
    window.addEventListener('focus', onLook);
    document.addEventListener('visibilitychange', onLook);
    return () => {
      window.removeEventListener('focus', onLook);
      document.removeEventListener('visibilitychange', onLook);
    };
  }, []);

  useEffect(() => {
    if (!isUnfinished) return;
    const timer = setInterval(() => look(), unfinishedMs);
    return () => clearInterval(timer);
  }, [isUnfinished]);
}
