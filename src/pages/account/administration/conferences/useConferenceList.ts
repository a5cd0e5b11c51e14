/*
 * Keeps the conference list, its paging and the one task that locks the tab. A reload replaces
 * everything with as many pages as were shown, while loading more appends a single page. Both
 * compare a request number when their answer arrives, and drop it if a newer reload has started or
 * the tab is gone. Changes run through `whileBusy`, which treats a reload inside them as part of
 * the same task.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import type { AdminConferenceRecord } from '../../../../api/records/conference';
import { apiErrorMessage } from '../../../../core/errors/apiError';
import { api } from '../../../../core/http/api';
import { useServiceReturn } from '../../../../core/ui/useReturn';
import { fetchAllPages } from '../../../../core/util/allPages';
import { isLatestRequest, nextRequestId } from '../../../../core/util/latestRequest';

const pageSize = 20;

/**
 * An empty token stands for the first page and is left out of the query.
 */
const readPage = (token: string) =>
  api.adminListConferences({ limit: pageSize, page_token: token || undefined });

/** What the tab is busy with: one thing at a time, so that no change is made on a list that is being replaced. */
type ConferenceTask = 'refresh' | 'create' | `edit:${number}`;

export interface ConferenceList {
  /** Null before the first answer. */
  items: AdminConferenceRecord[] | null;
  hasMore: boolean;
  task: ConferenceTask | null;
  loadingMore: boolean;
  /** The failed load, to be tried again. */
  failure: { message: string; retry: () => void } | null;
  /** As many pages as are shown. */
  reload: () => Promise<void>;
  loadMore: () => Promise<void>;
  /** Runs a change; a reload inside it belongs to it. */
  whileBusy: (task: ConferenceTask, change: () => Promise<void>) => Promise<void>;
}

export function useConferenceList(): ConferenceList {
  const [items, setItems] = useState<AdminConferenceRecord[] | null>(null);
  const [nextToken, setNextToken] = useState('');
  const [task, setTask] = useState<ConferenceTask | null>(null);
  const [loadingMore, setLoadingMore] = useState(false);
  const [failure, setFailure] = useState<ConferenceList['failure']>(null);
  // A ref, so that `reload` can read the current count without becoming a new function, which
  // would start the effect below again.
  const pagesShown = useRef(1);
  const runningTasks = useRef(0);
  const request = useRef(0);

  const whileBusy = useCallback(async (next: ConferenceTask, change: () => Promise<void>) => {
    runningTasks.current += 1;
    // Only the outermost run names the task. Saving conference 7 sets `edit:7` at count 1; the
    // reload inside raises it to 2 without renaming it, and the task clears when the count is back
    // at 0.
    if (runningTasks.current === 1) setTask(next);
    try {
      await change();
    } finally {
      // In `finally`, so that a change that fails does not leave the tab locked.
      runningTasks.current -= 1;
      if (runningTasks.current === 0) setTask(null);
    }
  }, []);

  const reload = useCallback(async () => {
    const id = nextRequestId(request);
    setFailure(null);
    await whileBusy('refresh', async () => {
      try {
        const list = await fetchAllPages(readPage, pagesShown.current);
        if (!isLatestRequest(request, id)) return;
        setItems(list.items);
        setNextToken(list.nextToken);
        // Takes the number of pages that really came, which the next reload then asks for.
        pagesShown.current = list.pages;
      } catch (reason) {
        if (isLatestRequest(request, id))
          setFailure({ message: apiErrorMessage(reason), retry: () => void reload() });
      }
    });
  }, [whileBusy]);

  useEffect(() => {
    void reload();
    // Taking a new number on unmount makes any answer still on its way outdated.
    return () => void nextRequestId(request);
  }, [reload]);

  async function loadMore() {
    if (!nextToken || loadingMore || task) return;
    // Reads the number without taking a new one: a reload begun meanwhile wins, and this page,
    // which continues the old list, is not appended to the new one.
    const id = request.current;
    setLoadingMore(true);
    setFailure(null);
    try {
      const page = await readPage(nextToken);
      if (!isLatestRequest(request, id)) return;
      setItems((shown) => [...(shown ?? []), ...page.items]);
      setNextToken(page.next_page_token);
      pagesShown.current += 1;
    } catch (reason) {
      if (isLatestRequest(request, id))
        setFailure({ message: apiErrorMessage(reason), retry: () => void loadMore() });
    } finally {
      setLoadingMore(false);
    }
  }

  useServiceReturn(() => failure?.retry());

  return { items, hasMore: nextToken !== '', task, loadingMore, failure, reload, loadMore, whileBusy };
}
