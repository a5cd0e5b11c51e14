import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

test('the page and the stylesheet put the layers in the same order', () => {
  const orders = ['index.html', 'src/core/ui/styles/main.css'].map(
    (file) => /@layer [^;{]+;/.exec(readFileSync(file, 'utf8'))?.[0],
  );
  expect(orders[0]).toContain('components, pages, skins');
  expect(orders[0]).toBe(orders[1]);
});

test("a page's styles stand above the kit's, whichever arrive first", () => {
  const files = Object.keys(
    import.meta.glob([
      '/src/{memory,minutes,pages,recording}/**/*.css',
      '/src/app/{gallery,notices,onboarding,shell}/*.css',
    ]),
  );
  expect(files).toContain('/src/app/shell/shell.css');
  for (const file of files) {
    const rules = readFileSync(`.${file}`, 'utf8').replace(/^\/\*.*?\*\/\s*/s, '');
    expect(rules, file).toMatch(/^@layer (pages|promo) \{/);
  }
});

test('no page dresses another by accident: the rules of a class stand in one folder', () => {
  const files = Object.keys(import.meta.glob('/src/pages/**/*.css'));
  const folders = new Map<string, Set<string>>();
  for (const file of files) {
    const folder = file.slice(0, file.lastIndexOf('/'));
    for (const [, name] of readFileSync(`.${file}`, 'utf8').matchAll(/^ +\.(pv-[\w-]+)(?= \{|,$)/gm))
      folders.set(name!, (folders.get(name!) ?? new Set()).add(folder));
  }
  expect(folders.size).toBeGreaterThan(200);
  expect([...folders].filter(([, places]) => places.size > 1).map(([name]) => name)).toEqual([]);
});
