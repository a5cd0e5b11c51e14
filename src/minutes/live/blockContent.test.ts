import { expect, test } from 'vitest';
import type { LiveSummaryBlock } from '../../recording/live/liveSummary';
import { blockPlainTextContent, structuredBlockContent } from './blockContent';

const table = {
  caption: '',
  headers: ['Who', 'When'],
  rows: [
    ['Tom', 'Thursday'],
    ['Priya', ''],
  ],
};

function block(fields: Partial<LiveSummaryBlock>): LiveSummaryBlock {
  return {
    block_id: 'b',
    block_type: 'table',
    markdown: '',
    fallback_markdown: '',
    content_format: 'json',
    content: JSON.stringify(table),
    fallback_content: JSON.stringify(table),
    segment_ids: [],
    ...fields,
  };
}

test('draws what has the expected shape and nothing else', () => {
  expect(structuredBlockContent(block({}))).toEqual({ type: 'table', ...table });
  const broken = [
    { ...table, rows: [['Tom', 'Thursday']] },
    { ...table, rows: [['Tom'], ['Priya', '']] },
    { ...table, caption: 'two\nlines' },
    { ...table, headers: Array.from({ length: 9 }, () => 'x') },
  ];
  for (const content of broken)
    expect(structuredBlockContent(block({ content: JSON.stringify(content) }))).toBeUndefined();
  expect(structuredBlockContent(block({ content: '[1' }))).toBeUndefined();
});

test('a translation may change words, not rows', () => {
  const translated = { translated: true, content_translated: true };
  const words = { ...table, headers: ['谁', '何时'] };
  const rows = { ...words, rows: [...table.rows, ['林晓', '周五']] };
  expect(structuredBlockContent(block({ ...translated, content: JSON.stringify(words) }))).toBeDefined();
  expect(structuredBlockContent(block({ ...translated, content: JSON.stringify(rows) }))).toBeUndefined();
});

test('a translated block never shows words of the source language', () => {
  const point = block({ block_type: 'point', content_format: 'unspecified', content: 'Cold' });
  expect(blockPlainTextContent(point)).toBe('Cold');
  expect(blockPlainTextContent({ ...point, translated: true })).toBeUndefined();
});
