/*
 * Checks in a real browser what preloading leaves behind: the reload mark is gone from the tab's
 * storage, and the first render shows the page itself.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { lazyPage } from './lazyPage';
import { LoadingView } from './loadingView';

test('a page that has come may be reloaded for again after the next deployment', async () => {
  const mark = 'parlevo.chunk-reload.test';
  sessionStorage.setItem(mark, '1');
  await lazyPage('test', async () => () => 'The page').preload();
  expect(sessionStorage.getItem(mark)).toBeNull();
});

test('a page whose code was fetched ahead stands at once, without the loading view', async () => {
  const Page = lazyPage('test', async () => () => 'The page', { isPrelude: true });
  const waited = vi.fn();
  const Waiting = () => waited();

  // Must end before the render, because LazyPage chooses between the preloaded and the lazy
  // component once, when it mounts.
  await Page.preload();
  const { container } = await render(
    <LoadingView value={<Waiting />}>
      <Page />
    </LoadingView>,
  );
  expect(container.textContent).toBe('The page');
  expect(waited).not.toHaveBeenCalled();
});
