// One language a screen: whoever chose Spanish finds neither Chinese, the language behind missing texts, nor a text's key.
import type { Page } from '@playwright/test';
import { translationsEs } from '../src/i18n/es';
import { expect, test } from './support/service';

/**
 * `keysOf` is a function declaration and can be called above the place where it stands.
 */
const keys = new Set(keysOf(translationsEs));

/** The languages' own names in the selector are the same everywhere. */
const names = /中文|日本語/g;

test('a Spanish screen holds no Chinese and no keys', async ({ page, account }) => {
  // Runs before the page's own scripts at each navigation, so the language is already stored when
  // the app first reads it, at all the addresses below.
  await page.addInitScript(() => localStorage.setItem('parlevo.lang', 'es'));
  for (const address of [
    '/',
    '/timeline',
    '/chat',
    '/profile',
    '/suggestions',
    '/settings',
    '/privacy',
    '/terms',
  ]) {
    await page.goto(address);
    // `expectSpanish` reads the screen once and does not wait. Without this line, a page still
    // empty would pass.
    await expect(page.getByRole('heading').first()).toBeVisible();
    await expectSpanish(page, address);
  }

  // Whoever would speak Spanish hears of it before he records.
  await page.goto('/');
  const understood = /Parlevo entiende: inglés/;
  await expect(page.getByText(understood)).toBeVisible();
  await page.getByRole('button', { name: 'Empezar a grabar' }).click();
  await expect(page.getByRole('dialog')).toContainText(understood);
  // Closes the dialog, which would otherwise lie over the account menu's button.
  await page.keyboard.press('Escape');
  await page.getByText(account.username, { exact: true }).click();
  await expect(page.getByRole('menuitem').first()).toBeVisible();
  await expectSpanish(page, 'the account menu');
});

test('the sign-in page in Spanish, with what can go wrong', async ({ page }) => {
  await page.addInitScript(() => localStorage.setItem('parlevo.lang', 'es'));
  await page.goto('/login');
  await page.getByRole('button', { name: 'Usar el teléfono' }).click();
  await page.getByLabel('Teléfono').fill('13900000000');
  // A partial name can fit more than one field, so the first is taken.
  await page.getByLabel('Código', { exact: false }).first().fill('000000');
  // No code was requested for this number, so the attempt is refused and the error text gets on
  // the screen to be checked.
  await page.getByRole('button', { name: 'Iniciar sesión', exact: true }).click();
  await expect(page.getByRole('alert')).toBeVisible();
  await expectSpanish(page, 'the sign-in page');
});

/**
 * Takes the visible text together with the labels that only attributes hold, then looks for
 * Chinese characters and for translation keys. `where` names the screen in a failure.
 */
async function expectSpanish(page: Page, where: string): Promise<void> {
  const text = await page.evaluate(() => {
    const labels = [...document.querySelectorAll('[aria-label], [placeholder], [title], [alt]')].flatMap(
      (element) =>
        ['aria-label', 'placeholder', 'title', 'alt'].map((name) => element.getAttribute(name) ?? ''),
    );
    // One entry a line, so that a match below shows the single label or line it came from.
    return [document.body.innerText, ...labels].join('\n');
  });
  // The languages' own names go first: `Idioma 中文` becomes `Idioma ` and passes. `match` gives
  // null when nothing is found, which has to become an empty list for the comparison.
  expect(text.replace(names, '').match(/.*\p{Script=Han}.*/gu) ?? [], `Chinese on ${where}`).toEqual([]);
  // The dot belongs to a word here, so a key such as `nav.home` stays in one piece and can be
  // found in the set.
  const words = text.match(/[\w.]+/g) ?? [];
  expect(
    words.filter((word) => keys.has(word)),
    `keys on ${where}`,
  ).toEqual([]);
}

/**
 * Flattens the nested texts into dotted paths: `{ nav: { home: 'Inicio' } }` gives `nav.home`. The
 * path handed down already ends in a dot, and a value that is not a string is taken for a further
 * level.
 */
function keysOf(node: object, path = ''): string[] {
  return Object.entries(node).flatMap(([name, value]) =>
    typeof value === 'string' ? [path + name] : keysOf(value, `${path}${name}.`),
  );
}
