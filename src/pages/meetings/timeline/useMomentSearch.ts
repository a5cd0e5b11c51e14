import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { isLatestRequest, nextRequestId } from '../../../core/util/latestRequest';
import { overlappingRows } from '../../../recording/moments/momentList';
import { useMomentsStore } from '../../../recording/moments/momentsStore';
import { nothingFound, type FoundMoments } from './timelineView';

interface MomentSearch {
  hasFailed: boolean;
  /** The next page, or once more what failed. */
  readOn: () => void;
  /** What is new among the newest. */
  refresh: () => void;
}

/** Asks the service, which knows every word that was said in any moment. */
export function useMomentSearch(
  query: string,
  found: FoundMoments,
  onFound: (found: FoundMoments) => void,
): MomentSearch {
  const requests = useRef(0);
  const isReading = useRef(false);
  /** What was asked for, and what had been found by then: with the next answer, it has not failed any more. */
  const [failed, setFailed] = useState({ query: '', found });

  async function read(offset: number, isRefresh = false) {
    const request = nextRequestId(requests);
    isReading.current = true;
    try {
      const page = await useMomentsStore.getState().findMoments({ query, offset });
      if (!isLatestRequest(requests, request)) return;
      const ids = page.moments.map(({ id }) => id);
      const known = found.query === query ? found : nothingFound;
      onFound({
        query,
        ids: [...new Set([...known.ids, ...ids])],
        passages: {
          ...known.passages,
          ...Object.fromEntries(page.moments.map(({ id, passage = '' }) => [id, passage])),
        },
        hasMore: isRefresh && known.ids.length > ids.length ? known.hasMore : page.has_more,
      });
    } catch {
      if (isLatestRequest(requests, request) && !isRefresh) setFailed({ query, found });
    } finally {
      if (isLatestRequest(requests, request)) isReading.current = false;
    }
  }

  const begin = useEffectEvent((wanted: string) => {
    if (wanted && found.query !== wanted) void read(0);
  });
  useEffect(() => begin(query), [query]);

  return {
    hasFailed: query !== '' && failed.query === query && failed.found === found,
    readOn() {
      void read(found.query === query ? Math.max(0, found.ids.length - overlappingRows) : 0);
    },
    refresh() {
      if (query && !isReading.current) void read(0, found.query === query);
    },
  };
}
