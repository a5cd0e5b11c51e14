import { useRef, useState } from 'react';
import { useServiceReturn } from '../../../core/ui/useReturn';
import { isLatestRequest, nextRequestId } from '../../../core/util/latestRequest';
import { useEachVisit } from './useEachVisit';

interface AccountList<Item> {
  /** None before the first answer. */
  items: readonly Item[] | undefined;
  /** Why the last attempt to read it failed. */
  failure: unknown;
  reload: () => void;
  /** Shows what the service has just confirmed. */
  change: (update: (items: readonly Item[]) => readonly Item[]) => void;
}

/**
 * A list that belongs to the account, for a section that shows and changes it. Unlike `useLoad`, it is read again at each
 * visit, and a change that is made meanwhile isn't lost to an older answer.
 */
export function useAccountList<Item>(load: () => Promise<Item[]>): AccountList<Item> {
  const [items, setItems] = useState<readonly Item[]>();
  const [failure, setFailure] = useState<unknown>();
  const requests = useRef(0);
  const isLoading = useRef(false);

  async function read() {
    const request = nextRequestId(requests);
    isLoading.current = true;
    let answer: Item[] | undefined;
    let problem: unknown;
    try {
      answer = await load();
    } catch (failure) {
      problem = failure;
    }
    if (!isLatestRequest(requests, request)) return;
    isLoading.current = false;
    setFailure(problem);
    setItems((before) => answer ?? before ?? []);
  }
  const reload = () => void read();
  useEachVisit(reload);
  useServiceReturn(() => {
    if (failure !== undefined) reload();
  });

  return {
    items,
    failure,
    reload,
    change(update) {
      setItems((before) => update(before ?? []));
      // What is on its way may not know of the change yet, and after a failure the rest is missing.
      if (isLoading.current || failure !== undefined) reload();
    },
  };
}
