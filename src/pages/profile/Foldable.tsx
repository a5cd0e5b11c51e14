import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';

interface FoldableProps {
  row: ReactNode;
  /** Without it there is nothing to press. */
  children?: ReactNode;
}

/** A row that shows what stands behind it when it is pressed. */
export function Foldable({ row, children }: FoldableProps) {
  if (!children) return <div className="pv-foldable is-fixed">{row}</div>;
  return (
    <details className="pv-foldable">
      <summary>
        {row}
        <ChevronDown size={16} className="pv-foldable__arrow" aria-hidden="true" />
      </summary>
      <div className="pv-foldable__body">{children}</div>
    </details>
  );
}
