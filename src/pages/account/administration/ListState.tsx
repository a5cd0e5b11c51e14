import type { ReactNode } from 'react';
import { EmptyState } from '../../../core/ui/EmptyState';
import { Spinner } from '../../../core/ui/Spinner';

interface ListStateProps {
  /** Null while the first answer is on its way, or when it failed. */
  rows: readonly unknown[] | null | undefined;
  loading: boolean;
  emptyTitle: string;
  emptyHint: string;
  children: ReactNode;
}

/** A list, or what stands in its place. */
export function ListState({ rows, loading, emptyTitle, emptyHint, children }: ListStateProps) {
  if (!rows)
    return loading ? (
      <div className="pv-admin__waiting" role="status" aria-label="加载中">
        <Spinner size={24} />
      </div>
    ) : null;
  if (rows.length === 0) return <EmptyState title={emptyTitle} hint={emptyHint} />;
  return children;
}
