import { useCallback, useEffect, useState } from 'react';
import type { AuthConfigRecord } from '../../../api/records/account';
import { restoreSession } from '../../../core/auth/authStore';
import { api } from '../../../core/http/api';

const retryMs = 5000;

export type AuthConfiguration =
  { phase: 'loading' } | { phase: 'failed'; failure: unknown } | { phase: 'known'; config: AuthConfigRecord };

/** What the service offers for signing in, and the function that asks for it again. */
export function useAuthConfiguration(): [AuthConfiguration, reload: () => void] {
  const [configuration, setConfiguration] = useState<AuthConfiguration>({ phase: 'loading' });

  const load = useCallback(() => {
    // When the service was away, a session of the last visit may be good after all: then nobody has to sign in.
    Promise.all([api.getAuthConfig(), restoreSession()]).then(
      ([config]) => setConfiguration({ phase: 'known', config }),
      (failure: unknown) => setConfiguration({ phase: 'failed', failure }),
    );
  }, []);
  useEffect(load, [load]);

  const hasFailed = configuration.phase === 'failed';
  useEffect(() => {
    if (!hasFailed) return;
    const timer = setInterval(load, retryMs);
    return () => clearInterval(timer);
  }, [hasFailed, load]);

  function reload() {
    setConfiguration({ phase: 'loading' });
    load();
  }
  return [configuration, reload];
}
