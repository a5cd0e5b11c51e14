import { lazy, Suspense, use, useEffect, useState, type ComponentType } from 'react';
import { loadAllLanguages } from '../../core/language/i18n';
import { ComesLater } from '../../core/util/importing';
import { DelayedPage } from './DelayedPage';
import { importPageAhead, importPageWithReload } from './importPage';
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
  const fetchPage = () => importPageWithReload(name, load);
  const LoadedWhenShown = lazy(async () => ({ default: await fetchPage().catch(delayedPage) }));
  let Preloaded: ComponentType<Properties> | undefined;

  function delayedPage(failure: unknown): ComponentType<Properties> {
    if (!(failure instanceof ComesLater)) throw failure;
    return (properties) => <DelayedPage fetchPage={fetchPage} properties={properties} />;
  }

  function LazyPage(properties: Properties) {
    const loadingView = use(LoadingView);
    // A lazy component always begins with the loading view, which React then keeps for a third of a second.
    const [Page] = useState<ComponentType<Properties>>(() => Preloaded ?? LoadedWhenShown);
    return (
      // By name, so that the next page shows that it loads instead of leaving this one standing.
      <Suspense key={name} fallback={loadingView}>
        <Page {...properties} />
        {!isPrelude && <FirstPageStands />}
      </Suspense>
    );
  }
  const preload = async () => {
    Preloaded = await importPageAhead(name, load);
  };
  return Object.assign(LazyPage, { preload: () => inBackground(preload()) });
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
