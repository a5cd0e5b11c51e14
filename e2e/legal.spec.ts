// The privacy policy and the terms, open to everyone.
import { accessibilityFaults } from './support/look';
import { expect, test } from './support/service';

// The evening before, where the documents take effect at midnight UTC.
test.use({ timezoneId: 'Pacific/Honolulu' });

// In Honolulu, ten hours behind UTC, midnight UTC on August 25 is still 14:00 on August 24. A date
// formatted in the reader's own zone would therefore read August 24 and fail both date checks.
test('another language brings its document, date and tab title at once', async ({ page }) => {
  await page.goto('/terms');
  await expect(page).toHaveTitle('Terms of Service - Parlevo');
  await expect(page.getByText('August 25, 2026')).toBeVisible();
  // Leaves the top of the document before the language changes, so that the later check of the
  // date in the viewport also tells where the reader stands afterwards.
  await page.getByRole('heading', { name: /^12\./ }).scrollIntoViewIfNeeded();

  await page.getByRole('combobox', { name: 'Language' }).selectOption('Français');
  await expect(page).toHaveTitle("Conditions d'utilisation - Parlevo");
  await expect(page.getByRole('heading', { name: '1. Accord et champ d’application' })).toBeVisible();
  await expect(page.getByText('25 août 2026')).toBeInViewport();

  await page.getByRole('link', { name: 'Politique de confidentialité' }).first().click();
  await expect(page).toHaveTitle('Politique de confidentialité - Parlevo');
});

test('an address with a section opens there, below the header', async ({ page }) => {
  const headerBottom = 64;
  // The y of a bounding box counts from the top of the viewport, so it can be compared with the
  // header's height. An invisible heading has no box, and the measurement then throws.
  const topOf = async (name: string) => (await page.getByRole('heading', { name }).boundingBox())!.y;

  await page.goto('/privacy#rights');
  await expect(page.getByRole('heading', { name: '9. Your rights' })).toBeInViewport();
  expect(await topOf('9. Your rights')).toBeGreaterThan(headerBottom);
  // The heading has to start between 64 and 128 pixels: not covered by the header, yet no more
  // than one header's height below it.
  expect(await topOf('9. Your rights')).toBeLessThan(2 * headerBottom);

  await page.getByRole('navigation', { name: 'Contents' }).getByRole('link', { name: /^3\./ }).click();
  await expect(page).toHaveURL('/privacy#permissions');
  // Polled, since the address can change before the scrolling has come to rest.
  await expect.poll(() => topOf('3. Microphone')).toBeGreaterThan(headerBottom);
});

test('both documents can be read without seeing them, and no link writes to nobody', async ({ page }) => {
  for (const [address, width] of [
    ['/privacy', 1280],
    ['/terms', 360],
  ] as const) {
    await page.setViewportSize({ width, height: 800 });
    await page.goto(address);
    await expect(page.getByRole('heading', { level: 1 })).toBeVisible();
    expect(await accessibilityFaults(page)).toEqual([]);
    await expect(page.locator('a[href="mailto:"], a[href="mailto:undefined"]')).toHaveCount(0);
  }
});
