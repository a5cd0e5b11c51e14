import { useState } from 'react';
import { useLoad } from '../../../core/ui/useLoad';

/** A list of the administration, with one place for what failed last: reading it, or changing something in it. */
export function useAdminList<Value>(key: string, load: () => Promise<Value>) {
  const list = useLoad(key, load);
  const [failure, setFailure] = useState<string | null>(null);
  return {
    ...list,
    error: failure ?? list.error,
    /** For a change that failed, and with null when the next one begins. */
    setFailure,
    retry() {
      setFailure(null);
      return list.reload();
    },
  };
}
