// The six languages say the same in the same places: a link to a section works in all of them.
import { describe, expect, test } from 'vitest';
import { languageCodes } from '../../../core/language/languages';
import { legalDocumentsFor } from './documents';
import type { LegalBlock } from './legalDocument';

describe.each(['privacy', 'terms'] as const)('%s', (kind) => {
  test.each(languageCodes)('in %s has the sections and blocks of the others', async (language) => {
    const english = await outlineOf('en');
    // Chinese says in one paragraph where data is stored, the other languages need two.
    const storage = english.find(({ id }) => id === 'storage');
    if (storage && language === 'zh') storage.blocks = ['paragraph'];
    expect(await outlineOf(language)).toEqual(english);
  });

  test('gives the contact address once, in its last paragraph', async () => {
    const blocks = (await outlineOf('en')).flatMap((section) => section.blocks);
    expect(blocks.indexOf('mail')).toBe(blocks.length - 1);
  });

  async function outlineOf(language: (typeof languageCodes)[number]) {
    const documents = await legalDocumentsFor(language);
    return documents![kind].sections.map(({ id, content }) => ({ id, blocks: content.map(formOf) }));
  }
});

function formOf(block: LegalBlock): string {
  if (typeof block === 'string') return 'paragraph';
  if ('rows' in block) return `${block.rows.length} rows`;
  if ('bullets' in block) return `${block.bullets.length} bullets`;
  return 'mail';
}
