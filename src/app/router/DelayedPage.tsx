import type { ComponentType } from 'react';
import { ErrorBanner } from '../../core/ui/ErrorBanner';
import { useLoad } from '../../core/ui/useLoad';

interface DelayedPageProps<Properties> {
  fetchPage: () => Promise<ComponentType<Properties>>;
  /** Of the page. */
  properties: Properties;
}

/** In the place of a page whose code can't be had now: says why, and gives way to the page as soon as it is there. */
export function DelayedPage<Properties extends object>({
  fetchPage,
  properties,
}: DelayedPageProps<Properties>) {
  const { value: Page, error, reload } = useLoad('', fetchPage);
  if (Page) return <Page {...properties} />;
  return <div className="pv-delayed-page">{error && <ErrorBanner message={error} onRetry={reload} />}</div>;
}
