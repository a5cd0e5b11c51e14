/*
 * Renders the real page in a browser with `fetch` replaced, and follows it from a failed manifest
 * load through the retry to a working link. The release feed stays pending throughout, which shows
 * that the rows don't wait for it.
 */
import { createMemoryRouter, RouterProvider } from 'react-router';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { startLanguage } from '../../../core/language/i18n';
import { DownloadPage } from './DownloadPage';

const build = {
  version: '1.0.92',
  size_bytes: 126614726,
  sha256: 'a'.repeat(64),
  url: '/dl/Parlevo.AppImage',
};
const manifest = {
  updated_at: '2026-12-20',
  ios: null,
  macos: null,
  android: null,
  desktop: [{ os: 'linux', arch: 'x64', ...build }],
};

test('a host without a manifest is no end: the files are offered once it is there, whatever the release feed does', async () => {
  // Read by the mock at each call, so switching it changes what the retry receives.
  let isDeployed = false;
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
    // A feed that never answers.
    if (address !== '/downloads.json') return new Promise(() => {});
    // Single-page hosts serve their page for every missing file.
    return isDeployed
      ? Response.json(manifest)
      : new Response('<!doctype html>', { headers: { 'Content-Type': 'text/html' } });
  });
  await startLanguage('en');
  await render(<RouterProvider router={createMemoryRouter([{ path: '/', element: <DownloadPage /> }])} />);

  // Waiting for the alert before the switch makes sure that the first load has already failed.
  await expect.element(page.getByRole('alert')).toHaveTextContent('Downloads are unavailable right now');
  isDeployed = true;
  await page.getByRole('button', { name: 'Retry' }).click();
  // The link's name is its action followed by the platform, from the card's label.
  const file = page.getByRole('link', { name: 'Download Linux' });
  await expect.element(file).toHaveAttribute('href', `${location.origin}/dl/Parlevo.AppImage`);
});
