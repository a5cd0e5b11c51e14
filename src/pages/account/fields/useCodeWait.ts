import { useCallback, useEffect } from 'react';
import { useCountdown } from '../../../core/ui/useCountdown';
import { readStored, removeStored, writeStored } from '../../../core/util/storage';

type StoredCodeWait = 'bind-phone' | 'bind-email';

const keyOf = (name: StoredCodeWait) => `parlevo.code_send_cooldown.${name}`;

/**
 * Seconds until another code can be asked for. With a name they run on in this tab while nothing shows them, so that whoever
 * closes a dialog to look for the code finds them again.
 */
export function useCodeWait(name?: StoredCodeWait): [seconds: number, start: (seconds: number) => void] {
  const [secondsLeft, startCountdown] = useCountdown();

  useEffect(() => {
    const stored = name ? storedSeconds(name) : 0;
    if (stored > 0) startCountdown(stored);
  }, [name, startCountdown]);

  const start = useCallback(
    (seconds: number) => {
      if (name && seconds > 0) writeStored(keyOf(name), String(Date.now() + seconds * 1000), 'tab');
      startCountdown(seconds);
    },
    [name, startCountdown],
  );
  return [secondsLeft, start];
}

function storedSeconds(name: StoredCodeWait): number {
  const seconds = Math.ceil((Number(readStored(keyOf(name), 'tab')) - Date.now()) / 1000);
  if (seconds > 0) return seconds;
  removeStored(keyOf(name), 'tab');
  return 0;
}
