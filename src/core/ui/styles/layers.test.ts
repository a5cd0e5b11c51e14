import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

test('the page and the stylesheet put the layers in the same order', () => {
  const orders = ['index.html', 'src/core/ui/styles/main.css'].map(
    (file) => /@layer [^;{]+;/.exec(readFileSync(file, 'utf8'))?.[0],
  );
  expect(orders[0]).toContain('components, skins');
  expect(orders[0]).toBe(orders[1]);
});
