import { useState } from 'react';
import { readStored, writeStored } from '../../core/util/storage';

/** What the user has closed in this tab, by name: the next version is news again. */
export function useDismissal(key: string): [dismissed: string | null, dismiss: (name: string) => void] {
  const [dismissed, setDismissed] = useState(() => readStored(key, 'tab'));
  function dismiss(name: string) {
    writeStored(key, name, 'tab');
    setDismissed(name);
  }
  return [dismissed, dismiss];
}
