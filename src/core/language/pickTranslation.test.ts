import { expect, it } from 'vitest';
import { pickTranslation } from './pickTranslation';

it.each([
  [['zh-CN'], 'zh-CN'],
  [['zh-CN', 'zh-TW'], undefined],
  [['zh-CN', 'zh'], 'zh'],
  [['en', ' ZH_cn '], ' ZH_cn '],
  [['en'], undefined],
])('of %j, %j is for "zh"', (tags, chosen) => {
  const translations = tags.map((language) => ({ language }));
  expect(pickTranslation(translations, 'zh')?.language).toBe(chosen);
});
