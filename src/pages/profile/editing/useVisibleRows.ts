import { useState } from 'react';

const rowsPerPress = 20;

interface PagedList<Row> {
  rows: readonly Row[];
  /** The service has rows that aren't here yet. */
  hasMore?: boolean;
  loadMore?: () => Promise<void>;
}

/** A long list grows by the press. */
export function useVisibleRows<Row>({ rows, hasMore = false, loadMore }: PagedList<Row>) {
  const [count, setCount] = useState(rowsPerPress);
  return {
    visible: rows.slice(0, count),
    isMore: rows.length > count || hasMore,
    async showMore(): Promise<void> {
      if (rows.length <= count) await loadMore?.();
      setCount((last) => last + rowsPerPress);
    },
  };
}
