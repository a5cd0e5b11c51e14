import { expect, test } from 'vitest';
import { i18n, startLanguage } from './i18n';
import { formatNumber, formatPercent, formatSize } from './numbers';

test('numbers and sizes follow the language', async () => {
  await startLanguage('en');
  const written = () => [
    formatNumber(0.32, 1),
    formatPercent(123),
    formatSize(1024, 'KB'),
    formatSize(5, 'MB'),
  ];
  expect(written()).toEqual(['0.3', '123%', '1024 KB', '5.0 MB']);
  await i18n.changeLanguage('fr');
  expect(written().map((text) => text.replace(/\s/g, ' '))).toEqual(['0,3', '123 %', '1024 Ko', '5,0 Mo']);
});
