import { useEffect, useEffectEvent, useRef } from 'react';
import { InlineRetry } from '../../../core/ui/ErrorBanner';
import { Skeleton } from '../../../core/ui/Skeleton';
import type { TimelineMoments } from './useTimelineMoments';

/** Reads on before anybody sees the end. Made anew for every page, so that it looks again whether it is in sight. */
export function ListEnd({ list }: { list: TimelineMoments }) {
  const { shown, hasMore, hasFailed, readMore } = list;
  const end = useRef<HTMLDivElement>(null);
  const reach = useEffectEvent(readMore);
  const isReading = hasMore && !hasFailed;

  useEffect(() => {
    if (!isReading || !end.current) return;
    const sight = new IntersectionObserver(([entry]) => {
      if (entry?.isIntersecting) reach();
    });
    sight.observe(end.current);
    return () => sight.disconnect();
  }, [isReading]);

  if (hasFailed && shown.length > 0) return <InlineRetry className="pv-timeline__end" onRetry={readMore} />;
  if (!isReading) return null;
  return (
    <div className="pv-timeline__end">
      {/* Reaches up into the list. */}
      <div ref={end} className="pv-timeline__foresight" />
      <Skeleton className="pv-timeline__placeholder" />
    </div>
  );
}
