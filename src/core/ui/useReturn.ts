import { useEffect, useEffectEvent } from 'react';
import { onTimeToRetry } from '../http/outage';

/** For what could not be read: calls back when the network or the service is there again, or another try may help. */
export function useServiceReturn(retry: () => void): void {
  const callBack = useEffectEvent(retry);
  useEffect(() => {
    const listen = () => callBack();
    const stop = onTimeToRetry(listen);
    addEventListener('online', listen);
    return () => {
      stop();
      removeEventListener('online', listen);
    };
  }, []);
}

/** A window that comes to the front with another tab tells of both. */
const sameReturnMs = 300;

/** For what may have been changed in other tabs and on other devices, of which nobody tells: calls back when the user looks again. */
export function useUserReturn(look: () => void): void {
  const callBack = useEffectEvent(look);
  useEffect(() => {
    let lastReturn = -Infinity;
    const listen = ({ timeStamp }: Event) => {
      if (document.visibilityState !== 'visible' || timeStamp - lastReturn < sameReturnMs) return;
      lastReturn = timeStamp;
      callBack();
    };
    addEventListener('focus', listen);
    document.addEventListener('visibilitychange', listen);
    return () => {
      removeEventListener('focus', listen);
      document.removeEventListener('visibilitychange', listen);
    };
  }, []);
}
