import { useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import { apiErrorMessage } from '../core/errors/apiError';
import { isSessionCurrent, sessionGeneration } from '../core/session/generation';
import { useToast } from '../core/ui/toast';

/** Minutes take a while: says how it went, wherever the user is by then. */
export function useMinutesMaking(): (work: Promise<void>) => void {
  const { t } = useTranslation();
  const showToast = useToast();
  return useCallback(
    (work) => {
      const generation = sessionGeneration();
      work.then(
        () => isSessionCurrent(generation) && showToast(t('detail.regenerated')),
        (failure: unknown) => isSessionCurrent(generation) && showToast(apiErrorMessage(failure), 'error'),
      );
    },
    [t, showToast],
  );
}
