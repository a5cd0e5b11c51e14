import type { ReactNode } from 'react';
import { SkinSlot } from './SkinSlot';

/** Says that there is nothing here yet, and what to do about it. */
export function EmptyState({
  title,
  hint,
  action,
}: {
  title: ReactNode;
  hint?: ReactNode;
  action?: ReactNode;
}) {
  return (
    <div className="pv-card-soft pv-empty">
      <SkinSlot name="empty.generic" />
      <p className="pv-empty__title">{title}</p>
      {hint && <p className="pv-empty__hint pv-muted">{hint}</p>}
      {action}
    </div>
  );
}
