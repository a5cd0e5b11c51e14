import { useEffect, useEffectEvent } from 'react';

/** For what could not be read: calls back when the network or the service is there again. */
export function useReturn(retry: () => void): void {
  const callBack = useEffectEvent(retry);
  useEffect(() => {
    const listen = () => callBack();
    addEventListener('online', listen);
    return () => removeEventListener('online', listen);
  }, []);
}
