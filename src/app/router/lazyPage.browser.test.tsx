import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { lazyPage } from './lazyPage';
import { LoadingView } from './loadingView';

test('a page whose code was fetched ahead stands at once, without the loading view', async () => {
  const Page = lazyPage('test', async () => () => 'The page', { isPrelude: true });
  const waited = vi.fn();
  const Waiting = () => waited();

  await Page.preload();
  const { container } = await render(
    <LoadingView value={<Waiting />}>
      <Page />
    </LoadingView>,
  );
  expect(container.textContent).toBe('The page');
  expect(waited).not.toHaveBeenCalled();
});
