// What stands on the page when the client itself can't be fetched.
import { expect, test } from './support/service';
import { holdBack } from './support/slowNetwork';

const missing = [
  ['the texts', '**/assets/en-*.js'],
  ['the client', '**/assets/index-*.js'],
] as const;

for (const [name, files] of missing) {
  test(`without ${name}, the page says so and can be loaded again`, async ({ page }) => {
    await page.route(files, (route) => route.abort());
    await page.goto('/privacy');
    await expect(page.getByRole('alert')).toContainText('Parlevo can’t be reached');
    // While the route stands, the reload would lose the same file again and end at the alert.
    await page.unroute(files);
    await page.getByRole('button', { name: 'Reload' }).click();
    await expect(page.getByRole('heading', { name: 'Privacy' }).first()).toBeVisible();
  });
}

test('a stylesheet that got lost on the way is fetched again', async ({ page }) => {
  // Two requests for the stylesheet are aborted, then the route no longer applies and a third gets
  // through.
  await page.route('**/assets/start-*.css', (route) => route.abort(), { times: 2 });
  await page.goto('/privacy');
  await expect(page.getByRole('heading', { name: 'Privacy' }).first()).toBeVisible();
  // The heading is visible without any styles too; only the font tells that the stylesheet has
  // arrived.
  await expect(page.locator('body')).toHaveCSS('font-family', /Inter/);
});

test('a connection that goes while the client starts brings the page when it is back', async ({
  page,
  context,
}) => {
  await page.route('**/assets/en-*.js', async (route) => {
    await context.setOffline(true);
    await route.abort();
  });
  await page.goto('/privacy');
  await expect(page.getByRole('alert')).toContainText('Parlevo can’t be reached');
  // Must come before the connection returns: a handler still in place would switch it off again at
  // the next request for the texts.
  await page.unrouteAll();
  await context.setOffline(false);
  await expect(page.getByRole('heading', { name: 'Privacy' }).first()).toBeVisible();
});

test('something else that fails during the start never reloads the running client', async ({ page }) => {
  const releaseClient = await holdBack(page, '**/assets/index-*.js');
  // Waiting for the load event, the default, could take for ever while a script of the page is
  // held back.
  await page.goto('/privacy', { waitUntil: 'commit' });
  await page.locator('#root').waitFor({ state: 'attached' });
  // A browser extension, say.
  await page.evaluate(() => reportError(new Error('of something else')));
  await expect(page.getByRole('alert')).toBeVisible();
  releaseClient();
  const heading = page.getByRole('heading', { name: 'Privacy' }).first();
  await expect(heading).toBeVisible();

  // Listener, event and answer share one call: dispatchEvent runs its listeners before it returns,
  // so isLeaving tells of a navigation begun within them, not of one put off.
  const startsReload = await page.evaluate(() => {
    let isLeaving = false;
    window.navigation.addEventListener('navigate', () => (isLeaving = true));
    dispatchEvent(new Event('online'));
    return isLeaving;
  });
  expect(startsReload).toBe(false);
});
