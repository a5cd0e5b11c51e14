import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { apiErrorMessage } from '../errors/apiError';
import { useServiceReturn } from './useReturn';

export interface Loaded<Value> {
  /** Null before the first answer. */
  value: Value | null;
  loading: boolean;
  /** For the user. */
  error: string | null;
  reload: () => void;
}

interface ChangeableLoaded<Value> extends Loaded<Value> {
  /** For what the service has just confirmed, so that it need not be asked again. Does nothing once the key is another. */
  change: (next: (value: Value) => Value) => void;
}

interface Answer<Value> {
  key: string;
  request: string;
  value: Value | null;
  error: string | null;
}

/**
 * What a view reads from the service: once it is shown, and again whenever the key changes. Answers to an earlier question
 * are dropped; a reload that fails leaves the last answer standing.
 * @param keepLast shows the last answer while the next key's is on its way
 */
export function useLoad<Value>(
  key: string,
  load: () => Promise<Value>,
  { keepLast = false } = {},
): ChangeableLoaded<Value> {
  const [attempt, setAttempt] = useState(0);
  const [answer, setAnswer] = useState<Answer<Value>>({ key, request: '', value: null, error: null });
  const request = `${attempt} ${key}`;
  const start = useEffectEvent(load);

  useEffect(() => {
    let isLatest = true;
    start().then(
      (value) => isLatest && setAnswer({ key, request, value, error: null }),
      (failure: unknown) => {
        if (!isLatest) return;
        const error = apiErrorMessage(failure);
        setAnswer((last) => ({
          key,
          request,
          error,
          value: last.key === key || keepLast ? last.value : null,
        }));
      },
    );
    return () => {
      isLatest = false;
    };
  }, [key, request, keepLast]);

  const loading = answer.request !== request;
  const isOfThisKey = answer.key === key;
  const reload = useCallback(() => setAttempt((count) => count + 1), []);
  useServiceReturn(() => {
    if (!loading && answer.error !== null) reload();
  });
  return {
    value: isOfThisKey || keepLast ? answer.value : null,
    loading,
    error: loading ? null : answer.error,
    reload,
    change: useCallback(
      (next) =>
        setAnswer((last) =>
          last.key === key && last.value !== null ? { ...last, value: next(last.value) } : last,
        ),
      [key],
    ),
  };
}
