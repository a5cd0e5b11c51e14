import { beforeAll, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { startLanguage } from '../language/i18n';
import { ErrorBanner } from './ErrorBanner';
import { useLoad } from './useLoad';

beforeAll(() => startLanguage('en'));

test('a failure stands until there is an answer, whoever tries again', async () => {
  const requests: { resolve: (value: string) => void; reject: (failure: Error) => void }[] = [];
  function View() {
    const { value, loading, error, reload } = useLoad(
      '',
      () => new Promise<string>((resolve, reject) => requests.push({ resolve, reject })),
    );
    return (
      <>
        {loading && <p>Loading</p>}
        {error && <ErrorBanner message={error} onRetry={reload} />}
        {value && <p>{value}</p>}
      </>
    );
  }
  await render(<View />);
  const failure = page.getByRole('alert');
  const retry = page.getByRole('button', { name: 'Retry' });
  await expect.element(page.getByText('Loading')).toBeVisible();
  requests[0]!.reject(new Error('The list is broken'));
  await expect.element(failure).toHaveTextContent('The list is broken');
  const shown = document.body.innerText;

  dispatchEvent(new Event('online'));
  await expect.poll(() => requests.length).toBe(2);
  expect(document.body.innerText).toBe(shown);
  requests[1]!.reject(new Error('The list is broken'));

  await userEvent.click(retry);
  await expect.poll(() => requests.length).toBe(3);
  expect(document.body.innerText).toBe(shown);
  await expect.element(retry).toHaveAttribute('aria-busy', 'true');
  await expect.element(retry).toHaveFocus();
  requests[2]!.reject(new Error('It still is'));
  await expect.element(failure).toHaveTextContent('It still is');
  await expect.element(retry).not.toHaveAttribute('aria-busy');

  await userEvent.click(retry);
  await expect.poll(() => requests.length).toBe(4);
  requests[3]!.resolve('The list');
  await expect.element(page.getByText('The list')).toBeVisible();
  await expect.element(failure).not.toBeInTheDocument();
});
