import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import ReactMarkdown from 'react-markdown';
import remarkGfm from 'remark-gfm';
import { expect, test } from 'vitest';
import { blocksOf } from './blocks';

const samples: Record<string, string> = {
  'headings, paragraphs and tables':
    '# One\n\nText\nmore\n\nTwo\n===\n\n| a | b |\n|---|---|\n| 1 | 2 |\n\nEnd',
  'loose lists': 'Before\n\n- one\n\n- two\n\n  of two\n\n1. first\n\n2. second\n\nAfter',
  'code with empty lines':
    '```md\n# no heading\n\nno paragraph\n```\n\nText\n\n~~~~\n\n~~~\n\na\n~~~~\n\nEnd',
  'code in a list': '- one\n\n  ```\n  a\n\n  b\n  ```\n\nText',
  'code that never ends': 'Text\n\n```\na\n\nb',
  'links that are defined at the end': 'See [the map][1].\n\nMore\n\n[1]: https://example.com',
  'HTML over several lines': 'Text\n\n<!-- a\n\nb -->\n\nEnd',
  quotes: '> a\n> b\n\n> c\n\nText  \nnext\n\n---\n\n**End**',
};

test.each(Object.entries(samples))('%s read the same in parts', (_, text) => {
  const htmlOf = (part: string) =>
    renderToStaticMarkup(createElement(ReactMarkdown, { remarkPlugins: [remarkGfm], skipHtml: true }, part));
  const lines = (html: string) => html.replace(/\n(?=<|$)/g, '');
  expect(lines(blocksOf(text).map(htmlOf).join(''))).toBe(lines(htmlOf(text)));
});

test('a text that grows changes in its last part only', () => {
  const text = samples['headings, paragraphs and tables']!;
  const parts = blocksOf(text);
  expect(parts).toHaveLength(5);
  expect(blocksOf(`${text} and more`).slice(0, 4)).toEqual(parts.slice(0, 4));
});
