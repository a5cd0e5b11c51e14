import { lazy, Suspense, use, useEffect, type ComponentType } from 'react';
import { loadAllLanguages } from '../../core/language/i18n';
import { importPageWithReload } from './importPage';
import { LoadingView } from './loadingView';

/** A page whose code is fetched when it is first shown, or before by `preload`. */
export type LazyPage<Properties = object> = ComponentType<Properties> & {
  /** Ends when the code is there, or can't be had now. */
  preload(): Promise<void>;
};

interface Options {
  /** Shown for moments while the next page is on its way: the line belongs to that one. */
  isPrelude?: boolean;
}

/** The name marks the page's automatic reload. */
export function lazyPage<Properties extends object>(
  name: string,
  load: () => Promise<ComponentType<Properties>>,
  { isPrelude = false }: Options = {},
): LazyPage<Properties> {
  const Page = lazy(async () => ({ default: await importPageWithReload(name, load) }));

  function LazyPage(properties: Properties) {
    const loadingView = use(LoadingView);
    return (
      // By name, so that the next page shows that it loads instead of leaving this one standing.
      <Suspense key={name} fallback={loadingView}>
        <Page {...properties} />
        {!isPrelude && <FirstPageStands />}
      </Suspense>
    );
  }
  return Object.assign(LazyPage, { preload: () => inBackground(load()) });
}

/** The languages that are not in use wait until there is something to see. */
function FirstPageStands() {
  useEffect(() => void inBackground(loadAllLanguages()), []);
  return null;
}

/** What can't be fetched ahead of time is fetched again when it is needed, and fails there if it must. */
async function inBackground(work: Promise<unknown>): Promise<void> {
  await work.catch(() => undefined);
}
