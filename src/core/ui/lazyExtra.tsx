import { lazy, Suspense, type ComponentType } from 'react';
import { importEventually } from '../util/importing';

/** For what stands beside the page: fetched after it, and left out where it can't be, so that the page never waits or fails. */
export function lazyExtra(load: () => Promise<ComponentType>): ComponentType {
  const Extra = lazy(async () => ({ default: await importEventually(load).catch(() => Nothing) }));
  return function LazyExtra() {
    return (
      <Suspense fallback={null}>
        <Extra />
      </Suspense>
    );
  };
}

function Nothing() {
  return null;
}
