// What stands on the page when the client itself can't be fetched.
import { expect, test } from './support/service';

const missing = [
  ['the texts', '**/assets/en-*.js'],
  ['the client', '**/assets/index-*.js'],
] as const;

for (const [name, files] of missing) {
  test(`without ${name}, the page says so and can be loaded again`, async ({ page }) => {
    await page.route(files, (route) => route.abort());
    await page.goto('/privacy');
    await expect(page.getByRole('alert')).toContainText('Parlevo can’t be reached');
    await page.unroute(files);
    await page.getByRole('button', { name: 'Reload' }).click();
    await expect(page.getByRole('heading', { name: 'Privacy' }).first()).toBeVisible();
  });
}
