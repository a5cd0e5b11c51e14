import type { Page } from '@playwright/test';

/**
 * Files or answers that are on their way until they are let go, by the function that this answers.
 * @param method of the calls that it concerns, where others have the same address
 */
export async function holdBack(page: Page, address: string | RegExp, method?: string): Promise<() => void> {
  let letGo = () => {};
  const released = new Promise<void>((resolve) => (letGo = resolve));
  await page.route(address, async (route) => {
    if (!method || route.request().method() === method) await released;
    await route.continue();
  });
  return letGo;
}
