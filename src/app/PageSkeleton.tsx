import { Skeleton } from '../core/ui/Skeleton';

/** Holds a page's place inside the app's frame while its code loads. Fades in late, like the spinner. */
export function PageSkeleton() {
  return (
    <div className="pv-page-skeleton" aria-busy="true">
      <Skeleton className="pv-page-skeleton__title" />
      <Skeleton className="pv-page-skeleton__card" />
      <Skeleton className="pv-page-skeleton__card" />
      <Skeleton className="pv-page-skeleton__card" />
    </div>
  );
}
