import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { apiErrorMessage } from '../errors/apiError';
import { useServiceReturn } from './useReturn';

export interface Loaded<Value> {
  /** Null before the first answer. */
  value: Value | null;
  /** False while something that failed is tried again: until there is an answer, the failure stands, and the page stands still. */
  loading: boolean;
  /** For the user. */
  error: string | null;
  /** Completes with the answer. */
  reload: () => Promise<void>;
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
  const waiting = useRef<(() => void)[]>([]);

  useEffect(() => {
    let isLatest = true;
    const settle = (next: (last: Answer<Value>) => Answer<Value>) => {
      if (!isLatest) return;
      setAnswer(next);
      for (const tell of waiting.current.splice(0)) tell();
    };
    start().then(
      (value) => settle(() => ({ key, request, value, error: null })),
      (failure: unknown) =>
        settle((last) => ({
          key,
          request,
          error: apiErrorMessage(failure),
          value: last.key === key || keepLast ? last.value : null,
        })),
    );
    return () => {
      isLatest = false;
    };
  }, [key, request, keepLast]);

  const isOnItsWay = answer.request !== request;
  const isOfThisKey = answer.key === key;
  const error = isOfThisKey ? answer.error : null;
  const reload = useCallback(
    () =>
      new Promise<void>((resolve) => {
        waiting.current.push(resolve);
        setAttempt((count) => count + 1);
      }),
    [],
  );
  useServiceReturn(() => {
    if (error !== null && !isOnItsWay) void reload();
  });
  return {
    value: isOfThisKey || keepLast ? answer.value : null,
    loading: isOnItsWay && error === null,
    error,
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
