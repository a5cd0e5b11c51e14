import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';

/** A row that shows what stands behind it when it is pressed. */
export function Foldable({ row, children }: { row: ReactNode; children: ReactNode }) {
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
